#pragma once
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"
#include "minigames/games/races_and_runners/zelvorin/shop/ScrollGroup.h"

// The bodies and trails that the hero can wear: a page of cards for each way to have them.
namespace ZelvorinEnter {

class SkinItemGroup;
class SkinDlg;

class SkinItem : public Component {
public:
    int indexID = 0;
    GetSkinType itemGetType = GetSkinType::GoldBuy;
    SkinType itemSkinType = SkinType::PlayBody;
    Ref<Image> bgImage;
    List<Ref<Sprite>> bgSprite;                   // not owned, owned, worn
    Ref<SceneObject> selectGo, randomGo, maskGo;  // worn, lit while one is drawn, not owned
    Ref<SceneObject> iconGo, modeGo, modePrefab;  // a trail's picture; a body's place, and the body
    Ref<SceneObject> bossSignGo;                  // how many adverts it still takes
    Ref<Text> mesText;
    Ref<SkinItemGroup> _skinItemGroup;

    void InitData(GetSkinType getSkinType, SkinType skinType, int index);
    void Refresh();
    void OnSelectClick();
    void RandomItem(float interval) { StartRoutine(LightUp(interval)); }
    void RandomSelect();
    void SetBgIcon(int i) { bgImage->sprite(bgSprite[i]); }
    void SetIconColor(const std::string& colorStr);
    bool Owned() const { return SkinMgr::Instance().JudgeSkinSwitch(indexID, itemSkinType); }
    void OnEnable() override;
    void OnDisable() override;

private:
    bool Worn() const;
    void CreateMode();
    void Wear();
    bool BossGivesIt();
    Routine LightUp(float seconds);
};

class SkinItemGroup : public Component {
public:
    GetSkinType itemGetType = GetSkinType::GoldBuy;
    SkinType itemSkinType = SkinType::PlayBody;
    Ref<SceneObject> itemGo;
    List<Ref<SkinItem>> itemList;
    int twinkleNumber = 30;  // cards that light up before one is had
    int curItemId = 0;       // the next one to light up
    float itemInterval = 0.07f;

    void CreateItem(GetSkinType getSkinType, SkinType skinType, const List<int>& ids);
    void RandomBuySkin(int goldNumber);  // any one that isn't owned
    List<Ref<SkinItem>> GetNotUnlockList() const;
    std::string GetSkinNumberStr() const;

private:
    Routine Draw(List<Ref<SkinItem>> missing, int chosen);
};

// How the rest of a page can be had.
class UnlockBtn : public Component {
public:
    Ref<Text> payText;
    Ref<Image> randomBtn;
    Ref<SceneObject> vedioGo, boxGo, bossGo, fullGo;
    List<Ref<Sprite>> btnSprites;  // too dear, or not
    Ref<SkinDlg> _skinDlg;
    Ref<SkinItemGroup> itemGroup;
    int payNumber = 2000;
    bool isAllUnlock = false;

    void SetSkinType(Ref<SkinItemGroup> group);
    void Btn_OnRandomBuyClick();
    void Btn_OnVedioSkinClick();
    void CallBack(bool isSuccess);

private:
    void SetUp();
    void Redraw();
};

// All pages of both kinds, on a ScrollGroup.
class SkinTotalGroup : public Component {
public:
    Ref<SceneObject> itemGroupGo, selectPrefab;
    Ref<ScrollGroup> scrollGroup;
    Ref<Transform> selectGrounp;
    List<Color> selectColors;
    Ref<UnlockBtn> unLockBtn;
    SkinType curSkinType = SkinType::PlayBody;
    std::map<SkinType, List<Ref<SkinItemGroup>>> dicGroup;

    void ChangeSkinType(SkinType skinType);
    void OnPageChange(int id);
    int GetCurPageId(SkinType skinType) const;  // where the worn one is
    int ReturnId(GetSkinType getType) const;
    void CaculateHeight();
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Build(SkinType skinType);
    void Listen();

    PageDots dots_;
};

class SkinDlg : public Component {
public:
    Ref<SkinTotalGroup> _skinTotalGroup;
    List<Ref<Image>> skinBtns;  // a tab for each kind, with its icon as the first child
    Ref<Text> goldText;
    List<Color> iconColor;  // the chosen icon, other tabs, the chosen tab and other icons

    void Btn_OnChangePanelClick(SkinType id);
    void GoBackClick();
    void Refresh();
    void OnEnable() override;

private:
    void Colour(int tab);
};

// Moves the camera of the skin screen's figure with the pages.
class SkinRenderTextureCamera : public Component {
public:
    Ref<Transform> camera;
    Ref<ScrollRect> scrollRect;
    float CAMERA_MAX_OFF = 3;

    void Scrolled(Vector2 value);
    void Start() override;
};

// The heading of a page.
class SegmentationMessage : public Component {
public:
    Ref<Image> leftBoundaryImage, vedioIconImage, bodyIcon, rightBoundaryImage;
    Ref<Text> descText, getCount;
    List<Color> colorArray;                              // gold, levels, bosses
    List<Ref<Sprite>> title_1_sprites, title_2_sprites;  // gold, boss; body, trail
    Ref<SkinItemGroup> itemGroup;

    void SetSegmentionMessage(SkinType st, GetSkinType gt, Ref<SkinItemGroup> group);
};

}
