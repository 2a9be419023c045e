#pragma once
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_duel_arena/hastervin/GameData.h"

namespace Hastervin {

enum class STATE { NONE, WEAPON, PLAYER, ENEMY, EFFECT };  // whose move it is; WEAPON: something flies
using Turn = STATE;
enum class TriggerType { None, Ground, Player, Enemy };

// The tags of what can be hit. HitGround is for walls too.
constexpr const char *HitHead = "tag23", *HitBody = "tag24", *HitLegs = "tag25", *HitGround = "tag26";

// A javelin, an arrow or a bomb on its way. Its picture points down.
class Weapon : public Component {
public:
    bool flag = false, checkFlag = false;      // flies; has left the field
    Vector3 lastPosition, tempPosition;        // in the frame before, and now
    Vector2 posXArea{-70, 70};                 // the field
    Turn attckState = Turn::NONE;              // who threw it: PLAYER or ENEMY,
    TriggerType tempType = TriggerType::None;  // and the same as a side
    WeaponType weaponType = WeaponType::Javelin;
    bool isTarget = false;  // the camera goes with it, and its landing ends the turn

    Turn GetState() const { return attckState; }
    TriggerType GetTriggerType() const { return tempType; }
    WeaponType GetWeaponType() const { return weaponType; }
    bool TargetWeapon() const { return isTarget; }

    void Launch(Vector2 lo, Turn attckState, WeaponType weaponType, bool cameraFallow, bool isCollider, uint32_t frame);
    void DelayTest();  // from now on it can hit
    void Update() override;
    void OnCollisionEnter2D(const Collision2D& c) override;  // with what is solid: the ground, and a fighter who falls already
    void CheckArea();
    void ColliderOther(bool otherFlag, Vector2 closePoint);  // true: it has landed, false: it sticks in a fighter
    void DelayOver();
    void DelayDestroy() { Destroy(object); }

private:
    void EndTurn();
    Ref<SceneObject> Part(const std::string& name) const;
};

// A place that weapons can hit: a fighter's head, body or legs, by its tag, or the ground.
class TriggerEnter : public Component {
public:
    TriggerType state = TriggerType::None;  // whose it is; the ground counts as the enemy's
    Ref<Transform> tempCollisionTrans;

    void Start() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void SetSound(const std::string& tags, Ref<Transform> trans, WeaponType weaponType);

private:
    void Stick(Ref<Transform> weapon);
};

// On the weapon in a fighter's hand: notes whether it is inside a wall.
class WeaponTrigger : public Component {
public:
    bool ColliderWall = false, test = false;  // test: still notes it

    void Start() override;
    void OnEnable() override {
        ColliderWall = false;
        test = true;
    }
    void OnTriggerEnter2D(Ref<Collider2D> other) override { OnTriggerStay2D(other); }
    void OnTriggerStay2D(Ref<Collider2D> other) override;
    void OnTriggerExit2D(Ref<Collider2D> other) override;
    void DelayTest();
    void SetUncollider() { test = false; }
    bool IsCollider() const { return ColliderWall; }
};

}
