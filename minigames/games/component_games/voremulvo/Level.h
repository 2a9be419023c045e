#pragma once
#include "minigames/games/component_games/voremulvo/Ground.h"
#include "minigames/games/component_games/voremulvo/Player.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

// The flow, the table of levels, and the level with its result.
namespace DezoroRevo::VoRemulvo {

class VoRemulvoLittleMan;

// Starts the level, and ends it. After a reset it takes no other for a moment.
class ProgressMgr : public trelm::ProgressMgr {
public:
    float coldTime = 0.5f, coldTimeAdd = 0;
    bool isResetinge = false;

    ProgressMgr() { logsGraph = forceFails = true; }
    void ResetLua() override;
    bool CanReset() const override { return isResetinge || trelm::ProgressMgr::CanReset(); }
    void SePhy2DCollisionMask() override;
    void Update() override;

private:
    Routine GenLevel() override;
    Routine InitLevel() override;
    Routine ShowLevel() override;
    Routine LeaveRun() override;
};

struct RemulvoLevelConfig {
    int levelIndex = 0;
    int nodeNum = 0;       // the supply of points
    List<int> manIdGroup;  // the figures that climb here
};

class ConfigMgr : public trelm::ConfigMgr {
public:
    Ref<TextAsset> levelCfgText;
    List<RemulvoLevelConfig> levelConfigs;
    List<Ref<VoRemulvoLittleMan>> littleMans;  // a template for each kind

    void InitConfig() {}
    void GetAllLevels() {}
    void Start() override;
};

// Palettes, for scripts.
class LevelColorConfig : public DataAsset {
public:
    std::string Name;
    List<Color32> Colors;
};
class ColorConfig : public DataAsset {
public:
    List<Ref<LevelColorConfig>> listConfig;
};

class VoRemulvoTrelmLevel : public TrelmLevel {
public:
    Ref<VoRemulvoPlayer> player;
    List<Ref<VoRemulvoLittleMan>> littleMans;
    bool gameEnd = false;  // the result is decided
    Ref<VoRemulvoFinishNode> finishNode;
    Ref<SceneGroundMgr> sceneGroundMgr;

    Routine InitLevel();
    void CreatSprite();
    void CheckGameResult();  // after a release that leaves few points
    void GameWin();
    void GameFail();
    bool IsNobodyLeft() const;  // of the figures
    void ToData() {}
    void FromData() {}
    void FromDataRuntime() {}
    void Start() override;

private:
    void FitCamera() const;
    void ShowGuide() const;
    void EndInput();
    Routine FailLater();
};

class TrelmLevelMgr : public LevelMgr<VoRemulvoTrelmLevel> {
public:
    void LoadLevel(int index);
    Routine GenLevel(int index);
};

Ref<VoRemulvoTrelmLevel> CurrentLevel();
Ref<VoRemulvoPlayer> CurrentPlayer();  // none without a level

}
