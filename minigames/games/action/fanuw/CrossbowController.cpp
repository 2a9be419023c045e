/*
 * Aims and fires a crossbow by timer, lets a tap override its aim, and runs timed boosts for its
 * arrows. The components find each other through their Instance pointers. A tap leaves a world
 * point and a countdown, and while that lasts the crossbow prefers the point to its nearest
 * target. The running boost is read at the moment of each shot and handed to the arrow. The
 * crossbow also works without a tap field or boosts in the scene.
 */
#include "minigames/games/action/fanuw/CrossbowController.h"
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::SHOOTING_MODE) { VALUES(Manual, Auto) }
DESCRIBE(tqFaNuwEnter::CrossbowController, Component) {
    STATICS(Instance)
    FIELDS(speed, damage, shootingRate, firePoint, layerAsTarget, checkRadius, weaponEffect, soundShoot, normalArrow, freezeArrow,
           lightningArrow, poisonedArrow, crossBowAnimator)
    STATE(lastShootTime, target)
    METHODS(CheckTarget, GetArrow, Shoot, getTarget)
}
DESCRIBE(tqFaNuwEnter::CrossbowShootPointBtn, Component) {
    STATICS(Instance)
    FIELDS(percentImg, tutorialTxt, forceTime, crosshairObj, autoShootingBtn)
    STATE(isWorking, forcePoint, counter)
    METHODS(SetPoint, setGuildPoint, StopWorking)
}
DESCRIBE(tqFaNuwEnter::BoostItemUI, Component) {
    STATICS(Instance)
    FIELDS(LA_remainTxt, PA_remainTxt, FA_remainTxt, LA_Button, PA_Button, FA_Button, LA_Time, PA_Time, FA_Time, boostItemAnim,
           boostButtonAnim, boostItemautoHide, timeRemainTxt, activeIcons)
    STATE(currentEffect, LA_TimeCounter, PA_TimeCounter, FA_TimeCounter)
    METHODS(ActiveLightningArrow, ActivePoisonArrow, ActiveFrezzeArrow, BoostItem, HideBoostPanel, RunTimerAutoHideBoostPanel)
}

