/*
 * Opens a level of the runner, joins the host's actions to it and loads the saved data before the
 * scene appears. Open checks the level number in the template's tables, builds the level and hands
 * number and actions through ZelvorinLevelEnter::Init to Launch. Launch keeps them while its
 * routine loads the managers over several frames, and only then switches the scene on. Init
 * therefore has to run before that routine reaches LoadingDta. Finish, EndPlay and TearDown all
 * clear GameMgr's isPlaying, which also holds up every wait made with Played.
 */
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "engine/animation/tween.h"
#include "engine/draw/lighting.h"
#include "engine/ui/canvas.h"
#include "minigames/games/races_and_runners/zelvorin/base/GameObjectPool.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::ZelvorinEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(ZelvorinEnter::ZelvorinLevelEnter, engine::Component) {}
DESCRIBE(ZelvorinEnter::Launch, engine::Component) {
    FIELDS(isOpen, levelBloodDiffList, levelAttackDiffList, ScriptableObjectAssetsCtrGo, sceneStart, curtain, ef, aniClips)
    STATE(index)
    STATICS(Instance)
    METHODS(OnWin, OnFail, OnClose, OnReset)
}

namespace ZelvorinEnter {

void ZelvorinEnter::Open(int levelId, tq::Loader loader, tq::Messager messager) {
    LoggingEntry::Open(levelId, loader, messager);
    LoadTemplate("dezororevo/zelvorin/scenes/game.prefab", [this](Ref<Template> level) {
        // The tables are read from the template itself, so a level number they don't know ends
        // here before anything is built.
        const auto launch = level->GetComponentInChildren<Launch>(true);
        const auto tables = launch->ScriptableObjectAssetsCtrGo->GetComponent<ScriptableObjectAssetsCtr>();
        if (!tables->stageConfig->GetInfo(this->levelId)) return NoSuchLevel();
        BuildLevel(level);
        if (!gameObj) return;  // it failed while it was loading
        gameObj->GetComponent<ZelvorinLevelEnter>()->Init(this->levelId, [this] {
            auto table = kits::NamedActions(this, [this] { Finish(); });
            table["Resume"] = [this] { Resume(); };
            return table;
        }());
        RenderSettings::fog = true;
        RenderSettings::fogMode = FogMode::Linear;
    });
}

bool ZelvorinEnter::windowOpen() const { return PlayWindow::Paused(); }

// What was won can't be lost any more, and the other way round.
void ZelvorinEnter::Finish() {
    GameMgr::Instance().isPlaying = false;
    // Only the losing callback goes. OnFail then finds an empty one, even if the hero dies after
    // the win.
    if (Launch::Instance) Launch::Instance->failCb = nullptr;
    Report(true, "Finish");
}

void ZelvorinEnter::EndPlay() {
    GameMgr::Instance().isPlaying = false;
    if (Launch::Instance) Launch::Instance->winCb = Launch::Instance->failCb = nullptr;
}

void ZelvorinEnter::TearDown() {
    GameMgr::Instance().isPlaying = false;
    // The pool is a singleton and outlives the level, so its queues are emptied before the level
    // goes. Copies in use are in no queue; they stand under the level's root and go with it.
    GameObjectPool::Instance().RemoveAllQueues();
    GameEntry::TearDown();
}

// Launch::Instance must be there already. A name that the table lacks gives an empty callback, and
// the host's "Finish" becomes winCb.
void ZelvorinLevelEnter::Init(int levelId, const kits::ActionTable& actions) {
    auto action = [&](const char* name) { return actions.contains(name) ? actions.at(name) : Callback<void()>(); };
    auto launch = Launch::Instance;
    launch->index = levelId;
    launch->closeCb = action("Close");
    launch->resetCb = action("Reset");
    launch->failCb = action("Fail");
    launch->winCb = action("Finish");
}

Ref<Transform> LevelRoot() { return Launch::Instance ? Launch::Instance->transform : nullptr; }

void Launch::Start() { StartRoutine(Load()); }

Routine Launch::Load() {
    // Open only looked into the template of the tables; this makes the copy that stands in the
    // level.
    Instantiate(ScriptableObjectAssetsCtrGo, transform);
    CreateObject("SDKControl", transform)->AddComponent<SDKControl>();
    using Step = void (*)();
    // None of the lambdas captures anything, so they turn into plain function pointers and the
    // table can be constexpr.
    static constexpr Step Steps[] = {
        [] { PowMgr::Instance().Load(); },
        [] { GiftMgr::Instance().Load(); },
        [] { GoldEarningMgr::Instance().LoadData(); },
        [] { GuideMgr::Instance().LoadData(); },
        [] { BoxMgr::Instance().LoadData(); },
        [] { BuffStartMgr::Instance().LoadData(); },
        [] { TaskMgr::Instance().LoadingData(); },
        [] { PlayerDataMgr::Instance().LoadPlayerData(); },
        [] { SoundManager::Instance().InitData(); },
        [] { SkinMgr::Instance().LoadSkinStatus(); },
        [] { CurrencyMgr::Instance().LoadingData(); },
    };
    // The wait comes before the step, so the eleven loaders run in eleven different frames.
    for (auto step : Steps) {
        co_await NextFrame();
        step();
    }
    co_await NextFrame();
    GameMgr::Instance().LoadingDta(index, isOpen);
    FirstEnterGame();
    // The scene comes on last: its objects can count on the loaded managers and on the chosen
    // level.
    sceneStart->SetActive(true);
    if (!curtain) co_return;
    // Two more frames let the scene come up behind the curtain before it fades.
    co_await NextFrame();
    co_await NextFrame();
    Tweens::FadeTo(curtain->GetComponent<CanvasGroup>(), 0, 0.25f).OnComplete([sheet = curtain] { Destroy(sheet); });
}

// Works once per stored profile: the flag is saved, and a later opening returns at the first
// check.
void Launch::FirstEnterGame() {
    auto& node = GameNodeMgr::Instance();
    if (node.FirstEnterGame()) return;
    node.FirstEnterGame(1);
    node.LastSignInTime(Date::Now());
}

}
