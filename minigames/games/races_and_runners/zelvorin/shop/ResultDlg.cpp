#include "minigames/games/races_and_runners/zelvorin/shop/ResultDlg.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/level/Environment.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::ResultImage) { FIELDS(titleImage, bigImage, smallImage, goldImage) }
DESCRIBE(ZelvorinEnter::ResultDlg, engine::Component) {
    FIELDS(FristPanel, doubleRewardBtn, openBoxBtn, passEffect, freeDoubleGo, awardGoldText, enemyGoldText, tipsText, awardItem, goldTween)
    FIELDS(resulImage, victorySprite, failtureSprite, shallowColor, deepColor, mutiple)
    STATE(awardGoldNumber, enemyNumber, isStopInput)
    METHODS(GoldAnimation, Btn_OnVedioDoubleAwardClick, Btn_OnVedioMaxAwardClick, Btn_OnGudieFreeDoubleClick, FirstPanelContinueClick)
    METHODS(CallBack, CallBack_Max, AwardGoldMutiple)
}
DESCRIBE(ZelvorinEnter::ResultFirstPanel, engine::Component) {
    FIELDS(resultDlg)
    METHODS(OnFunction)
}

namespace ZelvorinEnter {

static std::string Plus(int amount) { return "+ " + Common::ConvertIntToString(amount); }

void ResultDlg::OnEnable() {
    if (TestEnvironment::Instance) TestEnvironment::Instance->EndLoopEnvironment();
    Refresh();
    if (GameMgr::Instance().curLevel > 3) SDKControl::ShowAd(AdType::INTERSTITIAL, "12");
    SDKControl::DoStatistics("006_结算界面", "结算界面出现");
}
void ResultDlg::OnDisable() {
    if (PlayerController::Instance) PlayerController::Instance->DestroyCrossLine();
}

void ResultDlg::Refresh() {
    auto& scene = *SceneControl::Instance;
    auto& node = GameNodeMgr::Instance();
    scene.isStartFireUp = scene.isStartShootSpeedUp = false;
    ++node.PlayGameTimes;
    ++node.ResultNumber_Buff;
    const auto& tips = *Tables()->_tipsConfig;
    tipsText->text(Fill("<color=#F75151>Tips:</color><color=#FBB252>{0}</color>", tips.Row(Random::Range(1, tips.GetCount() + 1)).mes));
    ShowWon(scene.isCompleteStage);
    const RoadType road = SceneGen::Instance->GetRoadType();
    if (road != RoadType::EndLess) {
        awardItem[0]->SetActive(true);
        awardItem[1]->SetActive(false);
        freeDoubleGo->SetActive(road == RoadType::Guide);
    }
    Pay();

    const bool paid = awardGoldNumber + enemyNumber > 0;
    doubleRewardBtn->SetActive(paid);
    openBoxBtn->SetActive(false);
    isStopInput = false;
    FristPanel->SetActive(true);
    FristPanel->GetComponent<Animation>()->CrossFade(paid ? "FirstPanel_Animation" : "FirstPanel_Animation_Zero", 0.1f);
    if (UIShowModeSys::Instance) UIShowModeSys::Instance->PlayResultModeAnimation(scene.isCompleteStage);
    SkinMgr::Instance().ReturnSkinDataId();  // what was on trial
    if (SkinSys::Instance) SkinSys::Instance->SetSinComponent(SkinType::PlayBody);
}

void ResultDlg::ShowWon(bool won) {
    auto& node = GameNodeMgr::Instance();
    const auto& pictures = won ? victorySprite : failtureSprite;
    resulImage.titleImage->sprite(pictures[0]);
    resulImage.bigImage->sprite(pictures[1]);
    resulImage.smallImage->sprite(pictures[2]);
    resulImage.goldImage->color(won ? shallowColor : deepColor);
    passEffect->SetActive(won);
    ++(won ? node.VictoryNumber : node.FailureNumber);
    const int level = GameMgr::Instance().curLevel;  // a win has raised it
    if (!won) SDKControl::DoFailLevel(Format("level-{}", level));
    else SDKControl::DoFinishLevel(level == 1 ? "新手引导" : Format("level-{}", level - 1));
}

void ResultDlg::Pay() {
    auto& scene = *SceneControl::Instance;
    const bool first = scene.isCompleteStage && scene.isFirstPass;
    awardGoldNumber = first ? Tables()->stageConfig->Row(GameMgr::Instance().curLevel - 1).passLevelGold : 0;
    enemyNumber = scene.curKillAwardGold;
    awardGoldText->text(Plus(awardGoldNumber));
    enemyGoldText->text(Plus(enemyNumber));
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, awardGoldNumber);
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, enemyNumber);
    KillRow()->localScale(Vector3::one);
    KillRow()->object->SetActive(enemyNumber > 0);
    goldTween->enabled(false);
}

