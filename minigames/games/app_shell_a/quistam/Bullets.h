#pragma once
#include "minigames/games/app_shell_a/quistam/Enemies.h"

namespace QuistamEnter {

enum class BulletType { My, Enemy };

// Flies straight on by the frame, also while time is slow, and decides everything by what it meets.
class BulletItem : public Unit {
public:
    float speed = 5;
    float t = 0;  // its age
    BulletType bulletType{};
    Vector3 _hitPos;         // where it will hit
    bool isJiantou = false;  // that is a trap, whatever wall comes before it

    void Info() {
        t = 0;
        isJiantou = false;
    }
    void OnEnable() override;
    void Update() override;

private:
    void Meet(Ref<Collider> other);
    void Hit(Ref<EnemyItem> enemy, const std::string& colliderName);
    void End();
    List<Ref<Collider>> touched_;
    bool ended_ = false;
};

class BulletPool : public MonoSingleton<BulletPool> {
public:
    List<Ref<SceneObject>> bulletList;
    List<Ref<BulletItem>> createBulletList;
    Ref<BulletItem> CreateOne(Vector3 position, int index);
    void DesObjAll() { RestoreEach(createBulletList); }
};

// A heavier kind that falls, and finds its hits by rays. Nothing fires it.
class BulletItem1 : public Unit {
public:
    int time1 = 0;
    bool timeGo = true, moveBool = true;
    float MuzzleVelocity = 790;
    Vector3 initialVelocity, initialPosition, initialDirection, latestPosition;
    float runningmMagnitude = 0;  // its way from the last of these
    int hitcount = 0, HitCountMax = 10;
    float FirstRaylength = 20;
    bool DestroyWhenHit = true;
    List<std::string> IgnoreTag{"Player"}, DestroyerTag{"scene"};  // no hits at all, and those that always end it
    bool hited = false, firsthited = false, destroyed = false;
    List<Ref<Collider>> hittedList;
    Ref<RigidBody> rig;
    Ref<Transform> bulletObj;  // what spins
    float speedR = 7;
    Vector3 vz{0, 0, 1};

    void Info();
    bool Cast(bool first);
    bool RayPrediction() const;
    void Update() override;
    void FixedUpdate() override;

private:
    void Retire();
};

}
