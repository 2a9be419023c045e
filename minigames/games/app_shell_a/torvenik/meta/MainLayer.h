#pragma once
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"

namespace TorvenikEnter {

class HeroItem;
class WeaponItem;
class EffectItem;
class SceneItem;

// Starts the host's level at once; it is never seen.
class MainNewLayer : public MonoSingleton<MainNewLayer, BaseLayer> {
public:
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject>) { OnShow({}); }
};

// One of the three upgrades, as the panel shows it.
struct UpgradeInfo {
    Ref<Text> now, add, money;       // its value, what the next level adds, and what that costs
    List<Ref<SceneObject>> btnList;  // shown while it can be paid, and while not
    int cost = 0, shownLv = 0;
};

// The tabs with what the player collects.
struct HeroEffectInfo {
    List<Ref<HeroItem>> heroItemList;
    List<Ref<WeaponItem>> weaponItemList;
    List<Ref<EffectItem>> effectItemList;
    List<Ref<SceneObject>> heroEffectList;  // their pages
    Ref<Image> heroBtn, weaponBtn, tailBtn;
    List<Ref<Sprite>> btnBg1, btnBg2;  // of a tab and of an entry: chosen, not chosen
};

// The hub of all that is around the levels: upgrades, collections, worlds, settings. Nothing opens it.
class MainLayer : public MonoSingleton<MainLayer, BaseLayer> {
public:
    enum class UpType { atk, hp, offLine };
    enum class MainBtnType { up, buy, tryIng };
    enum class BuyBtnType { signIn, ad, buy };

    Ref<Animation> setAnim, upAnim;                   // the settings; the flash of an upgrade
    List<Ref<SceneObject>> soundType, vibrationType;  // shown while it is on, while it is off
    List<UpgradeInfo> upInfo;                         // by UpType
    ::TorvenikEnter::HeroEffectInfo heroEffectInfo;
    List<Ref<SceneItem>> sceneItemList;
    Ref<RectTransform> scrollView;
    List<Ref<SceneObject>> upAndBuyInfo, buyType;  // what the lower part shows: by MainBtnType, and by BuyBtnType
    Ref<Text> buyNum, signDay;
    ResultAtkHPInfo atkInfo, hpInfo;
    Ref<Image> heroIcon, weaponIcon;
    bool unLockSceneIng = false;  // a world's lock is opening
    Callback<void()> buyAct;

    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> button);
    void AtkHpNum();
    void RefreshAtkHp(int heroId, int weaponId);
    void UpLvInit();
    void Up(UpType upType);
    void SkillAd(UpType upType);
    void NowUp(UpType upType, bool money);
    void NoMoney();
    void ShowHeroEffectList(int tab);
    void HeroItemInit();
    void WeaponItemInit();
    void EffectItemInit();
    void SceneItemInit();
    void ShowUpAndBuy(MainBtnType kind) { ShowOnly(upAndBuyInfo, int(kind)); }
    void BuyAct(Callback<void()> action, BuyBtnType kind, int price, const std::string& dayText = "");
    void SetType();
    void OpenTab(int tab);

    void Awake() override;
    void Start() override;

private:
    static int& Level(UpType upType);
    std::string setAnimName = "SetAnimHide";
    int needMoneyNum = 0;
};

// Exists, and shows the hero. Nothing opens it.
class UpLvDlg : public BaseDlg {
public:
    void OnShow(Value obj) override;
};

}
