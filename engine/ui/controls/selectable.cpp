#include "engine/ui/controls/controls.h"

namespace engine {

DESCRIBE(SelectionState) { VALUES(Normal, Highlighted, Pressed, Selected, Disabled) }
DESCRIBE(Selectable::Transition) { VALUES(None, ColorTint, SpriteSwap, Animation) }
DESCRIBE(Selectable, Component) {
    NEEDS(RectTransform)
    FIELDS(transition, targetGraphic, normalColor, highlightedColor, pressedColor, selectedColor, disabledColor, fadeDuration)
    FIELDS(highlightedSprite, pressedSprite, selectedSprite, disabledSprite)
    PROPERTIES(interactable)
    VIEWS(isPressed, image, state)
    METHODS(IsInteractable, Refresh, OnFieldSet, OnDidApplyAnimationProperties)
    METHODS(OnPointerDown, OnPointerUp, OnPointerEnter, OnPointerExit, OnSelect, OnDeselect, OnSubmit)
}
DESCRIBE(Button, Selectable) {
    FIELDS(onClick)
    METHODS(Click, OnPointerClick)
}
DESCRIBE(Toggle, Selectable) {
    FIELDS(graphic, onValueChanged)
    PROPERTIES(group)
    PROPERTY(isOn, SetWithoutNotify)
    METHODS(SetWithoutNotify, OnPointerClick)
}
DESCRIBE(ToggleGroup, Component) {
    FIELDS(allowSwitchOff)
    STATE(toggles)
}

// ---- what can be touched -------------------------------------------------------------------------------------------------------

void Selectable::Awake() {
    if (!targetGraphic) targetGraphic = GetComponent<Graphic>();
}
Ref<Image> Selectable::image() const {
    const bool known = targetGraphic.object() || !object;  // not before it has been active
    return As<Image>(known ? targetGraphic : GetComponent<Graphic>());
}
void Selectable::OnEnable() { Refresh(true); }
void Selectable::OnDisable() {
    if (auto s = EventSystem::current(); s && s->selected() == object) s->SetSelected({});  // or no later press would select it
    pressed_ = inside_ = chosen_ = false;
    DoStateTransition(SelectionState::Normal, true);
}
void Selectable::interactable(bool v) {
    if (v == interactable_) return;
    interactable_ = v;
    if (object && activeAndEnabled()) Refresh(false);
}
bool Selectable::IsInteractable() const { return interactable_ && CanvasGroup::InteractableAt(transform); }
SelectionState Selectable::state() const {
    if (!IsInteractable()) return SelectionState::Disabled;
    if (pressed_) return SelectionState::Pressed;
    return chosen_ ? SelectionState::Selected : inside_ ? SelectionState::Highlighted : SelectionState::Normal;
}
void Selectable::Refresh(bool instant) { DoStateTransition(state(), instant); }
void Selectable::OnFieldSet() {
    if (activeAndEnabled() && transition != Transition::Animation) Refresh(true);  // its animator has been told
}
void Selectable::OnDidApplyAnimationProperties() { OnFieldSet(); }

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    int i = int(state);
    if (transition == Transition::ColorTint && targetGraphic) {
        const Color* colors[] = {&normalColor, &highlightedColor, &pressedColor, &selectedColor, &disabledColor};
        targetGraphic->CrossFadeColor(*colors[i], instant ? 0 : fadeDuration, true);
    } else if (transition == Transition::SpriteSwap && image()) {
        const Ref<Sprite> sprites[] = {{}, highlightedSprite, pressedSprite, selectedSprite, disabledSprite};
        image()->overrideSprite(sprites[i]);
    } else if (transition == Transition::Animation) {
        object->Send("SetTrigger", EnumName(state));  // the animator's
    }
}

void Selectable::OnPointerDown(PointerEvent& e) {
    if (e.button != PointerButton::Left) return;
    if (auto s = EventSystem::current(); s && IsInteractable()) s->SetSelected(object);
    pressed_ = true;
    Refresh(false);
}
void Selectable::OnPointerUp(PointerEvent& e) {
    if (e.button == PointerButton::Left) {
        pressed_ = false;
        Refresh(false);
    }
}
void Selectable::OnPointerEnter(PointerEvent&) {
    inside_ = true;
    Refresh(false);
}
void Selectable::OnPointerExit(PointerEvent&) {
    inside_ = false;
    Refresh(false);
}
void Selectable::OnSelect() {
    chosen_ = true;
    Refresh(false);
}
void Selectable::OnDeselect() {
    chosen_ = false;
    Refresh(false);
}

// ---- buttons -------------------------------------------------------------------------------------------------------------------

void Button::Click() {
    if (activeAndEnabled() && IsInteractable()) onClick.Invoke();
}
void Button::OnPointerClick(PointerEvent& e) {
    if (e.button == PointerButton::Left) Click();
}
void Button::OnSubmit() { Click(); }

// ---- toggles -------------------------------------------------------------------------------------------------------------------

void Toggle::OnEnable() {
    Selectable::OnEnable();
    Show(true);
}
void Toggle::OnFieldSet() {
    Selectable::OnFieldSet();
    Show(true);
}
void Toggle::OnDestroy() { group({}); }
void Toggle::group(Ref<ToggleGroup> v) {  // also while it is hidden
    if (group_) group_->toggles.Remove(Ref(this));
    group_ = v;
    if (!group_) return;
    std::erase(group_->toggles, nullptr);  // who was never shown goes without a last hook
    group_->toggles.push_back(Ref(this));
}
void Toggle::Set(bool v, bool notify) {
    if (v == on_) return;
    if (!v && group_ && activeAndEnabled() && !group_->allowSwitchOff &&
        std::none_of(group_->toggles.begin(), group_->toggles.end(), [&](auto& t) { return t && t.get() != this && t->on_; }))
        return;  // one always stays on
    on_ = v;
    if (v && group_)
        for (auto& t : List<Ref<Toggle>>(group_->toggles))
            if (t && t.get() != this) t->Set(false, notify);
    Show(false);
    if (notify) onValueChanged.Invoke(v);
}
void Toggle::Show(bool instant) {
    if (graphic) graphic->CrossFadeAlpha(on_ ? 1 : 0, instant ? 0 : 0.1f, true);
}
void Toggle::OnPointerClick(PointerEvent& e) {
    if (e.button == PointerButton::Left) OnSubmit();
}
void Toggle::OnSubmit() {
    if (activeAndEnabled() && IsInteractable()) isOn(!on_);
}

}
