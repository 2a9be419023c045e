#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// Before the level: start, or give it up.
class MainWindow : public BaseWindowWrapper<MainWindow> {
public:
    void InitCtrl() override;
    void OnBtnStartClick() { shell.states.SwitchState(GameState::Battle); }
    void OnBtnCloseClick() { shell.entry->GiveUp(); }
};

// During the level.
class BattleWindow : public BaseWindowWrapper<BattleWindow> {
public:
    void InitCtrl() override;
    void OnBtnCloseClick() { shell.entry->GiveUp(); }
};

// Turns swipes anywhere on the screen into moves.
class PressProxy : public Component {
public:
    void OnPointerDown(PointerEvent& event) override { mousePressPos = event.position; }
    void OnPointerUp(PointerEvent& event) override;

private:
    Vector2 mousePressPos;
};

}
