#include "minigames/kits/component/shell/Enter.h"
#include "engine/data/text.h"
#include "engine/ui/pointer.h"
#include "minigames/host/base/LuaBase.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

DESCRIBE(trelm::Enter, tq::GameEntry) {}

namespace trelm {

void Enter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    halted_ = false;
    const auto loads = tq::MiniGameBase::LoadMgr::Instance();
    AtSessionEnd([loads, before = loads->loadFunc] { loads->Create(before); });
    loads->Create(loader);
    LoadTemplate("dezororevo/" + Lower(copy().gameName()) + "/prefab/game.prefab", [this](Ref<Template> root) { Build(root); });
}

void Enter::Build(Ref<Template> root) {
    const bool paused = State() == tq::GAME_STATE::PAUSE;
    BuildLevel(root);
    if (!gameObj) return;
    StillLoads();
    if (paused) GameEntry::Pause();
    const auto hub = copy().hub;
    auto tell = [this](bool won) {
        if (!Running(report_)) report_ = copy().hub->StartRoutine(Tell(won));
    };
    hub->levelIndex = levelId;
    hub->onLuaStatePlaying = InSession({this, &Enter::Begin});
    hub->onWin = InSession([tell] { tell(true); });
    hub->onFail = InSession([tell] { tell(false); });
    Furnish();
}

void Enter::Begin() {
    if (halted_) return;
    StopRoutine(report_);
    const bool paused = State() == tq::GAME_STATE::PAUSE;
    BeginRun();
    if (paused) GameEntry::Pause();
}

Routine Enter::Tell(bool won) {
    co_await EndOfFrame();
    won ? Report(true) : Fail();  // a forced loss takes back a win that is still being celebrated
}

void Enter::Pause() {
    if (finished()) return;
    StopTime();
    GameEntry::Pause();
}

void Enter::Resume() {
    GoOn();
    if (State() != tq::GAME_STATE::PAUSE) return;
    if (stands()) GameEntry::Resume();
    else StillLoads();
}

void Enter::Reset() {
    const auto progress = open() && gameObj && !halted_ ? copy().GetMgr<ProgressBase>() : nullptr;
    if (!progress || !progress->CanReset()) return GameEntry::Reset();
    Begin();
    Resume();
    progress->ResetLua();
}

// By the host's word: the picture stays, but the game's components stand still and no finger reaches them.
void Enter::EndPlay() {
    if (Running(report_)) return;  // the game has ended by itself
    halted_ = true;
    GoOn();
    if (!gameObj) return;
    copy().hub->running = false;
    for (auto& mono : gameObj->GetComponentsInChildren<TrelmMono>(true)) {
        mono->StopAllRoutines();
        mono->enabled(false);
    }
    for (auto& raycaster : gameObj->GetComponentsInChildren<Raycaster>(true)) raycaster->enabled(false);
}

// The flow's own event comes too late: the hub goes before it, and the bus with it.
void Enter::TearDown() {
    if (const auto flow = stands() ? As<ProgressMgr>(copy().GetMgr<ProgressBase>()) : nullptr)
        Guarded("leaving " + copy().space, [&] { copy().FireAction("OnDestroy", flow); });
    GameEntry::TearDown();
}

}
