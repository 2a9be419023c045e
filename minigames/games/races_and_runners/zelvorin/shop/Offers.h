#pragma once
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"

// Dialogs that offer something: a buff, a skin, a suit, a gift.
namespace ZelvorinEnter {

enum class StartBuffType { None, Fire, ShootSpeed };

// Twice the firepower or the fire rate in the next run, for an advert.
class GunTrialDlg : public Dlg {
public:
    Ref<Text> titleText;
    Ref<SceneObject> fireGo, shootSpeedGo;
    StartBuffType startBuffType = StartBuffType::None;

    void RandomRangeStartBuff();
    void Btn_OnVedioTrailClick();
    void Btn_OnExitClick() { Close(); }
    void CallBack(bool isSuccess);
    void OnEnable() override;
};

// The gun that the last level has brought into the shop.
class UnLockGunDlg : public Dlg {
public:
    Ref<Transform> modeParent;
    Ref<SceneObject> mode;
    int indexId = 8;

    void Btn_OnExitClick();
    void Btn_OnGoGunPanelClick() { Btn_OnExitClick(); }
    void OnEnable() override;
};

// One body at once, another from the next day on.
class SkinNewPlanDlg : public Dlg {
public:
    void Btn_OnCloseClick() { Close(); }
};
class SkinButtonItem : public Component {
public:
    int skinId = 1;
    Ref<SceneObject> selectGo, curSelectGo, selectButtonGo, lockGo, unLockGo, nextDayGo;

    void OnRefresh();
    void Btn_OnSelectSkinClick();
    void OnEnable() override;
    void OnDisable() override;
};
class VedioUnLockPlayerModeGrounp : public Component {
public:
    List<Ref<SceneObject>> playerModeItems;
};

// A locked body or trail, for an advert.
class VictoryVedioDlg : public Dlg {
public:
    Ref<Transform> modeParent, trailParent;
    Ref<SceneObject> mode, modeSkinGo, trailSkinGo, freeBtnGo, _trail_L, _trail_R;
    Ref<AvatarControl> avatarMode;  // shows a trail
    int indexId = 8;
    SkinType _skinType = SkinType(0);
    AwardType awardType = AwardType::Gold;

    void Btn_OnVedioTrailClick();
    void Btn_OnExitClick() { Close(); }
    void CallBack(bool isSuccess);
    void SkinDlgGuideAction();
    void OnEnable() override;
    void Update() override;

private:
    void Choose();
    void ShowOffer();
};

// The suit of the boss that was beaten last.
class BossAwardDlg : public Dlg {
public:
    Ref<Transform> modeParent;
    Ref<SceneObject> mode;
    SkinDataId dataId;
    Ref<AvatarControl> avatarCtr;

    void Btn_OnExitClick() { Close(); }
    void Btn_OnVedioTrailClick();
    void CallBack(bool isSuccess);
    void OnEnable() override;
};

// Stamina or gold for nothing.
class GiftDlg : public Dlg {
public:
    Ref<SceneObject> powNumPanel, coinPanel;
    bool isPowNumPanel = false;

    void Btn_OnExitClick();
    void OnEnable() override;

private:
    bool taken_ = false;
};

// A panel at the side that folds in and out.
enum class FoldStatue { FadeIn = 1, FadeOut };
class FoldPanel : public Component {
public:
    FoldStatue statue = FoldStatue::FadeIn;
    Ref<SceneObject> redFindGo;  // something waits for the player
    Ref<Animation> ani;
    bool isPlayAnimation = false;

    void Btn_OnFoldAnimationClick();
    void ResetStatue();  // at the end of its clips
    bool GetIsPlayAnimation() const { return isPlayAnimation; }
    void Start() override { ani = GetComponent<Animation>(); }
    void Update() override;
};

}
