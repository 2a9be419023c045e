#pragma once
#include "minigames/kits/component/Fsm.h"
#include "minigames/kits/component/TrelmGame.h"

namespace engine {
class Material;
}

namespace trelm {

// What the flow of every game has: a machine that begins in "enter", a turning sky, and the results for the host. The engine's
// settings are put back as they were when it is destroyed.
class ProgressBase : public TrelmMonoSingleton {
public:
    using Transition = TextFsm::Transition;
    using Text = const std::string&;

    float shadowDistance = 0;
    Ref<Material> skyBox, skyBox2;  // as content gives it; the copy that turns
    float skyRotation = 0;
    float inGameTiemr = 0;  // seconds in "running"

    std::string state() const;  // "" before the start
    void Fire(Text trigger);    // only where it is permitted
    virtual void ResetLua() { Fire("tReset"); }
    virtual bool CanReset() const;  // ResetLua would take effect now
    virtual void NWin();
    virtual void NFail() { hub()->onFail.Try(); }

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

protected:
    virtual void SetUpScene() = 0;  // at the start, before the sky
    virtual void Configure() = 0;   // calls Permit
    virtual Routine Load() = 0;     // once all managers are ready; fires "tLoaded"
    virtual void OnTran(Transition t) = 0;

    void Permit(Text from, Text trigger, Text to);
    void TellPlaying() { hub()->onLuaStatePlaying.Try(); }  // the old copies call it where play begins
    std::shared_ptr<TextFsm> fsm;

private:
    Settings before_;
};

// The flow of the newer games: "enter", "setConfig", "gamePre" where the level is built, "transition", "running", "win" or "fail".
class ProgressMgr : public ProgressBase {
public:
    bool isTesting = false;  // a result plays the level again
    bool isGamePreDone = false;
    List<Callback<void()>> qWhenRunning;

    void FireLoaded() { Fire("tLoaded"); }
    void FireConfigSet() { Fire("tConfigSet"); }
    void FireBeginRun();
    void FireEndRun() { Fire("tEndRun"); }
    virtual void FireWinRun();
    virtual void FireFailRun();
    virtual void FireForceFailRun();
    void ResetLua() override;
    void NWin() override;
    void NFail() override;
    virtual void SePhy2DCollisionMask() { Tell("SePhy2DCollisionMask"); }  // a game sets its physics first
    void KillEndCo();

    void Start() override;
    void Update() override;
    void OnDestroy() override;

protected:
    // The three steps of "gamePre". One that throws Error ends the preparation with that one line: the game stays loading.
    virtual Routine GenLevel() = 0;
    virtual Routine InitLevel() = 0;
    virtual Routine ShowLevel();  // a frame

    virtual Routine LeaveRun();                 // before the level is built again: two frames
    virtual void OnLeftRun(const Transition&);  // starts that, then fires "tPreTranEnd"
    virtual void OnEnded(bool won) { won ? NWin() : NFail(); }

    void SetUpScene() override;  // bright flat light, hard shadows
    void Configure() override;   // all but "tBack"
    Routine Load() override;
    void OnTran(Transition t) override;
    void Tell(Text event);  // on the bus, with this as the target

    int framesBeforeRun = 1;
    bool logsGraph = false;
    bool forceFails = false;  // "tForceFail" loses a running level, and also one that was won
    RoutineHandle endCore;    // each transition stops it

private:
    Routine Prepare();
    Routine FireAfter(Routine wait, std::string trigger);
    void RunQueue();
};

}
