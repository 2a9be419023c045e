#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/races_and_runners/ketholm/GameDefine.h"
#include "minigames/kits/small/Instances.h"

namespace Ketholm {

// The race's screen: a button for each form that the level offers, and how far the four have come.
class InGameUI : public kits::WithInstance<InGameUI> {
public:
    Ref<Text> mLevelTxt;
    Ref<Button> mResetBtn, mBackBtn;
    Ref<CanvasGroup> mGuideGroup;     // a finger that can point somewhere
    Ref<CanvasGroup> mReadyGroup;     // before the race
    Ref<CanvasGroup> mChangeGroup;    // the form buttons
    List<Ref<Button>> mChangeBtnArr;  // by EPlayerType, from Run
    Ref<Sprite> mNormalBGSprite, mSelectedBGSprite;
    Ref<RectTransform> mPlayerTrans, mAI1Trans, mAI2Trans, mAI3Trans;  // on the progress track
    Ref<Camera> mUICamera;
    std::map<EControlType, Ref<RectTransform>> mPlayerTransDict;
    List<EPlayerType> mChangeTypeArr;  // the forms that the level offers

    void Awake() override;
    const List<EPlayerType>& ChangeTypeArr() const { return mChangeTypeArr; }

    void InitUI(int levelID);
    void UpdateCurSelected(EPlayerType selected);
    void StartBattle();
    void UpdatePlayerProgress(EControlType type, float progress);
    void PlayVictoryAni(Callback<void()>) {}  // hooks for an ending of its own
    void PlayFailAni(Callback<void()>) {}
    void StartTutorial(Vector2 screenPosition);
    void OverTutorial();

    void OnResetEvent();
    void OnBackEvent();
    void OnChangeBtnEvent(int playerType);
};

}
