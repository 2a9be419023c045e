#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/prindovel/Singleton.h"

// The runner, and the camera that follows it.
namespace Prindovel {

struct IEventArg;
struct TimerInfo;

// Waits in front of the runner, swings behind it when a run starts, and then keeps its distance.
class PlayerCamera : public Component {
public:
    Ref<Transform> target;
    Vector3 offset{0, 5.5f, -7.2f}, startPos{0, 5.5f, -7.2f};  // nothing reads startPos and smoothing
    Vector3 startRot{23.5f, 0, 0};
    float smoothing = 8;
    bool isRunning = false;  // it follows
    Ref<Camera> mCamera;

    void Awake() override;
    void LateUpdate() override;
    void ResetGame();
    void StartGame();
    void StopGame() { isRunning = false; }
};

enum class PlayerStatus { None, Idle, Living, Dead, Pass, Pause };

// The cat. It runs by itself, and is steered by dragging one finger.
class GamePlayer : public MonoSingleton<GamePlayer> {
public:
    PlayerStatus playerStatus{};
    Ref<Transform> plane;    // behind it before a run
    Ref<Transform> bgTrans;  // far ahead of it during one
    Ref<PlayerCamera> playerCamera;
    float ratio = 0.5f;  // from the finger's pixels to the steering
    float xSpeed = 0, zSpeed = 10, xMaxSpeed = 0.5f;
    Vector3 targetPos;
    float centerX = 0, offsetX = 0;  // the road's middle, and the way from there
    Ref<Animator> anim;
    Ref<SceneObject> knifeObj;
    Ref<ParticleSystem> leftKnifeObj, rightKnifeObj;  // what a slash leaves in the air
    int attackIndex = 0;                              // the side of the last one
    bool isOver = false;                              // past the last row
    SharedRef<TimerInfo> timerInfo;                   // hides the slash

    void Init() override;
    void Release() override;
    void Update() override;

    void StartGame();
    void ResetGame();
    void DelayStartGame();
    void RealStartGame();
    void Reset();
    void ResetMain();  // back to the look before the first run
    bool IsStarting() const { return CallPending("RealStartGame"); }

    void PlayWave();
    void PlaySuper();
    void PlayRun();
    void PlayAnim(const std::string& animName) { anim->Play(animName); }
    void OverGame();
    void PassGame(Ref<Transform> overTrans);
    Vector3 GetTargetPos() const { return targetPos; }
    Ref<PlayerCamera> GetCamera() const { return playerCamera; }

    using Arg = std::shared_ptr<IEventArg>;  // of an event; none of these has any
    void OnGameFailure(Arg);
    void OnGamePause(Arg);
    void OnGameResume(Arg);
    void OnGameReset(Arg) { ResetGame(); }
    void OnGameClose(Arg) {}

private:
    void Steer();
    void EndStorm();
    void ListenToEvents(bool on);
    PlayerStatus beforePause_ = PlayerStatus::Living;  // Idle: about to start
};

}
