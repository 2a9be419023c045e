#include "minigames/games/action/fanuw/TheFortrest.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/fanuw/CrossbowController.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::TheFortrest, Component) {
    FIELDS(maxHealth, speed, amount, shakeTime, shakeX, shakeY)
    STATE(extraHealth, currentHealth, startingPos, ShakeCoDo)
    METHODS(TakeDamage, ShakeCo)
}
DESCRIBE(tqFaNuwEnter::UpgradeStep) { FIELDS(price, rangeDamageStep) }
DESCRIBE(tqFaNuwEnter::UpgradedCharacterParameter, Component) {
    FIELDS(ID, UpgradeSteps)
    VIEWS(CurrentUpgrade, UpgradeRangeDamage)
    METHODS(UpgradeCharacter)
}
DESCRIBE(tqFaNuwEnter::SoldierController, Component) {
    FIELDS(upgradedCharacterID, damage, shootingRate, firePoint, layerAsTarget, checkRadius, bullet, bulletSpeed, soundShowup, soundShoot,
           soundShootVolume, anim)
    STATE(lastShootTime, target, angle, extraDamage)
    METHODS(Shoot, CheckTarget, ShootCo)
}
DESCRIBE(tqFaNuwEnter::AddAndUpgradePlayer, Component) {
    FIELDS(unlockAtLevel, addIcon, upgradeIcon, locked, upgradeFX, prices, Players, priceTxt, unlockAtLevelTxt, upgradebtn_ani)
    STATE(currentPlayer)
    METHODS(CheckStatus, TouchEvent, clickPlayer)
}

