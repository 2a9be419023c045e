#pragma once
#include "minigames/kits/component/TrelmGame.h"

namespace trelm {

// A table as the games write it: line 0 is free, line 1 names the columns, and later lines with as many cells are rows.
// No quoting, no trimming.
struct DataTable {
    List<std::string> columns;
    List<List<std::string>> rows;
};
DataTable ConvertCSVtoDataTable(std::string_view text);
int WholeNumber(std::string_view cell);  // blanks around it aside; throws Error

// The settings of the old games.
class GameConfig : public DataAsset {
public:
    std::string gameVersion = "v0.0.1";  // begins the keys of all that is stored
    int maxLevel = 48;
    float camTranTime = 1, popTranTime = 0.35f;
    Vector3 copyOffset{0, 0, 3};
    float maxX = 25, maxY = 15, minY = -10;            // how far the camera may be moved
    float camMaxOrthoSize = 33, camMinOrthoSize = 10;  // fields of view, in degrees
    float shadowDistance = 50;
};

struct PlayerData {
    bool isCompletedTutorialOne = false;
};

// The base of the newer games' settings: the player's stored record.
class ConfigMgr : public TrelmMonoSingleton {
public:
    SharedRef<PlayerData> playerData;
    std::string gameVersion;

    void SavePlayerConfig();  // when there is one

protected:
    void ReadPlayerConfig();  // a damaged one counts as none

private:
    std::string SaveKey() const;
};

}
