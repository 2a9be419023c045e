#pragma once
#include "engine/draw/lines.h"
#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"

namespace Varrusk {

// The whole screen: each press fires.
class TouchControl : public Component {
public:
    void OnPointerDown(PointerEvent&) override { EventMgr::ExecuteEvent("ClickFire"); }
};

// The gun. A shot throws it back and turns its spin round. While it aims at an enemy nearby time almost stops, and shots don't
// move it.
class WeaponFire : public Component {
public:
    int level = 0;                       // the number of the gun; its looks may be another's
    Ref<Transform> gunClip;              // the magazine
    Ref<LineRenderer> weaponLineRender;  // the line of sight; it starts at the muzzle and goes to its own left
    Ref<SceneObject> flash;              // marks the target in slow motion
    Ray ray;
    RaycastHit hitInfo;  // what it aims at now
    Vector3 hitPoint;
    std::string hitTag;
    Ref<SceneObject> aimTarget;  // the last one that it aimed at
    bool firstFlag = true;       // not fired yet
    float rigionPositionZ = 0;
    int layerMask = 0;
    float normalAngularDrag = 0.1f, normalDrag = 0.2f;
    bool equipFlag = false;  // reloads
    Vector3 testAdd;         // the recoil, spread over the next steps of physics,
    bool testAddFlag = false;
    int testCurrAddCount = 0, testAddCount = 3;
    float testXiShu = 1;  // of which each gets more
    float targetTimeScale = 1, timeSpeed = 0.2f;
    bool timeFlag = false;                       // time slows down
    float tempTorques = 0.2f;                    // its sign is the direction of the spin
    float collisionTorques = 10;                 // on a floor
    float pauseTime = 0.075f, curPauseTime = 0;  // of slow motion, in game seconds; what is left
    float cameraChangeSizeTime = 0.4f;
    float checkIntervalTime = 0.5f, notCheckTime = 0;  // between two slow motions; what is left
    Ref<SceneObject> targets;                          // what began this slow motion
    float lineLen = 500;
    bool aimFlag = false;  // slow motion

    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& wall) override;
    void OnCollisionStay(const Collision& floor) override;

    void DelayGravity();  // ends slow motion
    Value ClickFire(List<Value>);
    Value WeaponEquip(List<Value> values);
    Value AimOver(List<Value>);
    Value TriggerGun(List<Value> values);
    Value TriggerRagDoll(List<Value> values);

private:
    void TraceAim();
    void SlowDown();
    void NormalDrags();
    void Zoom(float size);
    void Recoil(Vector3 back);
    void Hit(Vector3 direction);

    Ref<RigidBody> body_;
    float zoom_ = 0;  // where the camera's size goes
};

}
