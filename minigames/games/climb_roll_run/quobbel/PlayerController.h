#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/climb_roll_run/quobbel/CameraController.h"
#include "minigames/games/climb_roll_run/quobbel/PathPieces.h"
#include "minigames/host/components/Music.h"

namespace Quobbel {

// Plays the runner's states, and passes on the events of their clips. Each listener hears once.
class PlayerAnimator : public Component {
public:
    // clang-format off
    enum class AnimationType {
        Walk, Kualan /* a hop */, KualanFall, Run, Stop, Dance, RightTurn, Jump, JumpFall, Clamber,
        ClamberFall, SwingStart, Swing, SwingEnd, DanceFat, RunFat, SwingFail, CarefulWalk, CarefulFall, LogBridge
    };
    // clang-format on
    static constexpr float Fade = 0.2f;

    Ref<Animator> animator;
    AnimationType normalType = AnimationType::Walk;  // follows a state that plays once
    Event<> OnAnimationEnd, OnJumpStart, OnJumpPasue;

    void PlayerAnimationOnce(AnimationType type, float time = 0, float speed = 1);
    void PlayerAnimation(AnimationType type, float time = Fade, float speed = 1) { PlayerAnimationOnce(normalType = type, time, speed); }
    void SetAnimatorSpeed(float speed) { animator->speed = speed; }

    void ActionEnd();
    void ActionEndWithEnd() { std::exchange(OnAnimationEnd, {})(); }
    void JumpStart() { std::exchange(OnJumpStart, {})(); }
    void JumpOnFloor() { std::exchange(OnJumpPasue, {})(); }
};

// The runner. Steering and weight are in PlayerController.cpp, obstacles and endings in Reactions.cpp.
class PlayerController : public Component {
public:
    Ref<PlayerAnimator> _playerAnimator;  // on the model
    Ref<RagdollController> puppet;
    Ref<SplineFollower> follower;
    Ref<CameraController> cameraController;
    Ref<Transform> cameraTarget, HitNode;          // the second is pushed in a crash
    Vector2 LimitPosX, LimitRotY;                  // least and most
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;  // blend shape 0 is the fatness
    List<Ref<ParticleSystem>> particleSystems;     // for a cucumber, for a hamburger

    Vector2 LastMousePostion;  // trails the finger
    float ratioPos = 0.002f, speedPos = 15, speedRot = 30;
    bool isMove = false, isRotate = true, canMove = true;
    Vector2 targetVec;
    Vector3 targetRot;
    float playerWeith = 50;
    Event<float> OnWeithChange;
    Event<> OnObsPass;
    bool isRunning = false;                    // on the finish course
    bool isBrige = false, isBrigecan = false;  // on the log; it has to balance
    bool isIce = false, isEnd = false;         // on ice; which is breaking
    bool isHorizontalBar = false;
    bool isEndGame = false;  // reported or stopped

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void Init();
    void OnPlayerMoveStart(Vector2 pointer);
    void OnPlayerMove(Vector2 pointer);
    void OnPlayerMoveEnd(Vector2 pointer);
    void AddWeith(float delta);
    void ExitGame();
    void CallGameEnd(bool won);
    void rotateForward();
    void OnEndReached();

private:
    using enum PlayerAnimator::AnimationType;
    using Sound = AudioManager::AudioType;
    using Haptic = tq::MiniGameBase::MiniVibration::PresetType;
    using GameState = PlayerManager::GameState;
    static constexpr float WalkSpeed = 3;

    static GameState& run() { return PlayerManager::instance->gameState; }
    static void Play(Sound sound) { AudioManager::instance->PlayAudio(sound); }
    static void Vibrate(Haptic preset = Haptic::Warning) { tq::MiniGameBase::MiniVibration::PlayPreset(preset); }
    void Play(PlayerAnimator::AnimationType state) { _playerAnimator->PlayerAnimation(state); }
    void Once(PlayerAnimator::AnimationType state, Callback<void()> atItsEnd = {}, float fade = 0, float speed = 1);
    void PlayRun() { Play(playerWeith <= Plump ? Run : RunFat); }
    void Speed(float speed) { follower->followSpeed = speed; }
    Vector3 Neutral() const { return {0, Clamp(0.f, LimitRotY.x, LimitRotY.y), 0}; }
    void OnStart();
    void Take(Ref<ItemController> item);

    void Meet(Ref<ObstacleController> obstacle);
    void Hop(Ref<SceneObject> wall, float speed, Callback<void()> atItsEnd);
    void Smash(Ref<Transform> door);
    void Leap();
    void FailToLeap();
    void Climb();
    void SlipOffBar();
    void TreadOnIce(Ref<Transform> piece);
    void BreakIce(Ref<Transform> floor);
    void EnterBridge(Ref<Transform> bridge);
    void Balance();
    void LeaveBridge();
    Tween SlowDown(float seconds);
    void TiltCamera(float degrees, float seconds, float sinking = 0);
    void Celebrate();

    void Halt();
    void StopShort();
    void FinishTurn(float tilt);
    void Crash();
    void Fall();
    void Drop();
    void Collapse();
    void Splash();
    void Lose();
    void LoseIn(float seconds);

    Tween failTween, tweener1;  // of the ending; of the body's shape
};

}
