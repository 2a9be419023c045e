#include "minigames/games/app_shell_b/ronfeldo/Windows.h"
#include "engine/draw/camera.h"
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"

DESCRIBE(RonfeldoEnter::TopProxy, engine::Component) {}
DESCRIBE(RonfeldoEnter::MainWindow, tessaly::BaseWindow) { METHODS(OnBtnStartClick) }
DESCRIBE(RonfeldoEnter::BattleWindow, tessaly::BaseWindow) {}

namespace RonfeldoEnter {

// ---- the bar -------------------------------------------------------------------------------------------------------------------

void TopProxy::Awake() {
    As<RectTransform>(transform)->anchoredPosition({0, -110});
    txtStart = GetChildControl<Text>(*this, "Level/txtStartLv");
    txtNext = GetChildControl<Text>(*this, "Level/txtEndLv");
    imgFill = GetChildControl<Image>(*this, "Level/PointRoot/imgFill");
    txtGold = GetChildControl<AnimText>(*this, "Gold/txtGold");
}
void TopProxy::OnOpen() {
    const int level = LevelMgr::Instance()->CurLevel();
    tempValue = 0;
    txtStart->text(std::to_string(level));
    txtNext->text(std::to_string(level + 1));
    txtGold->SetTarget(CurrencyMgr::Instance()->CurrentGold());
    imgFill->fillAmount(0);
    shell.RegisterMsg(ShellMessage::GoldChange, this, &TopProxy::OnGoldChange);
    shell.RegisterMsg(SendType::RestartGame, this, &TopProxy::OnRestartGame);
    shell.RegisterMsg(SendType::LevelProgressChange, this, &TopProxy::OnLevelProgressChange);
}
void TopProxy::OnLevelProgressChange(float v) {
    if (v <= tempValue) return;
    tempValue = v;
    Tweens::FillTo(imgFill, v, ANIM_TIME);
}

// ---- before the battle ---------------------------------------------------------------------------------------------------------

void MainWindow::InitCtrl() {
    topProxy = GetChildControl<TopProxy>(*this, "Root/Top");
    GetChildControl<Button>(*this, "Root/btnStart")->onClick.Add({this, &MainWindow::OnBtnStartClick});
}
void MainWindow::OnClose() {
    BaseWindow::OnClose();
    topProxy->OnClose();
}

// ---- in it ---------------------------------------------------------------------------------------------------------------------

void BattleWindow::InitCtrl() {
    const auto imgCtrl = GetChildControl<EventTrigger>(*this, "imgCtrl");
    imgCtrl->Add(PointerHook::Down, {this, &BattleWindow::Tell<SendType::CtrlDown>});
    imgCtrl->Add(PointerHook::Drag, {this, &BattleWindow::Tell<SendType::CtrlDrag>});
    imgCtrl->Add(PointerHook::Up, {this, &BattleWindow::Tell<SendType::CtrlUp>});
    focuesRT = GetChildControl<RectTransform>(*this, "Root/imgTarget");
    hightRT = GetChildControl<RectTransform>(*this, "Root/Hight");
    animator = GetChildControl<Animator>(*this, "Root/Top/txtTip");
    txtCount = GetChildControl<Text>(*this, "Root/Ball/txtCount");
    topProxy = GetChildControl<TopProxy>(*this, "Root/Top");
}
void BattleWindow::OnPreOpen() {
    OnChangeCountChange(LevelMgr::Instance()->ChangeCount());
    OnResetCtrl();
    topProxy->OnOpen();
}
void BattleWindow::OnClose() {
    BaseWindow::OnClose();
    topProxy->OnClose();
}
void BattleWindow::InitMsg() {
    shell.RegisterMsg(SendType::ResetCtrl, this, &BattleWindow::OnResetCtrl);
    shell.RegisterMsg(SendType::SyncFocus, this, &BattleWindow::OnSyncFocus);
    shell.RegisterMsg(SendType::HitFailed, this, &BattleWindow::OnHitFailed);
    shell.RegisterMsg(SendType::MoveBallToTarget, this, &BattleWindow::OnMoveBallToTarget);
    shell.RegisterMsg(SendType::ChangeCountChange, this, &BattleWindow::OnChangeCountChange);
}

void BattleWindow::OnSyncFocus(Vector3 aim) {
    Tweens::AnchoredMoveTo(focuesRT, Vector2(aim) * 8, 0.1f).OnComplete({this, &BattleWindow::CheckRay});
}
void BattleWindow::CheckRay() { shell.SendMsg(SendType::CheckRayPiece, Vector2(GetForceScreenPoint())); }

float BattleWindow::GetHeigh() const { return PlayerMgr::Instance()->GetPassHeigh() * 7.2f - 183; }
Vector3 BattleWindow::GetForceScreenPoint() const { return focuesRT->position(); }
Vector3 BattleWindow::GetPoint() const {
    const Vector3 at = GetForceScreenPoint();
    return Camera::main()->ScreenToWorldPoint({at.x, at.y, -217});
}

void BattleWindow::ShowMarkers(bool shown) {
    focuesRT->object->SetActive(shown);
    hightRT->object->SetActive(shown);
}
void BattleWindow::OnResetCtrl() {
    ShowMarkers(true);
    focuesRT->anchoredPosition({focuesRT->anchoredPosition().x, GetHeigh()});
}
void BattleWindow::OnChangeCountChange(int n) { txtCount->text(Format("x {}", n)); }
void BattleWindow::OnHitFailed() {
    animator->SetTrigger("Show");
    focuesRT->object->SetActive(false);
}

}
