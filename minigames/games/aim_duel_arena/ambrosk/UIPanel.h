#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_duel_arena/ambrosk/GameMgr.h"

namespace Ambrosk {

// The ring that fills while the player waits for new javelins.
class RingProcess : public Component {
public:
    Ref<CanvasGroup> mCanvasGroup;
    Ref<Image> mImage;
    Ref<Text> mText;    // the seconds left
    float curTime = 0;  // the same

    void Start() override;
    void Update() override;
    void ShowUI();

private:
    void ShowTime();
};

// The screen: level, clock, both sides' points and javelins, the reload ring, points lost, and how to play in the first levels.
class UIPanel : public kits::WithInstance<UIPanel> {
public:
    static constexpr const char* ATTR_INT_TIME = "TimeVal";

    Ref<RectTransform> canvasTrans;
    Ref<CanvasScaler> canvasTransScaler;
    Ref<Text> mTxtLv1, mTxtLv2;  // "Level", and its number
    Ref<Text> mTxtTime;
    Ref<Animator> mTimeAnimator;           // hears the seconds left as "TimeVal"
    Ref<Text> mTxtJavelin1, mTxtJavelin2;  // 1 is the player's side, 2 the opponent's
    Ref<CanvasGroup> mImgJavelin1, mImgJavelin2, mImgJavelin3, mImgJavelin1_1, mImgJavelin2_1, mImgJavelin3_1;
    Ref<Text> mTxtPH1, mTxtPH2;
    Ref<RectMask> mMask1, mMask2;
    float mPH1 = 0, mPH2 = 0, mEndPH1 = 0, mEndPH2 = 0;  // hit points at the start, and now
    Ref<RingProcess> mPro1;
    Ref<RectTransform> mProTrans1;
    Ref<Image> mImageAvtar2;
    Ref<CanvasGroup> mGuide, mGuideTxt;  // how to throw; that the match waits
    Ref<Animation> mGuideAnim, mGuideTimeTipAnim;
    int mRemainTime = 0;    // seconds
    float mElpaseTime = 0;  // of the one that is running
    Ref<RectTransform> mUITrans;
    Ref<Camera> mUICamera;
    Ref<Text> mTxtAdd, mTxtHeadAdd;             // points lost by a hit of the body, of the head
    List<Ref<Text>> mTxtAddList, mTxtHeadList;  // the idle ones

    void Awake() override;
    void Start() override;
    void Update() override;

    void ResetHp(float hp, bool isPlayer);
    void UpdateHp(float hp, bool isPlayer);
    void UpdateJavelinInfo(int num, bool isPlayer);
    void ShowPro(bool isPlayer, Vector3 position);
    void PlayAddAnim(Vector2 screenPoint) { PopUp(mTxtAdd, mTxtAddList, screenPoint); }
    void PlayPhHeadAnim(Vector2 screenPoint) { PopUp(mTxtHeadAdd, mTxtHeadList, screenPoint); }
    void HideGuide();    // a touch begins
    void UpdateGuide();  // a touch ends
    void StopAnim();

private:
    void UpdateTimeTxt();
    void TimeOut();
    void PopUp(Ref<Text> original, List<Ref<Text>>& idle, Vector2 screenPoint);
};

}
