#pragma once
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"

// Fingers and contacts as events that templates wire, or that listeners know by name (engine/data/named-events.h).
namespace race {
using namespace engine;

struct Events {
    static constexpr const char *GAME_STATE_CHANGED = "game_state_changed", *INPUT_POINTER_DOWN = "input_pointer_down",
                                *INPUT_POINTER_UP = "input_pointer_up", *INPUT_POINTER_MOVE = "input_pointer_move",
                                *UI_OPTIONS_OPEN = "ui_options_open", *UI_OPTIONS_CLOSE = "ui_options_close",
                                *UI_BUTTON_PAUSE = "ui_button_pause", *UI_BUTTON_SWITCH_AUDIO = "ui_button_switch_audio",
                                *UI_BUTTON_SWITCH_HAPTIC = "ui_button_switch_haptic",
                                *UI_BUTTON_SELECTOR_QUALITY = "ui_button_selector_quality";
};

// A button without looks of its own.
class UIButton : public Component {
public:
    Event<> PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, PointerClickDouble, PointerMove;
    std::string eventName;  // goes out with each click
    Key altKey = Key::None;

    void OnPointerEnter(PointerEvent&) override { PointerEnter(); }
    void OnPointerExit(PointerEvent&) override { PointerExit(); }
    void OnPointerDown(PointerEvent&) override { PointerDown(); }
    void OnPointerUp(PointerEvent&) override { PointerUp(); }
    void OnPointerClick(PointerEvent& e) override;
    void Update() override;  // the arrow keys, while it is selected
};

// One that each press turns on or off. Its name also goes out with the press, the new state beside it.
class UIButtonSwitch : public UIButton {
public:
    Event<> On, Off;
    bool state = false;

    bool State() const { return state; }
    void State(bool v);
    void OnPointerDown(PointerEvent&) override;
};

// Tells by name how a finger moves that went down on it, in parts of the screen's width and height together.
class InputManager : public Component {
public:
    bool isPointerDown = false;
    Vector3 prevMousePos;
    Vector2 mouseMoveDir;

    void OnPointerDown(PointerEvent& e) override;
    void OnPointerUp(PointerEvent&) override;
    void Update() override;
};

// Passes on what enters and leaves its trigger, from certain layers.
class ColliderTriggerEventReceiver : public Component {
public:
    int layerMask = 0;
    Event<Ref<Collider>> onTriggerEnter, onTriggerExit;

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

}
