#pragma once
#include "minigames/games/action/yorbinth/EnemyBase.h"

namespace Yorbinth {

enum class EnemyBossState { Idle, Attack, Hurt, Dead };

class EnemyBossStateMachine;

// The boss's body: it throws, strikes, goes limp when hit, and appears at its next place behind a shield.
class EnemyBossBase : public Component {
public:
    List<Vector3> allPosArray;           // its places; it starts at the first
    List<Ref<Transform>> posTransArray;  // marks from which InitPos takes them
    int bossTpye = 0;                    // what it throws and holds, and which hat it wears
    Ref<Material> grayMat, whiteMat;     // dead, and hit

    int posindex = 0;
    Ref<RagdollController> ragdoll;
    Ref<Animator> animator;
    Ref<RigidBody> parentRig;
    Ref<Collider> wudiCollider;  // the shield
    Ref<PlayerController> playerController;
    Quaternion orgQuaterion;  // how it stood at first
    Ref<EnemyWeaponPosTag> weponParent;
    Ref<EnemySword> handWeapon;
    Ref<EnemyWeaponBase> enemyWeaponTemplate;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;

    void Awake() override;
    void Start() override;

    bool IsBeaten() const;
    void InitPos();
    void IdleState();
    bool LongRangeDetectPlayer();
    void AttackPlayer();
    void AttackPlayerByEvent();
    void FaceToPlayerAndReadyToThrow();
    void GetHurt(Vector3 hitDir, Vector3 hitPoint, float force);
    void FlashToNextPos();
    void BossDead();
    bool CheckCurrentIsBeyondOne(const std::string& state) const { return PlayedThrough(animator, state); }

private:
    void Show(const char* state);
    void StopStriking();
    void ShowOwnColours();
    void HideShield() { wudiCollider->object->SetActive(false); }
    void SetColliderIgnore();

    struct Painted {
        Ref<Renderer> part;
        Ref<Material> orgMat;
    };
    List<Painted> parts_;
};

// Its decisions and its health.
class EnemyBossStateMachine : public Component {
public:
    EnemyBossState currentState = EnemyBossState::Idle;
    Ref<EnemyBossBase> enemyBossBase;
    bool isDead = false;   // nobody sets it: canHurt says enough
    bool canHurt = false;  // the next hit counts
    int healtlh = 3;

    void Awake() override { enemyBossBase = GetComponent<EnemyBossBase>(); }
    void Start() override;
    void Update() override;
    void GetHurt(Vector3 hitDir, Vector3 hitPoint, float force);

private:
    void Enter(EnemyBossState state);
    void SufferOn();

    Stopwatch timer;                      // since it began to idle or to attack
    Stopwatch hurt_;                      // since the hit
    bool isFlash = false;                 // it has gone to its next place
    std::optional<EnemyBossState> next_;  // after the hit
};

}
