/*
 * Links the host's calls to the battle scene: opening, restarting, finishing and saving. Open
 * turns the stored text into originData and then loads the table before the map, because BuildMap
 * needs the levels to check the requested one. From there Tower_Setting holds the progress, and
 * its Close and Reset callbacks lead back here. On the way out SaveProgress asks the settings to
 * save before a result is reported.
 */
#include "minigames/games/arena_battles/quorlind2/Quorlind2Enter.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_SaveTowerData) { FIELDS(PosIndex, Lv) }
DESCRIBE(Quorlind2::OutSkillData) { FIELDS(SkillID, Lv) }
DESCRIBE(Quorlind2::Tower_SaveData) { FIELDS(Gold, Gem, TowerData, BuyCount, AutoSkillID, HasAutoSkillList, OutSkillList) }
DESCRIBE(Quorlind2::Quorlind2Enter, kits::LoggingEntry) {
    STATE(SendDataCallBack, GetDataCallBack, GetServerDataStr, originData)
    VIEWS(Instance)
    METHODS(Finish, Save, StringConvertFloat)
}

namespace Quorlind2 {
using TinyStaticData::TinyLang;

void Quorlind2Enter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    auto stored = tq::StoredRecord<Tower_SaveData>(GetServerDataStr);
    originData = stored ? std::make_shared<Tower_SaveData>(*stored) : nullptr;
    // Tables of an earlier opening go first, and these go when the session ends.
    StaticPool::destory();
    AtSessionEnd([] { StaticPool::destory(); });
    Load<TextAsset>("dezororevo/quorlind2/data/static/level.csv", [this](Ref<TextAsset> table) {
        try {
            StaticPool::GetInstance()->Register(ReadLevels(table->text));
        } catch (const Error& e) {
            // A bad table ends the chain here, so no map is loaded.
            return LogError(Format("{}: {}", table->path, e.what()));
        }
        TinyLang::Load(loader, "quorlind2", [](auto texts) {
            if (texts) LogWarning("105300001=" + TinyLang::Get(105300001));
        });
        // Requested without waiting for the callback of the texts.
        LoadTemplate("dezororevo/quorlind2/prefab/scene/map.prefab", [this](auto map) { BuildMap(map); });
    });
}

void Quorlind2Enter::BuildMap(Ref<Template> map) {
    BuildLevel(map);
    if (!gameObj) return;
    KeepAcrossScenes(gameObj);
    auto setting = Tower_Setting::Instance;
    // The host counts levels from 1 and the table from 0, so level 1 looks up index 0. The check
    // comes before any progress is loaded into the settings.
    if (!setting->GetLevelData(levelId - 1)) {
        TearDown();
        return NoSuchLevel();
    }
    setting->LoadData(originData);
    setting->LevelIndex = levelId - 1;
    setting->Close = [this] { Back(); };
    setting->Reset = [this] { Again(); };
}

void Quorlind2Enter::Reset() {
    // Only a host that can supply the data again gets the full reopening. The present level is
    // torn down before the callback, which opens the next one.
    if (!GetDataCallBack) return LoggingEntry::Reset();
    LogInfo("Reset");
    BeginRun();
    TearDown();
    GetDataCallBack();
}

// Progress is saved first: the host may close the level inside "Finish".
static void SaveProgress() {
    if (auto setting = Tower_Setting::Instance) setting->Save();
}
void Quorlind2Enter::EndPlay() {
    // The battle ends first, so the save sees the state after that end.
    if (auto battle = Tower_BattleManager::Instance) battle->EndPlay();
    SaveProgress();
}
void Quorlind2Enter::Finish() {
    // Limits a run to one reported victory, however often this is called.
    if (!open() || finished()) return;
    SaveProgress();
    Report(true, "Finish");
}

void Quorlind2Enter::SetupNetAPI(tq::Setter setter, tq::Getter getter) {
    LogOrdinaryError("SetupNetAPI");
    LoggingEntry::SetupNetAPI(std::move(setter), std::move(getter));
}

void Quorlind2Enter::Save(SharedRef<Tower_SaveData> saveData) {
    const std::string json = ToJson(*saveData).Write();
    LogInfo("设置游戏数据" + json);
    SendDataCallBack.Try(json);
}

float Quorlind2Enter::StringConvertFloat(const std::string& str) { return float(ToNumber(str).value_or(0)); }

}
