#pragma once
#include "minigames/games/component_games/tromvikel/TromvikelEnter.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

namespace engine {
class Light;
}

// The flow of a run, and the tables that it goes by.
namespace DezoroRevo::Tromvikel {

class ProgressMgr : public ProgressBase {
public:
    bool forceTutorial = false;  // templates may set this and the next; nothing asks for them
    ReferObject tutorialModuleRefer;
    Ref<Light> miniGameLight;

    void Loaded() { Fire("tLoaded"); }
    void ConfigSet() { Fire("tConfigSet"); }
    void BeginRun() { Fire("tBeginRun"); }
    void EndRun() { Fire("tEndRun"); }
    void FailRun() { Fire("tFailRun"); }
    void WinRun() { Fire("tWinRun"); }
    void NFail() override;
    void SePhy2DCollisionMask();

private:
    void SetUpScene() override;
    void Configure() override;
    Routine Load() override;
    void OnTran(Transition t) override;
    void Run();
    Routine WaitForConfig();
    Routine Win();
    RoutineHandle win_;
};

// A row of the level table: which parts of the road follow each other, and by how many steps the balls on each are raised.
struct BallLevelConfig {
    int money = 0;
    List<int> roadList, ballMagnificationList;
};

struct PlayerData {
    bool isAutoConnectOn = true, isCompletedTutorialOne = false, isCompletedTutorialTwo = false;
};

class ConfigMgr : public TrelmMonoSingleton {
public:
    std::string gameVersion;
    SharedRef<PlayerData> playerData;
    List<BallLevelConfig> TromvikRoadLevelConfigs;  // level 1 first
    ReferObject sarnLevelCfgTextRefer, gameConfigRefer;
    bool isDone = false;

    Ref<GameConfig> gameConfig() const;
    int curLevelIndex() const { return hub()->levelIndex; }
    List<int> ParseList(const std::string& text) const;
    void SavePlayerConfig();
    void SetConfig() { GetMgr<ProgressMgr>()->ConfigSet(); }
    void Start() override;

private:
    void Init();
    std::string SaveKey() const { return gameVersion + ":sarn_playerData"; }
};

}
