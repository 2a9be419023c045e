#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"

namespace SentorraMiniGame {
using namespace engine;

class PlayerCollider;
class PlayerInteraction;

// Runs, steers and jumps, and bends the neck behind the runner.
class PlayerMove : public Component {
public:
    float speed = 0, orinSpeed = 0;  // now, and as a rule
    float mouseSpeed = 0;            // units for each pixel and second
    float springTime = 0.5f;
    float noJumpTime = 0, noJumpSpeed = 0;  // of the fall through a gap
    Curve animationCurve, curve;            // how far the neck may lean, from its top (0) to its bottom (1)
    Ref<Animator> PlayerAnim;
    Ref<PlayerInteraction> playerInteraction;
    Ref<PlayerCollider> playerCollider;
    Vector3 mousePos;
    float mouseDistance = 0;
    float preHeadLocPos = 0;  // x before the last step aside
    bool isStart = false, isfinish = false, isJump = false;
    bool isDesitionAddSpeed = false;  // is faster at the finish
    RoutineHandle jumpCoroutine;

    void Awake() override;
    void Start() override { isStart = isfinish = false; }
    void Update() override;
    void FixedUpdate() override;

    void SetAnimator(const std::string& propertyName, bool isTrue) { PlayerAnim->SetBool(propertyName, isTrue); }
    void PlayAnim(const std::string& propertyName);  // stands still, whatever the name
    void StartSpringJump(float width, float vh);
    void NoJump();
    void DesitionAddSpeed();
    void ResetPlayerMove();
    void ResetPlayerMoveSpeed();
    float GetPlayerOrinSpeed() const { return orinSpeed; }
    Ref<Animator> GetAnimator() const { return PlayerAnim; }
    Curve GetCurve() const { return curve; }
    void SetCurve(Curve animationCurve) { curve = std::move(animationCurve); }

    // ---- the neck: it lags behind each step aside, and straightens when the runner keeps to a line
    float circleSpeed = 2, moveSpeed = 10;  // of the lag and of the straightening
    float circleStartMoveTime = 0.2f, circleStartMoveTimer = 0;
    int circleMove_Index = 0;  // this ring tells how far the neck leans
    bool isMax = false;        // leans out further for a moment
    bool isStartMove = false;  // straightens

    void SetQ(float distance);
    void StartMove();
    void StopMoveIE() { isStartMove = false; }
    void StartResumeAtRopeway();

private:
    void Press();
    void Steer(float least);
    void HeadFollows();
    Routine SpringJump(float width, float vh);
    Routine Fall();
    Routine SlowDown();
    Routine Straighten();
    Routine Gather();
    float speedBeforeJump_ = 0;
    Tween landing_;
    RoutineHandle straightening_, gathering_;
};

// Names of animations, for scripts.
class PlayerAnimationName : public Component {
public:
    std::string walkAnim, idolAnim, flyAniml;
};

}
