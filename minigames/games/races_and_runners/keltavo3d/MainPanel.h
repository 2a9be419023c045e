#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/races_and_runners/keltavo3d/Managers.h"

// The screen.
namespace Keltavo3D {

class Keltavo3DLevelEnter;

// The start button, the title, and what a template may have beside them.
class MainPanel : public MonoSingleton<MainPanel> {
public:
    Ref<Button> nextBtn, restartBtn, backBtn, returnBtn;  // developers' buttons: any may be absent
    Ref<Button> tapToStartBtn;
    Ref<SceneObject> arrowImg;  // explains the first level
    Ref<Text> levelTitle;
    Ref<SceneObject> winPanel, failPanel;
    Ref<Keltavo3DLevelEnter> testLevelEnter;
    bool isClick = false;  // the run has begun
    Ref<UiRaycaster> raycaster;

    void Start() override;
    void Init();
    void CurrentLevelWin() { ShowResult(winPanel, failPanel); }
    void CurrentLevelFail() { ShowResult(failPanel, winPanel); }
    void RefreshLevelTitle(int levelNum) { levelTitle->text(Format("Level {}", levelNum)); }
    bool IsPointerOverUIObject(Ref<SceneObject> obj) const;

private:
    void StartRun();
    void ShowResult(Ref<SceneObject> shown, Ref<SceneObject> hidden);
};

// Makes the start text throb.
class TapToStartScaleChange : public Component {
public:
    void Start() override;
    void ScaleChange();
};

// Waves the hand that shows how to steer.
class HandSlideAnim : public Component {
public:
    Ref<RectTransform> rect;

    void Start() override;
    void HandSlideAnimation();
};

}
