#pragma once
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"
#include "minigames/kits/shell_a/Tables.h"

namespace TorvenikEnter {

// The kinds of targets, by the numbers of their templates. 10 to 12 are no guards but a board, a crate and a barrel.
// clang-format off
enum class AiEnemyId {
    aiEnemy0, aiEnemy1, aiEnemy2,  // with a gun
    aiEnemy3,                      // with grenades
    boss1,                         // with a mortar
    aiEnemy4, aiEnemy5, aiEnemy6, aiEnemy7,
    boss2,                         // with fire
    banzi, XiangZi, Tong,
    aiEnemy13, aiEnemy14, aiEnemy15,
    aiEnemy16,                     // stands still, and blows himself up
    boss17,                        // with bombs, and charges
    boss18
};
// clang-format on

struct AiEnemyItemInfo {
    AiEnemyId aiEnemyId{};
};
// Stands for a target in the level.
class NoShowAIEnemy : public Component {
public:
    AiEnemyItemInfo aiEnemyItemInfo;
    bool moveBool = true;  // a guard
};

// What a level gives a kind of guard.
struct EnemyPropItem {
    int enemyID = 0, enemyType = 0, atk = 0;
    float hp = 0;
    int region = 0, reward = 0;
    float vision_angle = 35, vision_range = 1.2f;
    float longRangeAttTime = 0, throwTime = 0, explodeTime = 0;  // seconds between volleys, between grenades, and of their fuse
    int attackSpeed = 60;                                        // frames between swings
    float moveSpeed = 1.5f;
    float ai17AtkTime1 = 0, ai17AtkTime2 = 0, ai17AtkTime3 = 0;  // when the bomb boss throws, charges, and throws several times
    int moveNumAll = 0, ai17BombNum = 0, ai17AtkTime3Num = 0;    // legs of a charge, bombs of a volley, further volleys
};
struct EnemyPropInfo {
    std::string lv;  // the first row of an entry has it
    List<EnemyPropItem> nemyPropItemList;
    int groundTpye = 0, groundColor = 0, allTime = 0;
};
class EnemyPropConfig : public shella::BaseConfig {
public:
    List<EnemyPropInfo> infos;
    const EnemyPropInfo* GetInfo(const std::string& _lv) const;

protected:
    void ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) override;
};

// The label above a guard: his attack and his health.
struct AiAtkHPInfo {
    Ref<TextMesh> atkText, hpText;
    List<Ref<SceneObject>> showHpType, hpIconList;
};

// A guard. He walks in straight legs and turns where something stops him. Who comes into his view is hit. Struck down he flies off, and
// gets up again if any health is left.
class AIEnemy : public shella::Pooled_BehaviorUnit {
public:
    ::TorvenikEnter::AiAtkHPInfo aiAtkHPInfo;
    AiEnemyItemInfo aiEnemyItemInfo;
    int enemyId = 0;
    bool beHitBool = true;  // a blow can land
    AnimName idleAnimName = AnimName::Idle, atkAnimName = AnimName::AiAttack, atkAnimName2 = AnimName::AiAttack,
             walkAnimName = AnimName::AiWalk;
    bool dieBool = false;
    bool attackBool = false;           // swings while the hero is in view
    bool moveAttackBool = false;       // throws as he walks
    bool startTimeAttackBool = false;  // has begun with this sighting
    Ref<Transform> bulletPoint, bulletPoint2, bulletEndPoint;
    EnemyPropItem enemyPropItem;
    Ref<Animator> aiAnim;
    Ref<Transform> rotateObj;  // his body
    float rotateSpeed = 1;     // seconds of a turn
    bool testPlayerBool = false;
    bool jumpIng = false, jumpEndStop = false;  // the latter: frozen after it
    bool showVision = true;
    Ref<MyEnemyVision> myEnemyVision;
    Ref<HealthBar> healthBar;  // holds the label too
    Ref<Transform> icePoint;
    Ref<ParticleSystem> boss01Fire, atkFire2;
    Ref<SceneObject> grenade;  // in his hand
    List<Ref<SceneObject>> weaponList;
    int weaponId = 0;

