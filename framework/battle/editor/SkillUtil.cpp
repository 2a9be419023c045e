/*
 * Sets up roles and actions to preview a skill outside a battle, and digs the models and skills of
 * heroes out of the designers' tables. The search starts at a hero's rows, goes through the levels
 * of its hero skills to their effects, follows buffs to the skills they cast, and ends at the
 * skill rows that name a timeline. Faulty entries are logged and skipped, so that the search goes
 * on. Tables and results stay in static caches until ClearCache. The last part keeps lists for six
 * slots in step with single fields.
 */
#include "framework/battle/editor/SkillUtil.h"
#include "engine/animation/director.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "framework/assets/AssetLoader.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/timeline/BattleTracksBinding.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(SkillItem) { FIELDS(SkillLv, SkillId, HitCount, SegmentCount, ResPath) }
DESCRIBE(SkillInfo) { FIELDS(heroSkillID, items) }
DESCRIBE(HeroSkillInfo) { FIELDS(heroID, heroRes, infos, summonRes) }
DESCRIBE(SkillEditorConfigAssets, DataAsset) { FIELDS(heroInfo) }
DESCRIBE(BattleActionInfo) { FIELDS(ActionID, attackerAction, defenderAction) }

HeroSkillInfo* SkillEditorConfigAssets::GetHeroInfo(int id) {
    const auto found = std::ranges::find(heroInfo, id, &HeroSkillInfo::heroID);
    return found == heroInfo.end() ? nullptr : &*found;
}

// ---- previews ------------------------------------------------------------------------------------------------------------------

Ref<Template> SkillUtil::GetHeroPrefab(const std::string& path) {
    LogError("找不到模型：目录" + path);
    return nullptr;
}

// Both checks come before Role::Create, so a node without a director or card gives null and leaves
// the player's roles untouched. Otherwise the role is stored under id, in place of one already
// there.
Ref<Role> SkillUtil::CreateTempRole(const Ref<BattlePlayer>& battlePlayer, uint32_t id, const Ref<BattleActorNode>& node) {
    const auto director = node->GetComponent<TimelineDirector>();
    if (!director || !node->card) return nullptr;
    auto role = Role::Create(battlePlayer);
    role->id = id;
    role->audio = node->GetComponent<AudioSource>();
    role->SetDirector(director, node->card->object);
    role->node = node;
    role->roleGO = node->card->object;
    return battlePlayer->roles[id] = role;
}

// Makes one action for the attacker and one for each defender, all for the attacker's player. With
// defenders 7 and 8, the attacker's action gets a single target group {7, 8}, and defenderAction
// gets two actions with casters 7 and 8.
std::optional<BattleActionInfo> SkillUtil::CreateTempAction(const Ref<Role>& attacker, const List<Ref<Role>>& defenders) {
    if (!attacker->director || !attacker->roleGO) return {};
    auto actionOf = [&](uint32_t caster) {
        auto action = New<EpisodeAction>();
        action->player = attacker->player;
        action->caster = caster;
        return action;
    };
    BattleActionInfo info{.attackerAction = actionOf(1)};
    // The skill is the timeline that the director holds at this moment, so it has to be set before
    // this call.
    info.attackerAction->skill = attacker->director->asset();
    info.attackerAction->role = attacker;
    auto& ids = info.attackerAction->targets.emplace_back();
    for (auto& defender : defenders) {
        ids.Add(defender->id);
        info.defenderAction.Add(actionOf(defender->id));
    }
    return info;
}

template<class T> static Ref<T> LoadedAs(const Value& loaded) {
    // The cast below reads the value's memory as an object reference, which is valid for the
    // object kind alone. An empty value or another kind becomes null, and the callbacks must
    // expect that.
    const bool isObject = loaded && loaded.type()->kind == Kind::Object;
    return isObject ? As<T>(*static_cast<const Ref<Object>*>(loaded.data())) : nullptr;
}

void SkillUtil::LoadPlayableAsync(const std::string& resPath, const Callback<void(Ref<TimelineAsset>)>& callback) {
    Dravo::Base::AssetLoader::LoadAssetAsync(resPath, "", [callback](Value loaded) { callback(LoadedAs<TimelineAsset>(loaded)); });
}

