#pragma once
#include "engine/physics/character.h"
#include "minigames/games/races_and_runners/corventa/GameManager.h"
#include "minigames/games/races_and_runners/corventa/Vehicle.h"

namespace Corventa {

class PlayerMove;
class PlayerEffectController;
class PlayerFadeOut;
class PlayerAnimator;
class PlayerAudioManager;
class AIPlayer;

enum class PlayerType { RealRunner, AIRunner };
enum class TurnAroundType { Left, Right };

// A runner, the player's or the rival: its speed, its parts, and what the things on the track do to it.
class Player : public Component {
public:
    int moveSpeed = 0, UISpeed = 0;  // on foot: true, and as shown
    float maxRotate = 0;             // of steering, in degrees
    float maxMouseDistance = 0;      // that steers so far, in pixels of a screen 720 wide
    float rotateBackTime = 0;        // from there to straight on
    PlayerType runnerType = PlayerType::RealRunner;
    int invincibleTime = 3;  // after a hit
    float pushBoxForce = 6;
    float nosCoefficient = 1, nosTime = 1;                     // nitro
    float cameraZoomOutTime = 0.15f, cameraZoomInTime = 0.3f;  // for it
    bool _isInNos = false;
    float _curNosTime = 0;
    bool isUpSnow = false;  // rides on snow
    float curInvincibleTime = 2147483648.f;
    float AISpeed = 1;         // the rival's share of the speed on foot
    Ref<Transform> _wallTran;  // the wall beside it
    int curSpeed = 0;          // as shown last
    bool canMove = false;      // not while it spins after a hit
    Vector3 forward;           // the way that lost parts fly

    Ref<PlayerMove> playerMove;
    Ref<PlayerCollectable> playerCollectable;
    Ref<PlayerEffectController> playerEffect;  // the player's only
    Ref<VehicleController> vehicle;
    Ref<PlayerAnimator> playerAnimator;
    Ref<PlayerFadeOut> playerFadeOut;
    Ref<PlayerAudioManager> playerAudio;
    Ref<AIPlayer> aiPlayer;  // the rival's only

    bool IsReal() const { return runnerType == PlayerType::RealRunner; }
    PlayerType RunnerType() const { return runnerType; }
    float MAXRotate() const { return maxRotate; }
    float RotateBackTime() const { return rotateBackTime; }
    float MAXMouseDistance() const;
    float MoveSpeed() const { return CalSpeed(); }
    float RealSpeed() const;  // without the rival's tactics
    bool IsInNos() const { return _isInNos; }
    bool IsUpWater() const { return playerCollectable->CheckIsUpWater(); }
    bool IsUpSnow() const { return isUpSnow; }
    void IsUpSnow(bool v) { isUpSnow = v; }
    bool CanMove() const { return canMove; }
    Ref<Transform> WallTran() const { return _wallTran; }
    bool IsInInvincible() const { return curInvincibleTime < float(invincibleTime); }

    void Awake() override;
    void OnDestroy() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnControllerHit(const ControllerHit& hit) override;
    float CalSpeed() const;
    void UpdateSpeed(bool playEffect);
    void OnStartGame();
    void OnGameEnd();  // it stands still, whole and without a flame
    void OnReset();

    void OnTriggerCollectable(Ref<Collectable> pickup);
    void OnTriggerNox();
    void OnTriggerGate(Ref<Material> paint) { vehicle->ChangeBodyColor(paint); }
    void OnTriggerObstacle();
    void OnTurnAround(TurnAroundType type);
    void OnTriggerSlope();
    bool CheckCanSnow() const { return vehicle->IsCanUpSnow(); }
    void DelWater();
    void DelSnow();
    void OnWaterEffect();
    void OnSnowEffect();

    void CheckTriggerWall();
    void OnRotateAni();
    void OnRotateTweenComplete() { canMove = true; }
    void OnCreatePart(const std::string& model);
    void OnLoadPartEnd(Ref<Template> part);
    void OnPartTween(Ref<Transform> part);

private:
    void TellOfParts();
};

// The runner that a collider belongs to; none for everything else.
Ref<Player> RunnerOf(const Ref<Collider>& collider);

// Moves a runner: ahead by itself, aside by a finger, up and down with the ground, and round the track's corners.
class PlayerMove : public Component {
public:
    float turnSpeed = 40, turnTime = 1.2f;  // in a corner
    float cameraTurnZoom = 10, cameraTurnZoomTime = 0.3f;
    Ref<CharacterController> _character;
    bool isDrag = false;
    Vector2 startMousePos;  // where the drag began
    Vector3 eulerAngles;    // as the runner is to stand: tilt, yaw
    Vector3 forwardAngle;   // the way of the track
    bool isUpSlope = false, isTurnAround = false;
    Tween turnForwardTweener, slopTween;
    bool _isColliderWall = false;
    Vector3 velocity;  // of one step; its fall goes on in the next

    Vector3 ForwardAngle() const { return forwardAngle; }
    bool IsTurnAround() const { return isTurnAround; }
    bool IsColliderWall() const { return _isColliderWall; }
    void IsColliderWall(bool v) { _isColliderWall = v; }

    void Awake() override;
    void OnControllerHit(const ControllerHit& hit) override;
    void OnUpdate(Ref<Player> runner);
    void OnFixedUpdate(Ref<Player> runner);
    void OnLateUpdate();
    void OnMouseIn(bool canDrag);
    void InitStartMousePos();
    void OnMouseMove(Ref<Player> runner);
    void OnTurnForward(Ref<Player> runner, bool isImmediately);
    bool IsGrounded() const;
    void OnTurnAround(Ref<Player> runner, TurnAroundType type, Callback<void()> stop);
    void OnTriggerSlope();
    void OnEndSlopeTween();

private:
    void OnSlope(float steepness);
    void Tilt(float angle);
};

}
