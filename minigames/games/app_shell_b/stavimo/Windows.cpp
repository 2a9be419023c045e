#include "minigames/games/app_shell_b/stavimo/Windows.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"

DESCRIBE(StavimoEnter::MainWindow, tessaly::BaseWindow) { METHODS(OnBtnStartClick, OnBtnCloseClick) }
DESCRIBE(StavimoEnter::BattleWindow, tessaly::BaseWindow) { METHODS(OnBtnCloseClick) }
DESCRIBE(StavimoEnter::PressProxy, engine::Component) {}

namespace StavimoEnter {

void MainWindow::InitCtrl() {
    GetChildControl<Button>(*this, "btnStart")->onClick.Add({this, &MainWindow::OnBtnStartClick});
    GetChildControl<Button>(*this, "btnClose")->onClick.Add({this, &MainWindow::OnBtnCloseClick});
}
void BattleWindow::InitCtrl() { GetChildControl<Button>(*this, "btnClose")->onClick.Add({this, &BattleWindow::OnBtnCloseClick}); }

void PressProxy::OnPointerUp(PointerEvent& event) {
    constexpr float Least = 50;  // pixels
    const Vector2 way = event.position - mousePressPos;
    if (PlayerMgr::Instance()->IsBusy() || LevelInfo::Instance()->IsClear || way.length() < Least) return;
    const bool upright = std::abs(way.y) >= std::abs(way.x);
    shell.SendMsg(SendType::PlayerMove, std::string(upright ? way.y > 0 ? "Forward" : "Back" : way.x > 0 ? "Right" : "Left"));
}

}