void SkillUtil::LoadPrefabAsync(const std::string& resPath, int team, int pos, const Callback<void(Ref<Template>, int, int)>& callback) {
    Dravo::Base::AssetLoader::LoadAssetAsync(resPath, "", [=](Value loaded) { callback(LoadedAs<Template>(loaded), team, pos); });
}

double SkillUtil::GetDirectorDuring(const Ref<TimelineAsset>& skill) { return skill ? TimeOfNext(*skill) : 0; }

// ---- tables --------------------------------------------------------------------------------------------------------------------

// Of a cell that must hold one; else 0.
static int NumberIn(const std::string& cell) {
    const auto number = ToInteger(cell);
    if (!number) LogError(Format("\"{}\" is no number", cell));
    return int(number.value_or(0));
}

SkillUtil::Table SkillUtil::Read(const std::string& name) {
    // A failed load leaves a null entry, which counts as not loaded, so the next call tries the
    // file again.
    Table& table = tables[name];
    return table ? table : table = CSVParser::Load(csvPath + "/" + name, encodingName);
}

// The caches are keyed by file name or hero ID alone, so after a change to csvPath or to a table,
// old results are served until this runs.
void SkillUtil::ClearCache() {
    tables.clear();
    heroPathCache.clear();
    heroSkillCache.clear();
    allHeroIDCache.clear();
}

// No value means that the hero table could not be read; an empty list, that no row has heroType 1.
// An empty list does not count as cached and is worked out again.
std::optional<List<CSVParser::Record>> SkillUtil::GetAllHero() {
    if (!allHeroIDCache.empty()) return allHeroIDCache;
    const auto heroes = Read(heroCSVName);
    if (!heroes) return {};
    UnloadUnusedAssets();
    return allHeroIDCache = heroes->GetRecord("heroType", "1");
}

List<CSVParser::Record> SkillUtil::Hero(int heroID) {
    const auto heroes = Read(heroCSVName);
    if (!heroes) return {};
    auto records = heroes->GetRecord("heroID", std::to_string(heroID));
    if (records.empty()) LogError(Format("未能找到英雄ID:{}", heroID));
    return records;
}

void SkillUtil::GetHeroPath(int heroID, HeroSkillInfo& heroskill) {
    if (!heroPathCache.contains(heroID)) {
        const auto records = Hero(heroID);
        // The first row with a modelID decides. Without one, nothing is cached and heroskill stays
        // as it was.
        const auto modelled = std::ranges::find_if(records, [](auto& hero) { return !(*hero)["modelID"].empty(); });
        if (modelled == records.end()) return;
        int summonID = 0, unused = 0;
        // Of several models in the cell the first is used: "101#102" gives 101. This call also
        // fills summonID, which the next one needs, so their order matters.
        const auto own = CheckHeroModule(NumberIn(Split((**modelled)["modelID"], "#")[0]), summonID);
        heroPathCache[heroID] = {own, CheckHeroModule(summonID, unused)};
        UnloadUnusedAssets();
    }
    const auto& [own, summoned] = heroPathCache[heroID];
    heroskill.heroRes = own;
    if (!summoned.empty()) heroskill.summonRes = summoned;
}

// Takes the first row of the model that has a path, preferring modelPathLOD to modelPath. summonID
// comes from that same row and is otherwise 0. For modelID 0 the table is not read.
std::string SkillUtil::CheckHeroModule(int modelID, int& summonID) {
    summonID = 0;
    const auto models = modelID ? Read(modeulCSVName) : nullptr;
    if (!models) return "";
    for (auto& record : models->GetRecord("modelID", std::to_string(modelID))) {
        const auto& model = *record;
        const auto path = model["modelPathLOD"].empty() ? model["modelPath"] : model["modelPathLOD"];
        if (path.empty()) {
            LogError(Format("{} 没有配置模型 ID", modelID));
            continue;
        }
        if (!model["summonID"].empty()) summonID = NumberIn(model["summonID"]);
        return path;
    }
    return "";
}

