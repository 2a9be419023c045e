#include "minigames/games/action/fanuw/Grenade.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::ThrownWeapon, Component) {
    FIELDS(damage, sound, moveSpeed)
    STATE(targetPos, isWorked)
}
DESCRIBE(tqFaNuwEnter::Grenade, tqFaNuwEnter::ThrownWeapon) {
    FIELDS(radius, targetLayer, blowFX)
    METHODS(Init)
}
DESCRIBE(tqFaNuwEnter::FlameBottle, tqFaNuwEnter::ThrownWeapon) {
    FIELDS(timeToLive, flameZone)
    METHODS(Init)
}
DESCRIBE(tqFaNuwEnter::FlameFireZone, Component) {
    FIELDS(boxZone, targetAsLayer, damage, damageRate, timeToWork)
    STATE(beginTime)
    METHODS(Init)
}
DESCRIBE(tqFaNuwEnter::FuelBarController, Component) {
    STATICS(Instance)
    FIELDS(fuelBarSlider, fuelBarTxt, fuelRechargeSpeed, fuelMax, lerpSpeed, grenadeCost, flameBottleCost, grenadeRechargeTime,
           flameBottleRechargeTime, grenadeBtn, flameBottleBtn, grenadeFillImage, flameBottleFillImage)
    STATE(currentFuel, grenadeRechargeTimeCounter, flameBottleRechargeTimeCounter)
    VIEWS(canUseGrenade, canUseFlameBottle)
    METHODS(UseGrenade, UseFlameBottle)
}
DESCRIBE(tqFaNuwEnter::ThrowButton, Component) {
    FIELDS(throwSound, costTxt, limitY)
    STATE(currentLocator, btn)
    METHODS(BeginDrag, EndDrag)
    METHOD(OnDrag, [](Ref<Self> self) { self->Drag(); })
}
DESCRIBE(tqFaNuwEnter::GrenadeBtn, tqFaNuwEnter::ThrowButton) { FIELDS(grenadeLocator, grenade) }
DESCRIBE(tqFaNuwEnter::FlameBottleBtn, tqFaNuwEnter::ThrowButton) { FIELDS(locator, flameBottle) }

