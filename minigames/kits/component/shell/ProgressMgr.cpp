/*
 * Drives a game from loading to its result through a machine of named states. Start sets the
 * scene, lets Configure lay down the permitted moves and activates the machine; from then on
 * OnTran answers each new state, often by starting a routine that ends in the next trigger.
 * Results go to the hub, and level events go on the DelegateMgr bus where there is one. Settings
 * saved in Awake are restored in OnDestroy.
 */
#include "minigames/kits/component/shell/ProgressMgr.h"
#include "engine/draw/lighting.h"
#include "minigames/kits/component/DelegateMgr.h"
#include "minigames/kits/component/shell/Managers.h"

DESCRIBE(trelm::ProgressBase, trelm::TrelmMonoSingleton) {
    FIELDS(shadowDistance, skyBox)
    STATE(skyBox2, skyRotation, inGameTiemr)
    VIEWS(state)
    engine::MakeProperty<Self>(c, "curState", engine::Field::View, &Self::state, &Self::state, 0);
    METHODS(Fire, ResetLua, NWin, NFail)
}
DESCRIBE(trelm::ProgressMgr, trelm::ProgressBase) {
    FIELDS(isTesting)
    STATE(isGamePreDone, qWhenRunning)
    METHODS(FireLoaded, FireConfigSet, FireBeginRun, FireEndRun, FireWinRun, FireFailRun, FireForceFailRun, SePhy2DCollisionMask, KillEndCo)
}

