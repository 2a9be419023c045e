#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"

namespace RonfeldoEnter {

// The bar on top: this level and the next, how far the tower has fallen, the gold.
class TopProxy : public Component {
public:
    static constexpr float ANIM_TIME = 0.2f;
    Ref<Text> txtStart, txtNext;
    Ref<Image> imgFill;
    Ref<AnimText> txtGold;

    void Awake() override;
    void OnOpen();
    void OnClose() { shell.UnregisterAll(this); }

private:
    void OnLevelProgressChange(float v);
    void OnGoldChange(int64_t gold) { txtGold->SetTarget(gold); }
    void OnRestartGame() { tempValue = 0; }
    float tempValue = 0;  // the highest progress so far
};

class MainWindow : public BaseWindowWrapper<MainWindow> {
public:
    void InitCtrl() override;
    void OnOpen() override { topProxy->OnOpen(); }
    void OnClose() override;
    void OnBtnStartClick() { shell.states.SwitchState(GameState::Battle); }

private:
    Ref<TopProxy> topProxy;
};

// The screen is the trigger: a marker shows where the gun points.
class BattleWindow : public BaseWindowWrapper<BattleWindow> {
public:
    void InitCtrl() override;
    void OnPreOpen() override;
    void OnClose() override;
    void InitMsg() override;
    float GetHeigh() const;
    Vector3 GetForceScreenPoint() const;  // the marker's place in pixels
    Vector3 GetPoint() const;             // the same as far behind the camera as the tower stands before it

private:
    template<SendType message> void Tell(std::shared_ptr<PointerEvent> event) { shell.SendMsg(message, event->position); }
    void OnSyncFocus(Vector3 aim);
    void CheckRay();
    void OnResetCtrl();
    void OnChangeCountChange(int n);
    void OnHitFailed();
    void OnMoveBallToTarget() { ShowMarkers(false); }
    void ShowMarkers(bool shown);

    Ref<RectTransform> focuesRT, hightRT;  // the marker; what is said about the line
    Ref<Animator> animator;                // of the tip after a shot at nothing
    Ref<Text> txtCount;
    Ref<TopProxy> topProxy;
};

}
