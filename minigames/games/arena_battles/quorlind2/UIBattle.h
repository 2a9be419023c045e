#pragma once
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseUnit.h"

// The game's one screen: the level page between battles, its two shops, and the battle's own buttons.
namespace Quorlind2 {

// An item of the strip of levels. The first three say that it is won, that it is this one, or that it comes later.
struct UILevelData {
    Ref<SceneObject> root, img_level_0, img_level_1, img_level_2;
    Ref<Text> lbl_level;
    Ref<SceneObject> img_boss;
};

// A booster on sale: a skill that then goes off by itself.
struct UIBoosterData {
    int SkillID = 0;
    Ref<SceneObject> img_select;
    Ref<Image> img_icon;
    Ref<SceneObject> img_lock;

    bool locked() const { return img_lock->activeSelf(); }
};

struct UIUpgradeSkillData {
    int SkillID = 0;
    SharedRef<Tower_SkillConfig> SkillConfig;
    Ref<Text> lbl_info, lbl_tip;
    Ref<Button> btn_upgrade;
    Ref<Image> img_skill_icon;
    Ref<Text> lbl_skill_cost;
};

class UIBattle : public WithInstance<UIBattle> {
public:
    Ref<SceneObject> pl_battle, pl_pause, pl_boosters, pl_upgrades, pl_fail, CanvasGO, finger;
    Ref<Text> lbl_gold, lbl_gem, lbl_lv, lbl_tower_cost, lbl_skill1_cost, lbl_skill2_cost, lbl_skill_buy_cost;
    Ref<Slider> slider_process;  // the part of the monsters that is slain
    Ref<Button> btn_try, btn_home, btn_restart, btn_buy, btn_skill1, btn_skill2, btn_pause_close, btn_upgrade, btn_boosters,
        btn_boosters_close, btn_upgrades_close, btn_skill_buy;
    Ref<Image> img_skill1_cd, img_skill2_cd, img_auto_skill_cd, img_auto_skill_icon;
    Ref<SceneObject> pl_level_item, btn_skill, img_skill;  // one level, one booster, one upgrade
    Ref<SpriteAtlas> SA;
    int ShowLevelCount = 4;
    int Quorlind2Buy = 0;  // clicks on the first level that could be paid

    void Start() override;
    void Update() override;
    void OnDestroy() override;

    void ShowPauseView(bool isWin, bool firstEnter);  // a battle's end; firstEnter: the level page
    void UpdateGoldGem();
    void SetSlider(float value);
    std::string getMonsterIcon(const std::string& res) const;

    void onHomeBtnClick();
    void onRestartBtnClick();
    void onBuyBtnClick();
    void onSkill1BtnClick() { Cast(0); }
    void onSkill2BtnClick() { Cast(1); }
    void onStartLevel();
    void OnTryBtnClick();
    void onUpgradeBtnClick() { Swap(pl_pause, pl_upgrades); }
    void onUpgradesCloseBtnClick() { Swap(pl_upgrades, pl_pause); }
    void onBoostersBtnClick();
    void onBoostersCloseBtnClick() { Swap(pl_boosters, pl_pause); }
    void onButSkillBtnClick();

private:
    // One of the two skills that the player casts.
    struct ManualSkill {
        Ref<Button> button;
        Ref<Image> cooldown;
        Ref<Text> cost;
        SharedRef<Tower_SkillConfig> data;
        float left = 0;  // of its cooldown, in seconds
        int uses = 0;
    };

    static void Swap(const Ref<SceneObject>& from, const Ref<SceneObject>& to);
    void MakeBoosters();
    void MakeUpgrades();
    Routine RefreshWithTexts();
    void initLevelUI();
    void startLevel();
    void initSkill();
    void initAutoSkill();
    void refreshOutSkill();
    void refreshBuySkillBtn();
    int TowerCost() const;
    int BoosterCost() const;
    void SelectBooster(int i);
    void Upgrade(int i);
    void Cast(int i);

    List<UILevelData> m_levelList;
    List<UIBoosterData> m_boosterList;
    List<UIUpgradeSkillData> m_upgradeSkillList;
    SharedRef<Tower_LevelConfig> m_levelData;
    ManualSkill m_skills[2];
    SharedRef<Tower_SkillConfig> m_autoSkillData;  // none: no booster is chosen
    float m_time = 0;                              // until it goes off
    bool m_autoSkillEnable = true;
};

}
