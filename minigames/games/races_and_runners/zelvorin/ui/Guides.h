#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

// Two guides for beginners. Neither is shown: every step of the forced one counts as finished, and no level has the training's road.
namespace ZelvorinEnter {

// ---- the forced guide: freezes the run until a gesture is made -------------------------------------------------------------------------

// Lifts its object above the dimmed screen at its step.
class GuideDriver : public Component {
public:
    GuideStep curGuideState = GuideStep::Normal;
    bool isReviseSortingOrder = true;
    void OnGuideConductAction(GuideStep step);
};

class ForceGuideTip : public Component {
public:
    List<Ref<GuideDriver>> guideList;
    Ref<RectTransform> fingerRect;
    Ref<Image> bgGo;
    Ref<SceneObject> levelUpHintGo, newFinger;
    float stopTime = 1;  // real seconds in which the finger does nothing
    GuideStep curStep = GuideStep::Normal;

    void OnSetTipParam(Param params);
    void Hide();
    void SlowDown(float slowDownTime);
    void WakeUp();
    void SetIsPlaying(bool on) { GameMgr::Instance().isPlaying = on; }
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void Refresh();
    void Gesture();
    Routine RevealFinger(float seconds);
    Routine HideSoon();
    Routine TakeInput();

    bool isStopInput = false, handledFingerMoveInput = true;
    Vector2 fTouchBeganPos;
    float curCountTime = 0, totalCountTime = 0;
    RoutineHandle fingerCorotinue;
};

class ForceGuideTrigger : public Component {
public:
    GuideStep guideStep = GuideStep::Normal;
    bool isTrigger = false;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// ---- the training: shows an arrow or a word, and waits for the answer ------------------------------------------------------------------

class TrainGuideHint : public Component {
public:
    InputMove inputMove = InputMove::none;
};

class TrainGuideDlg : public WithInstance<TrainGuideDlg> {
public:
    Ref<Transform> parentTrans;  // the arrow
    Ref<SceneObject> hintTextPraent, plotHintTextParent;
    InputMove curNeedMoveDir = InputMove::Up;
    Curve slowDownCurve;
    List<Ref<TrainGuideHint>> textList;

    void ShowTrainMoveGuide(InputMove curNeedDir);
    void HandleInputMove(InputMove direction);
    void HideSelf() { object->SetActive(false); }
};

class TrainMoveCollider : public Component {
public:
    InputMove direction = InputMove::none;
    bool isTrigger = false;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Turns a tap or a stroke into an answer.
class TrainInput : public Component {
public:
    float fFingerMoveHorizThreshold = 8;
    void OnPointerDown(PointerEvent&) override;
    void BeginStroke();  // nobody tells it of strokes
    void EndStroke();

private:
    Vector2 fTouchBeganPos;
};

// A monster that comes near and only pretends to strike.
class TrainMove : public Component {
public:
    Ref<Animation> anim;
    Ref<AnimationClip> animationClip;
    float maxDistance = 50, minDistance = 5, moveSpeed = 5, attackTotalTime = 2;
    Ref<Monster> monster;
    void Update() override;

private:
    bool isMove = false, isChangeStatue = false;
    float curTimer = 1.5f;
};

}
