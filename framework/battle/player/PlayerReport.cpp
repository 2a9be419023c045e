// The calls by which scripts describe a battle.
#include "engine/draw/sprite.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/episodes/EffectEpisodes.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/episodes/HudEpisodes.h"
#include "framework/battle/episodes/RoundEpisodes.h"
#include "framework/battle/episodes/SceneEpisodes.h"
#include "framework/battle/episodes/StageEpisodes.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleOutsideSkillManager.h"

namespace Dravo::Battle {

// ---- the battle ----------------------------------------------------------------------------------------------------------------

void BattlePlayer::BattleBegin(Text mapres) {
    REPLACEABLE(BattleBegin, mapres);
    SetLayout(mapres, -1);
    backgroundLoader->path.clear();
}
void BattlePlayer::BattleBegin(int stageType) {
    REPLACEABLE(BattleBegin, stageType);
    BattleBegin(-1, stageType);
}
void BattlePlayer::BattleBegin(int id, int stageType) {
    REPLACEABLE(BattleBegin, id, stageType);
    SetLayout("auto", id);
    backgroundLoader->path.clear();
    battleStageType = stageType;
}
void BattlePlayer::SetLayout(Text path, int id) {
    REPLACEABLE(SetLayout, path, id);
    layoutLoader->path = path;
    layoutLoader->layoutID = id;
}
void BattlePlayer::SetLayoutOccupiedPosition(int pos) {
    REPLACEABLE(SetLayoutOccupiedPosition, pos);
    layoutLoader->OccupiedPosition(pos);
}
void BattlePlayer::SetBackground(Text path, float Yoffset) {
    REPLACEABLE(SetBackground, path, Yoffset);
    backgroundLoader->path = path;
    backgroundLoader->Yoffset = Yoffset;
}
void BattlePlayer::SetBackgroundScenePath(Text path) {
    REPLACEABLE(SetBackgroundScenePath, path);
    backgroundLoader->scenePath = path;
}
void BattlePlayer::InitializeRandom(int seed) {
    REPLACEABLE(InitializeRandom, seed);
    random = std::make_shared<BattleRandom>(seed);
}
int BattlePlayer::RandomRange(int min, int max) {
    REPLACEABLE(RandomRange, min, max);
    if (!random) throw Error("RandomRange needs InitializeRandom first");
    return random->Range(min, max);
}
void BattlePlayer::EnableSimpleShadow(bool enable) {
    REPLACEABLE(EnableSimpleShadow, enable);
    isSimpleShadow = enable;
}
void BattlePlayer::SetSkillEffectLevel(int value) {
    REPLACEABLE(SetSkillEffectLevel, value);
    effect_level = value;
}
void BattlePlayer::SetUseMeshSimplify(bool v) {
    REPLACEABLE(SetUseMeshSimplify, v);
    useMeshSimplify = v;
}
bool BattlePlayer::GetUseMeshSimplify() {
    REPLACEABLE(GetUseMeshSimplify);
    return useMeshSimplify;
}
void BattlePlayer::SetBubbleFontSize(int size) {
    REPLACEABLE(SetBubbleFontSize, size);
    fontSize = size;
}
void BattlePlayer::SetInfinityBattle(bool flag) {
    REPLACEABLE(SetInfinityBattle, flag);
    infinityBattleFlag = flag;
}
bool BattlePlayer::EnableInterruptSkillBySelf() const {
    REPLACEABLE(EnableInterruptSkillBySelf);
    return bInterruptSkillBySelf;
}
void BattlePlayer::EnableInterruptSkillBySelf(bool value) {
    REPLACEABLE(EnableInterruptSkillBySelf, value);
    bInterruptSkillBySelf = value;
}
void BattlePlayer::SetMaskEnable(bool enable) {
    REPLACEABLE(SetMaskEnable, enable);
    if (mask) mask->object->SetActive(enable);
}
void BattlePlayer::SetMaskAlpha(float value) {
    REPLACEABLE(SetMaskAlpha, value);
    maskColor.a = value;
    if (mask) mask->color = maskColor;
    SetMaskEnable(value > 0);
}
void BattlePlayer::InsertSkillDetail(uint32_t casterID, Text skillName, const List<Color>& keyColor, Text imageName) {
    REPLACEABLE(InsertSkillDetail, casterID, skillName, keyColor, imageName);
    BattleOutsideSkillManager::SetSkillInfoData(casterID, skillName, keyColor, imageName);
}
void BattlePlayer::BattleEnd() { REPLACEABLE(BattleEnd); }
void BattlePlayer::InitializeDimPlane() { REPLACEABLE(InitializeDimPlane); }
void BattlePlayer::Reset(uint32_t casterID, Text resrouce) { REPLACEABLE(Reset, casterID, resrouce); }
void BattlePlayer::InsertOutsideSkill(uint32_t casterID, Text skillName, const List<Color>& keyColor, Text imageName) {
    REPLACEABLE(InsertOutsideSkill, casterID, skillName, keyColor, imageName);
}

// ---- actors --------------------------------------------------------------------------------------------------------------------

Ref<Role> BattlePlayer::NewRole(Roles& among, uint32_t id) {
    if (among.contains(id)) throw Error(Format("the id {} is in the battle already", id));
    const auto role = factory->CreateRole(this);
    role->EnableSimpleShadow(isSimpleShadow);
    return among[id] = role;
}

void BattlePlayer::RegisterActor(uint32_t id, int pos, Text res, float deformation) {
    REPLACEABLE(RegisterActor, id, pos, res, deformation);
    NewRole(roles, id)->Init(id, res, pos, deformation);
    layoutLoader->OccupiedPosition(pos);
}
void BattlePlayer::RegisterWeapon(uint32_t id) {
    REPLACEABLE(RegisterWeapon, id);
    NewRole(weapons, id)->Init(id);
}
void BattlePlayer::RegisterSummoned(uint32_t id, uint32_t master, Text res) {
    REPLACEABLE(RegisterSummoned, id, master, res);
    const auto summoner = GetRole(master);
    if (!summoner) throw Error(Format("the summoned unit {} has no master {} in the battle", id, master));
    NewRole(weapons, id)->Init(id, res, summoner);
}

void BattlePlayer::SetActorHudData(uint32_t id, double hp, int mp, double maxhp, int maxmp, int level, Text faction, bool isLargeHp,
                                   int hpLayer, bool isBoss) {
    REPLACEABLE(SetActorHudData, id, hp, mp, maxhp, maxmp, level, faction, isLargeHp, hpLayer, isBoss);
    if (roles.contains(id)) roles[id]->SetHud(id, hp, mp, maxhp, maxmp, level, faction, isLargeHp, hpLayer, isBoss);
}
void BattlePlayer::SetActorBossHpData(uint32_t id, double hpStart, double hpEnd) {
    REPLACEABLE(SetActorBossHpData, id, hpStart, hpEnd);
    if (roles.contains(id)) roles[id]->SetBossData(hpStart, hpEnd);
}
void BattlePlayer::SetActorBubbleData(uint32_t id, Text heroName, int starLv, Text info1, Text info2, int campID, Text words) {
    REPLACEABLE(SetActorBubbleData, id, heroName, starLv, info1, info2, campID, words);
    if (roles.contains(id)) roles[id]->SetBubbleData(heroName, starLv, info1, info2, campID, words);
}

static Ref<Role> LookUp(const BattlePlayer::Roles& among, uint32_t id, bool warn, const char* kind) {
    if (const auto found = among.find(id); found != among.end()) return found->second;
    if (warn) Base::GameObjectPool::PrintWarning(Format("No {} in battle which id == {}", kind, id));
    return nullptr;
}

Ref<Role> BattlePlayer::GetRole(uint32_t id, bool warn) {
    REPLACEABLE(GetRole, id, warn);
    return id >= FirstWeaponId ? GetWeapon(id, warn) : LookUp(roles, id, warn, "pal");
}
Ref<Role> BattlePlayer::GetWeapon(uint32_t id, bool warn) {
    REPLACEABLE(GetWeapon, id, warn);
    return LookUp(weapons, id, warn, "weaponPal");
}
Ref<Role> BattlePlayer::GetSummonByPos(int Pos) {
    REPLACEABLE(GetSummonByPos, Pos);
    for (auto& [id, unit] : weapons)
        if (unit->position == Pos) return unit;
    return nullptr;
}

List<Ref<Role>> BattlePlayer::AllRoles() const {
    List<Ref<Role>> all;
    for (auto* side : {&roles, &weapons})
        for (auto& [id, role] : *side) all.Add(role);
    return all;
}

// ---- episodes of their own -----------------------------------------------------------------------------------------------------

template<class T> Ref<T> BattlePlayer::Take() { return As<T>(factory->CreateEpisode(&classOf<T>, this)); }

template<class T> Ref<T> BattlePlayer::Enlist(Episodes& list) {
    const auto episode = Take<T>();
    list.Add(episode);
    return episode;
}

template<class T> Ref<T> BattlePlayer::Open(Episodes& list) {
    const auto episode = Enlist<T>(list);
    currentAction = episode;
    return episode;
}

void BattlePlayer::SetupPrelude(Text path) {
    REPLACEABLE(SetupPrelude, path);
    Open<EpisodeLudus>(prelude)->res = path;
}
void BattlePlayer::SetupPreludeCutscene(Text resrouce) {
    REPLACEABLE(SetupPreludeCutscene, resrouce);
    Open<EpisodeCutscene>(prelude)->res = resrouce;
}
void BattlePlayer::SetupContainer(const Callback<void()>& action) {
    REPLACEABLE(SetupContainer, action);
    Open<EpisodeContainer>(prelude)->action = action;
}
void BattlePlayer::SetupPostlude(Text path) {
    REPLACEABLE(SetupPostlude, path);
    Open<EpisodeLudus>(postlude)->res = path;
}
void BattlePlayer::SetupPostludeCutscene(Text resrouce) {
    REPLACEABLE(SetupPostludeCutscene, resrouce);
    Open<EpisodeCutscene>(postlude)->res = resrouce;
}
void BattlePlayer::SetupCutscene(Text resrouce) {
    REPLACEABLE(SetupCutscene, resrouce);
    Open<EpisodeCutscene>(episodes)->res = resrouce;
}

void BattlePlayer::RoundStart(int round, int reportIndex, float minDuring) {
    REPLACEABLE(RoundStart, round, reportIndex, minDuring);
    const auto e = Open<EpisodeRoundStart>(episodes);
    e->round = round;
    e->reportIndex = reportIndex;
    e->minDuring = minDuring;
}
void BattlePlayer::RoundEnd(int reportIndex) {
    REPLACEABLE(RoundEnd, reportIndex);
    Open<EpisodeRoundEnd>(episodes)->reportIndex = reportIndex;
}

void BattlePlayer::SetupSuspend(uint32_t casterID, Text resource) {
    REPLACEABLE(SetupSuspend, casterID, resource);
    const auto e = Open<EpisodeSuspend>(episodes);
    e->caster = casterID;
    e->res = resource;
}
void BattlePlayer::SetupSuspendNew(uint32_t casterID, Text resource, const Callback<bool()>& function) {
    REPLACEABLE(SetupSuspendNew, casterID, resource, function);
    const auto e = Open<EpisodeSuspendNew>(episodes);
    e->caster = casterID;
    e->res = resource;
    e->RegisterSuspendEndHandler(function);
}

Ref<EpisodeAction> BattlePlayer::OpenSkill(uint32_t casterID, Text resource, int reportIndex, int cameraRate, int skillId) {
    const auto e = Open<EpisodeAction>(episodes);
    e->caster = casterID;
    e->res = resource;
    e->reportIndex = reportIndex;
    e->cameraRate = cameraRate;
    e->skillId = skillId;
    return e;
}
void BattlePlayer::BeginSkill(uint32_t casterID, const ActorIds& targets, Text resource, int reportIndex, int cameraRate) {
    REPLACEABLE(BeginSkill, casterID, targets, resource, reportIndex, cameraRate);
    OpenSkill(casterID, resource, reportIndex, cameraRate, 0)->targets.Add(targets);
}
void BattlePlayer::BeginSkill(uint32_t casterID, Text resource, int reportIndex, int cameraRate) {
    REPLACEABLE(BeginSkill, casterID, resource, reportIndex, cameraRate);
    OpenSkill(casterID, resource, reportIndex, cameraRate, 0);
}
void BattlePlayer::BeginSkillNew(uint32_t casterID, const ActorIds& targets, Text resource, int reportIndex, int cameraRate, int skillId) {
    REPLACEABLE(BeginSkillNew, casterID, targets, resource, reportIndex, cameraRate, skillId);
    OpenSkill(casterID, resource, reportIndex, cameraRate, skillId)->targets.Add(targets);
}
void BattlePlayer::BeginSkillNew(uint32_t casterID, Text resource, int reportIndex, int cameraRate, int skillId) {
    REPLACEABLE(BeginSkillNew, casterID, resource, reportIndex, cameraRate, skillId);
    OpenSkill(casterID, resource, reportIndex, cameraRate, skillId);
}

void BattlePlayer::InsertHightLight(uint32_t casterID, bool enable) {
    REPLACEABLE(InsertHightLight, casterID, enable);
    const auto e = Enlist<EpisodeHighLight>(episodes);
    e->caster = casterID;
    e->IsHighLight = enable;
    if (enable) AppendBuffFx(casterID, -1, "art/effects/prefabs/characters_common/skill_common_shifang.prefab", 0);
}
void BattlePlayer::AppendBlackMask(Text res, const ActorIds& targets) {
    REPLACEABLE(AppendBlackMask, res, targets);
    const auto e = Enlist<EpisodeBlackMask>(episodes);
    e->res = res;
    e->targets = targets;
}
void BattlePlayer::SetHudAlpha(float value, const ActorIds& targets, bool isInverse) {
    REPLACEABLE(SetHudAlpha, value, targets, isInverse);
    const auto e = Enlist<EpisodeHudAlpha>(episodes);
    e->value = value;
    e->targets = targets;
    e->isInverse = isInverse;
}
void BattlePlayer::WeaponPowerChange(uint32_t casterID, uint32_t masterId, int value, int segment) {
    REPLACEABLE(WeaponPowerChange, casterID, masterId, value, segment);
    const auto e = Enlist<EpisodeWeaponHub>(episodes);
    e->caster = casterID;
    e->masterId = masterId;
    e->value = value;
}
void BattlePlayer::WeaponPowerChangeBySegment(uint32_t casterID, uint32_t masterId, int value, int segment) {
    REPLACEABLE(WeaponPowerChangeBySegment, casterID, masterId, value, segment);
    WeaponPowerChange(casterID, masterId, value, segment);
}
void BattlePlayer::AppendEpisode(Ref<Episode> episode) {
    REPLACEABLE(AppendEpisode, episode);
    if (!episode->player) episode->player = this;
    episodes.Add(episode);
}

// ---- parts of the current episode ----------------------------------------------------------------------------------------------

void BattlePlayer::SetCurrentAction(Ref<Episode> action) {
    REPLACEABLE(SetCurrentAction, action);
    currentAction = action;
}
Ref<Episode> BattlePlayer::CurrentAction() const {
    REPLACEABLE(CurrentAction);
    return currentAction;
}
void BattlePlayer::CurrentAction(Ref<Episode> value) {
    REPLACEABLE(CurrentAction, value);
    currentAction = value;
}
void BattlePlayer::EndSkill() {
    REPLACEABLE(EndSkill);
    currentAction = nullptr;
}

Ref<Episode> BattlePlayer::Current() const {
    if (!currentAction) throw Error("there is nothing to append to: begin a skill or a round first");
    return currentAction;
}

void BattlePlayer::AppendSegmentTarget(const ActorIds& targets) {
    REPLACEABLE(AppendSegmentTarget, targets);
    if (const auto action = As<EpisodeAction>(currentAction)) action->targets.Add(targets);
}
void BattlePlayer::AppendSegmentTarget(const ActorIds& targets, const ActorIds& allHitTargets) {
    REPLACEABLE(AppendSegmentTarget, targets, allHitTargets);
    if (const auto action = As<EpisodeAction>(currentAction)) {
        action->targets.Add(targets);
        action->rootSourceIds = allHitTargets;
    }
}

// A summoned unit is hit, and dies, with its master.
Ref<EpisodeAction> BattlePlayer::AppendAction(uint32_t target, Text res, int segment) {
    REPLACEABLE(AppendAction, target, res, segment);
    auto append = [&](uint32_t caster) {
        const auto e = Take<EpisodeAction>();
        e->caster = caster;
        e->res = res;
        Current()->AppendSubEpisode(e, segment);
        return e;
    };
    const auto action = append(target);
    const bool shared = target < FirstWeaponId && (res.find("die") != std::string::npos || res.find("hit") != std::string::npos);
    if (const auto role = shared ? GetRole(target) : nullptr; role && role->summoned) append(role->summoned->id)->mastersAction = action;
    return action;
}

void BattlePlayer::AppendCountDamage(uint32_t target, uint32_t from, double dmg, int segment) {
    REPLACEABLE(AppendCountDamage, target, from, dmg, segment);
    AppendCountDamageNew(target, from, dmg, segment, 0);
}
void BattlePlayer::AppendCountDamageNew(uint32_t target, uint32_t from, double dmg, int segment, int skillId) {
    REPLACEABLE(AppendCountDamageNew, target, from, dmg, segment, skillId);
    const auto e = Take<EpisodeCountDamage>();
    e->caster = target;
    e->from = from;
    e->damage = dmg;
    e->skillId = skillId;
    Current()->AppendSubEpisode(e, segment);
}

// A change that is too large for a whole number must not come out as its opposite.
static int Whole(double hp) { return int(BattleHud::Clamp(hp, -INT32_MAX, INT32_MAX)); }

void BattlePlayer::AppendHud(uint32_t target, double deltaHp, int deltaMp, int deltaSP, int segment, uint32_t from, double dmg) {
    REPLACEABLE(AppendHud, target, deltaHp, deltaMp, deltaSP, segment, from, dmg);
    if (target > Role::LastFighter) return;
    const auto e = Take<EpisodeHud>();
    e->caster = target;
    e->from = from;
    e->deltaHP = Whole(deltaHp);
    e->deltaMP = deltaMp;
    e->deltaSP = deltaSP;
    e->dmg = Whole(dmg);
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendNegativeHud(uint32_t target, double negativeHp, int segment) {
    REPLACEABLE(AppendNegativeHud, target, negativeHp, segment);
    const auto e = Take<EpisodeNegativeHud>();
    e->caster = target;
    e->negativeHp = negativeHp;
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendModifyMaxHp(uint32_t casterID, double maxhp, int segment) {
    REPLACEABLE(AppendModifyMaxHp, casterID, maxhp, segment);
    if (!currentAction) return;
    const auto e = Take<EpisodeMaxHp>();
    e->caster = casterID;
    e->maxhp = maxhp;
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendModifyHp(uint32_t casterID, double hp, int segment) {
    REPLACEABLE(AppendModifyHp, casterID, hp, segment);
    if (!currentAction) return;
    const auto e = Take<EpisodeHp>();
    e->caster = casterID;
    e->hp = hp;
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendRolePropChange(uint32_t casterID, int segment, double propId, double prop1, double prop2, double prop3) {
    REPLACEABLE(AppendRolePropChange, casterID, segment, propId, prop1, prop2, prop3);
    if (!currentAction) return;
    const auto e = Take<EpisodeRoleProp>();
    e->casterID = casterID;
    e->propId = propId;
    e->prop1 = prop1;
    e->prop2 = prop2;
    e->prop3 = prop3;
    Current()->AppendSubEpisode(e, segment);
}

void BattlePlayer::AppendTalkingBubble(uint32_t target, Text text, int segment, int soundID) {
    REPLACEABLE(AppendTalkingBubble, target, text, segment, soundID);
    const auto e = Take<EpisodeTalkingBubble>();
    e->caster = target;
    e->text = text;
    e->soundID = soundID;
    if (segment < 0) Current()->AppendViceEpisode(e);
    else Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendFloatText(uint32_t target, Text style, Text text, float delay, float offsetX, float offsetY, int segment,
                                   Text colors) {
    REPLACEABLE(AppendFloatText, target, style, text, delay, offsetX, offsetY, segment, colors);
    const auto e = Take<EpisodeFloatText>();
    e->caster = target;
    e->style = style;
    e->text = text;
    e->delay = delay;
    e->offset = {offsetX, offsetY};
    e->colors = colors;
    Current()->AppendSubEpisode(e, segment);
}
Ref<EpisodeMultiSegmentFloatText> BattlePlayer::AppendMultiSegmentFloatText() {
    REPLACEABLE(AppendMultiSegmentFloatText);
    const auto e = Take<EpisodeMultiSegmentFloatText>();
    Current()->AppendMultiSegmentEpisode(e);
    return e;
}
void BattlePlayer::AppendMultiSegmentFloatTextInfo(uint32_t target, Text style, Text text, float delay, float offsetX, float offsetY,
                                                   Ref<EpisodeMultiSegmentFloatText> multiFloatText, int segment, Text multiStyle) {
    REPLACEABLE(AppendMultiSegmentFloatTextInfo, target, style, text, delay, offsetX, offsetY, multiFloatText, segment, multiStyle);
    multiFloatText->AppendSegment({target, style, multiStyle, text, delay, {offsetX, offsetY}}, segment);
}

void BattlePlayer::AppendWinningStreak(uint32_t casterID, uint32_t targetId, Text assetPath, float delay, float offsetX, float offsetY,
                                       int segment) {
    REPLACEABLE(AppendWinningStreak, casterID, targetId, assetPath, delay, offsetX, offsetY, segment);
    if (!currentAction) return;
    const auto e = Take<EpisodeWinningStreak>();
    e->caster = casterID;
    e->targetId = targetId;
    e->res = assetPath;
    e->delayTime = delay;
    e->offset = {offsetX, offsetY, 0};
    Current()->AppendSubEpisode(e, segment);
}
Ref<EpisodeDim> BattlePlayer::AppendDimEffect(uint32_t casterID, const ActorIds& targetIdList, int operation, int segment) {
    REPLACEABLE(AppendDimEffect, casterID, targetIdList, operation, segment);
    if (!currentAction) return nullptr;
    const auto e = Take<EpisodeDim>();
    e->caster = casterID;
    e->targetIdList = targetIdList;
    e->operation = EpisodeDim::Operation(operation);
    Current()->AppendDimEpisode(e, segment);
    return e;
}
Ref<EpisodeRevive> BattlePlayer::AppendReviveEpisode(uint32_t casterID, const ActorIds& targetIdList, int segment) {
    REPLACEABLE(AppendReviveEpisode, casterID, targetIdList, segment);
    if (!currentAction) return nullptr;
    const auto e = Take<EpisodeRevive>();
    e->caster = casterID;
    e->targetIdList = targetIdList;
    Current()->AppendReviveEpisode(e, segment);
    return e;
}

// ---- buffs ---------------------------------------------------------------------------------------------------------------------

template<class T> void BattlePlayer::AppendBuffIcon(bool add, uint32_t casterID, int buffID, Text icon, int segment) {
    if (!currentAction) return;
    const auto e = Take<T>();
    e->caster = casterID;
    e->buffId = buffID;
    e->icon = icon;
    e->operation = add ? T::BuffOperation::Add : T::BuffOperation::Remove;
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendAddBuff(uint32_t casterID, int buffID, Text icon, int segment) {
    REPLACEABLE(AppendAddBuff, casterID, buffID, icon, segment);
    AppendBuffIcon<EpisodeBuffHud>(true, casterID, buffID, icon, segment);
}
void BattlePlayer::AppendRemoveBuff(uint32_t casterID, int buffID, int segment) {
    REPLACEABLE(AppendRemoveBuff, casterID, buffID, segment);
    AppendBuffIcon<EpisodeBuffHud>(false, casterID, buffID, "", segment);
}
void BattlePlayer::AppendAddBuffArray(uint32_t casterID, int buffID, Text icon, int segment) {
    REPLACEABLE(AppendAddBuffArray, casterID, buffID, icon, segment);
    AppendBuffIcon<EpisodeBuffArrayHud>(true, casterID, buffID, icon, segment);
}
void BattlePlayer::AppendRemoveBuffArray(uint32_t casterID, int buffID, Text icon, int segment) {
    REPLACEABLE(AppendRemoveBuffArray, casterID, buffID, icon, segment);
    AppendBuffIcon<EpisodeBuffArrayHud>(false, casterID, buffID, icon, segment);
}

void BattlePlayer::AppendBuffFx(uint32_t casterID, int sourceID, Text res, int segment) {
    REPLACEABLE(AppendBuffFx, casterID, sourceID, res, segment);
    if (!currentAction) return;
    const auto e = Take<EpisodeBuffFx>();
    e->id = casterID;
    e->sourceID = sourceID;
    e->res = res;
    Current()->AppendSubEpisode(e, segment);
}

void BattlePlayer::AppendLastingFx(bool add, uint32_t casterID, int sourceID, int buffId, int buffLevel, Text res, int segment) {
    using Operation = EpisodeBuffFxSustained::BuffOperation;
    if (!currentAction) return;
    const auto e = Take<EpisodeBuffFxSustained>();
    e->id = casterID;
    e->sourceID = sourceID;
    e->buffId = buffId;
    e->buffLevel = buffLevel;
    e->res = res;
    e->operation = add ? Operation::Add : Operation::Remove;
    Current()->AppendSubEpisode(e, segment);
}
void BattlePlayer::AppendAddSustainedBuffFx(uint32_t casterID, int sourceID, int buffId, int buffLevel, Text res, int segment) {
    REPLACEABLE(AppendAddSustainedBuffFx, casterID, sourceID, buffId, buffLevel, res, segment);
    AppendLastingFx(true, casterID, sourceID, buffId, buffLevel, res, segment);
}
void BattlePlayer::AppendRemoveSustainedBuffFx(uint32_t casterId, int buffId, int buffLevel, Text res, int segment) {
    REPLACEABLE(AppendRemoveSustainedBuffFx, casterId, buffId, buffLevel, res, segment);
    AppendLastingFx(false, casterId, -1, buffId, buffLevel, res, segment);
}

}
