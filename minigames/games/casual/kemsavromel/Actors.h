#pragma once
#include "engine/animation/animator.h"
#include "engine/math/usable.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/kemsavromel/KemSavromelEnter.h"

// Everyone on the track: members of the crowd and enemies. Two of different sides that touch both die.
namespace KemSavromel {

class AvatarActor;
enum class ActorType { PlayerActor, EnemyActor };
enum class EnemyType { HongSeEnemy = 100000, JinJiaEnemy = 200000, RenZheEnemy = 300000, BuQiangEnemy = 400000, BossEnemy = 500000 };
enum class AttackState { Idle, MoveAttack, Attack };
enum class AttackType { Darts, Missile, Gun };

constexpr int MostAtOnce = 10'000;  // new people

// What one looks like and throws, up to an age; enemies have their kind in its place.
struct AvatarStruct {
    int MaxLevel = 0;
    KemSavromel::AttackType AttackType = KemSavromel::AttackType::Darts;
    Ref<Template> ActorAvatar, Bullet;
    bool operator==(const AvatarStruct&) const = default;
};
class AvatarData : public DataAsset {
public:
    List<AvatarStruct> Avatars;  // by rising MaxLevel
    const AvatarStruct& GetAvatar(int level) const;
};

struct AnimationStruct {
    KemSavromel::AttackType AttackType = KemSavromel::AttackType::Darts;
    List<Ref<AnimationClip>> AnimationClips;  // by AttackState
};
class AnimationData : public DataAsset {
public:
    List<AnimationStruct> Animations;
    Ref<AnimationClip> DeadClip, IdleClip, IdleFire, HelpClip;
    Ref<AnimationClip> GetAnimationClip(AttackType type, AttackState state) const;
};

// ---- parts of an actor ---------------------------------------------------------------------------------------------------------

class ComponentBase : public Component {
public:
    Ref<ActorBase> Owner;
    void Awake() override;
};
class AnimationComponent : public ComponentBase {
public:
    void PlayAnimation(Ref<AnimationClip> clip);
};
class AvatarComponent : public ComponentBase {
public:
    Ref<SceneObject> Avatar;
    void Awake() override;
    void ChangeAvatar(Ref<Template> avatar);

private:
    void Link(Ref<SceneObject> avatar);
};
class MovementComponent : public ComponentBase {
public:
    Ref<Transform> target;  // whom it runs at
    float MoveSpeed = 2500;
    void Update() override;
};

class ActorBase : public Component {
public:
    KemSavromel::ActorType ActorType = KemSavromel::ActorType::PlayerActor;
    KemSavromel::EnemyType EnemyType = KemSavromel::EnemyType::HongSeEnemy;
    AttackState _AttackState = AttackState::Idle;
    int bloodNum = 1;
    bool bLive = true;
    bool bUseMovement = true;  // an enemy turns to the crowd
    bool CanFire = false;
    bool bUseCustomeIdle = false, bIdleFire = false;
    Ref<Transform> render, logic;
    Ref<AnimationComponent> animationComponent;
    Ref<MovementComponent> movementComponent;
    Ref<AvatarComponent> avatarComponent;
    Ref<RigidBody> body;
    Ref<CapsuleCollider> capsule;
    Ref<KemSavromel::AvatarActor> AvatarActor;
    Ref<SceneObject> Blood;  // the health bar of those with three points
    Event<Ref<ActorBase>> DestroyEvent;

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void OnCollisionEnter(const Collision& c) override { Touch(c.object->GetComponent<ActorBase>()); }
    void OnTriggerEnter(Ref<Collider> c) override {
        if (bLive) Touch(c->object->GetComponent<ActorBase>());
    }
    void ChangeAvatar(const AvatarStruct& tier);
    void ChangeState(AttackState state);
    void Dead();
    void Hurt() {
        if (--bloodNum <= 0) Dead();
    }
    void Split(int count, List<Ref<ActorBase>>& list);

private:
    void Touch(const Ref<ActorBase>& other);
};
bool IsMember(const Ref<ActorBase>& actor);  // of the crowd
bool IsEnemy(const Ref<ActorBase>& actor);
inline Ref<ActorBase> ActorOf(const Ref<Collider>& c) { return c->object->GetComponent<ActorBase>(); }

// The model of an actor. Its attack clips call FireBullet.
class AvatarActor : public Component {
public:
    Ref<ActorBase> Owner;
    KemSavromel::AvatarStruct AvatarStruct;
    Ref<SceneObject> Weapon;  // gone for a moment after each throw

    void Start() override;
    void ChangeColor();  // the dead are grey
    void FireBullet();
};

class BulletBase : public Component {
public:
    Ref<ActorBase> Owner;
    KemSavromel::ActorType ActorType = KemSavromel::ActorType::PlayerActor;
    float speed = 20;
    bool bCanDamage = true;
    bool Chuantou = false;  // goes on after a hit
    Ref<AudioClip> SpawnAudio, DestroyAudio;
    Ref<Template> BaoZha;  // explosion

    void Start() override;
    void OnTriggerEnter(Ref<Collider> c) override;

private:
    void Explode();
};

}

namespace KemSavromel::Script {
namespace Data {
using KemSavromel::ActorType, KemSavromel::EnemyType, KemSavromel::AttackState, KemSavromel::AttackType, KemSavromel::AvatarStruct,
    KemSavromel::AvatarData, KemSavromel::AnimationStruct, KemSavromel::AnimationData;
}
namespace GameCore::Actor {
using KemSavromel::ActorBase, KemSavromel::AvatarActor;
}
namespace GameCore::Component {
using KemSavromel::ComponentBase, KemSavromel::AnimationComponent, KemSavromel::AvatarComponent, KemSavromel::MovementComponent;
}
namespace GameCore::Bullet {
using KemSavromel::BulletBase;
}
}
