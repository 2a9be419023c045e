#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

enum class WeaponState { None, WaitPick, FollowPlayer, Fly, Shoot, Return, Blast };  // Return: on its way to the fighter

// A weapon. Its first child is its model, whose name is its type; "sword-1" has the collider. In the ring its upper end points inwards.
class WeaponItemView : public Component {
public:
    static constexpr float BLAST_DIS = 40, BLAST_TIME = 4, RETURN_SPEED = 8;
    WeaponState State = WeaponState::None;

    void SetData();
    void m_Update();
    void SetPos(Vector3 target);  // in the ring
    void SetFly();                // from a beaten enemy to the road
    void Blast();                 // away from the fighter
    void ShootToEnemy(Ref<SceneObject> enemy);
    void Clear();
    void Blasted();

private:
    void ReturnToPlayer();
    void SetRotate();
    void Landed();
    void Drop() { shell.SendMsg(SendType::ClearOneWeapon, object); }
    Vector3 GetTurnPoint(Vector3 start, Vector3 target) const;
    void Aim();
    void Strike();
    void UsedUp() { shell.SendMsg(SendType::WeaponRemoveFromPlayer, object); }
    void OnContact(Ref<Collider> other);
    void CreateFX();

    std::string weaponType;
    Ref<Collider> weaponCollider;
    Tween setPosTweener;
    Ref<SceneObject> curTarget;  // of a shot,
    List<Vector3> pathList;      // its way there,
    int aim = 0;                 // and the point that it faces
};

// All weapons of the level, and the ring that turns about the fighter.
class WeaponMgr : public Singleton<WeaponMgr> {
public:
    static constexpr float ROTATE_SPEED = 180, MIN_ANGLE = 15;  // degrees: a second, and between two weapons
    static constexpr float PER_RADIUS_VALUE = 0.02f;            // the ring grows by it with each weapon
    Ref<SceneObject> WeaponRoot;                                // none: the fighter is dead

    int RingCount() const { return followPlayerItemList.count(); }
    void Init() override;
    void Clear() override;
    void Refresh();
    void m_Update();
    void Join(Ref<WeaponItemView> weapon);
    void DropRoot();  // with the ring

private:
    void Add(Ref<SceneObject> weapon);
    void Remove(Ref<WeaponItemView> weapon);
    void ResetWeaponPos();
    void RingChanged();
    void OnReplay();
    void OnAddToPlayer(Ref<SceneObject> touched);
    void OnWeaponBlast();
    void OnShootWeapon(Ref<SceneObject> enemy);
    void OnLeavePlayer(Ref<WeaponItemView> weapon) { followPlayerItemList.Remove(weapon); }
    void OnClearOneWeapon(Ref<SceneObject> weapon);
    void OnAddToWeaponList(Ref<SceneObject> weapon);
    void OnWeaponRemoveFromPlayer(Ref<SceneObject> weapon);

    List<Ref<WeaponItemView>> itemViewList, followPlayerItemList;  // all; those in the ring
};

}
