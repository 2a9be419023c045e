#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/sprite.h"
#include "engine/physics/character.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/ubkavro/UbKavroEnter.h"

namespace DezoroRevo::UbKavro {

enum class RolesAction { IDLE, MOVE, ROLL, SHOOTING };                       // SHOOTING: fires in this frame; nobody rolls
enum class GunType { SHOT_GUN, JUST_IN_GATLIN, SWORD_IN_HAND, ENEMYGUN_1 };  // a pistol, a gatling gun, shurikens; any enemy's

// What the colliders of the rooms are.
namespace Tag {
constexpr const char *Door = "tag1", *Enemy = "tag2", *Hero = "tag3", *HighBlock = "tag4", *LowBlock = "tag5", *Wall = "tag6",
                     *Crate = "tag7", *Barrier = "tag8";
}

inline Vector3 Turn(Vector3 v, float degrees) { return Quaternion::AngleAxis(degrees, Vector3::up) * v; }  // from north to east
// A picture on the floor, its upper edge towards dir.
inline void LieAlong(Ref<Transform> picture, Vector3 dir) {
    picture->rotation(Quaternion::LookRotation(dir));
    const Vector3 angles = picture->localEulerAngles();
    picture->localEulerAngles({90, angles.y, angles.z});
}
Ref<Slider> HealthBarOf(Ref<Transform> owner);  // "Canvas/slid_hp" below it

// A shot of either side.
class Bullet : public Object {
public:
    float m_speed = 2, m_growSeepd = 2;                   // now, and as it was made
    int m_hurt = 9;                                       // what an enemy's takes from the hero
    int m_bulletSequence = 0;                             // within its volley
    int m_bulletReflexNub = 0, m_bulletCurReflexNub = 0;  // how often it may bounce, and has
    int m_bulletId = 0;
    float sleepTime = 0;  // until an enemy's moves
    GunType m_bulletType = GunType::SHOT_GUN;
    bool isUsBullet = true;  // it flies
    float isBulletLife = 0;  // its age; below 0 it waits
    Vector3 BulletDir;       // of a lobbed shot: where it lands
    Ref<SceneObject> noumenon;
    std::string m_sender;  // the enemy's name

    virtual void InitBullet(Ref<SceneObject> obj, int bulletId, GunType bulletType);
    virtual void Destory();            // with the flash of a hit
    virtual void Destory(bool isHit);  // without

    bool Bounce(Vector3 normal);         // false: it ends there
    void Break(Ref<SceneObject> crate);  // takes a twentieth of it
};

// What the hero and the enemies have in common.
class Role : public Object {
public:
    Ref<CharacterController> controller;
    Ref<Slider> hpSlider;
    float m_roleHP = 0, m_curRoleHP = 0;
    int m_attack = 5;
    float m_speed = 5, m_frequency = 0.2f;
    int m_bulletsNub = 4, m_curbBulletsNub = 0;  // rounds, or volleys in a burst; and what is left of them
    bool isActivity = true;                      // alive
    RolesAction m_action = RolesAction::IDLE;

    virtual void InitPos(Ref<SceneObject> /*obj*/, Vector3 /*pos*/) {}
    virtual void HurtController(int /*hurtNub*/) {}
    virtual void Move(Vector3 /*dir*/) {}
    virtual void SwitchEffect() {}
    virtual void SwitchActionAnim() {}
    virtual bool Shoot() { return false; }
    virtual void Destory() {}

    void SetHp(float n) { m_roleHP = n; }
    void SwitchLeftOrRight(Vector3 dir);
    Vector3 position() const { return controller->transform->position(); }

protected:
    // Parts of its figure, looked up once.
    Ref<SpriteRenderer> Picture();
    Ref<Animator> Figure();

private:
    Ref<SpriteRenderer> picture_;
    Ref<Animator> figure_;
};

// The hero. Walks with the joystick and fires by itself when it stands.
class KeyRoles : public Role {
public:
    Ref<SceneObject> obj_gun;
    GunType m_guntype = GunType::SHOT_GUN;
    int m_gunId = 0;  // its row in the weapons' table
    float gunDis = 0.7f;
    float m_reloadBullest = 1;                      // seconds
    float justInGatlinFrequency = 0;                // of the gatling gun: falls while it fires
    float LeftOrRight = 2;                          // the way that it walks across the screen; 2: it stands
    bool isMove = true;                             // false while it is carried to another room
    float endCushion = 0.2f, curEndCushion = 0.2f;  // how long it slides after a walk
    Vector3 snapDir;                                // where it really goes, in terms of the screen

    void InitPos(Ref<SceneObject> obj, Vector3 pos) override;
    void HurtController(int hurtNub) override;
    void Move(Vector3 dir) override;  // as the screen has it, y up; zero lets go
    void SwitchActionAnim() override;
    bool Shoot() override;

    void ModifyGunValue(int gunId);
    void ModifyHpValue(int levelId);
    void SetGunDir(Vector3 dir);
    void BulletMovement(Ref<Bullet> bullet);
    void AddHp(int n);
    void RestRolesState(int levelId);
    void NextLever(Ref<SceneObject> obj, Vector3 pos);
    bool KetRolesRay(Ref<SceneObject> target);  // false: it has come to the door

private:
    void TakeGun(int gunId);
    void ShowHp();
    void Steer(Vector3 dir);
    void Brake();
    void Later(Routine routine);
    void BulletRay(Ref<Bullet> bullet);
    static Routine FireAgain(Ref<KeyRoles> hero, float pause);
    static Routine Reload(Ref<KeyRoles> hero);
    static Routine Slide(Ref<KeyRoles> hero);

    List<RoutineHandle> routineList;  // shots to come, and the slide
    Ref<SpriteRenderer> gunPicture_;
    RoutineHandle reload_;
};

}
