/*
 * Turns pointer input and trigger contacts into events: typed ones that handlers are added to, and
 * named ones that go through EventManager. Where a value belongs to a name, SetData stores it
 * before EmitEvent, so that listeners can read it during the call. InputManager remembers the
 * pointer's last position from press to release and works out each frame's movement from it.
 */
#include "minigames/kits/race/Buttons.h"
#include "engine/data/named-events.h"
#include "engine/draw/screen.h"
#include "minigames/kits/race/Utilities.h"

using namespace engine;

DESCRIBE(race::Events) {
    CONSTANTS(GAME_STATE_CHANGED, INPUT_POINTER_DOWN, INPUT_POINTER_UP, INPUT_POINTER_MOVE, UI_OPTIONS_OPEN, UI_OPTIONS_CLOSE,
              UI_BUTTON_PAUSE, UI_BUTTON_SWITCH_AUDIO, UI_BUTTON_SWITCH_HAPTIC, UI_BUTTON_SELECTOR_QUALITY)
}
DESCRIBE(race::UIButton, Component) {
    FIELDS(PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, PointerClickDouble, PointerMove, eventName, altKey)
}
DESCRIBE(race::UIButtonSwitch, race::UIButton) {
    FIELDS(On, Off)
    STATE(state)
    VIEWS(State)
}
DESCRIBE(race::InputManager, Component) { STATE(isPointerDown, prevMousePos, mouseMoveDir) }
DESCRIBE(race::ColliderTriggerEventReceiver, Component) { FIELDS(layerMask, onTriggerEnter, onTriggerExit) }

namespace race {

void UIButton::OnPointerClick(PointerEvent& e) {
    // Handlers may let go of this button, and its fields are still needed after the first event.
    // The click count is read before any of them runs.
    Ref<UIButton> keep(this);
    int clicks = e.clickCount;
    PointerClick();
    if (!eventName.empty()) EventManager::EmitEvent(eventName);
    if (clicks == 2) PointerClickDouble();
}
void UIButton::Update() {
    auto system = EventSystem::current();
    if (!system || system->selected() != object) return;
    if (std::ranges::any_of(std::array{Key::Up, Key::Down, Key::Left, Key::Right}, Input::KeyDown)) PointerMove();
}

void UIButtonSwitch::State(bool v) {
    Ref<UIButtonSwitch> keep(this);
    state = v;
    if (state) On();
    if (!state) Off();
}
void UIButtonSwitch::OnPointerDown(PointerEvent&) {
    Ref<UIButtonSwitch> keep(this);
    PointerDown();
    // On or Off goes out here, before the named event, whose listeners then find the new state as
    // its data.
    State(!state);
    if (eventName.empty()) return;
    EventManager::SetData(eventName, state);
    EventManager::EmitEvent(eventName);
}

void InputManager::OnPointerDown(PointerEvent& e) {
    isPointerDown = true;
    prevMousePos = e.position;
    EventManager::EmitEvent(Events::INPUT_POINTER_DOWN);
}
void InputManager::OnPointerUp(PointerEvent&) {
    isPointerDown = false;
    EventManager::EmitEvent(Events::INPUT_POINTER_UP);
}
void InputManager::Update() {
    if (!isPointerDown) return;
    Vector2 now = Input::pointerPosition();
    // OnPointerDown set prevMousePos, so the first step counts from the press. On a screen of 1000
    // by 2000, 30 pixels to the right go out as 0.01. A resting finger sends zero.
    mouseMoveDir = now - Vector2(prevMousePos);
    prevMousePos = now;
    EventManager::SetData(Events::INPUT_POINTER_MOVE, mouseMoveDir / float(Screen::width + Screen::height));
    EventManager::EmitEvent(Events::INPUT_POINTER_MOVE);
}

void ColliderTriggerEventReceiver::OnTriggerEnter(Ref<Collider> other) {
    // The mask is held against the layer of the object that came in, not of this one.
    if (LayerMaskUtils::Includes(layerMask, other->object->layer)) onTriggerEnter(other);
}
void ColliderTriggerEventReceiver::OnTriggerExit(Ref<Collider> other) {
    if (LayerMaskUtils::Includes(layerMask, other->object->layer)) onTriggerExit(other);
}

}
