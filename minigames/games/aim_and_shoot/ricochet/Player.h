#pragma once
#include "engine/animation/solvers.h"
#include "engine/draw/lines.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_and_shoot/ricochet/Character.h"

namespace Pemoski {

// The shooter: a finger aims the gun, and fires it when lifted.
class Player : public Character {
public:
    Ref<LineRenderer> shootRay;  // along its own x axis, which follows the gun
    Ref<ParticleSystem> gunFireParticle;
    Ref<AudioClip> playerDie, gunFire;
    Ref<Template> bulletPrefab, bulletIconPrefab;
    Ref<Transform> shootTrans;       // the muzzle
    Ref<Transform> bulletIconTrans;  // parent of the icons
    Ref<Transform> aimStartTrans;
    Ref<SceneObject> rockGo;  // shown while a shot can be fired
    float shootCD = 3;
    float aimRadius = 0.9f;  // nothing nearer to its middle can be aimed at

    float shootTimer = 0;  // until the next shot
    Ref<Transform> aimTarget;
    Ref<SceneObject> playerRoot, playerBody;  // the model, and its animated part
    Ref<StruckObject> aimPerson;              // knows that it is aimed at
    List<Ref<Image>> bulletIconList;
    Ref<AimSolver> aimSolver;
    int bulletCount = 3, bulletReflectCount = 15;
    RaycastHit2D hitInfo;
    bool isAim = false, isGameOver = false;
    bool isShooting = false;  // the shot is out, its animation not over
    float shootAnimLength = 0;
    Vector3 shootDir, shootStartPos;

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override { FallStep(); }
    void OnCollisionEnter2D(const Collision2D& c) override;

    Ref<Animator> playerAnimator() const { return animator; }
    void StartGame();
    virtual void NoviceGuideAim(Vector2 pos);  // aims at the guide's finger
    virtual void AimShootRay();
    Vector2 intersection(Vector3 circle, Vector3 point) const;  // where the way out to the point leaves the circle
    virtual void Shoot();
    void ShootOver();
    virtual void TakeHit(Vector2 hitPos, Vector3 force);
    virtual void GameOver();
    void GameWin() { Pose("Win"); }
    void GameFail() { Pose("Failed"); }

protected:
    virtual void TurnTo(float x);
    void FindParts();
    void AimAt(Vector2 point);  // the aim and the model
    void FollowFinger();        // those, the gun and the line
    void ShowLine(bool on) { shootRay->object->SetActive(on); }
    void Launch(Vector3 from, Vector3 direction);  // a bullet, and one less
    float Impact(const Collision2D& c) const;      // the fastest of the living who take part
    void Die(Vector2 hitPos, Vector3 force, float ragdollDelay);

    void NoticePress() {
        if (!Input::ButtonDown()) return;
        pressedUI_ = IsPointerOverUI();
        if (pressedUI_ && !isAim) ShowLine(false);  // the guide's, which ends with any press
    }
    bool pressedUI_ = false;  // this press began on a button, so it never aims

private:
    RaycastHit2D DrawLine();               // gives what it meets
    void Notice(const RaycastHit2D& hit);  // tells who is aimed at
    void EndAim();
    void Pose(const char* trigger);
};

}
