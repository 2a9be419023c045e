#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"

namespace Varrusk {

// Stands or runs to and fro, and may shoot at a gun that comes near. A hit leaves it limp for a moment, or for good.
class Enemy : public Component {
public:
    Ref<SceneObject> warningTrans;  // a mark above those that shoot
    Ref<SceneObject> destroyBlock;  // may be missing: something in the level that goes with it
    int hpValue = 0, maxHpValue = 0;
    int lv = 0;         // 1 stands, 2 shoots, 3 runs, 4 runs and shoots; others shoot without showing their health
    int enemyType = 0;  // from 1: its looks and its last cry
    Vector2 MoveArea;   // the ends of its run
    bool moveRightFlag = true, moveFlag = false;
    float moveSpeed = 1, moveSlowSpeed = 0.1f, moveNormalSpeed = 1;
    Vector3 originAngle;  // of the model, before it ran
    Ref<Animator> Anim;
    Ref<Transform> HP;
    Ref<TextMesh> HpValueText;
    bool deadFlag = false;
    Ref<Material> defaultMat, hitMat, hitMat2, deadMat, deadMat2;
    List<Ref<RigidBody>> RagdollRigidbodys;  // the limbs
    List<Ref<Collider>> RagdollColliders;

    void Update() override;
    void OnCollisionEnter(const Collision& other) override;

    void Init(int lv, int hpValue, Vector2 moveArea, Ref<SceneObject> destroyBlock, int enemyType);
    Value TriggerRagDoll(List<Value> values);
    void ReduceHp(const std::string& hitTag);
    void Dead();
    void OnExplosion();
    void InitRagdoll();
    void EnableRagdoll() { SetLimp(true); }
    void DisableRagdoll() { SetLimp(false); }
    bool IsAttack() const { return lv != 1 && lv != 3; }
    void Attack();
    void DelayAttack();
    void DelayBackAnimator();
    void DelayOpen();

private:
    bool Runs() const { return lv == 3 || lv == 4; }
    void Run();
    void Face(float y) { Model()->localEulerAngles({originAngle.x, y, originAngle.z}); }
    void ShowHp(bool shown);
    void SetLimp(bool limp);
    Routine SwitchAnimator(bool on);
    void Wear(Ref<Material> first, Ref<Material> others);
    Ref<Transform> Model() const { return transform->child(0); }

    List<std::pair<Ref<Renderer>, List<Ref<Material>>>> clothes_;  // as it came
};

// On a limb: whose it is.
class EnemyCollider : public Component {
public:
    Ref<SceneObject> targetRagDoll;
    void Init(Ref<SceneObject> target) { targetRagDoll = target; }
    Ref<SceneObject> GetRagDoll() const { return targetRagDoll; }
};

// Where an enemy stands when the level begins.
class EnemyPut : public Component {
public:
    Ref<Transform> destroyBlock;
    int hpValue = 0, lv = 0;
    Vector2 MoveArea;
    int enemyType = 1;
    void Awake() override;
};

// Flies straight on, as fast in slow motion, until it meets something that isn't an enemy.
class EnemyBullet : public Component {
public:
    bool flag = false;    // flies
    float speed = 0.08f;  // a frame
    Vector3 moveDir;

    void OnEnable() override { flag = false; }
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void Launch(Vector3 dir);
};

}
