/*
 * Keeps the status of the running game and plays out the end of a level. A change goes through the
 * static GameStatus to Enter, which tells the listeners first and may then start one of two
 * routines, Lose or Win; both report to NibbowenEnter through Finish. The routines share the
 * handle end_, and the flag winStarted keeps a win from beginning twice. Reset has to run before
 * the next level, since it clears that flag and stops what is still running.
 */
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::GameState) {
    VALUES(Loading, Map, PlayMenu, Playing, Highscore, OutOfMoves, GameOver, PreFailed, Pause, WinProccess, WinBanner, WinMenu,
           WaitForPopup, WaitAfterClose, BlockedGame, Tutorial, PrePlayBanner, WaitForTarget2)
}
DESCRIBE(NibbowenEnter::GameEvent, engine::Component) {
    STATE(gameStatus, winStarted, boolIsShow)
    STATICS(Instance, OnStatus, OnMapState, OnEnterGame, canvasRoot)
    VIEWS(GameStatus)
    METHODS(Reset, OnLevelFinishedLoading)
}

namespace NibbowenEnter {

void GameEvent::GameStatus(GameState v) {
    auto self = Instance;
    if (!self) return;
    // Compared before storing, because Tutorial is stored as Playing: a game in PrePlayBanner that
    // gets Tutorial ends up in Playing, and the listeners hear Playing too.
    const bool changes = v != self->gameStatus;
    self->gameStatus = v == GameState::Tutorial ? GameState::Playing : v;
    if (changes) self->Enter(v);
    if (v == GameState::WaitAfterClose) self->StartRoutine(self->ResumeSoon());
}

void GameEvent::Enter(GameState v) {
    using enum GameState;
    LogInfo(EnumName(gameStatus));
    OnStatus(gameStatus);
    if (v == Map) {
        if (Preferences::GetInt("Won") == 1) Preferences::SetInt("Won", 0);
        OnMapState();
    }
    if (v == GameOver || v == WinProccess) BoostVariables::ResetBoosts();
    // end_ also holds a running Win, so running out of moves can't start Lose during it.
    if (v == OutOfMoves && !Running(end_)) end_ = StartRoutine(Lose());
    // exchange sets the flag and yields its old value, so a second WinProccess before Reset starts
    // nothing.
    if (v == WinProccess && !std::exchange(winStarted, true)) end_ = StartRoutine(Win());
}

void GameEvent::Reset() {
    StopAllRoutines();
    // A stopped routine no longer hides its own banner, so both are hidden here.
    for (auto banner : {"LevelCleared", "OutOfMoves"}) ShowBanner(banner, false);
    // Assigned directly, so that no listener is told.
    gameStatus = GameState::Loading;
    winStarted = false;
}

Routine GameEvent::ResumeSoon() {
    co_await Seconds(1);
    if (gameStatus == GameState::WaitAfterClose) NibbowenEnter::Instance()->Resume();  // else the host has paused again
}

void GameEvent::ShowBanner(const char* name, bool on) { canvasRoot->Find(name)->object->SetActive(on); }

// ---- the end of a level ----------------------------------------------------------------------------------------------------------------

Routine GameEvent::Lose() {
    Play(&SoundBase::OutOfMoves);
    ShowBanner("OutOfMoves", true);
    co_await Seconds(1.5f);
    ShowBanner("OutOfMoves", false);
    NibbowenEnter::Instance()->Finish(0, false);
}

static void StoreBest() {
    const int level = NibbowenEnter::Instance()->levelId;
    const std::string best = Format("Score{}", level);
    auto store = InitScript::Instance;
    Preferences::SetInt("Won", 1);
    // The larger value stays, here and for the score: with 1200 stored, 900 changes nothing and
    // 1500 replaces it.
    store->SaveLevelStarsCount(level, std::max(store->LoadLevelStarsCount(level), mainscript::Instance->stars));
    Preferences::SetInt(best, std::max(Preferences::GetInt(best), mainscript::score));
}

// The field falls, the shots that are left go off as fireworks.
Routine GameEvent::Win() {
    auto entry = NibbowenEnter::Instance();
    auto main = mainscript::Instance;
    auto grid = creatorBall::Instance;
    entry->WinIsSure();
    StoreBest();  // for who leaves now; the fireworks add to the score
    InitScript::Instance->AddLife(1);
    ShowBanner("LevelCleared", true);
    entry->MusicObject->SetActive(false);
    Play(&SoundBase::winSound);
    for (int i = 0; i < 2; ++i) {  // again for a shot that was still under way
        co_await Seconds(0.5f);
        main->FallBalls(grid->Balls());
    }
    // Each turn takes one shot off the count and fires at most one loaded box, the catapult first;
    // 3 shots take about 0.3 s. The count also falls when all the boxes are empty, so the loop
    // ends.
    for (; LevelData::LimitAmount() > 0; co_await Seconds(0.1f)) {
        LevelData::LimitAmount(LevelData::LimitAmount() - 1);
        for (auto& box : {main->boxCatapult, main->boxSecond, main->boxFirst})
            if (box->busy) {
                main->PushBallAFterWin(std::exchange(box->busy, nullptr));
                break;
            }
    }
    for (auto& ball : grid->Balls()) main->PushBallAFterWin(ball);  // shots that have come to rest since
    co_await Seconds(0.5f);
    GameStatus(GameState::WinBanner);
    Play(&SoundBase::aplauds);

    StoreBest();
    ShowBanner("LevelCleared", false);
    GameStatus(GameState::WinMenu);
    entry->Finish(80, true);
}

}
