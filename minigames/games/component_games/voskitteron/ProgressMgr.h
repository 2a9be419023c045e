#pragma once
#include "minigames/games/component_games/voskitteron/WormCopy.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

// The flow, the table of levels, and the level itself.
namespace DezoroRevo::VoSkitteron {

class Worm;

// Starts the level, and ends it. A dead worm has a while for taking its last move back.
class ProgressMgr : public trelm::ProgressMgr {
public:
    float winDelay = 1.5f, failDelay = 2.5f;  // until the result is told

    bool inPlay() const { return state() == "running" || state() == "gamePre"; }
    void FireWinRun() override;
    void FireFailRun() override;
    void FireForceFailRun() override;

private:
    void Configure() override;
    Routine GenLevel() override;
    Routine InitLevel() override;
    Routine ShowLevel() override;
    Routine LeaveRun() override;
    void OnLeftRun(const Transition& t) override;
    void OnEnded(bool won) override;
    Routine Replay();
    Routine TellLater(bool won);
};

struct SarnLevelConfig {
    int trueLevelIndex = 0;  // the key of the level's template
};

class ConfigMgr : public trelm::ConfigMgr {
public:
    Ref<TextAsset> levelCfgText;
    List<SarnLevelConfig> sarnLevelConfigs;  // level 1 first

    void InitConfig() {}
    void Awake() override;
};

class SkitteronTrelmLevel : public TrelmLevel {
public:
    Ref<WormCopyDataSo> copyDataSo;
    Ref<WormCopy> wormCopyPrefab, wormCopy;

    Routine InitLevel();
    void ToData() {}
    void FromData() {}
    void FromDataRuntime() {}
};

// Makes the level once; later runs rewind it.
class TrelmLevelMgr : public LevelMgr<SkitteronTrelmLevel> {
public:
    void LoadLevel(int index);
    Routine GenLevel(int index);
};

}
