#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/trelkan/TrelkanEnter.h"

namespace Trelkan {

class BasePart;
class Trampoline;

// Rides on its man until it is thrown, and lasts five seconds from then on.
class Ball : public Component {
public:
    bool isThrown = false;
    bool isAI = false;  // makes no sounds
    int count = 3;      // bounces that are still heard

    void Awake() override { rig_ = GetComponent<RigidBody>(); }
    void Throw(Vector3 velocity);
    void OnCollisionEnter(const Collision& hit) override;

private:
    Ref<RigidBody> rig_;
};

enum class PlayerState { Stand, Jump_Up, Jump_Down, Flying, Resault };

// A man in his lane: bounces without end, takes a ball at the bottom of each bounce, and flies on when his station is cleared.
class BaseMan : public Component {
public:
    bool isAI = false;
    PlayerState mPlayerState = PlayerState::Stand;
    float Jump_CostTime = 1;  // seconds up, and as many down
    float Jump_Height = 7;
    Vector3 curTrampoPos;
    Vector3 Ball_ShootForce{0, 6, -6};  // the speed of a thrown ball
    Ref<SceneObject> mBall;             // in his hands
    Ref<SceneObject> mBallRoot;         // where he holds it
    Ref<Template> BallPrefab;
    Ref<Animator> mAnimator;
    int mTrampoIndex = 0;
    List<Ref<Trampoline>> Trampolines;  // his own, in the order of the course
    List<Ref<BasePart>> BaseParts;      // the stations ahead of them
    Vector3 privotY{0, 1, 0};           // where he stands, from the trampoline

    void Start() override { mAnimator->speed = 1.2f; }
    void Update() override { UpdateEvent(); }
    virtual void UpdateEvent() {}
    virtual void init();
    virtual void onFlyOver();

    void startJump();
    void JumpUp();
    void JumpDown();
    void AddBall();
    void MoveToNext(int index);
    void onFlyToNextStep(Vector3 targetPos);
    void Rsault(bool isWin);
    void OnReSet();
    int getCompNum() const;  // goals scored so far
    int GetPartLengh() const { return BaseParts.count(); }
    Ref<LevelEnter> CurLevelEnter() const { return TrelkanEnter::Instance()->curLevelEnter(); }

protected:
    virtual void OnLastCleared() = 0;
    virtual void OnFlight() = 0;  // to trampoline mTrampoIndex
    void Throw();

private:
    void StopBallsAhead();
};

// Throws when the screen is tapped.
class Player : public BaseMan {
public:
    void UpdateEvent() override;
    void init() override;
    void onFlyOver() override;
    void ShootBall();

private:
    void OnLastCleared() override;
    void OnFlight() override;
};

// Decides every few seconds whether its next throw shall score, and then waits for the height from which it does.
class AIPlayer : public BaseMan {
public:
    bool CanShoot = false;  // a throw is decided
    float ShootPosY = 0;    // from that height
    float defTime = 3, lastShootTime = 0;
    LevelStatic::Row curlevelSI;

    void UpdateEvent() override;
    void init() override;
    void onFlyOver() override;
    void ShootBall();
    int getCurRate() const;

private:
    float ChooseHeight() const;
    void OnLastCleared() override;
    void OnFlight() override;
};

}