namespace tqFaNuwEnter {

// ---- the crossbow ----------------------------------------------------------------------------------------------------------------

Ref<SceneObject> NearestTarget(Vector2 from, float radius, int layers) {
    // A cast of zero length works as an overlap test on the circle. Distance is measured to the
    // object's position, not its collider's edge, so a wide collider can be found although its
    // object lies beyond the radius. Of two equally near the first stays.
    Ref<SceneObject> nearest;
    float least = 999;
    for (auto& hit : Physics2D::CircleCastAll(from, radius, {}, 0, layers))
        if (const float distance = Vector2::Distance(from, hit.transform->position()); distance < least) {
            least = distance;
            nearest = hit.object;
        }
    return nearest;
}

bool CrossbowController::Forced() const {
    auto field = CrossbowShootPointBtn::Instance;
    return field && field->isWorking;
}
Vector3 CrossbowController::Aim() const {
    // Needs a forced point or a target, so callers test for one first. Going through Vector2 drops
    // the depth, which keeps the crossbow turning in the plane.
    const Vector2 at = Forced() ? CrossbowShootPointBtn::Instance->forcePoint : Vector2(target->transform->position());
    return at - Vector2(transform->position());
}

void CrossbowController::Update() {
    if (GameManager::Instance->State != GameState::Playing) return;
    if (target || Forced()) transform->up(Aim());
    Shoot();
}

bool CrossbowController::CheckTarget() {
    // Overwrites target even when nothing is near, so Update stops turning towards an enemy that
    // has left the circle.
    target = NearestTarget(transform->position(), checkRadius, layerAsTarget);
    return bool(target);
}

Ref<Template> CrossbowController::GetArrow() const {
    switch (weaponEffect->effectType) {
    case WEAPON_EFFECT::POISON: return poisonedArrow;
    case WEAPON_EFFECT::FREEZE: return freezeArrow;
    case WEAPON_EFFECT::LIGHTING: return lightningArrow;
    default: return normalArrow;
    }
}

void CrossbowController::Shoot() {
    // shootingRate is the pause in seconds between shots, so a larger one shoots slower.
    if (Time::gameTime() - lastShootTime <= shootingRate) return;
    // CheckTarget stands first so that target is refreshed even while a point is forced.
    if (!CheckTarget() && !Forced()) return;
    // Set before the spawn, so a shot that gets no arrow still waits out the pause.
    lastShootTime = Time::gameTime();
    auto arrow = SpawnSystemHelper::GetNextObject(GetArrow(), firePoint->position());
    if (!arrow) return;
    arrow->transform->up(Aim());
    auto boosts = BoostItemUI::Instance;
    arrow->GetComponent<ArrowProjectile>()->Init(damage, speed, Random::Value() < 0.2f, weaponEffect,
                                                 boosts ? boosts->currentEffect : WEAPON_EFFECT::NORMAL);
    crossBowAnimator->SetTrigger("shoot");
    SoundManager::PlaySfx(soundShoot);
}

// ---- the player's aim ------------------------------------------------------------------------------------------------------------

void CrossbowShootPointBtn::Awake() {
    WithInstance::Awake();
    tutorialTxt->SetActive(GlobalValue::levelPlaying == 1);
}

void CrossbowShootPointBtn::Update() {
    // AimAt and StopWorking set counter, and the flag, image and crosshair follow at the next
    // Update. With forceTime 5 and 2 seconds left the image is filled to 0.4; the clamp catches a
    // last step below zero.
    if (counter > 0) counter -= Time::frameTime();
    percentImg->fillAmount(Clamp01(counter / forceTime));
    isWorking = counter > 0;
    crosshairObj->object->SetActive(isWorking);
    if (isWorking) crosshairObj->position(Vector2(Camera::main()->WorldToScreenPoint(forcePoint)));  // the view may move
    autoShootingBtn->SetActive(isWorking);
}

void CrossbowShootPointBtn::OnPointerDown(PointerEvent& event) { AimAt(event.position); }
void CrossbowShootPointBtn::SetPoint() { AimAt(Input::pointerPosition()); }
void CrossbowShootPointBtn::AimAt(Vector2 touch) {
    forcePoint = Camera::main()->ScreenToWorldPoint(touch);
    counter = forceTime;
    tutorialTxt->SetActive(false);
}

void CrossbowShootPointBtn::Tapped(Vector2 touch) {
    auto menu = MenuManager::Instance;
    if (!menu || !menu->isGuideIng) return;
    // Two shapes count as a hit: a circle as wide as the ring, or a box reaching 40 sideways and
    // 60 up and down from guildPos. A ring 200 wide at scale 0.5 has a radius of 50. A miss leaves
    // the guide open.
    const Vector2 beside = touch - menu->guildPos;
    const auto ring = As<RectTransform>(menu->guildMask->transform);
    const bool inRing = beside.length() <= ring->rect().width / 2 * ring->worldScale().x;
    if (!inRing && (std::fabs(beside.x) >= 40 || std::fabs(beside.y) >= 60)) return;
    menu->isGuideIng = false;
    AimAt(touch);
}

// ---- boosts ----------------------------------------------------------------------------------------------------------------------

std::array<BoostItemUI::Boost, 3> BoostItemUI::Boosts() {
    using Store = GlobalValue;
    using enum WEAPON_EFFECT;
    // The rows hold references to the component's own fields, so writing counter through a row
    // changes LA_TimeCounter and its like, even in a temporary table. Each store name stands twice
    // because it is overloaded: first the getter is taken, then the setter.
    return {{{LIGHTING, Store::ItemLightning, Store::ItemLightning, LA_remainTxt, LA_Button, LA_Time, LA_TimeCounter},
             {POISON, Store::ItemPoison, Store::ItemPoison, PA_remainTxt, PA_Button, PA_Time, PA_TimeCounter},
             {FREEZE, Store::ItemFreeze, Store::ItemFreeze, FA_remainTxt, FA_Button, FA_Time, FA_TimeCounter}}};
}

void BoostItemUI::Start() {
    for (auto& boost : Boosts()) boost.remainTxt->text(Format("x{}", boost.left()));
}

void BoostItemUI::Update() {
    activeIcons->SetActive(currentEffect != WEAPON_EFFECT::NORMAL);
    for (auto& boost : Boosts()) {
        const bool runs = boost.effect == currentEffect;
        boost.button->interactable(!runs && boost.left() > 0);
        if (!runs) continue;
        if (boost.counter > 0) {
            boost.counter -= Time::frameTime();
            // Cut to whole seconds, so the last one shows as 0.
            timeRemainTxt->text(std::to_string(int(boost.counter)));
        } else currentEffect = WEAPON_EFFECT::NORMAL;
    }
}

void BoostItemUI::Activate(WEAPON_EFFECT effect) {
    if (currentEffect == effect) return;
    currentEffect = effect;  // the one before ends here
    const auto boosts = Boosts();
    // NORMAL has no row, so callers must pass one of the three effects.
    const auto& boost = *std::ranges::find(boosts, effect, &Boost::effect);
    boost.setLeft(boost.left() - 1);
    boost.remainTxt->text(Format("x{}", boost.left()));
    boost.counter = float(boost.seconds);
    SoundManager::PlaySfx(SoundManager::Instance->BTsoundUseBoost);
    RunTimerAutoHideBoostPanel();
}

void BoostItemUI::BoostItem() {
    if (boostItemAnim->GetBool("show")) return HideBoostPanel();
    SoundManager::PlaySfx(SoundManager::Instance->BTsoundOpen);
    boostItemAnim->SetBool("show", true);
    boostButtonAnim->SetBool("on", true);
    RunTimerAutoHideBoostPanel();
}
void BoostItemUI::HideBoostPanel() {
    SoundManager::PlaySfx(SoundManager::Instance->BTsoundHide);
    boostItemAnim->SetBool("show", false);
    boostButtonAnim->SetBool("on", false);
}
void BoostItemUI::RunTimerAutoHideBoostPanel() {
    // Each use restarts the wait: with 3 seconds, a panel opened at 0 and used at 2 hides at 5.
    CancelCalls();
    CallLater("HideBoostPanel", boostItemautoHide);
}

}
