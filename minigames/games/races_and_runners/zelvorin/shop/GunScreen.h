#pragma once
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"
#include "minigames/games/races_and_runners/zelvorin/shop/ScrollGroup.h"

// All guns as cards, and a panel to buy the chosen one or to make it better.
namespace ZelvorinEnter {

class GunGroup;

class GunItem : public Component {
public:
    GunInfo info;
    Ref<SceneObject> selectGo;  // the one in the panel
    Ref<Image> loadImage, icon;
    List<Ref<Sprite>> loadLevelSprite;  // a frame for each grade
    Ref<Text> fireText;
    Ref<SceneObject> fireGo, vedioGo, conditionsGo;  // never shown
    Ref<SceneObject> maskGo, unLockGo, newImage;     // not owned, not for sale yet, for sale and not looked at
    Ref<GunGroup> gunGroup;
    bool isUnlock = false, isActive = false;  // for sale; owned

    void InitData(const GunInfo& gun, Ref<GunGroup> group);
    void Refresh(int gunId);
    void FireTextSet();
    void Btn_OnSelectClick();
    void OnLevelUpRefresh();
    void OnBuyGun(int id) { Refresh(id); }  // worn from now on
    void OnEnable() override;
    void OnDisable() override;
};

// A page of them.
class GunGroup : public Component {
public:
    Ref<SceneObject> itemGo;
    List<Ref<GunItem>> itemList;

    void CreateGunItem(GetSkinType getType, const List<int>& ids, int groupId);
    Routine ItemAniCorotinue();  // the cards pop up one after the other
    void CalculationGroupHeight();
    void SelectGunWithSkinType(GetSkinType getType);
};

class GunTotalGroup : public Component {
public:
    Ref<SceneObject> itemGroupGo, selectPrefab;
    Ref<ScrollGroup> scrollGroup;
    Ref<Transform> selectGrounp;
    List<Color> selectColors;

    void OnPageChange(int id) { dots_.Choose(id, selectColors); }
    int GetCurPageId() const;
    int ReturnId(GetSkinType getType) const { return getType == GetSkinType::Boss; }
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowWorn();

    List<std::pair<GetSkinType, List<int>>> dicGetType;  // the pages
    PageDots dots_;
};

class GunPanel : public Component {
public:
    Ref<Text> fireText, shootText, goldText, payText, coinNumberText, unLockTitle;
    Ref<Image> buyBtn, levelBtn;
    Ref<SceneObject> fullBtn, upHintEffect;
    List<Ref<Sprite>> btnSprite;  // too dear, to buy, to level up
    Ref<Transform> gunTransParent;
    Ref<SceneObject> upLevelEffect, buyEffect, upLevelMode, buyMode;  // the last two: their copies
    int coin = 0, payNumber = 0;                                      // what the next level costs, and the gun
    int curGunId = 1;
    GunInfoStruct gunStruct;

    void OnRefreshClick(int gunId);
    void Btn_OnLevelUpClick();
    void Btn_OnBuyClick();
    void OnEnable() override;
    void OnDisable() override;

private:
    void RefreshWorn() { OnRefreshClick(SkinMgr::Instance().GetGunModeIndex()); }
    void Celebrate(Ref<SceneObject>& shown, Ref<SceneObject> effect);
};

}
