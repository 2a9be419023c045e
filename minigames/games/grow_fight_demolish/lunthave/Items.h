#pragma once
#include "minigames/games/grow_fight_demolish/lunthave/Creatures.h"
#include "minigames/games/grow_fight_demolish/lunthave/ItemManager.h"

namespace Lunthave {

// Gives levels, or takes them. An animal runs from creatures.
class Food : public Component {
public:
    bool isPoison = false, isDynamic = false;  // the second: an animal
    Color desColor;
    float moveSpeed = 0.6f;
    bool isBased = false;  // in a container
    bool isDead = false, haveEnemy = false;

    void Start() override;
    void Update() override;
    void OnTriggerStay(Ref<Collider> other) override { Notice(other, true); }
    void OnTriggerExit(Ref<Collider> other) override { Notice(other, false); }
    void BeEat(Ref<Transform> mouth, bool isPlayer);
    void BaseDestroy();
    void LeaveSlot();

private:
    void Notice(Ref<Collider> other, bool near);
    void Flee();

    Ref<Transform> player, enemy;  // who is near
    Ref<RigidBody> body;
    Ref<SceneObject> trail;
    Ref<ItemShow> itemParent;
};

// Has hit points, shows them for a while after each hit, and goes with its bar once they are used up.
class Breakable : public Component {
public:
    Ref<Transform> topTrans;  // where the bar floats
    int curHP = 0, maxHP = 0;
    bool beAttacked = false, isDestroy = false;
    float hideTimer = 0;

    void Start() override { curHP = maxHP = Game()->data->obstacleHP; }
    void Update() override;
    void OnDestroy() override;

protected:
    bool BreaksUnder(int damage);

private:
    Ref<HPSlider> hpSlider;
    Ref<NumberText> nt;
};

enum class ObstacleType { Attack, Destroy };  // has to be attacked; breaks at a touch

// Stands in the way, alone or as the shell of a container.
class Obstacle : public Breakable {
public:
    ObstacleType kind = ObstacleType::Attack;
    Ref<Transform> fxPos;
    Color desColor;
    bool isBased = false;  // of a container

    void OnTriggerEnter(Ref<Collider> other) override;
    void BeAttacked(int value, bool isPlayer, Ref<Transform> mouthTrans);
    void HideObject();
};

// A container. Who breaks it gets its food; animals run free.
class MixedOF : public Breakable {
public:
    void Awake() override;
    void BeAttacked(int value, bool isPlayer, Ref<Transform> mouthTrans);

private:
    Routine Feed(bool isPlayer, Ref<Transform> mouthTrans);

    List<Ref<Food>> foodArray;
    List<Ref<Obstacle>> obsArray;
};

}
