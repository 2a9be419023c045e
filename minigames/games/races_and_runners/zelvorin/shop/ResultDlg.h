#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"

// What a run has brought. The host shows the result of a level itself, so nothing opens this.
namespace ZelvorinEnter {

struct ResultImage {
    Ref<Image> titleImage, bigImage, smallImage, goldImage;
};

class ResultDlg : public Component {
public:
    Ref<SceneObject> FristPanel, doubleRewardBtn, openBoxBtn, passEffect, freeDoubleGo;
    Ref<Text> awardGoldText, enemyGoldText, tipsText;  // paid in all; for kills
    List<Ref<SceneObject>> awardItem;
    Ref<TweenAnimation> goldTween;  // the payout pulses while it grows
    ResultImage resulImage;
    List<Ref<Sprite>> victorySprite, failtureSprite;  // title, big and small picture
    Color shallowColor, deepColor;
    int awardGoldNumber = 0, enemyNumber = 0;  // gold for the level, and for kills
    int mutiple = 3;
    bool isStopInput = false;

    void GoldAnimation();
    void Btn_OnVedioDoubleAwardClick();
    void Btn_OnVedioMaxAwardClick();
    void Btn_OnGudieFreeDoubleClick();
    void FirstPanelContinueClick();
    void CallBack(bool isSuccess) { VideoSeen(isSuccess, 2); }
    void CallBack_Max(bool isSuccess) { VideoSeen(isSuccess, mutiple); }
    void AwardGoldMutiple(int mul);
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh();
    void ShowWon(bool won);
    void Pay();
    void VideoSeen(bool isSuccess, int mul);
    Ref<Transform> KillRow() const { return enemyGoldText->transform->parent(); }
    Routine RollOver();
    Routine FirstPanelContinue(float waitTime);
};

// Hears the event of the panel's clip.
class ResultFirstPanel : public Component {
public:
    Ref<ResultDlg> resultDlg;
    void OnFunction() { resultDlg->GoldAnimation(); }
};

}
