#include "framework/ui/input/SwipeOnScreen.h"

#include "engine/core/clock.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::SwipeOnScreen, Component) {
    CONSTANTS(DefaultFingerId)
    FIELDS(onMove, onMoveEnd, sensitive, rangeForbidden)
    STATE(m_FingerId, m_CanMove)
    METHODS(MobileInput, DeskopInput)
}
DESCRIBE(Dravo::UI::GyroscopeInput, Component) {
    FIELDS(onGetGyroscopeInput)
    STATE(m_IsEnable)
}
DESCRIBE(Dravo::UI::Zoomer, Component) { FIELDS(onZoom) }

namespace Dravo::UI {

void SwipeOnScreen::Update() {
    REPLACEABLE(Update);
    MobileInput();
}
void SwipeOnScreen::MobileInput() {
    REPLACEABLE(MobileInput);
    if (ProcessFingers()) return;
    m_FingerId = DefaultFingerId;  // it vanished without an end; another may begin in this very frame
    ProcessFingers();
}
void SwipeOnScreen::OnDisable() {  // it may miss the end of the touch, and take the next one for the same
    m_FingerId = DefaultFingerId;
    m_CanMove = false;
}
bool SwipeOnScreen::ProcessFingers() {
    REPLACEABLE(ProcessFingers);
    float width = float(Screen::width);
    bool handled = false;
    for (auto& touch : List<Touch>(Input::touches())) {
        bool tracked = touch.fingerId == m_FingerId;
        if (touch.phase == TouchPhase::Began) {
            if (m_FingerId != DefaultFingerId || IsPointerOverUI(touch.fingerId) || touch.position.x <= rangeForbidden * width) continue;
            m_FingerId = touch.fingerId;
        } else if (!tracked) continue;
        else if (touch.phase == TouchPhase::Moved) onMove.Invoke(touch.delta * sensitive / width);
        else if (touch.phase >= TouchPhase::Ended) {
            onMoveEnd.Invoke({});
            m_FingerId = DefaultFingerId;
        }
        handled = true;
    }
    return handled;
}

void SwipeOnScreen::DeskopInput() {
    REPLACEABLE(DeskopInput);
    float width = float(Screen::width);
    if (Input::ButtonDown(0)) {
        if (IsPointerOverUI()) return;
        m_CanMove = Input::pointerPosition().x > rangeForbidden * width;
    }
    if (Input::ButtonUp(0)) {
        m_CanMove = false;
        onMoveEnd.Invoke({});
    }
    Vector2 moved{Input::Axis("Mouse X"), Input::Axis("Mouse Y")};
    if ((moved.x != 0 || moved.y != 0) && Input::ButtonHeld(0) && m_CanMove) onMove.Invoke(moved * sensitive / width);
}

void GyroscopeInput::OnEnable() {
    REPLACEABLE(OnEnable);
    Input::gyroEnabled(true);
    m_IsEnable = true;
}
void GyroscopeInput::OnDisable() {
    REPLACEABLE(OnDisable);
    Input::gyroEnabled(false);
    m_IsEnable = false;
}
void GyroscopeInput::Update() {
    REPLACEABLE(Update);
    if (!m_IsEnable) return;
    Vector3 turned = Input::rotationRate() * Time::frameTime();
    onGetGyroscopeInput.Try(turned.x, turned.y, turned.z);
}

void Zoomer::Update() {
    REPLACEABLE(Update);
    if (Input::wheel() == 0 || !onZoom) return;
    Vector2 center;
    UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform), Input::pointerPosition(), {}, center);
    onZoom(center, Input::wheel());
}

}
