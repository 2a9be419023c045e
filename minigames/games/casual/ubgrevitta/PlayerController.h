#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/casual/ubgrevitta/UbGrevittaEnter.h"

namespace UbGrevitta {

enum class SceneTriggerType { Brick, Prop, Obstacles, Water, VictoryPlatform };
enum class BrickState { None, PickUp, Place };
enum class PropType { Flying = 1, SpeedUp = 3 };  // the rows of their durations

// ---- the course ------------------------------------------------------------------------------------------------------------------

// Something on the course that does something to the runner: water, an obstacle, or one of those below.
class SceneTrigger : public Component {
public:
    SceneTriggerType type = SceneTriggerType::Brick;
};

// A brick: it lies on the course, is carried, and ends as a step of a bridge.
class BrickController : public SceneTrigger {
public:
    BrickState state = BrickState::None;
    Ref<Transform> sceneRoot;
    Ref<Collider> m_Collider;
    Tween pickUp;
    Quaternion selfQuaternion, CacheQuaternion;  // where it turns to; how it stood before its last turn

    void Awake() override;
    void OnDestroy() override { pickUp.Kill(); }
    void PickUp();
    void Place(Vector3 position);
    void SetRotation(Quaternion rotation);
    void BrickUpdate();
};

// Gives the runner a flight or a speed-up.
class PropElement : public SceneTrigger {
public:
    PropType propType = PropType::Flying;

    bool Enable() const { return object->activeSelf(); }
    void Enable(bool on) { object->SetActive(on); }
};

// The goal. It counts once.
class VictoryPlatformTrigger : public SceneTrigger {
public:
    bool validPlatform = true;
};

// ---- effects and sounds ----------------------------------------------------------------------------------------------------------

// Particles and a sound that play for as long as their object is on.
class SoundFxGroup : public Component {
public:
    List<Ref<ParticleSystem>> childParticleSystems;
    Ref<AudioSource> m_AudioSource;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    bool Enable() const { return object->activeSelf(); }
    void Enable(bool on) { object->SetActive(on); }
};

// What a prop does to the runner, while its time lasts.
class PropBuff : public SoundFxGroup {
public:
    PropType propType = PropType::Flying;
    float Timer = 0;  // seconds left
    bool IsValid = false;
    Ref<PlayerController> playerController;

    void Update() override;
    void AddTime(float time, Ref<PlayerController> runner);  // a second prop starts the time anew
};

// The effects of the props, one a child.
class PropBuffController : public Component {
public:
    std::map<PropType, Ref<PropBuff>> Props;

    void Awake() override;
    Ref<PropBuff> GetPropBuff(PropType type) const;  // may be none
    bool HavePropBuff(PropType type) const;
};

// Plays a sound by the name of its child, over itself where it has to.
class SoundController : public Component {
public:
    void Awake() override;
    void FixedUpdate() override;
    void Play(const std::string& name);
    void PlayGetBrick() { Play("GetBrick"); }
    void PlayPlaceBrick() { Play("PlaceBrick"); }
    void PlayWin() { Play("Win"); }

private:
    struct Element {
        Ref<AudioSource> sound;
        List<Ref<AudioSource>> canUse, uses;
    };
    std::map<std::string, Element> sounds;
};

// Plays a particle effect by the name of its child of "FX".
class PlayerFxController : public Component {
public:
    std::map<std::string, Ref<ParticleSystem>> particleSystems;

    void Awake() override;
    void Play(const std::string& name);
    void PlayGetRock() { Play("GetRock"); }
    void PlayPlayerWin() { Play("PlayerWin"); }
    void PlayTheWater(Vector3 position);  // stays there
};

// ---- the runner ------------------------------------------------------------------------------------------------------------------

// Runs to where the finger is dragged, and lays a brick wherever there is water below.
class PlayerController : public Component {
public:
    float MoveSpeed = 1;
    Vector2 mouseCache;                 // where the finger went down
    bool LockMove = false;              // after a drop or the end
    int m_PlayerRayMask = 0;            // the layers of the ground: water, land and laid bricks
    List<Ref<BrickController>> bricks;  // the lowest first
    Ref<RigidBody> m_rigidbody;
    Ref<Collider> playerCollider;
    Ref<Transform> skinTransform, RockPosition, rayTransform;  // the figure; the foot of the stack; where the ground is looked for
    Ref<Animator> skinAnimator;
    Ref<SoundFxGroup> soundFxGroupPao;  // while running
    Ref<PropBuffController> propBuffeController;
    Ref<SoundController> soundController;
    Ref<PlayerFxController> fxController;
    Ref<SceneEnter> sceneEnter;

    void Awake() override;
    void FixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void AddBrick(Ref<BrickController> brick);
    void PlayerDead();  // it drops; only water ends the level
    void EndPlay();
    void BuffStart(PropType type);
    void BuffEnd(PropType type);
    void ChangePaoState(bool on);

private:
    void Steer();
    void Move(Vector2 drag);
    void UpdateBricks();
    void LookBelow();
    Routine Victory();
    bool onButton_ = false;  // the finger went down there, and steers nothing
};

}