namespace tqFaNuwEnter {

// ---- on their way ----------------------------------------------------------------------------------------------------------------

void ThrownWeapon::Update() {
    if (isWorked) return;
    const Vector2 here = transform->position();
    if (!aimed_) Aim(here);
    const Vector2 now = Vector2::MoveTowards(here, targetPos, moveSpeed * Time::frameTime());
    transform->position(now);
    if (Vector2::Distance(now, targetPos) >= 0.1f) return;
    isWorked = true;
    SoundManager::PlaySfx(sound);
    GoOff();
    object->SetActive(false);
}

static void HurtAll(const List<RaycastHit2D>& hits, float damage, Ref<SceneObject> by) {
    for (auto& hit : hits)
        if (auto target = TargetOf(hit)) target->TakeDamage(damage, {}, hit.point, by);
}

void Grenade::Init(Vector2 _targetPos, float _damage) {
    Aim(_targetPos);
    if (_damage != -1) damage = _damage;
}
void Grenade::GoOff() {
    HurtAll(Physics2D::CircleCastAll(transform->position(), radius, {}, 0, targetLayer), damage, object);
    ShowEffect(blowFX, transform->position());
}

void FlameBottle::GoOff() { PlaceInLevel(flameZone, transform->position())->GetComponent<FlameFireZone>()->Init(timeToLive, damage); }

void FlameFireZone::Init(float timeToLive, float _damage) {
    timeToWork = timeToLive;
    if (_damage != -1) damage = int(_damage);
}
Routine FlameFireZone::Burn() {
    beginTime = Time::gameTime();
    do {
        HurtAll(Physics2D::BoxCastAll(transform->position(), boxZone, 0, {}, 0, targetAsLayer), float(damage), object);
        co_await Seconds(damageRate);
    } while (Time::gameTime() - beginTime <= timeToWork);
    object->SetActive(false);
}

// ---- fuel ------------------------------------------------------------------------------------------------------------------------

void FuelBarController::Awake() {
    WithInstance::Awake();
    currentFuel = fuelMax;
    grenadeRechargeTimeCounter = grenadeRechargeTime;
    flameBottleRechargeTimeCounter = flameBottleRechargeTime;
    grenadeBtn->interactable(false);
    flameBottleBtn->interactable(false);
}

void FuelBarController::Update() {
    fuelBarSlider->value(Lerp(fuelBarSlider->value(), Clamp01(currentFuel / fuelMax), lerpSpeed * Time::frameTime()));
    fuelBarTxt->text(Format("{}/{}", int(currentFuel), int(fuelMax)));
    if (currentFuel < fuelMax) currentFuel += fuelRechargeSpeed * Time::frameTime();
    auto refresh = [&](Ref<Button> button, int cost, float& counter, float time, Ref<Image> fill) {
        button->interactable(currentFuel >= float(cost) && counter == 0);
        counter = std::max(0.f, counter - Time::frameTime());
        fill->fillAmount(counter / time);
    };
    refresh(grenadeBtn, grenadeCost, grenadeRechargeTimeCounter, grenadeRechargeTime, grenadeFillImage);
    refresh(flameBottleBtn, flameBottleCost, flameBottleRechargeTimeCounter, flameBottleRechargeTime, flameBottleFillImage);
}

void FuelBarController::UseGrenade() {
    grenadeRechargeTimeCounter = grenadeRechargeTime;
    currentFuel -= float(grenadeCost);
}
void FuelBarController::UseFlameBottle() {
    flameBottleRechargeTimeCounter = flameBottleRechargeTime;
    currentFuel -= float(flameBottleCost);
}

// ---- their buttons ---------------------------------------------------------------------------------------------------------------

Vector2 ThrowButton::FingerInTheWorld() const {
    return Camera::main()->ScreenToWorldPoint(finger_ ? finger_->position : Input::pointerPosition());
}

void ThrowButton::Start() {
    btn = GetComponent<Button>();
    costTxt->text(std::to_string(Cost()));
}
void ThrowButton::OnDisable() {
    finger_ = nullptr;
    Destroy(std::exchange(currentLocator, nullptr));
}

// The first finger on the button throws.
void ThrowButton::OnBeginDrag(PointerEvent& event) {
    if (finger_) return;
    finger_ = event.Shared();
    BeginDrag();
}
void ThrowButton::OnDrag(PointerEvent& event) {
    if (finger_ && finger_->pointerId == event.pointerId) Drag();
}
void ThrowButton::OnEndDrag(PointerEvent& event) {
    if (!finger_ || finger_->pointerId != event.pointerId) return;
    EndDrag();
    finger_ = nullptr;
}

void ThrowButton::BeginDrag() {
    if (!btn->interactable()) return;
    if (!currentLocator) currentLocator = PlaceInLevel(Marker(), {});
    currentLocator->transform->position(MarkerPlace(FingerInTheWorld()));
}
void ThrowButton::Drag() {
    if (!currentLocator) return;
    currentLocator->transform->position(MarkerPlace(FingerInTheWorld()));
    if (auto tutorial = Tutorial::Instance; tutorial && tutorial->isWorking) tutorial->Close();
}
void ThrowButton::EndDrag() {
    if (!currentLocator) return;
    const Vector2 to = currentLocator->transform->position();
    if (to.y > limitY) {
        SoundManager::PlaySfx(throwSound);
        Throw({0, -6, 0}, to);
    } else {
        const Vector2 at = FingerInTheWorld();  // the whole text stays on the screen, above the panel
        FloatingTextManager::Instance->ShowText("Don't throw it here!", {}, Color::yellow,
                                                {Clamp(at.x, -2.4f, 2.4f), std::max(at.y, limitY - 1)});
    }
    Destroy(std::exchange(currentLocator, nullptr));
}

void GrenadeBtn::Throw(Vector3 from, Vector2 to) {
    PlaceInLevel(grenade, from)->GetComponent<Grenade>()->Init(to);
    FuelBarController::Instance->UseGrenade();
}
void FlameBottleBtn::Throw(Vector3 from, Vector2 to) {
    PlaceInLevel(flameBottle, from)->GetComponent<FlameBottle>()->Init(to);
    FuelBarController::Instance->UseFlameBottle();
}

}
