#pragma once
#include "engine/ui/input.h"

namespace Lumbrisk {
using namespace engine;

// Where the finger or mouse is, and what it does. The mouse is asked first.
class GameInputManager {
public:
    static bool IsTouchBegin() { return Input::ButtonDown(0) || Is(0, TouchPhase::Began); }
    static bool IsTouchMoveing() { return Input::ButtonHeld(0) || Is(0, TouchPhase::Moved); }
    static bool IsTouchEnd() { return Input::ButtonUp(0) || Is(0, TouchPhase::Ended); }
    static bool IsClickTouch() { return Input::ButtonUp(0) || (Input::touchCount() == 1 && Is(0, TouchPhase::Ended)); }
    static bool IsSingleDrag() { return Input::ButtonHeld(0) || (Input::touchCount() == 1 && Is(0, TouchPhase::Moved)); }
    static bool IsDoubleDrag() { return Input::touchCount() >= 2 && (Is(0, TouchPhase::Moved) || Is(1, TouchPhase::Moved)); }
    static bool IsTouchMoved() { return GetAxisX() != 0 || GetAxisY() != 0; }
    static bool IsTouchedUI();
    static Vector3 TouchPostion();
    static float GetAxisX() { return Input::Axis("Mouse X"); }
    static float GetAxisY() { return Input::Axis("Mouse Y"); }
    static float GetMouseScrollWheel() { return Input::Axis("Mouse ScrollWheel"); }

private:
    static bool Is(int touch, TouchPhase phase) { return touch < Input::touchCount() && Input::GetTouch(touch).phase == phase; }
};

}
