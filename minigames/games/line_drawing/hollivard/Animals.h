#pragma once
#include "engine/physics/physics2d.h"
#include "minigames/games/line_drawing/hollivard/HollivardEnter.h"

namespace Hollivard {

// Stands on the field, and is pushed about by the rope and by others.
class BaseAnimal : public Resettable {
public:
    Vector2 StartPos;
    Ref<RigidBody2D> mRig;
    float Speed = 2;
    bool isDead = false;
    Ref<SkeletonPlayer> mSpine;

    void Start() override;
    void Update() override { OnUpdate(); }
    virtual void OnUpdate();
    void ReSet() override;
    virtual void Dead();
    bool checkBeContain() const;  // the rope is all around it

private:
    void Appear(bool on);
};

// Prey: never moves by itself.
class DefenseAnimal : public BaseAnimal {
public:
    bool hasbeChoose = false;  // a hunter is after it

    void ReSet() override;
};

// A hunter. Once let loose, it runs at the nearest prey that it sees past the rope, and both go up in smoke.
class AttackAnimal : public BaseAnimal {
public:
    bool canAtttack = false;
    Ref<DefenseAnimal> mDefense;  // its prey; a dead one, too, until it finds another

    void CanAttack() { canAtttack = true; }
    bool IsAttacking() const { return canAtttack && mDefense; }
    void OnUpdate() override;
    void OnCollisionStay2D(const Collision2D& c) override;
    void Dead() override;
    void ReSet() override;

private:
    void FindDefense();
    void Calm();
};

}
