#include "minigames/games/action/fanuw/screen/Shop.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::ShopCharacterUpgrade, Component) {
    FIELDS(characterID, upgradeRangeDamageStep, totolExtraDamage, price, dot, dotHoder, dotImageOn, dotImageOff)
    STATE(upgradeDots)
    METHODS(UpdateParameter, Upgrade)
}
DESCRIBE(tqFaNuwEnter::ShopItemUpgrade, Component) {
    FIELDS(itemName, infor, maxUpgrade, upgradeDots, dotImageOn, dotImageOff, nameTxt, currentExtraTxt, nextUpgradeTxt, coinPrice, coinTxt,
           upgradeButton, StrongPerUpgrade)
    METHODS(UpdateStatus, Upgrade)
}
DESCRIBE(tqFaNuwEnter::ItemType) { VALUES(Lightning, Posion, Freeze) }
DESCRIBE(tqFaNuwEnter::ShopItemReward, Component) {
    FIELDS(itemName, itemType, rewardedUnit, nameTxt, rewardedAmountTxt, currentAmountTxt, coinPrice, coinTxt)
    METHODS(UseCoin)
}
DESCRIBE(tqFaNuwEnter::ShopManager, Component) {
    FIELDS(shopPanels, tabs, upgradeBut, buttonActiveImage, buttonInActiveImage)
    METHODS(SwichPanel, ActivePanel, SetActiveBut)
}
DESCRIBE(tqFaNuwEnter::NotEnoughCoins, Component) {
    STATICS(Instance)
    FIELDS(Panel)
    METHODS(ShowUp, Close)
}
DESCRIBE(tqFaNuwEnter::ShopMenuPopupUI, Component) {}

namespace tqFaNuwEnter {

static bool Pay(int price) {
    if (GlobalValue::SavedCoins() < price) return false;
    GlobalValue::SavedCoins(GlobalValue::SavedCoins() - price);
    return true;
}
static void Refuse() { SoundManager::PlaySfx(SoundManager::Instance->soundNotEnoughCoin); }

// ---- soldiers --------------------------------------------------------------------------------------------------------------------

void ShopCharacterUpgrade::Start() {
    upgradeDots = {dot->GetComponent<Image>()};
    for (int i = 1; i < characterID->UpgradeSteps.count(); ++i)
        upgradeDots.Add(Instantiate(dot, dotHoder->transform)->GetComponent<Image>());
    UpdateParameter();
}
void ShopCharacterUpgrade::UpdateParameter() {
    const int bought = characterID->CurrentUpgrade();
    upgradeRangeDamageStep->object->SetActive(bought != -1);
    if (bought != -1) {
        auto& next = characterID->UpgradeSteps[size_t(bought)];
        price->text(std::to_string(next.price));
        upgradeRangeDamageStep->text(Format("+{}", next.rangeDamageStep));
    } else price->text("MAX");
    for (int i = 0; i < upgradeDots.count(); ++i) upgradeDots[size_t(i)]->sprite(bought == -1 || i < bought ? dotImageOn : dotImageOff);
    totolExtraDamage->text(Format("Extra Damage = {}", characterID->UpgradeRangeDamage()));
}
void ShopCharacterUpgrade::Upgrade() {
    const int bought = characterID->CurrentUpgrade();
    if (bought == -1 || !Pay(characterID->UpgradeSteps[size_t(bought)].price)) return;
    SoundManager::PlaySfx(SoundManager::Instance->soundUpgrade);
    characterID->UpgradeCharacter();
    UpdateParameter();
}

// ---- the wall --------------------------------------------------------------------------------------------------------------------

void ShopItemUpgrade::Start() {
    if (auto mode = GameMode::Instance) coinPrice = mode->upgradeFortressPrice;
    nameTxt->text(itemName);
    coinTxt->text(std::to_string(coinPrice));
    UpdateStatus();
}
void ShopItemUpgrade::UpdateStatus() {
    currentExtraTxt->text(Format("Current: {}% Health", RoundToInt(GlobalValue::StrongWallExtra() * 100)));
    const int bought = std::min(GlobalValue::UpgradeStrongWall(), maxUpgrade);
    if (bought < maxUpgrade) nextUpgradeTxt->text(Format("+{}%", StrongPerUpgrade));
    else {
        coinTxt->text("MAX");
        upgradeButton->interactable(false);
        upgradeButton->image()->enabled(false);
    }
    for (int i = 0; i < upgradeDots.count(); ++i) {
        upgradeDots[size_t(i)]->sprite(i < bought ? dotImageOn : dotImageOff);
        if (i >= maxUpgrade) upgradeDots[size_t(i)]->object->SetActive(false);
    }
}
void ShopItemUpgrade::Upgrade() {
    if (!Pay(coinPrice)) {
        Refuse();
        return NotEnoughCoins::Instance->ShowUp();
    }
    SoundManager::PlaySfx(SoundManager::Instance->soundUpgrade);
    GlobalValue::UpgradeStrongWall(GlobalValue::UpgradeStrongWall() + 1);
    GlobalValue::StrongWallExtra(GlobalValue::StrongWallExtra() + float(StrongPerUpgrade) / 100);
    UpdateStatus();
}

// ---- boosts ----------------------------------------------------------------------------------------------------------------------

int ShopItemReward::Owned(int more) {
    auto add = [more](int (*get)(), void (*set)(int)) {
        if (more) set(get() + more);
        return get();
    };
    switch (itemType) {
    case ItemType::Lightning: return add(&GlobalValue::ItemLightning, &GlobalValue::ItemLightning);
    case ItemType::Posion: return add(&GlobalValue::ItemPoison, &GlobalValue::ItemPoison);
    default: return add(&GlobalValue::ItemFreeze, &GlobalValue::ItemFreeze);
    }
}
void ShopItemReward::Start() {
    if (auto mode = GameMode::Instance)
        coinPrice = itemType == ItemType::Lightning ? mode->lightningArrowPrice
                    : itemType == ItemType::Posion  ? mode->poisonArrowPrice
                                                    : mode->freezeArrowPrice;
    currentAmountTxt->text(Format("Remain: {}", Owned()));
    rewardedAmountTxt->text(Format("+{}", rewardedUnit));
    coinTxt->text(std::to_string(coinPrice));
    nameTxt->text(itemName);
}
void ShopItemReward::UseCoin() {
    if (!Pay(coinPrice)) return Refuse();
    currentAmountTxt->text(Format("Remain: {}", Owned(rewardedUnit)));
    SoundManager::PlaySfx(SoundManager::Instance->soundPurchased);
}

// ---- pages -----------------------------------------------------------------------------------------------------------------------

void ShopManager::Start() {
    for (int i = 0; i < shopPanels.count(); ++i) shopPanels[size_t(i)]->SetActive(i == 0);
    SetActiveBut(0);
}
void ShopManager::SwichPanel(Ref<SceneObject> obj) {
    if (const int chosen = shopPanels.IndexOf(obj); chosen >= 0) {
        for (auto& panel : shopPanels) panel->SetActive(panel == obj);
        SetActiveBut(chosen);
    }
    SoundManager::Click();
}
void ShopManager::SetActiveBut(int i) {
    upgradeBut->sprite(i == 0 ? buttonActiveImage : buttonInActiveImage);
    for (int k = 0; k < tabs.count(); ++k) tabs[size_t(k)]->sprite(k + 1 == i ? buttonActiveImage : buttonInActiveImage);
}

}
