#include "framework/ui/input/ClickButton.h"

#include "engine/core/clock.h"

using namespace engine;

DESCRIBE(Dravo::UI::ClickButton, Selectable) {
    FIELDS(selectedSprite, unSelectedSprite, m_OnClick)
    ALIAS(onClick, m_OnClick)
    METHODS(Select, UnSelect)
}
DESCRIBE(Dravo::UI::SelectButton, Selectable) {
    FIELDS(selectedSprite, unSelectedSprite, m_OnSelect, m_UnSelect)
    STATE(m_Selected)  // a copy begins with the plain picture
    ALIAS(onSelect, m_OnSelect)
    ALIAS(onUnSelect, m_UnSelect)
    METHODS(Select, UnSelect)
}
DESCRIBE(Dravo::UI::PressButton, Selectable) {
    FIELDS(m_OnPress, m_OnExit)
    ALIAS(onPress, m_OnPress)
    ALIAS(onExit, m_OnExit)
}
DESCRIBE(Dravo::UI::DoubleClickButton, Selectable) {
    FIELDS(m_OnClick, m_OnDoubleClick)
    ALIAS(onClick, m_OnClick)
    ALIAS(onDoubleClick, m_OnDoubleClick)
    METHODS(SingleClick, DoubleClick, OnPointerClick)
}
DESCRIBE(Dravo::UI::StateButton::State) {
    VALUES(Blank, Normal, Selected)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::UI::StateButton, Selectable) {
    FIELDS(onClick, curState, blankOpacity, pressedSize, selectedSprite, oldOpacity, oldSprite)
    METHODS(SetState)
}
DESCRIBE(Dravo::UI::ButtonScale, Component) {
    FIELDS(_enable, down, duration, originScale)
    METHODS(SetScaleRate, OnPointerDown, OnPointerUp)
}
DESCRIBE(Dravo::UI::PreHeatToggle::ToggleTransition) { VALUES(None, Fade) }
DESCRIBE(Dravo::UI::PreHeatToggle, Selectable) {
    FIELDS(toggleTransition, graphic, switchImage, offset, onValueWillChanged, m_IsOn)
    VIEWS(isOn)
    OVERLOAD(Set, void(bool))
    OVERLOAD(Set, void(bool, bool))
    METHODS(OnPointerClick, Rebuild, LayoutComplete, GraphicUpdateComplete)
}

namespace Dravo::UI {

// ---- at the press --------------------------------------------------------------------------------------------------------------

void ClickButton::Select() {
    REPLACEABLE(Select);
    if (image()) image()->overrideSprite(selectedSprite);
}
void ClickButton::UnSelect() {
    REPLACEABLE(UnSelect);
    if (image()) image()->overrideSprite(unSelectedSprite);
}
void ClickButton::OnPointerDown(PointerEvent& eventData) {  // shows no pressed state
    REPLACEABLE(OnPointerDown, eventData);
    if (IsInteractable()) m_OnClick.Invoke();
}

void SelectButton::Select() {
    REPLACEABLE(Select);
    m_Selected = true;
    if (image()) image()->overrideSprite(selectedSprite);
    m_OnSelect.Invoke();
}
void SelectButton::UnSelect() {
    REPLACEABLE(UnSelect);
    m_Selected = false;
    if (image()) image()->overrideSprite(unSelectedSprite);
    m_UnSelect.Invoke();
}
void SelectButton::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    if (!IsInteractable()) return;
    if (m_Selected) UnSelect();
    else Select();
}

void SubmitFlash::Flash() {
    if (!activeAndEnabled() || !IsInteractable()) return;
    DoStateTransition(SelectionState::Pressed, true);
    StartRoutine(OnFinishSubmit());
}
Routine SubmitFlash::OnFinishSubmit() {
    for (float passed = 0; passed < fadeDuration; passed += Time::unscaledFrameTime()) co_await NextFrame();
    DoStateTransition(state(), true);
}

void PressButton::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    if (!IsInteractable()) return;
    Selectable::OnPointerDown(eventData);
    held_ = true;
    m_OnPress.Invoke();
}
void PressButton::OnPointerUp(PointerEvent& eventData) {
    REPLACEABLE(OnPointerUp, eventData);
    if (!IsInteractable() && !held_) return;  // who heard of the press hears of its end
    Selectable::OnPointerUp(eventData);
    held_ = false;
    m_OnExit.Invoke();
}
void PressButton::OnDisable() {  // it won't hear of the release
    Selectable::OnDisable();
    if (std::exchange(held_, false)) m_OnExit.Invoke();
}
void PressButton::OnSubmit() {
    REPLACEABLE(OnSubmit);
    Flash();
}

// ---- one click or two ----------------------------------------------------------------------------------------------------------

void DoubleClickButton::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    constexpr float SecondClickTime = 0.25f;
    if (eventData.button != PointerButton::Left || !activeAndEnabled() || !IsInteractable()) return;
    if (eventData.clickCount == 1) CallLater("SingleClick", SecondClickTime);
    else if (eventData.clickCount == 2) {
        CancelCalls("SingleClick");
        DoubleClick();
    }
}
void DoubleClickButton::SingleClick() {
    REPLACEABLE(SingleClick);
    m_OnClick.Invoke();
}
void DoubleClickButton::DoubleClick() {
    REPLACEABLE(DoubleClick);
    m_OnDoubleClick.Invoke();
}
void DoubleClickButton::OnSubmit() {
    REPLACEABLE(OnSubmit);
    Flash();
}

