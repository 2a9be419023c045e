#include "minigames/games/aim_and_shoot/kulvane/Aim.h"
#include "engine/draw/screen.h"
#include "minigames/games/aim_and_shoot/kulvane/Battle.h"

DESCRIBE(Kulvane::ZrGame::MathUtil) { METHODS(ProbeGround) }
DESCRIBE(Kulvane::ZrGame::AimTipsWrapper) { METHODS(StartAction, KillAction, SetXY, GetAimLv) }
DESCRIBE(Kulvane::ZrGame::AimManager, engine::Object) {
    PROPERTIES(WeaponTrans, AimTips)
    METHODS(Init, FixUpdateAiming, ResetAimWeaponWithAnimation, ResetAim, DealTouchEvent, UpdateAiming, hasThisFingerId, CalcuCameraAngles,
            StopAllAction, ShakeCamera)
}
DESCRIBE(Kulvane::ZrGame::Bullet, engine::Component) { METHODS(SetSpeedRatio, SetAtkEffect) }
DESCRIBE(Kulvane::ZrGame::BulletFlyBehaviour, Kulvane::ZrGame::Bullet) { METHODS(Fire) }
DESCRIBE(Kulvane::ZrGame::BulletFireBehaviour, Kulvane::ZrGame::Bullet) { METHODS(Fire) }
DESCRIBE(Kulvane::ZrGame::BulletColliderBehaviour, Kulvane::ZrGame::Bullet) { METHODS(Fire) }