// ---- the kills' gold runs over to the payout -------------------------------------------------------------------------------------------

void ResultDlg::GoldAnimation() {
    if (SceneControl::Instance->curKillAwardGold > 0) StartRoutine(RollOver());
}
Routine ResultDlg::RollOver() {
    goldTween->enabled(true);
    co_await NextFrame();
    if (auto pool = UIAnimPool::Instance)
        pool->ResultCreateGoldEffect(pool->transform->InverseTransformPoint(enemyGoldText->transform->position()));
    for (float t = 0; t < 1; t += Time::frameTime()) {
        awardGoldText->text(Plus(awardGoldNumber + int(t * float(enemyNumber))));
        enemyGoldText->text(Plus(int((1 - t) * float(enemyNumber))));
        co_await NextFrame();
    }
    awardGoldText->text(Plus(awardGoldNumber + enemyNumber));
    enemyGoldText->text(Plus(0));
    goldTween->enabled(false);
    Tweens::ScaleTo(KillRow(), 0, 1).OnComplete([row = KillRow()->object] { row->SetActive(false); });
}

// ---- more of it, and the way back ------------------------------------------------------------------------------------------------------

void ResultDlg::Btn_OnVedioDoubleAwardClick() {
    if (isStopInput) return;
    SDKControl::ShowAd(AdType::VIDEO, "25", {this, &ResultDlg::CallBack});
    SDKControl::DoStatistics("006_结算界面", "结算双倍金币点击");
}
void ResultDlg::Btn_OnVedioMaxAwardClick() {
    if (!isStopInput) SDKControl::ShowAd(AdType::VIDEO, "17", {this, &ResultDlg::CallBack_Max});
}
void ResultDlg::Btn_OnGudieFreeDoubleClick() {
    if (isStopInput) return;
    GuideMgr::Instance().OnCloseGuideDlgAction();
    AwardGoldMutiple(2);
}
void ResultDlg::VideoSeen(bool isSuccess, int mul) {
    Time::timeScale(1);
    if (isSuccess) AwardGoldMutiple(mul);
}
void ResultDlg::AwardGoldMutiple(int mul) {
    if (isStopInput) return;  // it is paid once
    TaskMgr::Instance().UpdateTask(TaskMgr::WatchVideos, 1);
    Play(SoundType::Button);
    const int paid = awardGoldNumber + enemyNumber;
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, paid * (mul - 1));
    awardGoldText->text(Plus(paid * mul));
    StartRoutine(FirstPanelContinue(MaskDynamicMgr::Instance->ShowMaskEffect()));
}
void ResultDlg::FirstPanelContinueClick() {
    if (isStopInput) return;
    Play(SoundType::Button);
    StartRoutine(FirstPanelContinue(MaskDynamicMgr::Instance->ShowMaskEffect()));
}
Routine ResultDlg::FirstPanelContinue(float waitTime) {
    isStopInput = true;
    co_await Seconds(waitTime);
    FristPanel->SetActive(false);
    SceneControl::Instance->GoBackHomeWindow(RoadType::normal);
    if (awardGoldNumber + enemyNumber > 0 && UIAnimaPool_2::Instance) UIAnimaPool_2::Instance->CreateGoldEffect();
    object->SetActive(false);
}

}