namespace tqFaNuwEnter {

// ---- the wall --------------------------------------------------------------------------------------------------------------------

void TheFortrest::Start() {
    extraHealth = maxHealth * GlobalValue::StrongWallExtra();
    maxHealth += extraHealth;
    currentHealth = maxHealth;
    MenuManager::Instance->UpdateHealthbar(currentHealth, maxHealth);
}

void TheFortrest::TakeDamage(float damage, Vector2, Vector2, Ref<SceneObject>, BODYPART, SharedRef<WeaponEffect>, WEAPON_EFFECT) {
    currentHealth -= damage;
    FloatingTextManager::Instance->ShowText(std::to_string(int(damage)), {0, 2}, Color::yellow, transform->position());
    MenuManager::Instance->UpdateHealthbar(currentHealth, maxHealth);
    if (currentHealth <= 0) {
        GameManager::Instance->GameOver();
        return object->SetActive(false);
    }
    StopRoutine(ShakeCoDo);
    ShakeCoDo = StartRoutine(ShakeCo(shakeTime));
}

Routine TheFortrest::ShakeCo(float time) {
    for (float counter = 0; counter < time; counter += Time::frameTime()) {
        const float by = std::sin(Time::gameTime() * speed) * amount;
        transform->position(startingPos + Vector2(shakeX ? by : 0, shakeY ? by : 0));
        co_await NextFrame();
    }
    transform->position(startingPos);
}

// ---- soldiers --------------------------------------------------------------------------------------------------------------------

int UpgradedCharacterParameter::CurrentUpgrade() const {
    const int bought = Preferences::GetInt(ID + "upgradeHealthCurrent");
    return bought < UpgradeSteps.count() ? bought : -1;
}
void UpgradedCharacterParameter::UpgradeCharacter() {
    const int step = CurrentUpgrade();
    if (step == -1) return;
    UpgradeRangeDamage(UpgradeRangeDamage() + UpgradeSteps[size_t(step)].rangeDamageStep);
    CurrentUpgrade(step + 1);
}
void UpgradedCharacterParameter::Erase() const {
    Preferences::Delete(ID + "upgradeHealthCurrent");
    Preferences::Delete(ID + "UpgradeRangeDamage");
}

void SoldierController::Start() {
    SoundManager::PlaySfx(soundShowup);
    if (!anim) anim = GetComponentInChildren<Animator>();
    if (upgradedCharacterID) extraDamage = upgradedCharacterID->UpgradeRangeDamage();
}
void SoldierController::Update() {
    if (GameManager::Instance->State != GameState::Playing) return;
    if (Time::gameTime() - lastShootTime > shootingRate && CheckTarget()) Shoot();
}
bool SoldierController::CheckTarget() {
    target = NearestTarget(transform->position(), checkRadius, layerAsTarget);
    return bool(target);
}

Routine SoldierController::ShootCo() {
    lastShootTime = Time::gameTime();
    anim->SetTrigger("shoot");
    angle = Vector2::Angle(Vector2::right, Vector2(target->transform->position()) - Vector2(transform->position()));
    anim->SetInteger("angle", angle < 45 ? 30 : angle < 80 ? 60 : angle < 110 ? 90 : angle < 145 ? 120 : angle < 175 ? 160 : 0);
    SoundManager::PlaySfx(soundShoot, soundShootVolume);
    co_await Seconds(0.1f);
    auto shot = SpawnSystemHelper::GetNextObject(bullet->object, firePoint->position(), false);
    if (!shot || !target) co_return;
    const Vector2 way = (Vector2(target->transform->position()) - Vector2(firePoint->position())).normalized();
    shot->transform->right(way);
    shot->GetComponent<Projectile>()->Initialize(object, way, {}, bulletSpeed, false,
                                                 float(damage + extraDamage) * Random::Range(0.9f, 1.1f));
    shot->SetActive(true);
}

// ---- their places ----------------------------------------------------------------------------------------------------------------

void AddAndUpgradePlayer::ShowOnly(int player) {
    for (int i = 0; i < Players.count(); ++i) Players[size_t(i)]->object->SetActive(i == player);
}

void AddAndUpgradePlayer::Awake() {
    ShowOnly(-1);
    const bool free = GlobalValue::levelPlaying >= unlockAtLevel;
    locked->SetActive(!free);
    if (free) return;
    addIcon->SetActive(false);
    upgradeIcon->SetActive(false);
    unlockAtLevelTxt->text = Format("Unlock at \n Level {}", unlockAtLevel);
    enabled(false);
    Destroy(Ref(this));
}

void AddAndUpgradePlayer::Start() {
    if (Players.empty()) {
        LogError("No player in " + name());
        return enabled(false);
    }
    if (GlobalValue::levelPlaying == 1) StartRoutine(Teach());
    CheckStatus();
    CallEvery("CheckStatus", 0.2f, 0.2f);
}

void AddAndUpgradePlayer::CheckStatus() {
    upgradeIcon->SetActive(HasNext());
    if (HasNext()) priceTxt->text = std::to_string(prices[size_t(currentPlayer + 1)]);
}

void AddAndUpgradePlayer::TouchEvent() {
    LogInfo(Format(">>>>>>currentPlayer:{}", currentPlayer));
    upgradebtn_ani->Play("upbtn");
    if (!HasNext() || GameManager::Instance->State != GameState::Playing) return;
    if (!Affordable()) {
        FloatingTextManager::Instance->ShowText("Not Enough Coins!", {}, Color::yellow, {});
        return SoundManager::PlaySfx(SoundManager::Instance->soundNotEnoughCoin);
    }
    if (!addIcon->active() && !upgradeIcon->active()) return;
    addIcon->SetActive(false);
    ++currentPlayer;
    GlobalValue::SavedCoins(GlobalValue::SavedCoins() - prices[size_t(currentPlayer)]);
    ShowOnly(currentPlayer);
    ShowEffect(upgradeFX, transform->position());
    auto sounds = SoundManager::Instance;
    SoundManager::PlaySfx(currentPlayer == 0 ? sounds->soundAddArcher : sounds->soundUpgradeArcher);
}

// The first level stops time until the player has hired a soldier, and later until they have bettered it.
Routine AddAndUpgradePlayer::Teach() {
    const auto game = GameManager::Instance;
    co_await Seconds(3);
    while (currentPlayer < 0 && !Affordable()) co_await NextFrame();
    if (currentPlayer >= 0 || game->IsOver()) co_return;
    auto menu = MenuManager::Instance;
    const auto pointAtMe = [this](const Ref<SceneObject>& lesson) {  // the view may move meanwhile
        const Vector2 place = Camera::main()->WorldToScreenPoint(transform->position());
        lesson->transform->Find("Finger")->position(place);
    };
    menu->ShowHireMeTutorial(true);
    Time::timeScale(0);
    for (; currentPlayer < 0 && !game->IsOver(); co_await NextFrame()) pointAtMe(menu->hireMeTutorial);
    menu->ShowHireMeTutorial(false);
    Time::timeScale(1);

    co_await Seconds(18);
    while (HasNext() && !Affordable()) co_await NextFrame();
    if (!HasNext() || currentPlayer > 0 || game->IsOver()) co_return;  // they know already
    menu->ShowUpgradeMeTutorial(true);
    Time::timeScale(0);
    for (; currentPlayer == 0 && !game->IsOver(); co_await NextFrame()) pointAtMe(menu->upgradeMeTutorial);
    menu->ShowUpgradeMeTutorial(false);
    Time::timeScale(1);
}

}