// No value means that no rows were found for the hero. A list is cached even if some of its skills
// were faulty.
std::optional<SkillUtil::Skills> SkillUtil::GetHeroSkillInfo(int heroID) {
    if (heroSkillCache.contains(heroID)) return heroSkillCache[heroID];
    const auto records = Hero(heroID);
    if (records.empty()) return {};
    Skills skills;
    for (auto& hero : records) {
        const auto ids = (*hero)["heroSkillId"];
        for (auto& id : Split(ids, "#"))
            if (ids.empty() || !ParseHeroSkill(id, skills)) LogError(Format("{} 未正确配置技能 ID", heroID));
    }
    UnloadUnusedAssets();
    return heroSkillCache[heroID] = skills;
}

bool SkillUtil::ParseHeroSkill(const std::string& heroSkillID, Skills& parsedSkill) {
    const auto heroSkills = Read(heroSkillCSVName), skills = Read(skillCSVName);
    if (!heroSkills || !skills) return false;
    const auto levels = heroSkills->GetRecord("heroSkillID", heroSkillID);
    if (levels.empty()) LogError("未能找到英雄技能ID:" + heroSkillID);
    for (auto& level : levels) ParseHeroSkillAndCheck(heroSkillID, *level, *skills, parsedSkill);
    return !levels.empty();
}

void SkillUtil::ParseHeroSkillAndCheck(const std::string& heroSkillID, const CSVParser::RecordData& heroSkillRecord,
                                       const CSVParser::RecordFile& skillRecordFile, Skills& parsedSkill) {
    static const std::string AddsBuff = "2", HasNoSkill = "3";
    SkillInfo fresh{NumberIn(heroSkillID)};
    // A level joins the entry that earlier levels made, or else fills fresh. Adding fresh last,
    // and only with items, avoids empty entries and leaves parsedSkill unchanged while info may
    // refer into it.
    const auto known = std::ranges::find(parsedSkill, fresh.heroSkillID, &SkillInfo::heroSkillID);
    SkillInfo& info = known == parsedSkill.end() ? fresh : *known;

    const std::string lv = heroSkillRecord["Lv"], parameters = heroSkillRecord["paramGroup"];
    const auto kinds = Split(heroSkillRecord["effectGroup"], "#"), groups = Split(parameters, ";");
    // Kinds and parameter groups are paired by position: "1#2" and "501#3;77" pair 1 with 501#3,
    // and 2 with 77. Unequal counts would lead past the end of the shorter list, so the level is
    // dropped.
    if (kinds.size() != groups.size())
        return LogError(Format("heroSkillID={}, Lv:{}, 效果和参数数量不匹配！effeGroup/paramGroup : {}/{}", heroSkillID, lv, kinds.size(),
                               groups.size()));
    for (int i = 0; i < kinds.count(); ++i) {
        if (kinds[i] == HasNoSkill || groups[i].empty()) continue;
        const std::string first = Split(groups[i], "#")[0];
        if (first.empty()) {
            LogError(Format("heroSkillID = {} , Lv: {},paramGroup 配置错误:{}", heroSkillID, lv, parameters));
            continue;
        }
        CSVParser::Texts skills;
        // The skills that a buff casts come first, then the ID itself, as for other kinds. An ID
        // without a row in the skill table adds nothing.
        if (kinds[i] == AddsBuff) CheckBuffValid(first, skills);
        skills.Add(first);
        for (auto& skill : skills) CheckSkillValid(skillRecordFile, skill, lv, info);
    }
    if (!fresh.items.empty()) parsedSkill.Add(fresh);
}

// The skill that an effect casts, if any: its parameters are pairs of a kind and a value.
static std::string SkillCastBy(const CSVParser::RecordData& effect) {
    // Kinds sit at the even places 0 to 10, each followed by its value. With 5, 9, 10000, 880 the
    // match is at place 2 and the result is 880.
    constexpr int Pairs = 6;
    for (int i = 0; i < 2 * Pairs; i += 2)
        if (effect("strParam", i) == "10000") return effect("strParam", i + 1);
    return "";
}

