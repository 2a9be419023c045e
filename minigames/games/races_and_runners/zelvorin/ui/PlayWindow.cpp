#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/level/Environment.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Boss.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::MainWindow, engine::Component) {
    FIELDS(normalRacePanel, rankText, towerText)
    STATICS(Instance)
    METHODS(Refresh, RefreshLevelText, RefreshEnvironmentSet, Btn_OnStartGameClick, OnStartGame, MapToMainWindow, WorldToScreen)
}
DESCRIBE(ZelvorinEnter::PlayWindow, engine::Component) {
    FIELDS(topBarGo, topBarSlider, levelText, goldNumber, attackAddText, hpAddText, awardGoldGo, bossBloodGo, warningGo, revivePanel)
    FIELDS(reviveStartPanel, percentText, buffStartPanel, hpFollowUI, stopPanel, goldTween, bossBloodImage, circleImage, hpHintImage)
    FIELDS(totalTime, curHpEffectSprite)
    STATE(isBossStart)
    STATICS(Instance)
    METHODS(UpdateBossHP, SetBossHpActive, SetWarningActive, SetPlayerInfoAdd, GoldCoinAnimation, OpenRevivePanel, CloseRevivePanel)
    METHODS(Btn_OnPauseClick, Btn_OnContinueClick, Btn_OnReturnMainWindowClick, Btn_OnMoveClick, Btn_OnAttackClick, Btn_OnReviveClick)
    METHODS(Btn_OnCancelClick, OnRestartGame, CallBack)
}
DESCRIBE(ZelvorinEnter::BuffStartPanel, engine::Component) { FIELDS(fireGo, shootSpeedGo) }
DESCRIBE(ZelvorinEnter::HpUIFollow, engine::Component) { FIELDS(fllImage, hpText) }

