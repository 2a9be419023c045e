#pragma once
#include "engine/ui/pointer.h"
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"

namespace Ambrosk {

// A pull with the finger: which way and how far, drawn as a line of at most MAX_LINE_DISTANCE.
class Pull : public Component {
public:
    Ref<LineRenderer> lineRenderer;
    Ref<Thrower> _curThrower;
    bool _isMouseDown = false;
    Vector3 _lastMousePos;  // where it began, on the screen
    Ref<Camera> mCamera;
    float mPower = 0, mAngle = 0;
    List<Vector3> points{{}, {}};  // the finger, and where it began

protected:
    void Begin(Vector3 finger);
    float Stretch(Vector3 finger);  // draws the line, and sets the power; its length
    void Release();                 // throws, if there was enough power
    void ClearLine() { lineRenderer->positionCount(0); }
};

// The area of the screen where the player aims: the javelin flies the way that the finger is drawn.
class ImgClick : public Pull {
public:
    float mCurDistance = 0, mLastDistance = -1;

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override;
};

// The same by mouse, for trying a figure's throws; it sets no aim.
class ClickController : public Pull {
public:
    void Start() override;
    void Update() override;
};

}
