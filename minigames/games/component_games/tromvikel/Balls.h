#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/games/component_games/tromvikel/BallLevel.h"
#include "minigames/games/component_games/tromvikel/Feedback.h"

// The balls, and what costs one a step. A ball of step n shows 2 to the power n; the last step is 11.
namespace engine {
class Text;
}

namespace DezoroRevo::Tromvikel {

class InputMgr;

class ScriptBall : public Level::TrelmLevelObject {
public:
    Ref<RigidBody> rig;
    Ref<Renderer> numRenderer, meshRenderer;  // of the number, of the ball
    float speed = 0;                          // ahead
    float controllerForce = 0;                // speed to the side for each pixel of a drag, times 50
    int currentNum = 1;
    Ref<Text> numText;
    Ref<SphereCollider> _collider;
    Ref<Material> maxMaterial, deafaultMaterial;  // of the last step; of the template
    ReferObject ballConfig;
    Vector3 defalutSize, afterScale, zoomScale;  // without a step's addition; after a change of step, and at the height of its pulse
    float gravity = 0;                           // so many times the engine's is added to it
    Vector3 defaultTextPos{0, 0.5f, 0};
    Tween zoomSq;
    float ZoomDuration = 0;  // of each half of the pulse
    int sfxCount = 0;        // the next clip of a quick series
    float defaultMass = 1;
    bool isIniting = false;     // it has its look
    bool isAdding = false;      // its step is changing
    bool isInSfxState = false;  // within half a second of its last sound
    bool isZooming = false, isChecked = false;

    int CurrentNum() const { return currentNum; }
    void CurrentNum(int v) { currentNum = Clamp(v, 1, 11); }
    Ref<TromvikelCofig> Ballconfig() const { return ballConfig ? As<TromvikelCofig>(ballConfig->Refer(tromvikel)) : nullptr; }
    bool canChange(bool isAdd) const { return isAdd ? currentNum <= 10 : currentNum >= 2; }

    virtual void Init();
    Ref<SceneObject> CreateBall(const std::string& name, float size);
    static Ref<SceneObject> AddText(float size, const std::string& text);  // a label to hang on a ball
    void UpdateDisplay();
    void UpdateState(bool isAdd);  // a step up or down
    void InitZoomSequence();
    Routine Sfx(BallSfxType type);
    void CheckCanvasPos();
    void CollisionCheck();

    void Awake() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& collision) override;

protected:
    Vector3 SizeNow() const { return defalutSize + Vector3::one * Ballconfig()->AddSizeList[currentNum - 1]; }
    void Sound(BallSfxType type);
};

// Lies on the road until one of its number takes it in.
class AddBall : public ScriptBall {
public:
    int perSetNum = 1;  // its step, before its part of the road raises it
    Ref<Transform> target;
    bool destroing = false;  // flies into the target

    void Init() override;
    void DestroyBall(Ref<Transform> by);
    void CompleteMoving();
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Pops out of a ball that loses a step.
class ReduceBall : public ScriptBall {
public:
    Vector3 SpawnPos;

    void Init() override;
    Routine PopOff();
};

// Takes a step off the player's ball, once.
class Spikes : public Level::TrelmLevelObject {
public:
    List<Ref<BoxCollider>> boxes;  // since it was hit

    void DeActiveCollider();
};

class BallMgr : public TrelmMonoSingleton {
public:
    List<Ref<Tromvikel::AddBall>> AddBalls;  // in the order of the road
    bool isInited = false;
    Ref<Transform> parent;
    int currentMagnification = 0;

    void AddBall(Ref<Transform> under, int magnification = 0);
    void Init();
    Ref<SceneObject> GetReduceBall(Ref<Transform> under) { return TrelmGame::PoolObject("reduceBall", under); }
    void ReturnReduceBall(Ref<SceneObject> ball) { TrelmGame::ReturnObject(ball, true); }
};

// The player's.
class PlayerBall : public ScriptBall {
public:
    Ref<Tromvikel::InputMgr> InputMgr;
    bool isForwad = true;    // steered
    bool winMoving = false;  // drives to the panels
    bool isEnding = false;   // sinks into one
    bool isJumping = false;  // from panel to panel
    bool isInJump = false;   // off a ramp, and rising
    Vector3 targetPos, currentEnd;
    Tween jumpSq;
    Ref<EndFragmentLevelObject> endGo;
    int currentJumpIndex = 0;  // the panel that it aims at
    engine::Curve Curve;
    List<int> jumpIndexes;
    float jumpDuration = 1.5f, jumpPower = 5;

    void Init() override;
    void EndWinMove(Vector3 endPos);
    // Jumps over the panels: for events in templates.
    void StartWinMoving(bool isFirst);
    void EndJumpOnce() { StartRoutine(JumpOnce()); }

    void Update() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& collision) override;
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    void ReachFinish();
    void DriveToPanels();
    void Steer();
    Routine RampJump();
    Routine Vanish();
    Routine Sink();
    Routine JumpOnce();
    bool jumped_ = false;  // off a ramp, and there is no road below yet
};

}
