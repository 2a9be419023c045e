#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "minigames/games/races_and_runners/corventa/Player.h"

// What lies on the track. Triggers feel runners only.
namespace Corventa {

// Calls OnRunner for each runner that enters.
class RunnerTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;

protected:
    virtual void OnRunner(Ref<Player> runner) = 0;
};

// ---- the race ------------------------------------------------------------------------------------------------------------------

// The finish line: who comes first decides.
class EndTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};
// Ends the race for the player; the rival passes.
class DeathTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};
// A corner.
class TurnAroundTrigger : public RunnerTrigger {
public:
    TurnAroundType turnTYpe = TurnAroundType::Left;
    Ref<AudioSource> audioSource;
    void Awake() override { audioSource = GetComponent<AudioSource>(); }

private:
    void OnRunner(Ref<Player> runner) override;
};
// Where an uphill slope ends.
class SlopeTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override { runner->OnTriggerSlope(); }
};
// Where water or snow begins, by the tag.
class WaterSnowTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};
class EndWaterSnowTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};

// ---- obstacles and gifts -------------------------------------------------------------------------------------------------------

class BaseObstacle : public RunnerTrigger {
public:
    Ref<Collider> collider;
    void Awake() override { collider = GetComponent<Collider>(); }
};
// Knocks parts off, and is gone.
class CommonObstacle : public BaseObstacle {
    void OnRunner(Ref<Player> runner) override;
};
// The same, but it bursts.
class Box : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};
// Nitro.
class NosBottle : public BaseObstacle {
    void OnRunner(Ref<Player> runner) override;
};
// Paints the vehicle.
class GateColor : public BaseObstacle {
public:
    Ref<Material> colorMaterial;
    Ref<AudioSource> audioSource;
    void Awake() override;

private:
    void OnRunner(Ref<Player> runner) override;
};

// Slides to and fro and spins.
class RotatingTottem : public Component {
public:
    bool isLeftRight = false;  // along z
    float moveDistance = 10, time = 1;
    Vector3 beginPos;
    void Awake() override;
};

// Stands like a rock until a runner is near, who then pushes it.
class PushBox : public Component {
public:
    Ref<RigidBody> _rigidbody;
    bool canMove = false;
    Vector3 beginPos;
    Quaternion beginRotation;

    void Awake() override;
    void OnDestroy() override;
    void LateUpdate() override;
    void OnGameEnd();

private:
    bool IsNear(const Ref<SceneObject>& runner) const;
};

// ---- scenery -------------------------------------------------------------------------------------------------------------------

class GateParticleTrigger : public RunnerTrigger {
    void OnRunner(Ref<Player> runner) override;
};
// Lifts each road surface by next to nothing, so that none flickers through another.
class Road : public Component {
    void Awake() override;
};
// A spectator, who keeps his place whatever his clip does.
class StandsPeopleComponent : public Component {
public:
    Vector3 pos;
    void Awake() override { pos = transform->position(); }
    void LateUpdate() override { transform->position(pos); }
};
// For beginners only.
class Tips : public Component {
    void Awake() override;
};

}
