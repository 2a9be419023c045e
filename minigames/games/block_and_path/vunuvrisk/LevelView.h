#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/block_and_path/vunuvrisk/VuNuvriskEnter.h"

namespace VuNuvrisk {

// What lies over the level: its number, how many balls there are, two buttons and the hint.
class LevelView : public Component {
public:
    Ref<Text> numTxt, levelTxt;
    Ref<Button> backBtn, restartBtn;
    Ref<SceneObject> tipobj;

    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void UpdateLevel();
    void UpdateNumTxt();
    void ShowTutorial();
    void OnBackBtn() { VuNuvriskEnter::Instance()->GiveUp(); }
    void OnRestartBtn() { VuNuvriskEnter::Instance()->Again(); }

private:
    bool m_isShow = false;  // a touch may hide the hint
};

// The hint's hand, which sweeps to and fro along a part of a circle.
class TipCtrl : public Component {
public:
    Ref<Transform> point, fingerTram;  // the middle, and the hand
    float radius = 200, minAngle = -90, maxAngle = 0;
    float time = 1;  // of one sweep

    void OnEnable() override;
    void OnDisable() override { m_tween.Kill(); }

private:
    Tween m_tween;
};

// Greys a button out.
class NbGray : public Component {
public:
    Ref<Image> grayImg;
    bool isGray = false;

    void SetBtnGray(bool val);
};

}