namespace ZelvorinEnter {

// ---- between runs ----------------------------------------------------------------------------------------------------------------------

void MainWindow::OnEnable() {
    Refresh();
    if (EnvironmentMgr::Instance) EnvironmentMgr::Instance->SetNextEnvironment();
    StartRoutine(HandOver());
}
Routine MainWindow::HandOver() {
    co_await EndOfFrame();
    OnStartGame();
}

void MainWindow::Refresh() {
    RefreshLevelText();
    RefreshEnvironmentSet();
}
void MainWindow::RefreshLevelText() {
    const StageInfo& stage = Tables()->stageConfig->Row(GameMgr::Instance().ReturnInfoId());
    if (rankText) rankText->text(Fill("MAX FLOOR:{0}/{1}", GameMgr::Instance().CurRank(), stage.heightRank));
    if (towerText) towerText->text(stage.towerName);
}
void MainWindow::RefreshEnvironmentSet() {
    if (TestEnvironment::Instance) TestEnvironment::Instance->InitSetEnvironment();
}

void MainWindow::Btn_OnStartGameClick() {
    Play(SoundType::Button);
    ShowDynamicTextMgr::Instance->ShowCutPowHint();
    OnStartGame();
}
void MainWindow::OnStartGame() {
    SceneControl::Instance->isPassBoss = false;
    UIMgr::Instance->ChangeWindow(UIWindowID::Playing);
}
void MainWindow::MapToMainWindow() {
    if (normalRacePanel) normalRacePanel->SetActive(true);
    if (CameraControl::Instance) CameraControl::Instance->ChangeCamera(CameraControl::CameraShowType::Main);
    RefreshLevelText();
}
Vector3 MainWindow::WorldToScreen(Ref<Transform> t) const { return CanvasPoint(UIMgr::Instance->transform, t->position()); }

// ---- the run ---------------------------------------------------------------------------------------------------------------------------

void PlayWindow::Awake() {
    WithInstance::Awake();
    hpFollowUI->SetActive(false);
}

void PlayWindow::OnEnable() {
    auto& scene = *SceneControl::Instance;
    auto& events = ActionMgr::Instance();
    scene.OnBossStartClick.Add({this, &PlayWindow::BossStart});
    scene.OnReshKillNumberAction.Add({this, &PlayWindow::RefreshGoldNumber});
    events.OnAttackBossStep_One_Action.Add({this, &PlayWindow::AttackBossStep_One});
    events.OnAttackBossStep_Two_Action.Add({this, &PlayWindow::AttackBossStep_Two});
    events.OnAttackBossStep_Three_Action.Add({this, &PlayWindow::AttackBossStep_Three});
    events.OnAttackBossStep_Four_Action.Add({this, &PlayWindow::AttackBossStep_Four});
    events.OnPlayerCutHpAction.Add({this, &PlayWindow::CutHpEffect});
    Refresh();
}

void PlayWindow::OnDisable() {
    if (SceneControl::Instance) {
        SceneControl::Instance->OnBossStartClick.Remove({this, &PlayWindow::BossStart});
        SceneControl::Instance->OnReshKillNumberAction.Remove({this, &PlayWindow::RefreshGoldNumber});
    }
    auto& events = ActionMgr::Instance();
    events.OnAttackBossStep_One_Action.Remove({this, &PlayWindow::AttackBossStep_One});
    events.OnAttackBossStep_Two_Action.Remove({this, &PlayWindow::AttackBossStep_Two});
    events.OnAttackBossStep_Three_Action.Remove({this, &PlayWindow::AttackBossStep_Three});
    events.OnAttackBossStep_Four_Action.Remove({this, &PlayWindow::AttackBossStep_Four});
    events.OnPlayerCutHpAction.Remove({this, &PlayWindow::CutHpEffect});
    if (hpFollowUI) hpFollowUI->SetActive(false);
}

void PlayWindow::Refresh() {
    for (auto& panel : {warningGo, revivePanel, reviveStartPanel, stopPanel})
        if (panel) panel->SetActive(false);
    awardGoldGo->SetActive(true);
    if (goldTween) goldTween->Rewind();
    isBossStart = false;
    SetBossHpActive(false);
    UpdateBossHP(1);
    topBarSlider->value(0);
    goldNumber->text("0");
    topBarGo->SetActive(SceneGen::Instance->GetRoadType() != RoadType::Boss);
    hpHintImage->object->SetActive(false);
    StartRoutine(StartRun());
    buffStartPanel->SetActive(SceneControl::Instance->isStartShootSpeedUp || SceneControl::Instance->isStartFireUp);
    levelText->object->SetActive(true);
    SetPlayerInfoAdd(0, 0);
    for (auto& flash : std::exchange(hpEffectList, {})) Destroy(flash);
}

static bool Over() { return !Launch::Instance->winCb; }  // the host has ended the run
Routine PlayWindow::StartRun() {
    co_await Seconds(0.2);
    while (stopPanel->active()) co_await NextFrame();
    if (Over()) co_return;
    GameMgr::Instance().StartPlayerGame();
    co_await Seconds(0.8);
    hpFollowUI->SetActive(true);
}

void PlayWindow::Update() {
    auto& scene = *SceneControl::Instance;
    if (!scene.isCompleteStage) topBarSlider->value(1 - scene.GetCurProgressPercent());
    if (const int floor = scene.CurRank(); !scene.isCompleteStage && std::exchange(shownFloor, floor) != floor)
        levelText->text(Fill("FLOOR {0}", floor));
    if (isBossStart && Boss::Instance) UpdateBossHP(std::max(Boss::Instance->ReturnHpAmount(), 0.f));
    if (PlayerController::Instance->bControllable) hpHintImage->object->SetActive(PlayerController::Instance->GetHpPercent() < 0.1f);
}

void PlayWindow::SetPlayerInfoAdd(int attackNum, int hpNum) {
    attackAddText->text(Format("{}% ", attackNum));
    hpAddText->text(Format("{}%", hpNum));
}

void PlayWindow::RefreshGoldNumber() {
    goldNumber->text(Common::ConvertIntToString(SceneControl::Instance->curKillAwardGold));
    GoldCoinAnimation();
}
Routine PlayWindow::PulseGold() {
    co_await Seconds(1);
    if (goldTween) goldTween->Play();
    co_await Seconds(1);
    if (goldTween) goldTween->Rewind();
}

void PlayWindow::AttackBossStep_Three() {
    SetBossHpActive(true);
    levelText->object->SetActive(false);
}
void PlayWindow::AttackBossStep_Four() {
    SetBossHpActive(false);
    levelText->object->SetActive(true);
}

void PlayWindow::CutHpEffect() {
    Play(SoundType::PlayerBeAttack);
    if (!curHpEffectSprite) return;
    hpEffectList.Add(Instantiate(curHpEffectSprite, transform));
    hpEffectList.Last()->SetActive(true);
}

// ---- its buttons -----------------------------------------------------------------------------------------------------------------------

void PlayWindow::Btn_OnPauseClick() {
    wasPlaying = std::exchange(GameMgr::Instance().isPlaying, false);
    stopPanel->SetActive(true);
    Play(SoundType::Button);
}
void PlayWindow::Btn_OnContinueClick() {
    const bool goesOn = wasPlaying && !Over();
    GameMgr::Instance().isPlaying = goesOn;
    if (goesOn) PlayerController::Instance->TakeUpPose();
    stopPanel->SetActive(false);
    Play(SoundType::Button);
}
void PlayWindow::PlayOn() {
    if (!Over()) (stopPanel->active() ? wasPlaying : GameMgr::Instance().isPlaying) = true;
}
void PlayWindow::Btn_OnReturnMainWindowClick() {
    SceneControl::Instance->GoBackHomeWindow(RoadType::normal);
    Play(SoundType::Button);
}
void PlayWindow::Btn_OnMoveClick() { PlayerController::Instance->InputMoveSelf(); }
void PlayWindow::Btn_OnAttackClick() { PlayerController::Instance->AttackSelf(); }
void PlayWindow::OnRestartGame() {
    GameMgr::Instance().isPlaying = false;
    LoadScene("Game");
}

// ---- a revive --------------------------------------------------------------------------------------------------------------------------

void PlayWindow::OpenRevivePanel() {
    revivePanel->SetActive(true);
    if (percentText) percentText->SetActive(false);
    countDownCorotinue = StartRoutine(CountDown());
}

void PlayWindow::CloseRevivePanel() {
    StopRoutine(std::exchange(countDownCorotinue, nullptr));
    revivePanel->SetActive(false);
}

Routine PlayWindow::CountDown() {
    co_await NextFrame();
    for (float curTime = 0; curTime < totalTime;) {
        circleImage->fillAmount(1 - curTime / totalTime);
        co_await NextFrame();
        curTime += Time::frameTime();
    }
    GoToResultDlg();
}

void PlayWindow::GoToResultDlg() {
    const auto running = std::exchange(countDownCorotinue, nullptr);
    revivePanel->SetActive(false);
    wasPlaying = false;  // whoever is in the pause can't go on with it
    Launch::Instance->OnFail();
    StopRoutine(running);
}

void PlayWindow::Btn_OnReviveClick() { SDKControl::ShowAd(AdType::VIDEO, "10", {this, &PlayWindow::CallBack}); }
void PlayWindow::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess || Over()) return;
    CloseRevivePanel();
    stopPanel->SetActive(false);
    StartRoutine(ReviveStart());
}
Routine PlayWindow::ReviveStart() {
    PlayerController::Instance->RevertPlayerPosition();
    co_await NextFrame();
    PlayerController::Instance->Revive();
}

// ---- small ones ------------------------------------------------------------------------------------------------------------------------

void BuffStartPanel::OnEnable() {
    fireGo->SetActive(SceneControl::Instance->isStartFireUp);
    shootSpeedGo->SetActive(SceneControl::Instance->isStartShootSpeedUp);
}

void HpUIFollow::Awake() {
    group = GetComponent<CanvasGroup>();
    group->alpha = 0;
}
void HpUIFollow::OnEnable() { fllImage->fillAmount(1); }
void HpUIFollow::LateUpdate() {
    auto& player = *PlayerController::Instance;
    if (group) group->alpha = player.bControllable;
    if (std::exchange(shownHp, player.curHp) != player.curHp) hpText->text(Common::ConvertIntToString(player.curHp));
    fllImage->fillAmount(player.GetHpPercent());
    const Vector3 at = CanvasPoint(transform, player.transform->position());
    As<RectTransform>(transform)->anchoredPosition({at.x, at.y - 50});
}

}
