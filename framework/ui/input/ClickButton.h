#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"

// Buttons for what an ordinary one can't do, and a toggle that asks first.
namespace Dravo::UI {
using namespace engine;

// Clicks when it is pressed.
class ClickButton : public Selectable {
public:
    Ref<Sprite> selectedSprite, unSelectedSprite;
    UiEvent<> m_OnClick;
    UiEvent<>& onClick() { return m_OnClick; }
    void Select();
    void UnSelect();
    void OnPointerDown(PointerEvent& eventData) override;
};

// Changes between selected and not with each press.
class SelectButton : public Selectable {
public:
    Ref<Sprite> selectedSprite, unSelectedSprite;
    UiEvent<> m_OnSelect, m_UnSelect;
    bool m_Selected = false;
    UiEvent<>& onSelect() { return m_OnSelect; }
    UiEvent<>& onUnSelect() { return m_UnSelect; }
    void Select();
    void UnSelect();
    void OnPointerDown(PointerEvent& eventData) override;
};

// Shows itself pressed for a moment when it is confirmed without a finger.
class SubmitFlash : public Selectable {
protected:
    void Flash();
    Routine OnFinishSubmit();
};

// Tells of the press and the release.
class PressButton : public SubmitFlash {
public:
    UiEvent<> m_OnPress, m_OnExit;
    UiEvent<>& onPress() { return m_OnPress; }
    UiEvent<>& onExit() { return m_OnExit; }
    void OnPointerDown(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnSubmit() override;
    void OnDisable() override;

private:
    bool held_ = false;
};

// Waits whether a second click follows before it tells of the first.
class DoubleClickButton : public SubmitFlash {
public:
    using ButtonClickedEvent = UiEvent<>;
    ButtonClickedEvent m_OnClick, m_OnDoubleClick;
    ButtonClickedEvent& onClick() { return m_OnClick; }
    ButtonClickedEvent& onDoubleClick() { return m_OnDoubleClick; }
    void SingleClick();
    void DoubleClick();
    void OnPointerClick(PointerEvent& eventData) override;
    void OnSubmit() override;
};

// Blank, normal or selected; shrinks under the finger.
class StateButton : public Selectable {
public:
    enum class State { Blank, Normal, Selected };
    using ClickedEvent = UiEvent<>;
    ClickedEvent onClick;
    State curState = State::Normal;
    float blankOpacity = 1, pressedSize = 1;
    Ref<Sprite> selectedSprite;
    float oldOpacity = -1;  // what the last state replaced; below 0: nothing
    Ref<Sprite> oldSprite;
    void SetState(float state);
    void OnPointerDown(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnDisable() override;

private:
    bool held_ = false, showsSelected_ = false;
};

// Grows or shrinks any element while it is pressed.
class ButtonScale : public Component {
public:
    bool _enable = true;
    Vector3 down{1.05f, 1.05f, 1.05f};
    float duration = 0.2f;
    Vector3 originScale{1, 1, 1};
    void SetScaleRate(float scaleRate);
    void CopiedFrom(const Component& original) override;
    void OnPointerDown(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnDisable() override;

private:
    void Scale(Vector3 to);
    bool Moved() const { return held_ || running_; }  // by a finger, from its origin
    bool held_ = false;
    Tween running_;
};

// A click only tells which value it would take; the listener sets it.
class PreHeatToggle : public Selectable {
public:
    enum class ToggleTransition { None, Fade };
    using ToggleEvent = UiEvent<bool>;
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    Ref<Graphic> graphic;    // the check mark
    Ref<Image> switchImage;  // slides by `offset`
    Vector3 offset{37, 0, 0};
    ToggleEvent onValueWillChanged;
    bool m_IsOn = false;

    bool isOn() const { return m_IsOn; }
    void isOn(bool value);
    void Set(bool value);
    void Set(bool value, bool sendCallback);
    void OnDidApplyAnimationProperties() override;
    void Rebuild(int executing);  // of the canvas update: nothing to do
    void LayoutComplete();
    void GraphicUpdateComplete();

    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(PointerEvent& eventData) override;
    void OnSubmit() override;

private:
    void InternalToggle();
    void PlayEffect(bool instant);
    bool shownOn_ = false;  // what the check mark shows, or is fading to
};

}
