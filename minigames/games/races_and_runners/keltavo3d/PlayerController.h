#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/keltavo3d/Managers.h"

// A runner and his cards.
namespace Keltavo3D {

class Keltavo3DLevelEnter;
class PeopleController;
class SlideController;
class SplineController;
class StagePlay;

// The templates' names say who is who.
inline const std::string HeroName = "male_01 (1)", PartnerName = "male_red", CameraName = "Main Camera";
inline bool IsRunner(Ref<SceneObject> o) { return o->name() == HeroName || o->name() == PartnerName; }

constexpr float LeastRate = -0.0625f, MostRate = 0.0875f, RateStep = 0.015f;

// A runner: throws cards straight ahead until he dies or arrives.
class PlayerController : public Waiting {
public:
    static inline bool isVictory = false, isCount3 = false;  // the second: the crowd has arrived, and its win is told in 3 seconds
    Ref<Animator> animator;
    Ref<CapsuleCollider> myCapsuleCollider;
    Ref<SceneObject> card;             // in his hand: what he throws, single and double
    List<Ref<SceneObject>> cardGroup;  // all that he has thrown; they are used again
    bool isGameOver = false;           // throws no more
    bool isDeath = false, isDoubleForm = false;
    float forwardDistance = 8, startDistance = 8, minDistance = 6;  // how far a card flies: now, at first, at the least
    float throwRate = 0;                                            // seconds taken off the pause between two cards
    bool isMoveTarget = false;                                      // keeps to distanceX, his place in the crowd
    float distanceX = 0.7f;
    Ref<SplineController> splineController;
    Ref<SlideController> slideController;
    Ref<PeopleController> peopleController;
    Ref<Transform> doublePeople;    // the crowd
    Ref<Transform> targetPoint;     // his place on the stage
    List<Ref<Collider>> colliders;  // he passes through these
    Ref<StagePlay> stagePlay;
    Ref<ParticleSystem> levelUpParticle;
    Ref<Keltavo3DLevelEnter> testLevelEnter;
    Vector3 initPos;
    float _timer = 0;
    bool isNeedSalva = false;  // unused, like the next
    Ref<SceneObject> initCard;

    Ref<Animator> GetAnimator() const { return animator; }
    float GetMinDistance() const { return minDistance; }
    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnCollisionEnter(const Collision& collision) override;
    void ShootCards() { StartRoutine(FlyToForward()); }
    void PlayerDeath();
    void ReachedEvent();  // the path's end calls it
    void PlayLevelUpEffect() { levelUpParticle->Play(); }
    void LimitPos(Ref<Transform> collision, List<float> offsetX_Single, List<float> offsetX_Double);
    void AddRange(float by);
    void AddRate(float by);

private:
    Routine FlyToForward();
    void ThrowCard();

    Tween arrival_;  // on to the stage
};

// A card in flight: it spins, and cuts what it passes.
class CardTrigger : public Component {
public:
    float rotateSpeed = 1;  // its angle

    void Start() override;
    void LateUpdate() override { transform->localEulerAngles({90, 0, rotateSpeed}); }
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    void ReleaseRope(Ref<Collider> rope);
    void Drop(Ref<Transform> hung, float height);
};

class CardController : public Component {};  // marks a card

}
