/*
 * Turns a level's JSON text into the lists that the ground, monster, obstacle and prop managers
 * work from. Both loaders pass their text through Read, which parses and checks it, and then
 * through Distribute, which writes to App and to the managers below the loader's object. The check
 * comes before anything is handed out, so text that fails it leaves the managers as they were.
 * LevelData gets its text through the loader and keeps it by level number; LevelData1 reads from
 * disk and leaves errors to its caller.
 */
#include "minigames/games/races_and_runners/midrevanto/LevelData.h"
#include <fstream>
#include "engine/data/record.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/Track.h"

using namespace engine;

DESCRIBE(MiDrevanto::GroundData) { FIELDS(heroLv, lenList, trackTypeList, posList, scaleList) }
DESCRIBE(MiDrevanto::MonsterData) { FIELDS(posList, lvList, increasedNumList, typeList) }
DESCRIBE(MiDrevanto::ObstacleData) { FIELDS(posList, eulerAngleYList, typeList) }
DESCRIBE(MiDrevanto::PropData) { FIELDS(posList, duringList, eulerAngleList, typeList) }
DESCRIBE(MiDrevanto::GameData) { FIELDS(heroLv, bossLv, groundData, monsterData, obstacleData, propData) }
DESCRIBE(MiDrevanto::LevelData, Component) {
    FIELDS(level, heroDefaultLevel, bossLevel)
    STATE(levelDataJson, lvJson, loader)
    METHODS(Init, LoadLevelData, SetData)
}
DESCRIBE(MiDrevanto::LevelData1, Component) {
    FIELDS(level, heroDefaultLevel, bossLevel)
    METHODS(LoadLevelData, ReadJSON)
}

