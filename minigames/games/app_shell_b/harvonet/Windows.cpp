#include "minigames/games/app_shell_b/harvonet/Windows.h"
#include "engine/draw/screen.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/app_shell_b/harvonet/BossItemView.h"
#include "minigames/games/app_shell_b/harvonet/EnemyMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"

DESCRIBE(HarvonetEnter::MainWindow, tessaly::BaseWindow) {}
DESCRIBE(HarvonetEnter::BattleWindow, tessaly::BaseWindow) {}
DESCRIBE(HarvonetEnter::FingerGuideProxy, engine::Component) { FIELDS(speed, radius) }

namespace HarvonetEnter {

void MainWindow::InitCtrl() {
    GetChildControl<Button>(*this, "Root/btnStart")->onClick.Add({this, &MainWindow::OnBtnStartClick});
    GetChildControl<Button>(*this, "Root/btnClose")->onClick.Add({this, &MainWindow::OnBtnCloseClick});
}
void MainWindow::OnBtnStartClick() {
    shell.windows.OpenWindow<BattleWindow>();
    shell.states.SwitchState(GameState::Battle);
}

// ---- in the battle -------------------------------------------------------------------------------------------------------------

void BattleWindow::InitCtrl() {
    txtCurLevel = GetChildControl<Text>(*this, "Root/Top/Levelbg/Text");
    guideRoot = transform->Find("Root/GuideRoot")->object;
    HPRT = GetChildControl<RectTransform>(*this, "Root/HPRoot");
    imgHP = GetChildControl<Image>(*this, "Root/HPRoot/imgHP");
    GetChildControl<Button>(*this, "Root/Bottom/Btn_back")->onClick.Add({this, &BattleWindow::OnBtnBackClick});
    GetChildControl<Button>(*this, "Root/Bottom/Btn_replay")->onClick.Add({this, &BattleWindow::OnBtnReplayClick});
}
void BattleWindow::InitMsg() {
    shell.RegisterMsg(SendType::Replay, this, &BattleWindow::OnReplay);
    shell.RegisterMsg(SendType::ShowGuideRoot, this, &BattleWindow::OnShowGuideRoot);
    shell.RegisterMsg(SendType::BossHPChange, this, &BattleWindow::OnBossHPChange);
    shell.RegisterMsg(SendType::ShowBossHP, this, &BattleWindow::OnShowBossHP);
}
void BattleWindow::OnOpen() {
    constexpr int Level = 3014;
    const int level = LevelMgr::Instance()->LogLevel();
    txtCurLevel->text(Format("{} {:02}", Dravo::Common::GameSchemeProxy::Lang::Get(Level).value_or(""), level));
    OnReplay();
}
void BattleWindow::OnReplay() {
    guideRoot->SetActive(LevelMgr::Instance()->LogLevel() == 1);
    PressProxy::moveOffset = {};  // a drag of the last run doesn't hide it
    HPRT->object->SetActive(false);
}
void BattleWindow::PlaceHP(Vector3 screenPoint) {
    constexpr float Highest = 0.89f;  // below the level's number, when he is far away
    HPRT->position({screenPoint.x, std::min(screenPoint.y, Highest * float(Screen::height)), 0});
}
void BattleWindow::OnShowBossHP(bool shown) {
    const auto boss = EnemyMgr::Instance()->BossItem();
    if (shown && boss) OnBossHPChange(boss->GetBossBlood());
    HPRT->object->SetActive(shown);
}

// ---- small things on it --------------------------------------------------------------------------------------------------------

void FingerGuideProxy::Awake() {
    teachRT = GetChildControl<RectTransform>(*this, "imgFinger");
    if (const auto trail = teachRT->Find("Trail")) trailRenderer = trail->GetComponent<TrailRenderer>();
}
void FingerGuideProxy::OnEnable() {
    teachRT->anchoredPosition({});
    curAngle = 0;
    dir = -1;
    circleCenter = {-radius, 0};
}
void FingerGuideProxy::OnDisable() {
    if (trailRenderer) trailRenderer->Clear();
}
void FingerGuideProxy::Update() {
    const bool left = dir < 0 && curAngle <= -360, right = dir > 0 && curAngle >= 180;  // the end of that circle
    if (left || right) {
        curAngle = left ? -180 : 0;
        circleCenter.x = -circleCenter.x;
        dir = -dir;
    }
    curAngle += speed * float(dir);
    teachRT->anchoredPosition(GetCirclePoint(curAngle, circleCenter));
}
Vector2 FingerGuideProxy::GetCirclePoint(float angle, Vector2 centre) const {
    return centre + Vector2(std::cos(angle * DegToRad), std::sin(angle * DegToRad)) * radius;
}

}
