#include "minigames/games/aim_duel_arena/varrusk/WeaponFire.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"
#include "minigames/games/aim_duel_arena/varrusk/LevelPieces.h"

using namespace engine;

DESCRIBE(Varrusk::TouchControl, Component) {}
DESCRIBE(Varrusk::WeaponFire, Component) {
    FIELDS(gunClip, normalAngularDrag, normalDrag, testAddCount, timeSpeed, collisionTorques, pauseTime, cameraChangeSizeTime,
           checkIntervalTime, lineLen)
    STATE(level, weaponLineRender, flash, ray, hitInfo, hitPoint, hitTag, aimTarget, firstFlag, rigionPositionZ, layerMask, equipFlag,
          testAdd, testAddFlag, testCurrAddCount, testXiShu, targetTimeScale, timeFlag, tempTorques, curPauseTime, notCheckTime, targets,
          aimFlag)
    METHODS(DelayGravity, ClickFire, WeaponEquip, AimOver, TriggerGun, TriggerRagDoll)
}

namespace Varrusk {

constexpr float SlowScale = 0.03f, SlowAngularDrag = 3, Reach = 12;
constexpr float HitPause = 1.5f;  // real seconds of slow motion after a hit
constexpr float FastestFall = 15, FastestPush = 15;
constexpr float SpinKick = 45, FirstRecoilShare = 0.15f;

void WeaponFire::Start() {
    body_ = GetComponent<RigidBody>();
    layerMask = LayerMask({"L12"});
    flash = transform->Find("flash")->object;
    weaponLineRender = transform->Find("Fire")->GetComponent<LineRenderer>();
    EventMgr::RegisterEvent("ClickFire", {this, &WeaponFire::ClickFire});
    EventMgr::RegisterEvent("Equip", {this, &WeaponFire::WeaponEquip});
    EventMgr::RegisterEvent("AimOver", {this, &WeaponFire::AimOver});
    EventMgr::RegisterEvent("TriggerGun", {this, &WeaponFire::TriggerGun});
    EventMgr::RegisterEvent("TriggerRagDoll", {this, &WeaponFire::TriggerRagDoll});
}

void WeaponFire::NormalDrags() {
    body_->drag(normalDrag);
    body_->angularDrag(normalAngularDrag);
}

// ---- aim and slow motion -------------------------------------------------------------------------------------------------------

void WeaponFire::Update() {
    if (curPauseTime > 0 && (curPauseTime -= Time::frameTime()) < 0) DelayGravity();
    if (notCheckTime > 0) notCheckTime -= Time::frameTime();
    TraceAim();
    Vector3 v = body_->velocity();
    if (v.y < -FastestFall) body_->velocity({v.x, -FastestFall, 0});
}

void WeaponFire::TraceAim() {
    auto sight = weaponLineRender->transform;
    ray = {sight->position(), -sight->right()};
    hitInfo = Physics::Raycast(ray, lineLen, layerMask);
    hitPoint = hitInfo.point;
    if (!hitInfo) {
        hitTag = "";
        return DelayGravity();
    }
    aimTarget = hitInfo.object;
    hitTag = hitInfo.collider->object->tag;
    if (!Shootable(hitTag) || equipFlag) {
        if (aimFlag) DelayGravity();
    } else if (!targets && notCheckTime <= 0 && hitInfo.distance <= Reach) {
        SlowDown();
    }
}

// What is seen of it starts where the muzzle is seen.
void WeaponFire::LateUpdate() {
    const auto sight = weaponLineRender->transform;
    const Ray line{sight->position(), -sight->right()};
    const auto end = Physics::Raycast(line, lineLen, layerMask);
    weaponLineRender->SetPosition(0, line.origin);
    weaponLineRender->SetPosition(1, end ? end.point : line.direction * lineLen);
    flash->transform->position(hitPoint);
}

void WeaponFire::SlowDown() {
    targets = aimTarget;
    flash->SetActive(true);
    aimFlag = timeFlag = true;
    targetTimeScale = SlowScale;
    Root()->slowRecoverEquip = false;  // else time would rise again after a reload
    body_->angularDrag(SlowAngularDrag);
    curPauseTime = pauseTime;
    Zoom(Root()->originOrthographicSize - 1);
}

void WeaponFire::DelayGravity() {
    Root()->hitCount = 0;
    Zoom(Root()->originOrthographicSize);
    flash->SetActive(false);
    timeFlag = aimFlag = false;
    Root()->Pace(1);
    curPauseTime = 0;
    notCheckTime = checkIntervalTime;
    body_->angularDrag(normalAngularDrag);
    targets = nullptr;
    Root()->MaskOperation(false);
}

void WeaponFire::Zoom(float size) {
    if (std::exchange(zoom_, size) == size) return;
    Tweens::KillTarget(Root()->tempMainCamera);
    Tweens::OrthoSizeTo(Root()->tempMainCamera, size, cameraChangeSizeTime).SetUnscaled();
}

// ---- physics -------------------------------------------------------------------------------------------------------------------

void WeaponFire::FixedUpdate() {
    if (testAddFlag) {
        body_->AddForce(testAdd * testXiShu, ForceMode::Impulse);
        testXiShu += FirstRecoilShare;
        testAddFlag = ++testCurrAddCount < testAddCount;
    }
    if (timeFlag) {
        float next = MoveTowards(Time::timeScale(), targetTimeScale, timeSpeed);
        Root()->Pace(next);
        timeFlag = next != targetTimeScale;
    }
    if (!firstFlag) body_->AddTorque({0, 0, tempTorques * Force()}, ForceMode::Acceleration);
    Vector3 angles = transform->localEulerAngles(), place = transform->position();
    if (angles.x != 0) transform->localEulerAngles({0, 0, angles.z});
    if (place.z != rigionPositionZ) transform->position({place.x, place.y, rigionPositionZ});
}

// Off the walls,
void WeaponFire::OnCollisionEnter(const Collision& wall) {
    if (targets || wall.collider->object->tag != Wall || wall.contacts.empty()) return;
    Vector3 n = wall.contacts[0].normal, v = body_->velocity();
    if (std::abs(n.x) < 0.2f || n.y > 0.8f) return;
    NormalDrags();
    if (v.y <= FastestPush && std::abs(v.x) <= FastestPush)
        body_->AddForce({n.x > 0 ? 1.5f * Force() : -1.5f * Force(), 0, 0}, ForceMode::Impulse);
}

// and never at rest on a floor.
void WeaponFire::OnCollisionStay(const Collision& floor) {
    if (targets || floor.collider->object->tag != Wall || floor.contacts.empty() || floor.contacts[0].normal.y < 0.9f) return;
    body_->AddTorque({0, 0, (tempTorques > 0 ? collisionTorques : -collisionTorques) * Force()}, ForceMode::Impulse);
}

// ---- a shot --------------------------------------------------------------------------------------------------------------------

Value WeaponFire::ClickFire(List<Value>) {
    if (equipFlag) return {};
    if (std::exchange(firstFlag, false)) body_->useGravity(true);
    PlaySound(SoundType::Shot);
    GetComponentInChildren<Animator>(true)->Play(object->name() + "_shot", -1, 0);
    auto muzzle = weaponLineRender->transform;
    Root()->LaunchEffect(transform, muzzle->localPosition());
    Vector3 direction = hitInfo ? (hitPoint - muzzle->position()).normalized() : -muzzle->right();
    Recoil(-direction);
    if (hitInfo) Hit(direction);
    Vector3 p = transform->position();
    Root()->BulletShell({p.x + 0.2f, p.y, p.z}, transform->up(), transform->localEulerAngles().z);
    return {};
}

void WeaponFire::Recoil(Vector3 back) {
    if (targets) return;
    NormalDrags();
    Vector3 v = body_->velocity();
    float x = 0, y = 0;
    if (back.y > 0.001f) y = v.y > 2 ? 1 : v.y < 0 ? 10 - v.y : 10;
    if (back.y < -0.001f) y = v.y < 0 ? -v.y : 0;  // only stops a fall
    if (back.x > 0) x = v.x > 1.5f ? 1 : v.x < 0 ? 3 - v.x : v.x + 3;
    else x = v.x < -1.5f ? -1 : v.x < 0 ? v.x - 3 : -3 - v.x;
    testAdd = {std::abs(back.x) * x, y, 0};
    testXiShu = FirstRecoilShare;
    testCurrAddCount = 0;
    testAddFlag = true;

    float spin = body_->angularVelocity().z, kick = tempTorques < 0 ? SpinKick : -SpinKick;
    float turn = spin >= 0 || tempTorques < 0 ? kick - spin : spin + kick;
    tempTorques = -tempTorques;
    body_->AddTorque({0, 0, turn * Force()}, ForceMode::Impulse);
}

void WeaponFire::Hit(Vector3 direction) {
    if (!aimTarget) return;
    bool wall = aimTarget->tag == Wall;
    if (!wall && !Shootable(aimTarget->tag)) return;
    FixedFollowCamera::Ins()->ShakeCam(wall);
    if (wall) return Root()->AttackWall(hitPoint);

    int enemy = -1;
    auto parent = aimTarget->transform->parent();
    auto rope = parent ? parent->GetComponent<WallClock>() : nullptr;
    if (auto barrel = aimTarget->GetComponent<Explosion>()) {
        barrel->BoomExplosion();
    } else if (rope) {
        Root()->AttackOther(hitPoint);
        PlaySound(SoundType::CutRope);
        rope->TriggerRope(hitPoint);
    } else if (auto limb = aimTarget->GetComponent<EnemyCollider>()) {
        PlaySound(SoundType::EnemyBodyHit);
        Root()->AttackPeople(hitPoint);
        enemy = limb->GetRagDoll()->transform->instanceId();
    } else {
        return;
    }
    EventMgr::ExecuteEvent("TriggerRagDoll", {enemy, aimTarget, -direction});
}

// ---- what the others report ----------------------------------------------------------------------------------------------------

Value WeaponFire::TriggerRagDoll(List<Value> values) {
    auto part = Given<Ref<SceneObject>>(values, 1);
    if (!aimFlag || !part || !Shootable(part->tag)) return {};
    Root()->MaskOperation(true);
    curPauseTime = HitPause * targetTimeScale;  // in game seconds, of which it counts down
    return {};
}

Value WeaponFire::TriggerGun(List<Value> values) {
    if (values.count() < 2) return {};
    DelayGravity();
    NormalDrags();
    body_->AddForce(Given<Vector3>(values, 1) * 7 * Force(), ForceMode::Impulse);
    return {};
}

Value WeaponFire::AimOver(List<Value>) {
    if (!targets) return {};
    DelayGravity();
    NormalDrags();
    return {};
}

// The empty magazine drops.
Value WeaponFire::WeaponEquip(List<Value> values) {
    equipFlag = Given<bool>(values, 0);
    if (!equipFlag) return {};
    PlaySound(SoundType::Reload);
    auto dropped = Instantiate(gunClip->object, gunClip->position(), gunClip->rotation(), transform->parent());
    dropped->transform->localScale(gunClip->localScale());
    Tweens::LocalMoveY(dropped->transform, gunClip->position().y - 30, 0.25f).OnComplete([dropped] { Destroy(dropped); });
    return {};
}

}
