#pragma once
#include "engine/ui/controls/controls.h"

// What reads the device itself every frame.
namespace Dravo::UI {
using namespace engine;

// One finger that turns the view. It must begin beside the UI and to the right of the movement stick's strip.
class SwipeOnScreen : public Component {
public:
    static constexpr int DefaultFingerId = -1;
    using OnMoveHandler = UiEvent<Vector2>;
    using OnMoveEndHandler = UiEvent<Vector2>;
    OnMoveHandler onMove;  // in screen widths, times `sensitive`
    OnMoveEndHandler onMoveEnd;
    float sensitive = 10;
    float rangeForbidden = 0.3f;  // of the screen's width, from the left
    int m_FingerId = DefaultFingerId;
    bool m_CanMove = false;  // of the mouse

    void MobileInput();
    void DeskopInput();
    void Update() override;
    void OnDisable() override;

private:
    bool ProcessFingers();
};

class GyroscopeInput : public Component {
public:
    using GetGyroscopeInput = Callback<void(float x, float y, float z)>;
    bool m_IsEnable = false;
    GetGyroscopeInput onGetGyroscopeInput;  // the angles turned in this frame, radians
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
};

class Zoomer : public Component {
public:
    using OnZoomEventHandler = Callback<void(Vector2 center, double delta)>;
    OnZoomEventHandler onZoom;
    void Update() override;
};

}