// ---- three states --------------------------------------------------------------------------------------------------------------

void StateButton::SetState(float state) {
    REPLACEABLE(SetState, state);
    auto picture = image();
    if (oldOpacity >= 0 && picture) picture->alpha(std::exchange(oldOpacity, -1.f));
    if ((oldSprite || showsSelected_) && picture) picture->sprite(std::exchange(oldSprite, {}));  // a plain plate has none
    showsSelected_ = false;
    curState = State(int(state));
    if (!picture) return;
    if (curState == State::Selected && selectedSprite) {
        oldSprite = picture->sprite();
        picture->sprite(selectedSprite);
        showsSelected_ = true;
    } else if (curState == State::Blank) {
        oldOpacity = picture->alpha();
        picture->alpha(blankOpacity);
    }
}
void StateButton::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    Selectable::OnPointerDown(eventData);
    held_ = true;
    transform->localScale(Vector3::one * pressedSize);
}
void StateButton::OnPointerUp(PointerEvent& eventData) {
    REPLACEABLE(OnPointerUp, eventData);
    held_ = false;
    transform->localScale(Vector3::one);
    Selectable::OnPointerUp(eventData);
    if (!eventData.dragging) onClick.Invoke();
}
void StateButton::OnDisable() {
    Selectable::OnDisable();
    if (std::exchange(held_, false)) transform->localScale(Vector3::one);
}

// ---- scale ---------------------------------------------------------------------------------------------------------------------

void ButtonScale::CopiedFrom(const Component& original) {  // perhaps by the click on it
    if (static_cast<const ButtonScale&>(original).Moved()) transform->localScale(originScale);
}
void ButtonScale::SetScaleRate(float scaleRate) {
    REPLACEABLE(SetScaleRate, scaleRate);
    if (!Moved()) originScale = transform->localScale();
    down = originScale * scaleRate;
}
void ButtonScale::Scale(Vector3 to) {
    REPLACEABLE(Scale, to);
    running_.Kill();
    try {
        running_ = Tweens::ScaleTo(transform, to, duration).SetEase(Ease::OutBack);
    } catch (const std::exception& e) {
        enabled(false);
        LogInfo(std::string("Tweens: ") + e.what());
    }
}
void ButtonScale::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    held_ = _enable;
    if (_enable) Scale(down);
}
void ButtonScale::OnPointerUp(PointerEvent& eventData) {
    REPLACEABLE(OnPointerUp, eventData);
    held_ = false;
    if (_enable) Scale(originScale);
}
void ButtonScale::OnDisable() {
    REPLACEABLE(OnDisable);
    held_ = false;
    running_.Kill();
    if (_enable) transform->localScale(originScale);
}

// ---- the toggle that asks ------------------------------------------------------------------------------------------------------

void PreHeatToggle::isOn(bool value) {
    REPLACEABLE(isOn, value);
    Set(value);
}
void PreHeatToggle::Set(bool value) {
    REPLACEABLE(Set, value);
    Set(value, true);
}
void PreHeatToggle::Set(bool value, bool sendCallback) {
    REPLACEABLE(Set, value, sendCallback);
    if (value == m_IsOn || !switchImage) return;
    switchImage->transform->Translate(value ? offset : -offset, true);
    m_IsOn = value;
    PlayEffect(toggleTransition == ToggleTransition::None);
}
void PreHeatToggle::PlayEffect(bool instant) {
    REPLACEABLE(PlayEffect, instant);
    shownOn_ = m_IsOn;
    if (graphic) graphic->CrossFadeAlpha(m_IsOn ? 1 : 0, instant ? 0 : 0.1f, true);
}
void PreHeatToggle::InternalToggle() {
    REPLACEABLE(InternalToggle);
    if (activeAndEnabled() && IsInteractable()) onValueWillChanged.Invoke(!m_IsOn);
}
void PreHeatToggle::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    if (eventData.button == PointerButton::Left) InternalToggle();
}
void PreHeatToggle::OnSubmit() {
    REPLACEABLE(OnSubmit);
    InternalToggle();
}
void PreHeatToggle::Start() {
    REPLACEABLE(Start);
    PlayEffect(true);
}
void PreHeatToggle::OnEnable() {
    REPLACEABLE(OnEnable);
    Selectable::OnEnable();
    PlayEffect(true);
}
void PreHeatToggle::OnDisable() {
    REPLACEABLE(OnDisable);
    Selectable::OnDisable();
}
// A clip that has written `m_IsOn` gets the slide and the fade that belong to it.
void PreHeatToggle::OnDidApplyAnimationProperties() {
    REPLACEABLE(OnDidApplyAnimationProperties);
    if (graphic && m_IsOn != shownOn_) {
        bool wanted = std::exchange(m_IsOn, shownOn_);
        Set(wanted);
    }
    Selectable::OnDidApplyAnimationProperties();
}
void PreHeatToggle::Rebuild(int executing) { REPLACEABLE(Rebuild, executing); }
void PreHeatToggle::LayoutComplete() { REPLACEABLE(LayoutComplete); }
void PreHeatToggle::GraphicUpdateComplete() { REPLACEABLE(GraphicUpdateComplete); }

}
