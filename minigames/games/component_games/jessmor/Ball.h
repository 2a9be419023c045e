#pragma once
#include "engine/draw/lighting.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "minigames/games/component_games/jessmor/JessmorEnter.h"
#include "minigames/kits/component/Relays.h"
#include "minigames/kits/component/shell/Managers.h"

namespace DezoroRevo::Jessmor {

class FeedbackPlayer;

class JessmorInputMgr : public FingerMgr {};

enum class BallState { Normal, NearHole, AlongWall, OnRamp };

// The ball: pulled back and let go, it rolls until it drops into the hole or costs a heart.
// A screen unit is the square root of the screen's area.
class JessmorLevel_Ball : public TrelmMono {
public:
    PhysicsMaterial phyMat, phyMat2;  // in the normal state; in the others
    Ref<ParticleSystem> trail;
    Ref<Light> light;
    Ref<MeshRenderer> meshRenderer;

    BallState state = BallState::Normal;
    float v = 0;          // the speed that it keeps along a wall
    bool passed = false;  // it is at the hole: no heart can be lost
    bool failed = false;  // this shot has cost its heart
    bool fired = false;
    bool held = false;   // it can't be aimed yet
    bool canUp = false;  // a ramp lets it rise
    bool grounded = false;
    bool isInside = false;  // walls are all around
    int lifeCount = 0;
    float outTimer = 0, firedTimer = 0;  // seconds outside the walls; at rest after a shot
    Vector3 lastFrameVelocity;
    Ref<RigidBody> rb;
    Ref<FeedbackPlayer> feelPlayer;

    void Fire(Vector2 input);  // the pull, in screen units
    void Bounce(Vector3 forceDir);
    void SetState(BallState next);
    void FailOnce();
    void StopBall();
    void ResetBall();
    void ResetLife();
    void SyncHeartUI();
    void CloseUI() { HeartGroup()->SetActive(false); }
    void OpenUI() { HeartGroup()->SetActive(true); }

    void Start() override;
    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void BeginToAim();
    void OnPull(Vector2);
    void OnRelease();
    Vector2 Pointer() const;
    void UpdateLineRenderer();
    bool JudgeInsideOrOutside() const;
    void CheckGround();
    Routine ShowTrailLater();
    Ref<SceneObject> HeartGroup() const { return transform->Find("Point Light/Canvas/Group")->object; }

    Ref<JessmorInputMgr> input_;
    Ref<LineRenderer> lineRenderer;
    List<Ref<Image>> hearts;
    Vector2 donwPos;  // where the press began
    bool aiming_ = false;
    float screenSqrt = 1, fireForce = 0, bounceForce = 5;
    float bounceTimer = 0, flyTimer = 0;
};

Ref<JessmorLevel_Ball> BallOf(Ref<SceneObject> object);  // none unless it is the player's

}
