#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"

// What lies on the road and acts when somebody comes: mostly the hero, told by its layer.
namespace ZelvorinEnter {

// Acts at the hero's first touch.
class OnceTrigger : public Component {
public:
    bool isTrigger = false;

    void OnTriggerEnter(Ref<Collider> other) override {
        if (!isTrigger && IsHero(other)) {
            isTrigger = true;
            Act();
        }
    }

protected:
    OnceTrigger() = default;
    virtual void Act() {}
};

// ---- ways to move ----------------------------------------------------------------------------------------------------------------------

// Throws up whoever comes: the hero, and monsters that run away.
class SpringUpTrigger : public Component {
public:
    float springUpSpeed = 30;
    float playerSpeedPercent = 1;  // of the hero's speed in the air, from now on
    void OnTriggerEnter(Ref<Collider> other) override;
};

class AccelerateTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

class EndClimbingTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Hands the hero over to the finger.
class PlayControlTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// How far the hero can slide back from here on.
class SetPlayerMinPos : public Component {
public:
    Ref<Transform> minPosTrans;
    void OnTriggerEnter(Ref<Collider> other) override;
};

class BlockCollider : public Component {
public:
    enum class ColliderPos { Void, Front, FrontLeft, FrontRight, SideLeft, SideRight, Top, TopDown };
    ColliderPos colliderPos = ColliderPos::Void;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// ---- gold and obstacles ----------------------------------------------------------------------------------------------------------------

class GoldTrigger : public Component {
public:
    bool isTrigger = false;
    void OnTriggerEnter(Ref<Collider> other) override;
    void Die();
};

// Kills, unless the hero is too fast to be stopped.
class Obstacle : public Component {
public:
    int obstacleIndex = 0;
    Ref<SceneObject> parentGo;  // what a revive clears away
    void OnTriggerEnter(Ref<Collider> other) override;
    void DestorySelf() { Destroy(object); }
};

// Breaks when the hero comes fast enough, or its ball of fire.
class SpurtTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void Die();
};

// Vanishes when the hero is revived just before it.
class ReviveTrigger : public Component {
public:
    Ref<SceneObject> parentGo;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;
    void OnSetActive() { parentGo->SetActive(false); }

private:
    bool isTrigger = false;
};

// Rolls towards the hero.
class ScrollForwardTrigger : public OnceTrigger {
public:
    Ref<Transform> Obstacle, FObstacle;  // what turns, and what moves
    float rotatingSpeed = 10, forwardSpeed = 10;
    void OnEnable() override { isTrigger = false; }
    void Update() override;
};

// These two do nothing.
class ObstacleTrigger : public Component {};
class BeachPlaneTrigger : public Component {
public:
    bool isCollision = false;
};

// Comes up when the hero is near.
class CubeRaised : public Component {
public:
    float DetectDistance = 50;
    void Update() override;

private:
    bool isMove = false;
};

// ---- signs and ends --------------------------------------------------------------------------------------------------------------------

class AddRankTrigger : public OnceTrigger {  // tells the floor
    void Act() override;
};
class WarningTrigger : public OnceTrigger {  // a boss is near
    void Act() override;
};
class CrossFinishLineTrigger : public OnceTrigger {
    void Act() override;
};
class EndGamePosTrigger : public OnceTrigger {  // the end without a line
    void Act() override;
    Routine close();
};

// The way into the arena.
class AttackBossTrigger : public OnceTrigger {
public:
    Ref<Animation> discAni;
    Ref<AnimationClip> enterClip, endClip;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Act() override { ActionMgr::Instance().OnAttackBossStep_Two_Action(); }
    void Enter() { PlayOnDisc(enterClip); }
    void End() { PlayOnDisc(endClip); }
    void PlayOnDisc(Ref<AnimationClip> clip);
};

// Turns a tower about a pivot, and sets it exactly in its place.
class RoadRotateTrigger : public OnceTrigger {
public:
    Ref<Transform> towerTrans, rotateCenter;
    float rotateAngle = 60, rotateSpeed = 60;  // degrees, also a second
    void Update() override;

private:
    void Act() override;

    bool isRotate = false;
    float curTime = 0;
    Vector3 goal;
    Quaternion goalTurn;
};

// ---- what places things ----------------------------------------------------------------------------------------------------------------

class ObstacleSpawner : public Component {
public:
    ObstacleType type{};
    void OnEnable() override { SpawnerPrefab(); }
    void SpawnerPrefab();
};
class PropsSpawner : public Component {
public:
    PropType type{};
    void OnEnable() override { SpawnerPrefab(); }
    void SpawnerPrefab();
};
class Spawner : public Component {
public:
    Ref<SceneObject> prefab;
    bool isSpringUp = false;
    float speed = 30;  // then
    void OnEnable() override { SpawnerPrefab(); }
    void SpawnerPrefab();
};

// Lays gold in a figure.
class GoldSpawner : public Component {
public:
    enum class AlignMode { Linear = 1, HalfCircle, LeftFirst, RightFirst, Spiral };
    int GoldGroup = 1;  // how many
    AlignMode alignMode = AlignMode::Linear;
    float LinearAlignLength = 20, RotateAngle = 0;  // climbing, in degrees
    Ref<SceneObject> goldPrefab;                    // the scene's comes first
    float PlayerSpeedInEditor = 40;                 // the run that it is laid out for
    Vector3 localPosition;

    Vector3 GetPosition() const { return transform->position() + localPosition; }
    void Start() override;
    static List<Vector3> GenerateGoldPositions(AlignMode mode, Vector3 position, int count, float length, float angle, float speed);
};

// Lets a hammer on the road swing in step with its place.
class HamerAnimationCtr : public Component {
public:
    Ref<Animation> ani;
    float playerSpeed = 40;
    void Start() override { StartRoutine(Swing()); }

private:
    Routine Swing();
};

}
