#pragma once
#include "engine/ui/input.h"
#include "minigames/games/aim_and_shoot/kulvane/Camera.h"
#include "minigames/games/aim_and_shoot/kulvane/Roles.h"

// From the finger to the hit.
namespace Kulvane::ZrGame {

// The ring that shows where the shot goes. While a finger holds it, it fills in two stages.
class AimTipsWrapper {
public:
    AimTipsWrapper() = default;
    explicit AimTipsWrapper(const Ref<package::Panel>& marker);
    void StartAction(float stageSeconds);
    void KillAction();
    void SetXY(Vector2 global);
    int GetAimLv() const { return *level_; }

private:
    Ref<package::Panel> marker_;
    Ref<package::Picture> stage1_, stage2_;
    Ref<package::Controller> status_;  // 0 idle, else the stage
    std::shared_ptr<int> level_ = std::make_shared<int>(1);
};

// Turns one finger into an aim, the camera and the weapon towards it, and its release into a shot.
class AimManager : public Object {
public:
    using Shot = Callback<void(Vector2 screenPoint, int level)>;

    void Init(const Shot& shot, const Ref<Camera>& camera);
    void WeaponTrans(const Ref<Transform>& v) { weapon_ = v; }
    const Ref<Transform>& WeaponTrans() const { return weapon_; }
    void AimTips(const AimTipsWrapper& v) { tips_ = v; }
    const AimTipsWrapper& AimTips() const { return tips_; }

    void ResetAim();
    void DealTouchEvent(int fingerId, Vector2 point, TouchPhase phase);
    void UpdateAiming(float seconds);
    void FixUpdateAiming(float) {}
    void ResetAimWeaponWithAnimation() { UpdateShootRotation(); }
    bool hasThisFingerId(int fingerId) const { return fingers_.contains(fingerId); }
    Vector3 CalcuCameraAngles() const;
    void StopAllAction();
    void ShakeCamera();

private:
    void BeginAim();
    void EndAim();
    void UpdateShootRotation();
    void ResetCamera();
    void ResetWeapon();
    void PlayWeapon(const char* state);
    Vector2 ScreenCentre() const;

    Shot shot_;
    Ref<Camera> camera_;
    Ref<BattleCameraBehaviour> actions_;
    Ref<Transform> weapon_;
    AimTipsWrapper tips_;
    bool aiming_ = false;
    Vector2 point_;                   // the aim, in pixels
    std::map<int, Vector2> fingers_;  // where each was last
};

// What any bullet does when it is fired and when it meets a role.
class Bullet : public Component {
public:
    using Done = Callback<void()>;

    void SetSpeedRatio(float ratio) { speedRatio_ = ratio; }
    void SetAtkEffect(const std::string& name) { atkEffect_ = name; }

protected:
    void Begin(int level, const Done& done);  // with its sound
    void HitRole(const Ref<Collider>& part, bool wholeRatio = false);
    void HitEffect(Vector3 point, const std::string& name = "", float seconds = 1);

    float speedRatio_ = 1;
    int level_ = 1;  // how far the aim was charged
    Done done_;

private:
    std::string atkEffect_;
};

// Flies the same way in each frame and takes all that lies in it in turn.
class BulletFlyBehaviour : public Bullet {
public:
    void Fire(Vector3 direction, int level, const Done& done);
    void Update() override;

private:
    bool Meet(const RaycastHit& hit);  // whether it ends there

    Vector3 start_, last_, step_;
    std::set<Ref<SceneObject>> met_;
    bool locked_ = true;
};

// Two others that no weapon has. This one is a body, and knows from its start what it will hit.
class BulletFireBehaviour : public Bullet {
public:
    void Fire(Vector3 direction, int level, const Done& done);

private:
    Routine Arrive(RaycastHit hit, Ray ray, float seconds);
};
// And this one breaks what it touches.
class BulletColliderBehaviour : public Bullet {
public:
    void Fire(Vector3 direction, int level, const Done& done);
    void Update() override { transform->position(transform->position() + velocity_ * 0.01f); }
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    Vector3 velocity_;
};

struct MathUtil {
    static Vector3 ProbeGround(const Ray& ray, Vector4 ground);  // where it meets a·x + b·y + c·z = d
};

}
