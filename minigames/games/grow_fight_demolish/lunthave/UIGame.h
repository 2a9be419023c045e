#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/grow_fight_demolish/lunthave/LunthaveEnter.h"

namespace Lunthave {

class Creature;
class Enemy;

// A creature's level above its head; red for a rival that would eat the player.
class LevelPanel : public Component {
public:
    Ref<Text> txt_Level;
    Ref<Image> img_Bg;
    Ref<Transform> followTarget;
    Ref<Creature> creature;

    void SetPanel(Ref<Transform> followTrans, Ref<Creature> shown);
    void LateUpdate() override;

private:
    Color originColor;
};

// A signed number that rises above another widget. Changes in quick succession add up.
class NumberText : public Component {
public:
    void Awake() override;
    void LateUpdate() override;
    void Init(Ref<Transform> trans);
    void ShowText(int value);

private:
    Ref<Text> txt_Num;
    Ref<RectTransform> downTrans;
    Vector3 rest;  // of the text
    Tween tween_Move;
    int tempValue = 0;
};

// The hit points of an obstacle.
class HPSlider : public Component {
public:
    Ref<Slider> slider;
    Ref<Text> txt_HP;
    Ref<Image> img_Bg, img_Fill;

    void Awake() override;
    void LateUpdate() override;
    void InitSlider(Ref<Transform> target);
    void ShowSlider();
    void HideSlider();
    void RetrunSlider();

private:
    std::array<Ref<Graphic>, 3> Parts() const { return {img_Bg, img_Fill, txt_HP}; }

    float a_Bg = 1, a_Fill = 1;  // their alphas when shown
    Ref<Transform> followTrans;
};

// Points at a rival that is off the screen; green when the player could eat it.
class Arrow : public Component {
public:
    Ref<Image> img_Bg;
    Ref<SceneObject> txt_Boss;
    Ref<Enemy> enemy;

    void Awake() override;
    void FixedUpdate() override;
    void InitArrow(Ref<Enemy> en);

private:
    Color startColor;
};

// Keeps the arrows around the player.
class ArrowPanel : public kits::WithInstance<ArrowPanel> {
public:
    void LateUpdate() override;
    Ref<Arrow> GetArrow() { return Instantiate(Stock()->arrowPre, transform)->GetComponent<Arrow>(); }
};

// The canvas: it makes the widgets and places them.
class UIGame : public kits::WithInstance<UIGame> {
public:
    Ref<Transform> arrowArea, sliderArea, numberArea, levelPanelArea;
    Ref<Text> txt_Level;
    Ref<Camera> uiCamera;            // none on an overlay
    List<Ref<HPSlider>> sliderList;  // free ones

    void Awake() override {
        WithInstance::Awake();
        uiCamera = GetComponentInChildren<Camera>();
    }
    void Start() override { txt_Level->text(std::to_string(Game()->levelID)); }
    Ref<HPSlider> GetSlider();
    Ref<NumberText> GetNumberText() { return Instantiate(Stock()->numberTextPre, numberArea)->GetComponent<NumberText>(); }
    Ref<LevelPanel> GetLevelPanel() { return Instantiate(Stock()->levelPanelPre, levelPanelArea)->GetComponent<LevelPanel>(); }
    Ref<Arrow> GetArrow() { return Instantiate(Stock()->arrowPre, arrowArea)->GetComponent<Arrow>(); }
    void PutAt(Ref<Transform> widget, Vector2 screenPoint) const;
    void PutOver(Ref<Transform> widget, Ref<Transform> target) const;
};

// A joystick that appears under the finger. A short drag walks, a long one runs.
class PlayerInput : public Component {
public:
    Ref<SceneObject> operateHand;  // the hint
    float range = 0;               // of the knob, in pixels
    Ref<Transform> joyTrans, joyCenterTrans;
    bool canOperate = false, isDrag = false;

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent& e) override;
    void OnDrag(PointerEvent& e) override;
    void OnPointerUp(PointerEvent& e) override {
        if (e.pointerId == finger_) Press(false);
    }
    void GameStart() { enabled(true); }
    void FinalFight() { object->SetActive(false); }

private:
    void Press(bool down);

    Vector2 startPos, uiDir;
    int finger_ = 0;  // the last that came down before one steered
};

// The tap fight's button and countdown.
class PageGame : public kits::WithInstance<PageGame> {
public:
    Ref<SceneObject> finalPanel;
    Ref<Slider> slider_Final;
    Ref<Button> btn_Tap;
    float remainTime = 0;
    bool isFinal = false, isStop = false;

    void Awake() override;
    void Start() override;
    void Update() override;
    void FinalFight() { finalPanel->SetActive(isFinal = true); }
    void Btn_Tap();
    void StopOperate() {
        btn_Tap->enabled(false);
        isStop = true;
    }
    void GameFailed() { isStop = true; }
};

}
