#pragma once
#include "engine/draw/lines.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

// Would come before the battle; nothing opens it.
class MainWindow : public BaseWindowWrapper<MainWindow> {
public:
    void InitCtrl() override;
    void OnBtnStartClick();
    void OnBtnCloseClick() { shell.entry->GiveUp(); }
};

// The level's number, the first level's guide, the giant's strength, and two buttons.
class BattleWindow : public BaseWindowWrapper<BattleWindow> {
public:
    void InitCtrl() override;
    void InitMsg() override;
    void OnOpen() override;
    void PlaceHP(Vector3 screenPoint);
    void OnBtnBackClick() { shell.entry->GiveUp(); }
    void OnBtnReplayClick() { shell.entry->Again(); }

private:
    void OnReplay();
    void OnShowGuideRoot(bool shown) { guideRoot->SetActive(shown); }
    void OnBossHPChange(float share) { imgHP->fillAmount(share); }
    void OnShowBossHP(bool shown);

    Ref<Text> txtCurLevel;
    Ref<SceneObject> guideRoot;
    Ref<RectTransform> HPRT;
    Ref<Image> imgHP;
};

// Leads the guide's finger along a lying eight: once round the left circle, once round the right one.
class FingerGuideProxy : public Component {
public:
    float speed = 7.5f;  // degrees a frame
    float radius = 50;
    float curAngle = 0;
    int dir = -1;
    Vector2 circleCenter{-180, 0};
    Ref<RectTransform> teachRT;        // the finger "imgFinger"
    Ref<TrailRenderer> trailRenderer;  // its child "Trail"; may be absent

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    Vector2 GetCirclePoint(float angle, Vector2 centre) const;
};

}
