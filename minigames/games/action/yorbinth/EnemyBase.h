#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/action/yorbinth/EnemyWeapons.h"

namespace Yorbinth {

class EnemyBase;
class EnemyBossBase;

enum class EnemyType { unarmed, knife, sword, shielder, rocket, unarmedfight };  // what an enemy does
enum class EnemyWeaponType { knife, knife2, boomerang, sword, sword2, sword3, sword4, sword5, rocket, shielder, unarmed };
enum class PosTag { longrangeweapon, meleeweapon };

// On each of an enemy's two holders: which weapons lie there.
class EnemyWeaponPosTag : public Component {
public:
    PosTag posTag = PosTag::longrangeweapon;
};
class EnemyWeaponTag : public Component {};

// What all enemies of a level take their looks and weapons from.
class EnemyReferenceList : public kits::WithInstance<EnemyReferenceList> {
public:
    List<Ref<EnemyWeaponBase>> LongWeaponList;  // what is thrown, by EnemyWeaponType
    List<Ref<EnemyWeaponBase>> shortWeaponList;
    Ref<Material> grayMat;  // of the dead
    Ref<AnimatorController> knifeController, swordController, rocketController, unarmAttackController;
    List<Ref<Mesh>> enemySkinList;
    List<Ref<EnemyWeaponBase>> bossWeaponList;  // what each type of boss throws
    List<Ref<Mesh>> enemyBossSkinList;          // from type 1 on
};

// The level's record of its enemies. The game counts elsewhere.
class EnemyManager : public kits::WithInstance<EnemyManager> {
public:
    Ref<SceneObject> longrangeweapon, meleeweapon;
    int EnemyMaxNum = 0, currentEnemyNum = 0;
};

// Stands beside an enemy's animator, and passes on what its clips call.
class AnimationEvent : public Component {
public:
    Ref<EnemyBase> enemyBase;
    Ref<EnemyBossBase> enemyBossBase;

    void Start() override;
    void MeleeWeaponAttack();
    void LongRangeAttack();
    void RocketFire();
    void BossAttack();
};

enum class EnemyState { Idle, Walk, Attack, Die, Ready };

// Decides what an enemy does next, in one of five ways.
class EnemyStateMachine : public Component {
public:
    EnemyState currentState = EnemyState::Idle;
    Ref<EnemyBase> enemyBase;
    List<float> xRange;    // how far it may walk
    int currentIndex = 0;  // which end the next walk goes to

    void Awake() override;
    void Update() override;
    void InitIdleStateMachine() { Run(EnemyType::unarmed); }
    void InitLongRangeStateMachine() { Run(EnemyType::knife); }
    void InitShortRangeStateMachine() { Run(EnemyType::sword); }
    void InitSheildStateMachine(List<float> range);
    void InitRocketStateMachine() { Run(EnemyType::rocket); }
    void EnemyDead();
    void ResetTimer() { timer.Restart(); }
    Vector3 CheckDir() const { return currentIndex == 0 ? Vector3::left : Vector3::right; }
    void OnCurrentIndexChanged() { currentIndex = (currentIndex + 1) % 2; }

private:
    void Run(EnemyType way);
    EnemyState Next();
    void Enter(EnemyState state);

    std::optional<EnemyType> way_;
    Stopwatch timer;  // in this state; a walk goes on with that of the pause before
    Vector3 dir_;     // of this walk
};

// An enemy. One blow kills it.
class EnemyBase : public Component {
public:
    EnemyType enemyType = EnemyType::unarmed;
    EnemyWeaponType enemyWeaponType = EnemyWeaponType::unarmed;
    bool canMove = false;  // one with a shield walks to and fro
    int skinType = 0;      // which hat

    bool isDead = false;
    Ref<RagdollController> ragdoll;
    Ref<Animator> animator;
    Ref<EnemyStateMachine> enemyStateMachine;
    Ref<SkinnedMeshRenderer> skinRender;
    Vector3 offY{0, 1, 0};  // to the middle of what it sees far off
    float detectLongRange = 5, detectShortRange = 2;
    Ref<PlayerController> playerController;  // whom it has seen
    Ref<Transform> longrangeweaponPos, meleeweaponPos;
    Ref<EnemyWeaponBase> enemyWeaponTemplate;  // what it throws or fires
    Vector3 stratPos;
    List<float> xRange;

    void Awake() override;
    void Start() override;
    void OnCollisionEnter(const Collision& c) override;

    void InitEnemy(EnemyType type, EnemyWeaponType weaponType, int skin);
    void EnemyIdle() { animator->CrossFade("Idle", 0.1f); }
    void EnemyWalk() { animator->CrossFade("Walk", 0.1f); }
    void EnemyAttack() { animator->CrossFade("Attack", 0.1f); }
    void ChangeDir(Vector3 dir);
    bool LongRangeDetectPlayer();
    bool ShortRangeDetectPlayer();
    void LongRangeAttackPlayer();
    void RocketFire2();
    void ShortRangeAttackPlayer();
    bool CheckCurrentIsBeyondOne(const std::string& state) const;
    void EnemyDead(Vector3 hitDir, Vector3 hitPoint, float force);
    void CheckDis();

private:
    void InitWeaponPosAndWeapon();
    void InitMoveMaxPos();
    void DropWeapon();
    bool IsLessonsTarget() const;
};

// What enemies and bosses share: the hero near a point, whether a clip has played through, and a weapon that falls from its hand.
Ref<PlayerController> HeroNear(Vector3 place, float radius, const char* layer = "L12");
bool PlayedThrough(Ref<Animator> animator, const std::string& state);
void Drop(Ref<Transform> holder, Ref<Transform> level);

}