namespace MiDrevanto {

// Small enough to be exact as a float too, which matters where the boss's life is turned into a
// share of its level.
constexpr int HighestLevel = 1'000'000;

void GameData::Check() const {
    // Counts the entries equal to the first: {5, 5, 4} gives 2 of 3 and throws.
    const auto parallel = [](const char* what, std::initializer_list<int> counts) {
        if (std::ranges::count(counts, *counts.begin()) != int(counts.size()))
            throw Error(Format("the lists of {} differ in length", what));
    };
    // Both bounds are allowed values.
    const auto within = [](const char* what, const List<int>& values, int least, int most) {
        for (int v : values)
            if (v < least || v > most) throw Error(Format("{} {} is not within {} and {}", what, v, least, most));
    };
    // These names are bound by the order of the struct's fields, so a field added or moved there
    // has to be followed here. The underscore stands for the ground's own heroLv.
    const auto& [_, lengths, segments, places, scales] = groundData;
    const auto& [at, levels, gains, monsters] = monsterData;
    // Scales may be left out altogether: an empty list counts as matching, and Distribute fills it
    // up later. A list that is only partly filled throws.
    parallel("groundData", {lengths.count(), segments.count(), places.count(), scales.empty() ? places.count() : scales.count()});
    parallel("monsterData", {at.count(), levels.count(), gains.count(), monsters.count()});
    parallel("obstacleData", {obstacleData.posList.count(), obstacleData.eulerAngleYList.count(), obstacleData.typeList.count()});
    parallel("propData",
             {propData.posList.count(), propData.duringList.count(), propData.eulerAngleList.count(), propData.typeList.count()});
    // The ground's other lists are known to be as long as this one by now, so one test covers
    // them.
    if (lengths.empty()) throw Error("there is no track");
    within("heroLv", {heroLv}, 0, HighestLevel);
    within("bossLv", {bossLv}, 1, HighestLevel);
    within("a monster's level", levels, 0, HighestLevel);
    within("what a monster brings", gains, 0, HighestLevel);
    within("a segment's length", lengths, 0, MostPieces);
    within("a segment's type", segments, 0, 7);
    within("a monster's type", monsters, 0, 3);
    // GenObstacle halves this number to pick one of its three models, so a higher limit here needs
    // more models there.
    within("an obstacle's type", obstacleData.typeList, 0, 5);
    within("a prop's type", propData.typeList, 0, 6);
}

// Hands the lists to the managers below that object. The editor's levels keep the segments' scales that are there.
static void Distribute(const Ref<SceneObject>& object, const GameData& data, bool editor) {
    // Life and level of the boss start from the same number, so with bossLv 50 the life bar begins
    // at 50 / 50, which is full.
    App::heroLv = data.heroLv;
    App::bossLife = data.bossLv;
    On<Monster>(App::boss)->mLevel(data.bossLv);

    const auto ground = object->GetComponentInChildren<GroundManager>();
    // Copied first, because the assignment below replaces scaleList along with the other lists.
    const auto scales = ground->scaleList;
    // The cast limits the assignment to the data part of the manager; its pools and other fields
    // stay untouched. The same goes for the three below.
    static_cast<GroundData&>(*ground) = data.groundData;
    // Outside the editor a missing list gets one default entry for each position, so that it can
    // be indexed like the others.
    if (editor) ground->scaleList = scales;
    else if (ground->scaleList.empty()) ground->scaleList.resize(ground->posList.size());
    static_cast<MonsterData&>(*object->GetComponentInChildren<MonsterManager>()) = data.monsterData;
    static_cast<ObstacleData&>(*object->GetComponentInChildren<ObstacleManager>()) = data.obstacleData;
    static_cast<PropData&>(*object->GetComponentInChildren<PropManager>()) = data.propData;
}

// Throws Error for data that Check turns down; the file name made here only tells which level is
// meant, nothing is opened.
static GameData Read(const std::string& json, int level) {
    const std::string file = Format("leveldata{}.json", level);
    auto data = FromJson<GameData>(Json::Parse(json, file), {.file = file});
    data.Check();
    return data;
}

// Without a loader it logs and returns, and cb is not called. A text read before is used at once,
// so cb may run before this returns; otherwise it runs when the file has come.
void LevelData::LoadLevelData(int wanted, Callback<void()> cb) {
    level = wanted;
    if (!loader) return LogError("loader未传进来");
    LogInfo(Format("[加载关卡数据] >> {}", level));
    if (const auto read = lvJson.find(level); read != lvJson.end()) {
        levelDataJson = read->second;
        return SetData(levelDataJson, cb);
    }
    LoadBy<TextAsset>(loader, Format("dezororevo/midrevanto/data/gamedata/leveldata{}.json", level),
                      [self = Ref(this), wanted, cb](Ref<TextAsset> file) {
                          // Stored under the number that was asked for rather than under level,
                          // which another call may have changed while the file was loading.
                          self->levelDataJson = self->lvJson[wanted] = file->text;
                          self->SetData(file->text, cb);
                      });
}

// An Error ends it with a log entry: cb is not called and the managers keep their old lists. On
// success cb comes last, when all the lists are in place.
void LevelData::SetData(const std::string& json, Callback<void()> cb) {
    GameData data;
    try {
        data = Read(json, level);
    } catch (const Error& e) {
        return LogError(Format("the data of level {} can't be used: {}", level, e.what()));
    }
    heroDefaultLevel = data.heroLv;
    bossLevel = data.bossLv;
    Distribute(object, data, false);
    // The label is switched on just while its text is written and ends up hidden.
    const auto label = App::boss->Find("Level");
    label->object->SetActive(true);
    label->object->GetComponentInChildren<Text>()->text(Lang(30510006, bossLevel));
    label->object->SetActive(false);
    LogInfo("数据读取完成");
    cb.Try();
}

// Unlike LevelData it catches nothing, keeps no texts and leaves the boss's label showing.
void LevelData1::LoadLevelData(int mLevel) {
    level = mLevel;
    LogInfo(Format("[加载关卡数据] >> {}", level));
    const auto data = Read(ReadJSON(Format("././gameData/levelData{}.json", level)), level);
    heroDefaultLevel = data.heroLv;
    bossLevel = data.bossLv;
    Distribute(object, data, true);
    const auto label = App::boss->Find("Level")->object;
    label->SetActive(true);
    label->GetComponent<TextMesh>()->text = Lang(30510006, bossLevel);
    LogInfo("数据读取完成");
}

// The whole JSON has to stand on one line, as the rest is not read. A file that can't be opened
// yields an empty string, which then goes to the parser.
std::string LevelData1::ReadJSON(const std::string& path) const {
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

}
