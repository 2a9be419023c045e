#pragma once
#include "engine/core/asset.h"
#include "minigames/games/races_and_runners/prindovel/Singleton.h"

// The levels, the score of a run, and what the player has reached.
namespace Prindovel {

enum class GoodsType { Prop = 1, Obstacle };  // the thousands of a cell
enum class PropType { None, Diamond, Box };
enum class RoadType { City, SpaceRound, SpaceTriangle };
constexpr GoodsType GoodsOf(int cell) { return GoodsType(cell < 0 ? 0 : cell / 1000); }

// A level: a row for each unit of road, a cell for each lane. It keeps in step with the music, as the runner's speed never changes.
class LevelData : public DataAsset {
public:
    List<std::string> rawData;  // "0,0,1001,1002,2000": nothing twice, a diamond, a box, an obstacle
    std::string levelName;
    int levelIndex = 0;  // the host's level number
    std::string music;
    List<List<int>> levelCell;

    void OnLoad() override;
    List<int> GetCells(float z) const;  // the row ahead of this place; empty where there is none
    int GetCellCount(int id) const;
    float GetOver() const { return float(levelCell.count()); }
    float GetPropOver() const;  // the last row that holds anything
    static bool IsPropOrObstacle(int cellId) { return GoodsOf(cellId) == GoodsType::Prop || GoodsOf(cellId) == GoodsType::Obstacle; }
    static bool IsEmpty(int cellId) { return !IsPropOrObstacle(cellId); }
};

class LevelManager : public MonoSingleton<LevelManager> {
public:
    List<Ref<LevelData>> levelDataList;
    std::map<int, Ref<LevelData>> levelIndexDic;

    void Init() override;
    Ref<LevelData> GetLevel(int levelId) const;
    List<int> GetCells(int levelIndex, float z) const;
    float GetOver(int levelIndex) const;
    float GetPropOver(int levelIndex) const;
    const List<Ref<LevelData>>& GetLevelData() const { return levelDataList; }
};

// An entry of the level list.
struct LevelInfo {
    std::string name, author;
    int difficulty = 0;
};
struct LevelDefine {
    static const List<LevelInfo> LEVEL_INFOS;
};

// Where the tools that make the levels find their tables.
class ExcelConfig : public DataAsset {
public:
    std::string excelRoot, levelDataRoot;
};

struct GameData {
    static inline std::string levelName, levelMusic;
    static inline int levelIndex = 0;
    static inline RoadType roadType{};
    static inline int score = 0, jewel = 0, star = 0;
    static inline int comboCount = 0, hitCount = 0, missCount = 0;
    static inline int energyCount = 0;   // boxes towards the next storm
    static inline int boxPropCount = 0;  // boxes towards the stars, of starValue in the level
    static inline int starValue = 0;
    static inline bool _isSuper = false;  // the storm blows

    static bool isSuper() { return _isSuper; }
    static void isSuper(bool v) { _isSuper = v; }
    static void Choose(const LevelData& level);
    static void Reset();  // for another run of the same level
};

// The best stars of each level, and all diamonds. Only the result screen adds to them.
class UserData : public Singleton<UserData> {
public:
    std::map<std::string, int> starData;
    int jewel = 0;

    void Init() override;
    void SaveData() const;
    void CloneTo(UserData& other) const;
};

}
