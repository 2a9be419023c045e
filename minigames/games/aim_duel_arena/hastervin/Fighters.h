#pragma once
#include "engine/animation/2d/armature.h"
#include "minigames/games/aim_duel_arena/hastervin/Weapon.h"

namespace Hastervin {

// What both sides of the duel have in common: the weapon in the hand, the aim, the throw, the fall and the getting up.
class Fighter : public Component {
public:
    WeaponType weaponType = WeaponType::Javelin;
    Ref<Transform> initParent;                              // the bone that holds the weapon
    Ref<Transform> weapons;                                 // the one in the hand
    Ref<Armature> dragons;                                  // the figure
    Callback<void(std::string, ArmatureEvent)> dbDelegate;  // waits for the end of its animation
    float addForce = 10;                                    // of a hit that knocks it back
    uint32_t frame = 0;                                     // of the aim's animation

    void Start() override;

    void OnCompleteFall(std::string, ArmatureEvent);
    void DelayCompleteFall();
    virtual void OnCompleteBounce(std::string, ArmatureEvent) = 0;
    void Miss(bool missFlag);  // something has landed close by
    void LastAnimation();      // beaten, it waits for the final blow

protected:
    bool archer() const { return weaponType == WeaponType::Bow; }
    void Await(Callback<void(std::string, ArmatureEvent)> next);  // instead of what was awaited
    void Fade(const std::string& animation, int times = -1);
    void ShowWeapon(bool on);
    void TakeWeapon();  // the animation of it
    void TakeAim(float angle);
    void BodyCollides(bool on);
    void MakeSolid(bool solid, bool legsToo = false);  // the figure's parts: triggers while it stands, solid while it lies
    void Fall(const List<Value>& hit, float away);
    void Throw(Vector2 lo, Turn thrower, float offsetY, bool cameraFallow, float gravityScale = 0);  // 0: the weapon's own

    // A bow looses three arrows at once; the camera goes with the upper one.
    template<class F> void Volley(F throwOne) {
        weapons->GetComponent<WeaponTrigger>()->SetUncollider();
        ShowWeapon(false);
        throwOne(0.f, !archer());
        if (archer()) {
            throwOne(0.5f, true);
            throwOne(-0.5f, false);
        }
    }
};

// The player's: aimed by the finger, through TouchControl.
class Player : public Fighter {
public:
    bool delayRandomFlag = false;  // will soon put the weapon down

    void Start() override;

    void SetRotate(float angle, Vector2 start, Vector2 end);
    void StopRotate();
    void AddForce(Vector2 lo);  // shoots
    void InitWeapon(Vector2 lo, float offsetY, bool cameraFallow) { Throw(lo, Turn::PLAYER, offsetY, cameraFallow); }
    void DelayGravity() { BodyCollides(true); }
    void OnComplete(std::string, ArmatureEvent);

    Value Collider(List<Value> args);  // hit: [tag, weapon type]
    void OnCompleteBounce(std::string, ArmatureEvent) override;
    void OnFallComplete(std::string, ArmatureEvent);
    void DelayRandomIdle();
    using Fighter::LastAnimation;
    void LastAnimation(bool win);
};

// The other one. It draws as a finger would, a little above the line to the player, or now and then exactly.
class Enemy : public Fighter {
public:
    Ref<RigidBody2D> weaponRg;                                                  // of the weapon in the hand
    bool attackFlag = false;                                                    // draws
    Vector2 m_StartPosition, m_EndPositioin, targetPosition, addVec;            // of the imagined finger; addVec: a frame
    float distance = 0, minDistance = 1.5f, maxDistance = 3, tempDistance = 0;  // tempDistance: where it will let go
    Vector2 lixiangliang, fangxiang;                                            // the throw, and its direction
    bool isAttacked = false;
    float exactGravity = 3, YThanTarget = 2;  // of an exact throw: its gravity, and how far it rises above the higher one

    void Start() override;
    void Update() override;

    void EnemyAttack(bool missFlag);  // its turn
    void DelayAttack();
    void SetShowValue(float angle);
    void AddForce(Vector2 lo, bool exactFlag);
    void InitWeapon(Vector2 lo, float offsetY, bool cameraFallow, bool exactFlag);
    void ExactShoot();
    void DelayTest() { BodyCollides(true); }

    Value Collider(List<Value> args);
    void OnCompleteBounce(std::string, ArmatureEvent) override;
    void OnComplete(std::string, ArmatureEvent);
};

}
