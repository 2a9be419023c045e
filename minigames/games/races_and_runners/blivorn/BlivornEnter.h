#pragma once
#include "minigames/kits/race/Utilities.h"
#include "minigames/kits/small/Entries.h"

// Blivorn: racers roll snowballs, turn the snow into stairs, bridges and slopes of their colour, and race to the finish.
namespace Blivorn {
using namespace engine;

struct GetLevelPath {
    static std::string prePath, endPath, midPath, levelName;
    static std::string GetPathByID(int id);
};
struct GetABPath_CSV {
    static std::string prePath, name;
    static std::string GetCSVPath() { return prePath + name; }
};

// A level's racers: seconds until a snowball is full, and speeds.
struct CSVABData {
    int Level = 0;
    float PlayerMaxCollectNeedTime = 0, RedEnemyMaxCollectNeedTime = 0, GreenEnemyMaxCollectNeedTime = 0, PurpleEnemyMaxCollectNeedTime = 0;
    float PlayerMoveSpeed = 0, RedEnemyMoveSpeed = 0, GreenEnemyMoveSpeed = 0, PurpleEnemyMoveSpeed = 0;
    float AllCharacterSnowBallRotateSpeed = 0;  // degrees a second
};
class CSVDataLoader : public race::LevelTable<CSVDataLoader, CSVABData> {
public:
    using CSVABData = Blivorn::CSVABData;
};

class BlivornEnter : public kits::LoggingEntry, public tq::Singleton<BlivornEnter> {
public:
    int currLevelID = 0;                // the level that Reset opens; the level itself may set it
    Color Colors, colorins, mincolors;  // the ambient light: the host's, the level's, and the one to put back
    float factor = 3.1383364f;          // how much brighter a level is

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Succeed() { Report(true); }

private:
    void EndPlay() override;
    void ApplyTable(Ref<TextAsset> table);
};

}
