#pragma once
#include "minigames/games/component_games/vosarnovel/VoSarnovelEnter.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

namespace DezoroRevo::VoSarnovel {

namespace Tutorial {
class TutorialMgr;
}

// The flow: the player draws, and lets the vehicles run, until they arrive.
class ProgressMgr : public ProgressBase {
public:
    ReferObject tutorialModuleRefer;
    Ref<Tutorial::TutorialMgr> tutorialMgr;

    void Loaded() { Fire("tLoaded"); }
    void ConfigSet() { Fire("tConfigSet"); }
    void BeginRun() { Fire("tBeginRun"); }
    void EndRun() { Fire("tEndRun"); }
    void FailRun();
    void WinRun();
    void ResetLua() override;
    bool CanReset() const override { return state() == "drawing" || ProgressBase::CanReset(); }
    Routine GenTutorial();
    void SePhy2DCollisionMask();
    void ShowLevelsControls();  // hides what this level doesn't offer

private:
    void SetUpScene() override;
    void Configure() override;
    Routine Load() override;
    void OnTran(Transition t) override;
    void Draw();
    void Run();
    void EnterRun();
    Routine StartRun();
    Routine LeaveRun(float least, bool discards);
    void LoadMap();
    void DiscardConstruction();
    bool lacksTutorial_ = true;
};

}
