#include "minigames/games/races_and_runners/prindovel/LevelData.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "minigames/host/GameEntry.h"

using namespace engine;

DESCRIBE(Prindovel::GoodsType) { VALUES(Prop, Obstacle) }
DESCRIBE(Prindovel::PropType) { VALUES(None, Diamond, Box) }
DESCRIBE(Prindovel::RoadType) { VALUES(City, SpaceRound, SpaceTriangle) }
DESCRIBE(Prindovel::LevelData, DataAsset) {
    FIELDS(rawData, levelName, levelIndex, music)
    STATE(levelCell)
    METHODS(GetCells, GetCellCount, GetOver, GetPropOver, IsPropOrObstacle, IsEmpty)
}
DESCRIBE(Prindovel::LevelManager, Component) {
    FIELDS(levelDataList)
    STATE(levelIndexDic)
    VIEWS(Instance)
    METHODS(GetLevel, GetCells, GetOver, GetPropOver, GetLevelData)
}
DESCRIBE(Prindovel::LevelInfo) { FIELDS(name, author, difficulty) }
DESCRIBE(Prindovel::LevelDefine) { CONSTANTS(LEVEL_INFOS) }
DESCRIBE(Prindovel::ExcelConfig, DataAsset) { FIELDS(excelRoot, levelDataRoot) }
DESCRIBE(Prindovel::GameData) {
    STATICS(levelName, levelIndex, levelMusic, roadType, score, jewel, star, comboCount, hitCount, missCount, energyCount, boxPropCount,
            starValue)
    VIEWS(isSuper)
    METHODS(Reset)
}
DESCRIBE(Prindovel::UserData) {
    FIELDS(starData, jewel)
    METHODS(SaveData, CloneTo)
}

namespace Prindovel {

const List<LevelInfo> LevelDefine::LEVEL_INFOS = {
    {"pasquell", "Unknown artist", 0}, {"dorrivet", "Unknown artist", 1}, {"trumbelo", "Unknown artist", 2}};

// ---- a level -------------------------------------------------------------------------------------------------------------------

void LevelData::OnLoad() {
    if (rawData.empty()) return LogInfo("levelName:" + levelName);
    if (!levelCell.empty()) return;
    bool clean = true;
    for (auto& row : rawData) {
        List<int> cells;
        for (auto& cell : Split(row, ",")) {
            const auto value = ToInteger(cell);
            clean &= value.has_value();
            cells.Add(int(value.value_or(0)));
        }
        levelCell.Add(std::move(cells));
    }
    if (!clean) LogError(Format("the level {} has cells that are no whole numbers: they stay empty", levelName));
}

List<int> LevelData::GetCells(float z) const {
    const float row = std::ceil(z);
    return row >= 0 && row < GetOver() ? levelCell[int(row)] : List<int>();
}
int LevelData::GetCellCount(int id) const {
    int count = 0;
    for (auto& row : levelCell) count += int(std::ranges::count(row, id));
    LogInfo(Format("GetCellCount:{}", count));
    return count;
}
float LevelData::GetPropOver() const {
    for (int row = levelCell.count() - 1; row > 0; --row)
        if (std::ranges::any_of(levelCell[row], IsPropOrObstacle)) return float(row);
    return 0;
}

void LevelManager::Init() {
    for (auto& level : levelDataList) {
        LogInfo(Format("tmpLevelData:{},{}", level->levelIndex, level->levelName));
        if (!levelIndexDic.emplace(level->levelIndex, level).second) LogError(Format("two levels have the index {}", level->levelIndex));
    }
}
Ref<LevelData> LevelManager::GetLevel(int levelId) const {
    const auto i = levelIndexDic.find(levelId);
    return i == levelIndexDic.end() ? Ref<LevelData>() : i->second;
}
List<int> LevelManager::GetCells(int levelIndex, float z) const {
    const auto level = GetLevel(levelIndex);
    return level ? level->GetCells(z) : List<int>();
}
float LevelManager::GetOver(int levelIndex) const {
    const auto level = GetLevel(levelIndex);
    return level ? level->GetOver() : 0;
}
float LevelManager::GetPropOver(int levelIndex) const {
    const auto level = GetLevel(levelIndex);
    return level ? level->GetPropOver() : 0;
}

// ---- what the player reaches -----------------------------------------------------------------------------------------------------

void GameData::Choose(const LevelData& level) {
    constexpr int Box = int(GoodsType::Prop) * 1000 + int(PropType::Box);
    levelName = level.levelName;
    levelIndex = level.levelIndex;
    levelMusic = level.music;
    starValue = level.GetCellCount(Box);
}
void GameData::Reset() {
    LogInfo("GameData Reset");
    score = jewel = star = comboCount = hitCount = missCount = energyCount = boxPropCount = 0;
    isSuper(false);
}

constexpr const char* Key = "DATA_UserData";

void UserData::Init() {
    if (const auto stored = tq::StoredRecord<UserData>(Preferences::GetText(Key))) stored->CloneTo(*this);
}
void UserData::SaveData() const { Preferences::SetText(Key, ToJson(*this).Write()); }
void UserData::CloneTo(UserData& other) const {
    other.starData = starData;
    other.jewel = jewel;
}

}
