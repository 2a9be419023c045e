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
    const Vector2 at = Forced() ? CrossbowShootPointBtn::Instance->forcePoint : Vector2(target->transform->position());
    return at - Vector2(transform->position());
}

void CrossbowController::Update() {
    if (GameManager::Instance->State != GameState::Playing) return;
    if (target || Forced()) transform->up(Aim());
    Shoot();
}

bool CrossbowController::CheckTarget() {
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
    if (Time::gameTime() - lastShootTime <= shootingRate) return;
    if (!CheckTarget() && !Forced()) return;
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

void CrossbowShootPointBtn::Start() { tutorialTxt->SetActive(GlobalValue::levelPlaying == 1); }

void CrossbowShootPointBtn::Update() {
    if (counter > 0) counter -= Time::frameTime();
    percentImg->fillAmount(Clamp01(counter / forceTime));
    isWorking = counter > 0;
    crosshairObj->object->SetActive(isWorking);
    autoShootingBtn->SetActive(isWorking);
}

void CrossbowShootPointBtn::OnPointerDown(PointerEvent& event) { AimAt(event.position); }
void CrossbowShootPointBtn::SetPoint() { AimAt(Input::pointerPosition()); }
void CrossbowShootPointBtn::AimAt(Vector2 touch) {
    forcePoint = Camera::main()->ScreenToWorldPoint(touch);
    counter = forceTime;
    crosshairObj->position(touch);
    tutorialTxt->SetActive(false);
}

void CrossbowShootPointBtn::setGuildPoint() {
    auto menu = MenuManager::Instance;
    if (!menu || !menu->isGuideIng) return;
    const Vector2 beside = Input::pointerPosition() - menu->guildPos;
    if (std::fabs(beside.x) >= 40 || std::fabs(beside.y) >= 60) return;
    menu->isGuideIng = false;
    SetPoint();
}

// ---- boosts ----------------------------------------------------------------------------------------------------------------------

void BoostItemUI::Start() {
    LA_remainTxt->text(Format("x{}", GlobalValue::ItemLightning()));
    PA_remainTxt->text(Format("x{}", GlobalValue::ItemPoison()));
    FA_remainTxt->text(Format("x{}", GlobalValue::ItemFreeze()));
}

void BoostItemUI::Update() {
    LA_Button->interactable(currentEffect != WEAPON_EFFECT::LIGHTING && GlobalValue::ItemLightning() > 0);
    PA_Button->interactable(currentEffect != WEAPON_EFFECT::POISON && GlobalValue::ItemPoison() > 0);
    FA_Button->interactable(currentEffect != WEAPON_EFFECT::FREEZE && GlobalValue::ItemFreeze() > 0);
    activeIcons->SetActive(currentEffect != WEAPON_EFFECT::NORMAL);
    if (currentEffect == WEAPON_EFFECT::NORMAL) return;
    if (float& left = Counter(); left > 0) {
        left -= Time::frameTime();
        timeRemainTxt->text(std::to_string(int(left)));
    } else currentEffect = WEAPON_EFFECT::NORMAL;
}

void BoostItemUI::ActiveLightningArrow() {
    if (currentEffect == WEAPON_EFFECT::LIGHTING) return;
    GlobalValue::ItemLightning(GlobalValue::ItemLightning() - 1);
    Activate(WEAPON_EFFECT::LIGHTING, LA_remainTxt, GlobalValue::ItemLightning(), LA_Time);
}
void BoostItemUI::ActivePoisonArrow() {
    if (currentEffect == WEAPON_EFFECT::POISON) return;
    GlobalValue::ItemPoison(GlobalValue::ItemPoison() - 1);
    Activate(WEAPON_EFFECT::POISON, PA_remainTxt, GlobalValue::ItemPoison(), PA_Time);
}
void BoostItemUI::ActiveFrezzeArrow() {
    if (currentEffect == WEAPON_EFFECT::FREEZE) return;
    GlobalValue::ItemFreeze(GlobalValue::ItemFreeze() - 1);
    Activate(WEAPON_EFFECT::FREEZE, FA_remainTxt, GlobalValue::ItemFreeze(), FA_Time);
}

void BoostItemUI::Activate(WEAPON_EFFECT effect, Ref<Text> remainTxt, int left, int seconds) {
    SoundManager::PlaySfx(SoundManager::Instance->BTsoundUseBoost);
    remainTxt->text(Format("x{}", left));
    currentEffect = effect;  // the one before ends here
    Counter() = float(seconds);
    RunTimerAutoHideBoostPanel();
}
float& BoostItemUI::Counter() {
    return currentEffect == WEAPON_EFFECT::LIGHTING ? LA_TimeCounter
           : currentEffect == WEAPON_EFFECT::POISON ? PA_TimeCounter
                                                    : FA_TimeCounter;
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
    CancelCalls();
    CallLater("HideBoostPanel", boostItemautoHide);
}

}
