#pragma once
#include "minigames/kits/small/FollowCamera.h"

// The squad: the touch area, the root that runs and fires, its members, their bullets, and the camera behind them.
namespace Zorrimund {
using namespace engine;

enum class MoveDirection { NONE, STRAIGHT, LEFT, RIGHT };

// What a bullet takes off a cube.
struct LevelData {
    static inline List<int> bulletAttackArr{1, 2, 5, 10, 20};  // by gun type
};

// The touch area: it turns the finger into "DragOver".
class MoveControl : public Component {
public:
    Vector3 startPos;  // where the finger was last

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
};

// One member of the squad.
class Gun : public Component {
public:
    Ref<Transform> GunParent;  // a model for each type; its first child is the muzzle
    Ref<Transform> Human;      // has the animator
    Ref<Transform> currentGun;
    int type = 1;

    void Awake() override { ChangeAnimator("stand", 1); }  // not in Start: that would stop a recruit's legs
    void ChangeAnimator(const std::string& animName, float speed);
    void ChangeGun(int type);
    void Shoot(float shotSpeed, float shotDistance, int bulletCount);
    void SingleShoot(float shotSpeed, float shotDistance, float dir);
};

// The squad, whose children are its members: it runs and fires while a finger is down.
class Player : public Component {
public:
    int gunType = 1, bulletCount = 1;
    float moveSpeedZ = 7, border = 3.5f, multiX = 1.5f;  // the last: how much further it slides than the finger
    float shotSpeed = 0.4f, currShotSpeed = 0.4f;        // seconds between volleys, and to the next
    float bulletSpeed = 20, bulletDistance = 18;
    Vector2 shotSpeedArea{0.1f, 0.4f}, distanceArea{18, 40};  // least and most
    MoveDirection currMoveDir = MoveDirection::NONE;
    // The places of up to three members, and of more.
    List<Vector3> initThreeList{{0, 0.4f, 0}, {1, 0.4f, -0.3f}, {-1, 0.4f, -0.3f}};
    List<Vector3> initFiveList{{0, 0.4f, 0}, {0.75f, 0.4f, -0.3f}, {-0.75f, 0.4f, -0.3f}, {1.5f, 0.4f, -0.5f}, {-1.5f, 0.4f, -0.5f}};

    void Start() override;
    void Update() override;
    Value DragOver(List<Value> args);
    Value ColliderOver(List<Value> args);
    void ResetPeoplePosition();
    void Halt();

private:
    List<Ref<Gun>> Members() const { return GetComponentsInChildren<Gun>(); }
    void Lose(Ref<SceneObject> member);
    void Recruit();
};

// Flies straight on to the end of its range.
class Bullet : public Component {
public:
    float shotSpeed = 0, distance = 0;
    int atk = 1;
    bool shotFlag = false;
    Vector3 startPos;

    void Update() override;
    void Shot(float shotSpeed, float distance, float dir, int atk);
    int GetAttack() const { return atk; }
};

// Looks over the squad's right shoulder.
class FixedFollowCamera : public kits::FollowCamera {
public:
    void Start() override;
};

}
