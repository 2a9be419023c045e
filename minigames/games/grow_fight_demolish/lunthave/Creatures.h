#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/grow_fight_demolish/lunthave/UIGame.h"

namespace Lunthave {

class Obstacle;

inline bool IsOfPlayer(Ref<Collider> c) { return c->object->layer == LayerByName("L12"); }
inline bool IsOfRival(Ref<Collider> c) { return c->object->layer == LayerByName("L13"); }

// What the player and its rivals do alike: run, eat food, attack obstacles, show their level.
class Creature : public Component {
public:
    float moveSpeed = 1, coldTime = 0.5f;  // the second: between two attacks
    int level = 0, damage = 5;
    float timer = 0, slowDownTimer = 0.5f;
    bool canAttack = true, isAttack = false, isEatPoison = false, isFinalFight = false, isDead = false;

    virtual void LevelUp(int value) = 0;
    virtual Ref<Transform> Mouth() const = 0;
    virtual bool IsPlayer() const = 0;
    void EatPoison() {
        isEatPoison = true;
        slowDownTimer = 0.5f;
    }
    void Attack();  // the blow lands

protected:
    void Move(float speed);
    void Halt() { body->velocity(Vector3::zero); }
    void Pose(bool idle, bool walk, bool run, bool attack);
    bool RunTimers();                                    // false: it stands, attacking
    bool Reach(Ref<Collider> other, float widestAngle);  // eats or attacks it; true: an attack begins
    bool StartAttack(Ref<SceneObject> target, float widestAngle = 180);
    void ShowLabels(Ref<Transform> above);
    void ChangeLevel(int by, int most);
    void Die();
    Tween Shrink(Ref<Transform> intoMouth);

    Ref<Animator> anim;
    Ref<RigidBody> body;
    Ref<Obstacle> obstacle;
    Ref<LevelPanel> levelPanel;
    Ref<NumberText> addText, reduceText;
};

// A rival or the boss. It always chases the player.
class Enemy : public Creature {
public:
    Color desColor;
    Ref<Transform> mouthTrans, levelPanelPos, camPos;
    Ref<Collider> bodyColl, attackArea;
    bool isBoss = false, isFinalFightOver = false, isPlayerDead = false;

    Enemy() { moveSpeed = 0.7f; }
    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnCollisionStay(const Collision& hit) override;
    void LevelUp(int value) override;
    Ref<Transform> Mouth() const override { return mouthTrans; }
    bool IsPlayer() const override { return false; }
    void AttackOver() { isAttack = false; }
    void BeEat(Ref<Transform> mouth);
    void PlayerDie();
    void FinalFigthOver() { isFinalFight = false; }

private:
    bool Busy() const { return isAttack || isDead || isFinalFight || isFinalFightOver || isPlayerDead; }
    void Swallowed();

    Vector3 startScale;
    Ref<Arrow> arrow;
};

// The player's body at one stage. It passes on the events of its clips.
class LevelModel : public Component {
public:
    Ref<Transform> mouthTrans, levelPanelPos;
    Ref<Animator> anim_Egg, anim;
    Color desColor;
    Ref<Collider> bodyColl, attackArea;

    void Awake() override;
    void StartAnimEnd();
    void Attack();
    void AttackOver();
};

// Tells the player that it has hatched.
class EggAnimScript : public Component {
public:
    void AnimEnd();
};

// The creature that the joystick steers.
class Player : public Creature {
public:
    int ID = 1;                       // its family, 1 to 4
    List<Ref<SceneObject>> levelGos;  // a model for each stage
    Ref<Transform> finalCamPos;
    int curState = 0, preState = 0;  // the stage of its level; the one shown
    Ref<LevelModel> model;
    float moveSmooth = 0;  // share of its speed
    bool isFinalOver = false, isStop = false;
    Ref<Enemy> finalBoss;

    void Start() override;
    void Update() override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnCollisionStay(const Collision& hit) override;
    void LevelUp(int value) override;
    Ref<Transform> Mouth() const override { return model->mouthTrans; }
    bool IsPlayer() const override { return true; }
    void GameStart() { anim_Egg->enabled(true); }
    void PlayLeg();
    void Evolution();
    void BeEat(Ref<Transform> mouth, bool isZero);
    void Attack();
    void AttackOver();
    void StopOperate();
    void FinalFight(Ref<Enemy> enemy);
    void FinalAttack();
    void FinalLevelUp(int value) { LevelUp(value); }
    void FinalFightOver();

private:
    bool Busy() const { return isAttack || isDead || isFinalFight; }
    void Wear(int stage);

    Ref<Animator> anim_Egg;
    Ref<PlayerInput> joystick;
};

}
