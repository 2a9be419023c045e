/*
 * Opens a level: brightens the ambient light, builds the level's template, then loads a table and
 * passes the matching row to the level's manager. The steps are chained by callbacks, because the
 * row can be applied only once the manager exists. The level number is kept in currLevelID, which
 * the level itself may overwrite and from which Reset starts again.
 */
#include "minigames/games/races_and_runners/blivorn/BlivornEnter.h"
#include "engine/draw/lighting.h"
#include "minigames/games/races_and_runners/blivorn/GameManagerBlivorn.h"
#include "minigames/kits/race/Text2DOutline.h"
#include "minigames/kits/race/Tweenable.h"

using namespace engine;

DESCRIBE(Blivorn::GetLevelPath) {
    STATICS(prePath, endPath, midPath, levelName)
    METHODS(GetPathByID)
}
DESCRIBE(Blivorn::GetABPath_CSV) {
    STATICS(prePath, name)
    METHODS(GetCSVPath)
}
DESCRIBE(Blivorn::CSVDataLoader::CSVABData) {
    FIELDS(Level, PlayerMaxCollectNeedTime, RedEnemyMaxCollectNeedTime, GreenEnemyMaxCollectNeedTime, PurpleEnemyMaxCollectNeedTime,
           PlayerMoveSpeed, RedEnemyMoveSpeed, GreenEnemyMoveSpeed, PurpleEnemyMoveSpeed, AllCharacterSnowBallRotateSpeed)
}
DESCRIBE(Blivorn::CSVDataLoader, Object) {
    STATE(CSVDataList)
    VIEWS(Instance)
    METHODS(LoadCSVData)
}
DESCRIBE(Blivorn::BlivornEnter, kits::LoggingEntry) {
    STATE(currLevelID, Colors, factor, colorins, mincolors)
    VIEWS(Instance)
    METHODS(Succeed)
}

namespace Blivorn {

static const bool kit = [] {
    race::Carry("Blivorn");
    race::Carry("Blivorn", {&classOf<race::TweenAlpha>, &classOf<race::TweenColor>, &classOf<race::Text2DOutline>});
    return true;
}();

std::string GetLevelPath::prePath = "dezororevo/blivorn/prefab/pfscenes/", GetLevelPath::endPath = ".prefab", GetLevelPath::midPath,
            GetLevelPath::levelName = "level";
std::string GetABPath_CSV::prePath = "dezororevo/blivorn/data/", GetABPath_CSV::name = "levelinfomations.csv";

std::string GetLevelPath::GetPathByID(int id) {
    // Pads to two digits: 7 gives "level07" and 12 gives "level12". midPath is shared and keeps
    // the name from the latest call.
    midPath = Format("{}{}{}", levelName, id < 10 ? "0" : "", id);
    LogInfo(prePath + midPath + endPath);
    return prePath + midPath + endPath;
}

void BlivornEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    currLevelID = level;
    // The old light is saved before the next line replaces it. With a factor of about 3.14 a
    // channel of 0.2 becomes about 0.63; alpha is set to 1, not scaled.
    mincolors = Colors = RenderSettings::ambientLight;
    RenderSettings::ambientLight = colorins = {Colors.r * factor, Colors.g * factor, Colors.b * factor, 1};
    LoadTemplate(GetLevelPath::GetPathByID(level), [this](auto t) {
        BuildLevel(t);
        LogInfo("执行");
        // Loaded after BuildLevel, because ApplyTable gives up when there is no manager.
        Load<TextAsset>(GetABPath_CSV::GetCSVPath(), [this](auto table) { ApplyTable(table); });
    });
}

void BlivornEnter::ApplyTable(Ref<TextAsset> table) {
    auto rows = CSVDataLoader::Instance();
    rows->LoadCSVData(table);
    auto manager = GameManagerBlivorn::instance;
    // Levels count from 1 and rows from 0, so level 3 reads row 2. Outside the table the racers
    // keep the values they have.
    if (levelId < 1 || levelId > rows->CSVDataList.count() || !manager) return;
    auto& row = rows->CSVDataList[levelId - 1];
    // This call comes first because it fills enemyCon, which the speed call below loops over.
    manager->SetPlayerAndEnemyCollectTime(row.PlayerMaxCollectNeedTime, row.RedEnemyMaxCollectNeedTime, row.GreenEnemyMaxCollectNeedTime,
                                          row.PurpleEnemyMaxCollectNeedTime);
    manager->SetPlayerAndEnemyMoveSpeedAndSnowRotate(row.PlayerMoveSpeed, row.RedEnemyMoveSpeed, row.GreenEnemyMoveSpeed,
                                                     row.PurpleEnemyMoveSpeed, row.AllCharacterSnowBallRotateSpeed);
}

void BlivornEnter::Reset() {
    levelId = currLevelID;
    LoggingEntry::Reset();
}
void BlivornEnter::Pause() {
    LoggingEntry::Pause();
    StopTime();
}
void BlivornEnter::Resume() {
    LoggingEntry::Resume();
    GoOn();
}
void BlivornEnter::EndPlay() {
    // Stops the racers without starting the manager's End routine, so no result comes from here.
    if (auto manager = GameManagerBlivorn::instance) manager->StopRacers();
}

}