namespace trelm {

// ---- every flow ------------------------------------------------------------------------------------------------------------------

void ProgressBase::Awake() { before_ = Settings::Save(); }

void ProgressBase::Start() {
    SetUpScene();
    if (skyBox) RenderSettings::skybox = skyBox2 = skyBox->Copy();
    fsm = std::make_shared<TextFsm>("enter");
    // The moves and the listener must stand before Activate, so that no transition goes unheard.
    Configure();
    fsm->onTransitioned.Add([this](Transition t) { OnTran(std::move(t)); });
    WhenGameInited([this] { StartRoutine(Load()); });
    fsm->Activate();
}

void ProgressBase::Update() {
    if (skyBox2) {
        skyRotation += Time::frameTime();
        // One subtraction keeps the angle in range: 359.99 plus a frame of 0.02 gives 360.01 and
        // becomes 0.01.
        if (skyRotation > 360) skyRotation -= 360;
        skyBox2->SetFloat("_Rotation", skyRotation);
    }
    if (state() == "running") inGameTiemr += Time::frameTime();
}

void ProgressBase::OnDestroy() {
    const float timeScale = Time::timeScale();  // these two have other owners
    const int frameRate = Time::targetFrameRate();
    // Restore would set the time scale and the frame rate too, so both are read before it and
    // written again after it.
    std::exchange(before_, {}).Restore();
    Time::timeScale(timeScale);
    Time::targetFrameRate(frameRate);
    TrelmMonoSingleton::OnDestroy();
}

std::string ProgressBase::state() const { return fsm ? fsm->State() : ""; }
void ProgressBase::Permit(Text from, Text trigger, Text to) { fsm->Configure(from).Permit(trigger, to); }
bool ProgressBase::CanReset() const { return fsm && fsm->CanFire("tReset"); }

void ProgressBase::Fire(Text trigger) {
    if (fsm && !destroyed()) fsm->TryFire(trigger);
}

void ProgressBase::NWin() {
    LogInfo("win");
    hub()->onWin.Try();
}

// ---- the newer games' ------------------------------------------------------------------------------------------------------------

static Routine Frames(int count) {
    while (count-- > 0) co_await NextFrame();
}

void ProgressMgr::Start() {
    SePhy2DCollisionMask();
    ProgressBase::Start();
    if (logsGraph) LogInfo(fsm->GetGraphString());
}

void ProgressMgr::SetUpScene() {
    RenderSettings::fog = false;
    RenderSettings::reflectionIntensity = 0.55f;
    RenderSettings::ambientMode = AmbientMode::Flat;
    RenderSettings::ambientLight = {0.75f, 0.82f, 0.86f};
    QualitySettings::shadowDistance = shadowDistance;
    QualitySettings::shadows = ShadowQuality::HardOnly;
    QualitySettings::shadowResolution = ShadowResolution::High;
}

// "transition" serves both ways, and the trigger fired there decides where it leads: a start goes
// from "gamePre" to "running" by "tRunTranEnd", a reset goes from "running" back to "gamePre" by
// "tPreTranEnd" and builds the level again. "win" permits no "tReset" here, so CanReset is false
// there.
void ProgressMgr::Configure() {
    Permit("enter", "tLoaded", "setConfig");
    Permit("setConfig", "tConfigSet", "gamePre");
    Permit("gamePre", "tBeginRun", "transition");
    Permit("transition", "tPreTranEnd", "gamePre");
    Permit("transition", "tRunTranEnd", "running");
    Permit("running", "tEndRun", "transition");
    Permit("running", "tReset", "transition");
    Permit("running", "tFailRun", "fail");
    Permit("running", "tWinRun", "win");
    Permit("fail", "tReset", "transition");
    // Read once, in Start: setting forceFails later permits nothing more.
    if (!forceFails) return;
    Permit("running", "tForceFail", "fail");
    Permit("win", "tForceFail", "fail");
}

Routine ProgressMgr::Load() { return FireAfter(Frames(1), "tLoaded"); }
Routine ProgressMgr::ShowLevel() { return Frames(1); }
Routine ProgressMgr::LeaveRun() { return Frames(2); }
void ProgressMgr::OnLeftRun(const Transition&) { StartRoutine(FireAfter(LeaveRun(), "tPreTranEnd")); }

// The trigger is taken by value because it is used after the wait, when the caller's string may be
// gone.
Routine ProgressMgr::FireAfter(Routine wait, std::string trigger) {
    co_await std::move(wait);
    Fire(trigger);
}

void ProgressMgr::OnTran(Transition t) {
    hub()->running = false;
    const std::string text = t.source + "->" + t.destination + " t:" + t.trigger;
    LogInfo(text);
    if (auto bus = GetMgr<DelegateMgr>()) bus->FireAction(text);
    // Comes before the branches, so it stops what the last state left in endCore and not what
    // OnEnded may start now.
    KillEndCo();
    if (t.destination == "setConfig") FireConfigSet();
    else if (t.destination == "gamePre") {
        // Until Prepare sets this again FireBeginRun does nothing, so a half-built level cannot be
        // started through it.
        isGamePreDone = false;
        StartRoutine(Prepare());
    } else if (t.destination == "transition" && t.source == "gamePre") StartRoutine(FireAfter(Frames(1), "tRunTranEnd"));
    else if (t.destination == "transition") OnLeftRun(t);
    else if (t.destination == "running") {
        hub()->running = true;
        inGameTiemr = 0;
        RunQueue();
    } else if (t.destination == "win" || t.destination == "fail") OnEnded(t.destination == "win");
}

// Each step is awaited and then told on the bus, so listeners can rely on the order. "BeginRun" is
// told while the machine is still in "transition"; "running" follows a frame later.
Routine ProgressMgr::Prepare() {
    co_await GenLevel();
    Tell("GenLevel");
    co_await InitLevel();
    Tell("InitLevel");
    co_await ShowLevel();
    Tell("OnGameLoaded");
    TellPlaying();
    co_await Frames(framesBeforeRun);
    isGamePreDone = true;
    LogInfo("游戏开始");
    FireBeginRun();
    Tell("BeginRun");
}

void ProgressMgr::Update() {
    ProgressBase::Update();
    RunQueue();
}

// The state is asked again before each callback: with three queued, if the second ends the run,
// the third waits for the next run.
void ProgressMgr::RunQueue() {
    while (!qWhenRunning.empty() && state() == "running") qWhenRunning.Take(0).Try();
}

void ProgressMgr::Tell(Text event) {
    if (auto bus = GetMgr<DelegateMgr>()) bus->FireAction(event, this);
}

void ProgressMgr::KillEndCo() {
    if (!endCore) return;
    LogInfo("kill end core");
    StopRoutine(std::exchange(endCore, nullptr));
}

void ProgressMgr::FireBeginRun() {
    if (isGamePreDone) Fire("tBeginRun");
}

// While testing, a result goes by "tEndRun" to "transition" and the level is built again, so "win"
// is not entered and NWin is not called.
void ProgressMgr::FireWinRun() {
    PlayPreset(*this, HapticType::Success);
    Fire(isTesting ? "tEndRun" : "tWinRun");
}

void ProgressMgr::FireFailRun() {
    PlayPreset(*this, HapticType::Failure);
    Fire(isTesting ? "tEndRun" : "tFailRun");
}

void ProgressMgr::FireForceFailRun() {
    Fire(isTesting ? "tEndRun" : "tForceFail");
    PlayPreset(*this, HapticType::Failure);
}

void ProgressMgr::ResetLua() {
    ProgressBase::ResetLua();
    Tell("ResetLua");
}

void ProgressMgr::NWin() {
    ProgressBase::NWin();
    Tell("NWin");
}

void ProgressMgr::NFail() {
    LogInfo("fail");
    ProgressBase::NFail();
    Tell("NFail");
}

void ProgressMgr::OnDestroy() {
    ProgressBase::OnDestroy();
    Tell("OnDestroy");
}

}
