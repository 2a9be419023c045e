#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "engine/ui/pointer.h"

namespace Ferrocand {
using namespace engine;

// The pad on which the player scribbles a wheel. A finished stroke goes, thinned, to the wheel builder (TireCreate), through the
// static members: the pad asks it to clear the old wheels, it builds the new ones and asks the pad to clear the line.
class Drawline : public Component {
public:
    Ref<Camera> UI_camera;
    Vector3 vecdrawPos;               // where the finger is on the pad, in the world
    Vector3 lastPos;                  // where the line got its last point
    static List<Vector3> linesPoint;  // the thinned stroke, in the pad's own units
    static float fpoint;              // its length
    Ref<LineRenderer> line;
    Ref<RectTransform> rect;
    static bool touchout;   // build wheels now
    static bool clearline;  // first remove the old ones
    static bool ondraw;     // a stroke is in progress
    bool outbound = false;  // the finger has left the pad
    List<Vector3> corner;   // bottom left, top left, top right, bottom right
    Vector2 inshiwei;       // where the finger was when the scratching began
    bool isyin = false;     // it scratches
    float isjishi = 0;      // for so long

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

private:
    Vector3 OnPad(Vector2 screenPoint) const;
    void Scratch(Vector2 finger);
    void StopScratching();
    void ClearLine();
    void Thin();
};

}
