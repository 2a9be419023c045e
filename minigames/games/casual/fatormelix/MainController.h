#pragma once
#include "engine/core/asset.h"
#include "engine/animation/tween.h"
#include "minigames/games/casual/fatormelix/Feedback.h"
#include "minigames/games/casual/fatormelix/Sphere.h"

namespace tqFaTormelixEnter {

class SphereController;

// When an explosion leaves an item behind.
struct ItemConfig {
    int maxItems = 0;
    float randomCoef = 0;  // in per cent
    int minExplodeBalls = 0;
    float gapTime = 0;
};

// A wave of balls. Either a list of signs between blanks, or chance: "1" to "5" colours, "h" hidden, "b" black, "-" any colour, "?" a
// colour that likes to repeat; with "i" and a digit behind it that many layers of ice.
struct Attack {
    std::string listBalls;
    int ballFrom = 0, ballTo = 0;  // the length of a random one
    float delay = 0;               // it comes so late if balls are left
    int numHidden = 0, numBlack = 0, numIce = 0;
};

// A level.
class Attacks : public DataAsset {
public:
    float speed = 0;
    int numPaths = 1;
    int maxSameBalls = 0, sameBallCoef = 0;  // how the random feeder repeats a colour
    ItemConfig itemConfig;
    List<Attack> attacks;
    Ref<Transform> cannonPosition;
    Ref<Template> quad, paths;  // the scenery, and the tracks
    int score = 0;              // fills the progress bar
};

// What goes on besides rolling. Each state may be held several times; shooting and matching need plain Normal.
struct GameState {
    enum class State { Normal, Flying, Joining, Reversing, Backwarding };
    static inline List<State> states;
    static inline bool pauseByItem = false;

    static void Init();
    static void BeginFlying() { states.Add(State::Flying); }
    static void EndFlying() { states.Remove(State::Flying); }
    static void BeginJoining() { states.Add(State::Joining); }
    static void EndJoining() { states.Remove(State::Joining); }
    static void BeginReversing() { states.Add(State::Reversing); }
    static void EndReversing() { states.Remove(State::Reversing); }
    static void BeginBackwarding() { states.Add(State::Backwarding); }
    static void EndBackwarding() { states.Remove(State::Backwarding); }
    static bool IsNormal() { return states == List<State>{State::Normal}; }
    static bool IsOnlyFlying() { return states == List<State>{State::Normal, State::Flying}; }
    static bool IsFlying() { return states.Contains(State::Flying); }
    static bool IsBackwarding() { return states.Contains(State::Backwarding); }
};

struct Timer {
    static void Schedule(Ref<Component> _behaviour, float delay, Callback<void()> task);
    static void ScheduleRT(Ref<Component> _behaviour, float delay, Callback<void()> task);  // in real time
};

// Sends some copies of an object along a bend, one after the other.
class SpawnAndMove : public Component {
public:
    Ref<Template> piece;
    int number = 3;
    float interval = 0.08f, speed = 7;
    Ease ease = Ease::Linear;

    void Fly(Vector3 from, Vector3 to);
};

class BaseController : public Component {
public:
    Ref<Transform> uiTransform;  // holds balls, effects and whatever flies; a hundredth of the world's size
    MusicType music = MusicType::None;
    Ref<Template> donotDestroyOnLoad;  // the sounds

    void Start() override;
};

// Plays a level: sets up its tracks, counts what falls and what is done, and gives scores, items and boosters.
class MainController : public kits::WithInstance<MainController, BaseController> {
public:
    enum class Status { Playing, Completed };

    Ref<SceneObject> sphereControllersObject;
    Ref<CProgress> progress;
    Ref<Compliment> compliment;
    List<Ref<Transform>> boosterTransforms;
    List<Ref<SphereController>> sphereControllers;  // one a track
    int numPaths = 0;
    bool isWin = false;
    float lastShootTime = -1, lastSuccessShootTime = -2;
    Status status = Status::Playing;
    Ref<Attacks> attacks;
    int numCompletePaths = 0, numBallFallHoles = 0;
    int numContinuousExplode = 0;  // the combo
    int numItems = 0;
    float lastItemTime = 0;
    int level = 0, numStars = 0;
    float completeTime = 0;  // the latest end of the tracks' bonuses

    void Start() override;
    void EndPlay();  // after a loss
    void PauseGame();
    Ref<SceneObject> Show(Ref<Template> what, Vector3 place) const;  // none for none
    bool InView(Vector3 place, Vector2 margin) const;

    void OnCompletePath();
    void IncreaseFallingHole();
    int GetTotalBalls() const;
    void SetCompleteTime(float _completeTime) { completeTime = std::max(completeTime, _completeTime); }
    void OnComplete();

    void OnCannonShoot();
    void GiveCompliment(const List<Ref<Sphere>>& explodedBalls);
    void GiveCompliment(Vector3 beginPosition, int bonusScore);

    void SpawnRandomItem(const List<Ref<Sphere>>& explodedBalls);
    void GiveBonusBooster(Vector3 beginPosition, int boosterID);
    void Backward();
    void PauseByItem();
    List<Ref<Sphere>> RainTargets() const;  // the balls in view, from the front
    void RainBombs() { StartRoutine(Rain()); }

private:
    void PlayMusic();
    Routine HoldChains();
    Routine Rain();
    RoutineHandle pause_;
};

}
