#pragma once
#include "minigames/games/action/fanuw/TheFortrest.h"
#include "engine/ui/controls/controls.h"

// The shop of the main menu.
namespace tqFaNuwEnter {

// Sells damage steps for one kind of soldier.
class ShopCharacterUpgrade : public Component {
public:
    Ref<UpgradedCharacterParameter> characterID;
    Ref<Text> upgradeRangeDamageStep, totolExtraDamage, price;
    Ref<SceneObject> dot, dotHoder;  // one dot a step: the first, and where the others go
    List<Ref<Image>> upgradeDots;
    Ref<Sprite> dotImageOn, dotImageOff;

    void Start() override;
    void UpdateParameter();
    void Upgrade();
};

// Sells a stronger wall.
class ShopItemUpgrade : public Component {
public:
    std::string itemName = "ITEM NAME", infor = "information for item";
    int maxUpgrade = 5;
    List<Ref<Image>> upgradeDots;
    Ref<Sprite> dotImageOn, dotImageOff;
    Ref<Text> nameTxt, currentExtraTxt, nextUpgradeTxt;
    int coinPrice = 1;  // the game mode's, where there is one
    Ref<Text> coinTxt;
    Ref<Button> upgradeButton;
    int StrongPerUpgrade = 20;  // per cent of the wall's health

    void Start() override;
    void UpdateStatus();
    void Upgrade();
};

enum class ItemType { Lightning, Posion, Freeze };

// Sells items for the boosts.
class ShopItemReward : public Component {
public:
    std::string itemName = "ITEM NAME";
    ItemType itemType = ItemType::Lightning;
    int rewardedUnit = 1;
    Ref<Text> nameTxt, rewardedAmountTxt, currentAmountTxt;
    int coinPrice = 1;
    Ref<Text> coinTxt;

    void Start() override;
    void UseCoin();

private:
    int Owned(int more = 0);  // after adding so many
};

// Its pages and their tabs.
class ShopManager : public Component {
public:
    List<Ref<SceneObject>> shopPanels;
    List<Ref<Image>> tabs;  // in the order of the panels, after the first one's
    Ref<Image> upgradeBut;
    Ref<Sprite> buttonActiveImage, buttonInActiveImage;

    void Start() override;
    void SwichPanel(Ref<SceneObject> obj);
    void ActivePanel(Ref<SceneObject> obj) { obj->SetActive(true); }
    void SetActiveBut(int i);
};

class NotEnoughCoins : public kits::WithInstance<NotEnoughCoins> {
public:
    Ref<SceneObject> Panel;

    void Start() override { Close(); }
    void ShowUp() { Panel->SetActive(true); }
    void Close() { Panel->SetActive(false); }
};

class ShopMenuPopupUI : public Component {};

}
