#pragma once
#include "minigames/games/races_and_runners/midrevanto/App.h"

// A level is a text file, leveldata0.json for the first. Its lists are parallel: entry i of each belongs to thing i.
namespace MiDrevanto {

struct GroundData {
    int heroLv = 0;  // not used
    List<int> lenList, trackTypeList;
    List<Vector3> posList, scaleList;
};
struct MonsterData {
    List<Vector3> posList;
    List<int> lvList, increasedNumList, typeList;
};
struct ObstacleData {
    List<Vector3> posList;
    List<int> eulerAngleYList, typeList;
};
struct PropData {
    List<Vector3> posList;
    List<float> duringList;
    List<Vector3> eulerAngleList;
    List<int> typeList;
};
struct GameData {
    int heroLv = 0, bossLv = 50;
    GroundData groundData;
    MonsterData monsterData;
    ObstacleData obstacleData;
    PropData propData;

    void Check() const;  // throws Error for what no level can be built of
};

// Reads levels, and hands what stands in them to the managers below it.
class LevelData : public Component {
public:
    int level = 0, heroDefaultLevel = 1, bossLevel = 50;
    std::string levelDataJson;
    std::map<int, std::string> lvJson;  // those read since the game was opened
    tq::Loader loader;

    void Init(tq::Loader load) { loader = std::move(load); }
    void LoadLevelData(int level, Callback<void()> cb);
    void SetData(const std::string& json, Callback<void()> cb);
};

// The same for the developers' level editor, from a file of the device.
class LevelData1 : public Component {
public:
    int level = 0, heroDefaultLevel = 1, bossLevel = 50;

    void LoadLevelData(int mLevel);
    std::string ReadJSON(const std::string& path) const;  // its first line
};

}