    AiEnemyId Kind() const { return aiEnemyItemInfo.aiEnemyId; }
    void Init(int _index);
    void StartTimeAttack();
    void Blast();
    void ReduceBloodVolume(float _volume, bool _jump);
    void PlayAnim(AnimName _animName, bool nowPlay);
    void Die();
    void ShowGrenade(bool _show);
    void PlayBoss01Fire(bool _show) { ShowFire(boss01Fire, _show); }
    void ShowWeapon(int _id) { ShowOnly(weaponList, _id); }

    // What his animations do:
    void CreateBullet(int _index);
    void RandomCreateBullet(int num);
    void PlayTweener();
    void Throw(bool front);
    void EndAttack();
    static void ShowFire(Ref<ParticleSystem> fire, bool show);

    void LateUpdate() override;

protected:
    void OnUpdate() override;

private:
    static int Frames(float seconds) { return int(seconds * 60); }
    Routine Begin();
    void Test(bool quick, bool first);
    void StartLeg(bool quick);
    void MoveIng();
    void KeepWalking();
    void AttackIng();
    void AiTest();
    void Poison();
    void FlyOff();
    void JumpInit();
    void Jump();
    void Land();
    void Thaw();
    void HideVision();
    void ShowEffects(bool show);
    void RefreshAtkHp();
    void Pause();
    void TurnTo(Vector3 point, AnimName then);
    void LongRangeAttack();
    void ThrowTimeIng();
    void AI17Atk();
    void AI17AtkIng();
    Routine Ai17AtkTime2();

    bool moveBoolIng = false;
    int moveDirection = 0, oldMoveDirection = -1, _oldMoveDirection = 0;  // of this leg, the last, and the one to avoid
    Vector3 endPoint;
    Quaternion endQu;
    float desObst = 1;
    Tween tweener;
    int attackTime = 0;
    bool atTestBool = false;  // looks for a new leg once the attack is over
    int atTestTime = 0;
    bool stopBool = false;  // stands still for a while
    int stopBoolTime2 = 0;
    bool hitAndFlyBool = false;  // knocked away
    int flyMoveDirection = 0;
    Vector3 hitAndFlyEnd;
    Vector3 aiEndPoint, speed2;  // where he jumps, and how fast
    float dTime = 0;
    int stopTime = 0, jumpEndStopTime = 0;  // frames of the frost, and those so far
    bool skill_5Bool = false;               // poisoned
    int skill_5Time = 0;
    Ref<SceneObject> efItem;  // the sign of it
    int longRangeAttTime = 0, longRangeAttTime2 = 0, throwTime = 0, throwTimeGo = 0;
    List<Vector3> ai17AtkV3;                                  // of the volley
    bool ai17AtkTime2Bool = false, ai17AtkTime3Bool = false;  // charges; throws several times
    int moveNum = 0, ai17AtkTime3Num2 = 0;
    float moveSpeedOld = 1.5f, rotateSpeedOld = 1;
};

// A guard's trigger and the hero's blade may carry these. They do nothing.
class AIEnemyTrigger : public Component {
public:
    Ref<AIEnemy> aiEnemy;
    float desObst = 1;
};
class AttackHit : public Component {
public:
    Ref<PlayerControl> playerControl;
};

class EnemyPool : public LevelPool<EnemyPool> {
public:
    bool aiMoveBool = false;  // guards may walk
    Ref<SceneObject> CreateItem(int index, Ref<Transform> startObj, Ref<Transform> _parent) { return MakeAt(index, startObj, _parent); }
};

// On a guard's figure: what its clips call.
class AIFrameEvent : public Component {
public:
    Ref<AIEnemy> aiEnemy;
    void AttackBack() { aiEnemy->EndAttack(); }
    void StartCreatBullet();
    void CreatBullet();
    void CreatBoss1Bullet();
    void PlayTweener();
    void CreatGrenade() { aiEnemy->Throw(false); }
    void CreatGrenade2() { aiEnemy->Throw(true); }
    void Atk();
    void ShowGrenade();
    void ShowGrenade2() { aiEnemy->ShowGrenade(true); }
    void Boss1AttackFront() { PlayerHit(); }
    void Die() { aiEnemy->Die(); }
    void AiAttack_Gun1();
    void PlayerHit();

private:
    bool HasMortar() const { return aiEnemy->Kind() == AiEnemyId::boss1 || aiEnemy->Kind() == AiEnemyId::boss17; }
    void Shoot(int early);
    int index = 0;  // blows of the second boss
};

}
