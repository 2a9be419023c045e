/*
 * Declares the states of a game and the component that holds the current one, reached from
 * elsewhere through static methods and events. Callers set a state through GameStatus, which
 * passes a change on to OnStatus; writing gameStatus directly tells no one.
 */
#pragma once
#include "engine/core/scene.h"

namespace NibbowenEnter {
using namespace engine;

enum class GameState {
    Loading,
    Map,
    PlayMenu,
    Playing,
    Highscore,
    OutOfMoves,
    GameOver,
    PreFailed,
    Pause,
    WinProccess,
    WinBanner,
    WinMenu,
    WaitForPopup,
    WaitAfterClose,
    BlockedGame,  // a shot is under way
    Tutorial,     // becomes Playing
    PrePlayBanner,
    WaitForTarget2
};

// How the game stands. A new status may begin a level's end.
class GameEvent : public Component {
public:
    static inline Ref<GameEvent> Instance;
    static inline Event<GameState> OnStatus;
    static inline Event<> OnMapState, OnEnterGame;
    static inline Ref<Transform> canvasRoot;  // the banners lie below it
    GameState gameStatus = GameState::Loading;
    bool winStarted = false;
    bool boolIsShow = false;

    // Loading stands in while there is no instance, so callers needn't check for one.
    static GameState GameStatus() { return Instance ? Instance->gameStatus : GameState::Loading; }
    static void GameStatus(GameState v);
    // True just for the first state of an ending: during Win it turns false at WinBanner, although
    // the routine still runs.
    static bool IsEnding() { return GameStatus() == GameState::OutOfMoves || GameStatus() == GameState::WinProccess; }

    void Awake() override { Instance = Ref(this); }
    void OnEnable() override { boolIsShow = true; }
    void OnDisable() override { boolIsShow = false; }
    void Reset();
    void OnLevelFinishedLoading(int) {
        if (boolIsShow) OnEnterGame();
    }

private:
    void Enter(GameState v);
    static void ShowBanner(const char* name, bool on);
    Routine Win();
    Routine Lose();
    Routine ResumeSoon();

    RoutineHandle end_;  // of the level
};

}
