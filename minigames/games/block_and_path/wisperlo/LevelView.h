#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/block_and_path/wisperlo/Kit.h"

namespace Wisperlo {

// The screen: the level's number, a hand that shows a first drag, and a hint that a player has to wait for.
class LevelView : public Component {
public:
    Ref<Text> levelTxt;
    Ref<Button> tipBtn;
    Ref<SceneObject> tipViewObj;
    float delayTime = 30;  // until the hint may be asked for
    Ref<Text> timeCountTxt;
    Ref<SceneObject> timeDownObj;  // holds the text
    float moveSpeed = 130;         // of the hand
    Ref<SceneObject> guideObj;
    Ref<Transform> guideTran;  // the hand
    Ref<RectTransform> guideLine;
    float lineHeight = 3;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

    void UpdateLevel();
    void SetInitTipImg();  // a board's puzzle begins
    void ChangeTargetImg();
    void SetTipBtn(bool shown);                       // the hint goes with it
    void SetHandPos(Vector3 pos, Vector3 targetPos);  // from place to place on the sheet
    void StopChange() { m_delayTween.Kill(); }

private:
    void ShowGuide(Value shown);
    void ToggleTip() { tipViewObj->SetActive(!tipViewObj->activeSelf()); }
    void AllowTip(bool allowed);

    Tween m_delayTween, m_moveTween;
};

}
