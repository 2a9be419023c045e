#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/spline.h"
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"
#include "minigames/games/races_and_runners/glenthor/Stick.h"

namespace Glenthor {

// Carries the runner along the path. The runner is its child, so that his local x is how far he is off the path.
class MidFowllow : public Component {
public:
    Ref<SplineFollower> follower;
    Ref<SplinePath> splineComputer;
    float currentSpeed = 0, maxSpeed = 10;
    float currentlength = 0;  // of the path, so far

    void Awake() override { follower = GetComponent<SplineFollower>(); }
    void Start() override;
    void SetMoveSpeedMult(float mult);
    void SetMoveSpeed(float speed) { follower->followSpeed = currentSpeed = speed; }
    float GetCurrentLength() { return currentlength = follower->distance(); }
};

// The runner. His first child is the figure, his second the pole.
class PlayerController : public Component {
public:
    float GlenthorMoveXSpeedMultiplier = 20;  // steering
    float currentStickLength = 0;
    Ref<Transform> bottomPoint, legPoint, stickPoint;  // feet, legs, and where he holds the pole when he hangs
    int groundLayer = 0, silderLayer = 0;              // masks of roads and rails
    Ref<RigidBody> _rigidbody;
    Ref<MidFowllow> midFowllow;
    Timer connectSliderTimer, speedUpTimer, cutOffTimer;  // since a rail was touched, a rocket taken, the pole cut
    float checkTwoSlideTime = 0.1f;                       // after touching a rail, until both must hold
    bool isCutOff = false;                                // the pole is about to be centred again
    Ref<ParticleSystem> landeffect;
    Ref<Road> currentGround;
    Vector2 xrange{-3, 3};
    Ref<Animator> animator;
    bool isOnGround = false, isJumping = false, isSlide = false, isDead = false;
    bool triggerBrokenRoad = false;  // the pole is too heavy: he is slow, and the road breaks ahead of him
    bool isSpeedingUp = false, isCanCtrl = false;
    Ref<Collider> colLeft, colRight;  // the rails that carry him
    Vector3 closestPointL, closestPointR;
    Ref<Stick> leftStick, rightSitck;
    Ref<Transform> wholeStick;
    List<Ref<SceneObject>> triggerList;  // the rails that the pole touches
    Ref<SceneObject> speedupEffect;
    Ref<Material> deadGray;
    List<Ref<Mesh>> meshList;  // by skin
    Ref<SkinnedMeshRenderer> skins;
    bool iSStart = false;  // he can fall to his death
    float timer = 0;       // since the lava last burnt
    bool isCutting = false;
    float speedtime = 5;
    bool hitStone = false;

    void Awake() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& collision) override;
    void InitPlayer(int level);
    void PlayerQuit() { isDead = true; }
    void PlayerDead();
    void PlayerWin(Ref<Road> endpoint);
    void SpeedUp(bool trigger);
    void SpeedDown(bool trigger);
    void HitStone(bool hit);
    bool OnSliderL(Ref<Collider> colL, bool slide) { return OnSlider(colLeft, colL, slide); }
    bool OnSliderR(Ref<Collider> colR, bool slide) { return OnSlider(colRight, colR, slide); }
    void DoJumpToUpperRoad(Vector3 pos);
    void StickLong(int num);
    void CheckStickAndChangeSpeedOrCamera();
    void ContrlCam();

private:
    bool CheckGround();
    void CheckAir();
    void Steer();
    float BetweenRails(float x);
    void CheckRails();
    bool RailBelow(float side) const;
    void Burn();
    void DieBackwards(const char* why);
    bool OnSlider(Ref<Collider>& held, Ref<Collider> rail, bool slide);
    float Beside(Ref<Transform> place) const;
    void Run(float mult);
    void BreakRoads(float distance, float time) { RoadManager::Instance()->ChangeBrokenSpeed(distance, time); }
    void ShowState(const char* state) { animator->CrossFadeSeconds(state, 0.1f); }
    void MeasureStick();
    void CentreStick();

    float finger_ = NAN;  // where it was in the step before
};

// Keeps figure and pole together while a state of the animator lasts.
class AnimationEvent : public StateBehaviour {
public:
    Vector3 localPos, stickLocalPos;  // of the figure; of the pole afterwards
    bool followHand = false;          // the pole goes where he holds it to hang
    Ref<Transform> stick, hand;
    Ref<PlayerController> player;

    void Enter(Ref<Animator> animator, const AnimatorState& state, int layer) override;
    void Update(Ref<Animator> animator, const AnimatorState& state, int layer) override;
    void Exit(Ref<Animator> animator, const AnimatorState& state, int layer) override;
};

}