void SkillUtil::CheckBuffValid(const std::string& buffID, CSVParser::Texts& resualt) {
    const auto buffs = Read(buffCSVName), effects = Read(effectCSVName);
    if (!buffs || !effects) return;
    std::set<std::string> seen;  // the buffs that follow each other may form a ring
    auto follow = [&](auto& self, const std::string& id) -> void {
        // Ends the chain at an empty ID or at a buff met before: if 7 leads to 8 and 8 back to 7,
        // the second visit to 7 stops.
        if (id.empty() || !seen.insert(id).second) return;
        for (auto& buff : buffs->GetRecord("unBuffID", id)) {
            for (auto& effectID : Split((*buff)["effectParam"], "#"))
                for (auto& effect : effects->GetRecord("nEffectID", effectID))
                    if (auto skill = SkillCastBy(*effect); !effectID.empty() && !skill.empty()) resualt.Add(skill);
            self(self, (*buff)["unEndAddBuffID"]);
        }
    };
    follow(follow, buffID);
}

void SkillUtil::CheckSkillValid(const CSVParser::RecordFile& skillRecordFile, const std::string& skillID, const std::string& skillLevel,
                                SkillInfo& skillInfo) {
    if (skillID == "0") return;
    SkillItem item{.SkillLv = NumberIn(skillLevel), .SkillId = NumberIn(skillID)};
    for (auto& record : skillRecordFile.GetRecord("nSkillID", std::to_string(item.SkillId))) {
        // An empty cell counts as 1. A cell that is no number is logged and gives no value, which
        // drops the row.
        auto count = [&](const char* column, const char* fault) {
            const std::string cell = (*record)[column];
            const auto number = cell.empty() ? 1 : ToInteger(cell);
            if (!number) LogError(Format("{}，技能ID:{}，{}:{}", fault, item.SkillId, column, cell));
            return number;
        };
        const auto hits = count("Multistage", "多段受击表现配置错误");
        const auto repeats = hits ? count("nSkillRepeatCnt", "重复连击配置错误") : std::nullopt;
        const std::string path = (*record)["strPath"];
        if (!repeats || path.empty() || ignoreSkill.contains(path)) continue;
        // A later usable row overwrites an earlier one, so a skill yields at most one item, with
        // the last row's values.
        item.HitCount = int(*hits);
        item.SegmentCount = int(*repeats);
        item.ResPath = path;
    }
    if (!item.ResPath.empty()) skillInfo.items.Add(item);
}

// ---- slots ---------------------------------------------------------------------------------------------------------------------

template<class T> static T& Kept(std::optional<T>& cache, T first) { return cache ? *cache : cache.emplace(std::move(first)); }

// The fields fill the list on the first call only; later calls return the kept list, even if the
// fields have changed since.
auto SomeCustomClass::heroIDList() -> Slots<int>& { return Kept(curHeroIDList, {Pos_1, Pos_2, Pos_3, Pos_4, Pos_5, Pos_6}); }
auto SomeCustomClass::pathList() -> Slots<std::string>& { return Kept(curPahtList, {Path_1, Path_2, Path_3, Path_4, Path_5, Path_6}); }
auto SomeCustomClass::prefabList() -> Slots<Ref<Template>>& {
    return Kept(curPrefabList, {prefab_1, prefab_2, prefab_3, prefab_4, prefab_5, prefab_6});
}

// A path or template written straight to its field after the list was first asked for is lost
// here, because the list overwrites it.
void SomeCustomClass::Update() {
    curHeroIDList = {Pos_1, Pos_2, Pos_3, Pos_4, Pos_5, Pos_6};
    // tuple_cat turns the array into a tuple, which std::tie can be assigned from.
    std::tie(Path_1, Path_2, Path_3, Path_4, Path_5, Path_6) = std::tuple_cat(pathList());
    std::tie(prefab_1, prefab_2, prefab_3, prefab_4, prefab_5, prefab_6) = std::tuple_cat(prefabList());
}
