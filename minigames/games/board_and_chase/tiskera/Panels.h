#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/board_and_chase/tiskera/TiskeraEnter.h"

namespace Tiskera {

// A little film, again and again until the first tap: a finger presses a peg, and its ring closes and goes.
class GuidePanel : public Component {
public:
    Ref<SceneObject> Panel, Finger, Ring, HeadPoint, EndPoint;  // each may be absent
    float _resetHeight = 0;                                     // of the stretched ring
    bool isBeingDestroyed = false;
    Vector3 scaleDown{0.8f, 0.8f, 0.8f};
    float delayTime = 0.5f, downDuration = 0.5f, upDuration = 0.5f, ringDuration = 0.2f;

    void Awake() override;
    void OnDestroy() override;
    void ShowGuidePanel();
    void HideGuidePanel();
    void ResetGuidePanel();
    void UpdateHeight(float newHeight);
    void StartAnimationSequence();
    void ScaleDown();
    void ScaleUp();
    void StartRingAnimation();
    void HideHeadPoint();
    void DelayHideEndPoint();

private:
    Ref<RectTransform> RingRect() const { return As<RectTransform>(Ring->transform); }
    void StopFilm();
};

// The title and two buttons, all hidden in play.
class MainPanel : public BaseManager<MainPanel> {
public:
    Ref<Button> returnBtn, replayBtn;
    Ref<Text> levelTitle;
    Ref<TiskeraLevelEnter> tiskeraLevelEnter;

    void Start() override;
    void RefreshLevelTitle() { RefreshLevelTitleNum(LevelController::Instance()->CurrentLevelNum); }
    void RefreshLevelTitleNum(int levelId) { levelTitle->text(Format("Level {}", levelId)); }
};

}