namespace Kulvane::ZrGame {
using ZrCore::TimerUtils;

// ---- the marker --------------------------------------------------------------------------------------------------------------------

AimTipsWrapper::AimTipsWrapper(const Ref<package::Panel>& marker) : marker_(marker) {
    if (!marker) return;
    stage1_ = As<package::Picture>(marker->GetChild("Img_Status1"));
    stage2_ = As<package::Picture>(marker->GetChild("Img_Status2"));
    status_ = marker->GetController("Ctrl_Status");
}

static ValueTween Fill(const Ref<package::Picture>& image, float seconds) {
    image->fillAmount(0);
    return ValueTween::To(0, 1, seconds).SetEase(Ease::Linear).SetTarget(image).OnUpdate([=](Vector4 v) { image->fillAmount(v.x); });
}

void AimTipsWrapper::StartAction(float seconds) {
    *level_ = 1;
    if (!marker_ || !status_ || !stage1_ || !stage2_) return;
    status_->selectedIndex(1);
    ValueTween::To(1, 1.5f, 3 * seconds).SetTarget(marker_).OnUpdate([marker = marker_](Vector4 v) { marker->scale({v.x, v.x}); });
    Fill(stage1_, seconds).OnComplete([level = level_, status = status_, second = stage2_, seconds] {
        *level = 2;
        VibratetUtil::Vibratet();
        status->selectedIndex(2);
        Fill(second, seconds);
    });
}
void AimTipsWrapper::KillAction() {
    if (!marker_) return;
    ValueTween::KillTarget(marker_);
    ValueTween::KillTarget(stage1_);
    ValueTween::KillTarget(stage2_);
    marker_->scale({1, 1});
    if (status_) status_->selectedIndex(0);
}
void AimTipsWrapper::SetXY(Vector2 global) {
    if (marker_) marker_->position(marker_->parent()->GlobalToLocal(global));
}

// ---- aiming ------------------------------------------------------------------------------------------------------------------------

constexpr int AimSheet = 10;  // the layer of what the weapon is turned to
constexpr float AimDistance = 200;

void AimManager::Init(const Shot& shot, const Ref<Camera>& camera) {
    shot_ = shot;
    camera_ = camera;
    actions_ = camera->object->NeedComponent<BattleCameraBehaviour>();
}
void AimManager::PlayWeapon(const char* state) {
    if (auto animator = weapon_ ? weapon_->GetComponent<Animator>() : Ref<Animator>()) animator->Play(state, 0, 0);
}
Vector2 AimManager::ScreenCentre() const { return {float(Screen::width / 2), float(Screen::height / 2)}; }

Vector3 AimManager::CalcuCameraAngles() const {
    const float x = Clamp(point_.x / float(camera_->pixelWidth()) - 0.5f, -0.4f, 0.4f);
    const float y = Clamp(point_.y / float(camera_->pixelHeight()) - 0.5f, -0.9f, 0.9f);
    return {15 - y * BattleConst::CameraAngleY, x * BattleConst::CameraAngleX, 0};
}

void AimManager::UpdateShootRotation() {
    if (!weapon_) return;
    if (auto hit = Physics::Raycast(camera_->ScreenPointToRay(point_), AimDistance, 1 << AimSheet)) weapon_->LookAt(hit.point);
}

void AimManager::StopAllAction() {
    tips_.KillAction();
    actions_->StopAction(false);
}

void AimManager::ResetAim() {
    aiming_ = false;
    point_ = ScreenCentre();
    StopAllAction();
    UpdateShootRotation();
    fingers_.clear();
    camera_->transform->rotation(Quaternion::Euler(CalcuCameraAngles()));
    camera_->fieldOfView = BattleConst::AimStartField;
    tips_.SetXY({point_.x, float(Screen::height) - point_.y});
}

void AimManager::DealTouchEvent(int fingerId, Vector2 point, TouchPhase phase) {
    if (phase == TouchPhase::Began) {
        if (!fingers_.empty() || aiming_) return VibratetUtil::Vibratet();
        LogInfo(Format("Touches Began {}", fingerId));
        fingers_[fingerId] = point;
        BeginAim();
        PlayWeapon("attack_01");
        point_ = point;
        return VibratetUtil::Vibratet();
    }
    auto finger = fingers_.find(fingerId);
    if (finger == fingers_.end() || phase == TouchPhase::Stationary) return;
    point_ = finger->second;  // one event behind
    if (phase == TouchPhase::Moved) {
        finger->second = point;
        return;
    }
    LogInfo(Format("Touches Ended {}", fingerId));
    fingers_.erase(finger);
    EndAim();
}

void AimManager::BeginAim() {
    TimerUtils::Remove({this, &AimManager::ResetCamera});
    TimerUtils::Remove({this, &AimManager::ResetWeapon});
    aiming_ = true;
    tips_.StartAction(BattleConst::AimPerStatusTime);
    UpdateAiming(0);
    auto zoom = std::make_shared<BattleCameraActionItem>();
    zoom->actionType = BattleCameraActionType::Field;
    zoom->startValue.x = camera_->fieldOfView;
    zoom->endValue.x = BattleConst::AimEndField;
    zoom->duration = 3 * BattleConst::AimPerStatusTime;
    zoom->easeType = Ease::OutQuad;
    actions_->PlayAction({zoom});
}

void AimManager::UpdateAiming(float seconds) {
    if (!aiming_) return;
    tips_.SetXY({point_.x, float(Screen::height) - point_.y});
    auto eye = camera_->transform;
    eye->localRotation(
        Quaternion::Lerp(eye->localRotation(), Quaternion::Euler(CalcuCameraAngles()), BattleConst::CamareSmoothFactor * seconds));
    UpdateShootRotation();
}

void AimManager::EndAim() {
    aiming_ = false;
    const int level = tips_.GetAimLv();
    StopAllAction();
    ShakeCamera();
    VibratetUtil::Vibratet();
    PlayWeapon("attack_02");
    shot_.Try(point_, level);
    point_ = ScreenCentre();
    TimerUtils::Add(0.2f, 1, {this, &AimManager::ResetCamera});
    TimerUtils::Add(0.3f, 1, {this, &AimManager::ResetWeapon});
}

void AimManager::ShakeCamera() {
    auto shake = camera_->object->NeedComponent<CameraShake>();
    shake->Shake = 0.1f;
    shake->enabled(true);
}

void AimManager::ResetCamera() {
    if (!camera_) return;
    auto field = std::make_shared<BattleCameraActionItem>(), turn = std::make_shared<BattleCameraActionItem>();
    field->actionType = BattleCameraActionType::Field;
    field->startValue.x = camera_->fieldOfView;
    field->endValue.x = BattleConst::AimStartField;
    turn->actionType = BattleCameraActionType::Angles;
    turn->startValue = camera_->transform->eulerAngles();
    turn->endValue = CalcuCameraAngles();
    for (auto& item : {field, turn}) {
        item->duration = BattleConst::AimResetTime;
        item->easeType = Ease::OutQuad;
    }
    actions_->PlayAction({field, turn});
}
void AimManager::ResetWeapon() {
    if (!camera_) return;
    PlayWeapon("attack_03");
    UpdateShootRotation();
}

// ---- bullets -----------------------------------------------------------------------------------------------------------------------

void Bullet::Begin(int level, const Done& done) {
    level_ = level;
    done_ = done;
    if (auto& sound = BattleDataManager::GetInstance()->WeaponData()->audioPath; !sound.empty()) SoundUtil::Play2DEffect(sound);
}

void Bullet::HitEffect(Vector3 point, const std::string& name, float seconds) {
    PlaceEffectInWorld(name.empty() ? "Battle/HitEffect/Hit_Role" : name, transform->parent(), point, seconds);
    if (!atkEffect_.empty()) PlaceEffectInWorld(atkEffect_, transform->parent(), point, 1);
}

void Bullet::HitRole(const Ref<Collider>& part, bool wholeRatio) {
    auto parent = part->transform->parent();
    auto role = parent ? parent->GetComponent<BattleRoleBehaviour>() : Ref<BattleRoleBehaviour>();
    if (!role) return;
    auto& weapon = *BattleDataManager::GetInstance()->WeaponData();
    float damage = weapon.damage;
    if (weapon.critVal > 0) {
        const int ratio = Random::Range(weapon.minCritPer, weapon.maxCritPer);
        damage *= weapon.critVal * (wholeRatio ? float(ratio / 10000) : float(ratio) / 10000);
    }
    role->OnHitEvent(part->name() == "Head", int(damage));
}

void BulletFlyBehaviour::Fire(Vector3 direction, int level, const Done& done) {
    locked_ = false;
    Begin(level, done);
    step_ = direction * (speedRatio_ * BattleConst::BulletSpeedRatio * 0.1f);
    start_ = last_ = transform->position();
}

void BulletFlyBehaviour::Update() {
    if (locked_) return;
    transform->position(transform->position() + step_);
    auto hits = Physics::RaycastAll(last_, step_.normalized(), step_.length(), -1);
    std::ranges::stable_sort(hits, {}, [&](auto& hit) { return Vector3::Distance(hit.point, start_); });
    for (auto& hit : hits) {
        if (!hit.collider || !Meet(hit)) continue;
        locked_ = true;
        break;
    }
    last_ = transform->position();
}

bool BulletFlyBehaviour::Meet(const RaycastHit& hit) {
    const auto object = hit.collider->object;
    if (!met_.insert(object).second) return false;
    switch (BattleLayer(object->layer)) {
    case BattleLayer::BattleBackground:
    case BattleLayer::BattleGround: HitEffect(hit.point); break;
    case BattleLayer::BattleRole: {
        VibratetUtil::Vibratet();
        auto role = object->transform->parent();
        if (role && !met_.insert(role->object).second) return true;
        HitRole(hit.collider);
        HitEffect(hit.point);
        break;
    }
    case BattleLayer::BattleBarrel: {
        if (object->name().find("Grass_Big") != std::string::npos) {
            if (auto animator = object->GetComponent<Animator>()) animator->Play("hit", 0, 0);
            return false;
        }
        auto prop = object->GetComponent<BrokenBehaviour>();
        if (!prop || prop->isBroken) return false;
        if (!prop->hitEffectName.empty()) HitEffect(hit.point, prop->hitEffectName, 2);
        if (!prop->OnHit(hit.point, level_)) return true;
        break;
    }
    default: return true;
    }
    done_.Try();
    return true;
}

void BulletFireBehaviour::Fire(Vector3 direction, int level, const Done& done) {
    Begin(level, done);
    if (auto& muzzle = BattleDataManager::GetInstance()->WeaponData()->shootPath; !muzzle.empty())
        PlaceEffectInWorld(muzzle, transform->parent(), transform->position(), 2);
    const Vector3 velocity = direction * (speedRatio_ * BattleConst::BulletSpeedRatio);
    auto body = object->NeedComponent<RigidBody>();
    body->useGravity(false);
    body->velocity(velocity);
    if (velocity.length() == 0) return;
    const Ray ray{transform->position(), velocity.normalized()};
    for (auto& hit : Physics::RaycastAll(ray.origin, ray.direction, AimDistance, -1))
        StartRoutine(Arrive(hit, ray, hit.distance / velocity.length()));
}
Routine BulletFireBehaviour::Arrive(RaycastHit hit, Ray ray, float seconds) {
    co_await Seconds(seconds);
    if (!hit.collider) co_return;
    const auto now = Physics::RaycastAll(ray.origin, ray.direction, AimDistance, -1);
    if (std::ranges::none_of(now, [&](auto& other) { return other.collider == hit.collider; })) co_return;
    if (hit.collider->object->layer == int(BattleLayer::BattleRole)) HitRole(hit.collider, true);
    HitEffect(hit.point);
    done_.Try();
}

void BulletColliderBehaviour::Fire(Vector3 direction, int level, const Done& done) {
    Begin(level, done);
    velocity_ = direction * (speedRatio_ * BattleConst::BulletSpeedRatio);
    object->NeedComponent<RigidBody>()->isKinematic(true);
}
void BulletColliderBehaviour::OnTriggerEnter(Ref<Collider> other) {
    LogInfo(other->name());
    auto prop = other->object->GetComponent<BrokenBehaviour>();
    if (other->object->layer == int(BattleLayer::BattleGround) && prop && !prop->isBroken) prop->OnHit({}, level_);
}

Vector3 MathUtil::ProbeGround(const Ray& ray, Vector4 ground) {
    const Vector3 normal{ground.x, ground.y, ground.z};
    return ray.GetPoint((ground.w - Vector3::Dot(normal, ray.origin)) / Vector3::Dot(normal, ray.direction));
}

}
