#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"

// Nine boxes, each for a key. One holds the prize that is shown above them, the others some gold.
namespace ZelvorinEnter {

class BoxGroup;

class BoxDlg : public Dlg {
public:
    Ref<Text> goldText, awardGoldText;
    List<Ref<SceneObject>> keyGo;
    Ref<SceneObject> keyControlGo, vedioButtonGo, homeButtonGo;  // while there are keys, three for an advert, the way out
    Ref<SceneObject> skinGo, goldAwardGo, trailGo, mode;         // the prize: a body's place, gold, a trail; and the body
    Event<> OnOpenBoxAction;
    bool isBoxPointDown = false;  // one is opening
    int openBoxNumber = 0;

    void Refresh();
    void KeyChangeFollowOpenBox();
    void HeightestAwardCtr(int indexId, AwardType type, int goldNumber);
    void CreateModeWithLoots(int index) { ShowBody(mode, skinGo->transform, index); }
    void Btn_OnVedioGetThreeKeyClick();
    void CallBack(bool isSuccess);
    void Btn_OnGoBackMainWindowClick();
    void OpenDlg();  // offers a skin now and then
    void OnEnable() override;
    void OnDisable() override;

private:
    void SwapCounter();
    Ref<SceneObject> otherCounter_;
};

class BoxItem : public Component {
public:
    Ref<SceneObject> modeParent, modeGo, goldGo, trailingIconGo, openBoxEfffect;
    Ref<Animation> boxGo;  // the closed box
    Ref<Text> goldText;
    Ref<BoxGroup> _boxGroup;
    Ref<BoxDlg> _boxDlg;
    int goldNumber = 0, indexId = 1;
    AwardType _awardType = AwardType::Gold;
    bool isHeighest = false, isEnter = false;  // holds the prize; is open

    void InitData(bool isThis, AwardType awardType, int index);
    void Btn_OnOpenBoxClick();
    void OnEnable() override;

private:
    Routine Idle();
    Routine Open();
    int GoldInside() const;
};

class BoxGroup : public Component {
public:
    Ref<SceneObject> itemGo;
    Ref<BoxDlg> _boxDlg;
    int heightestGoldAward = 500, indexId = 1;  // the prize in gold, or its skin
    AwardType _awardType = AwardType::Gold;
    List<Ref<SceneObject>> itemList;

    void CreateBoxItem();
    void SetAwardType(int& skinIndex);
    void OnEnable() override;
    void Update() override;  // K, for developers: keys
    static int GoldOfLevel();
};

// The keys after a run: each time it is shown there is one more.
class SecendPanel : public Component {
public:
    Ref<NewUIDlg> _dlg;  // that it lies on
    List<Ref<Image>> keyGoArray;
    List<Ref<SceneObject>> pointGoArray;
    Ref<SceneObject> continueBtn, vedioBtn, goLootBtn;
    List<Ref<Sprite>> keySprite;  // had, missing

    void Refresh();
    void Btn_OnOpenBoxDlgClick();
    void Btn_OnVedioGetKeyClick();
    void OnEnable() override { Refresh(); }
};

}
