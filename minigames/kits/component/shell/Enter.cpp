#include "minigames/kits/component/shell/Enter.h"
#include "engine/data/text.h"
#include "engine/ui/pointer.h"
#include "minigames/host/base/LuaBase.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

DESCRIBE(trelm::Enter, tq::GameEntry) {}

namespace trelm {

void Enter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    plays_ = paused_ = reported_ = halted_ = false;
    const auto loads = tq::MiniGameBase::LoadMgr::Instance();
    AtSessionEnd([loads, before = loads->loadFunc] { loads->Create(before); });
    loads->Create(loader);
    LoadTemplate("dezororevo/" + Lower(copy().gameName()) + "/prefab/game.prefab", [this](Ref<Template> root) { Build(root); });
}

void Enter::Build(Ref<Template> root) {
    BuildLevel(root);
    if (!gameObj) return;
    ShowState();
    const auto hub = copy().hub;
    auto tell = [this](bool won) {
        if (!Running(report_)) report_ = copy().hub->StartRoutine(Report(won));
    };
    hub->levelIndex = levelId;
    hub->onLuaStatePlaying = InSession({this, &Enter::Plays});
    hub->onWin = InSession([tell] { tell(true); });
    hub->onFail = InSession([tell] { tell(false); });
    Furnish();
}

void Enter::ShowState() {
    using enum tq::GAME_STATE;
    state = reported_ ? FINISH : paused_ ? PAUSE : plays_ ? PLAYING : LOADING;
}

void Enter::Plays() {
    if (halted_) return;
    StopRoutine(report_);
    plays_ = true;
    reported_ = false;
    BeginRun();
    ShowState();
}

Routine Enter::Report(bool won) {
    co_await EndOfFrame();
    if (!std::exchange(reported_, true)) FinishAgain(won);
}

void Enter::Pause() {
    if (!open() || reported_) return;
    paused_ = true;
    StopTime();
    ShowState();
}

void Enter::Resume() {
    if (!open()) return;
    paused_ = false;
    GoOn();
    ShowState();
}

void Enter::Reset() {
    const auto progress = open() && gameObj && !halted_ ? copy().GetMgr<ProgressBase>() : nullptr;
    if (!progress || !progress->CanReset()) return GameEntry::Reset();
    Plays();
    Resume();
    progress->ResetLua();
}

// The picture stays, but the game's components stand still and no finger reaches them.
void Enter::Fail() {
    if (!open() || reported_) return;
    reported_ = halted_ = true;
    GoOn();
    if (gameObj) {
        copy().hub->running = false;
        for (auto& mono : gameObj->GetComponentsInChildren<TrelmMono>(true)) {
            mono->StopAllRoutines();
            mono->enabled(false);
        }
        for (auto& raycaster : gameObj->GetComponentsInChildren<Raycaster>(true)) raycaster->enabled(false);
    }
    FinishAgain(false);
}

// The flow's own event comes too late: the hub goes before it, and the bus with it.
void Enter::TearDown() {
    if (const auto flow = plays_ ? As<ProgressMgr>(copy().GetMgr<ProgressBase>()) : nullptr)
        Guarded("leaving " + copy().space, [&] { copy().FireAction("OnDestroy", flow); });
    GameEntry::TearDown();
}

}
