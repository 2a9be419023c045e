#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/casual/tqmossivar/GameManager.h"

namespace TQMossivar {

// A joystick that appears under the finger. On each axis it moves the hole by whole steps, one a frame.
class Rocker : public Component {
public:
    static inline bool bfinish = false;  // the level is over
    Ref<Camera> UI_camera;
    Vector3 vecPos, StartPos;               // the finger and the base, on the screen's plane in the world
    bool OnClick = false, bOnMove = false;  // it is held; there has been a touch
    float fradius = 10;                     // how far the knob goes
    Vector2 vecoffset;                      // of the pattern inside the hole

    void Start() override;
    void Update() override;
    void HoleSpeed(Vector3 point);
    void HoleMoveCW(Vector3 point, float speed);  // along x
    void HoleMoveLW(Vector3 point, float speed);  // along z, for the screen's y

private:
    void Show(bool on);
    void Move(int axis, Vector3 point, float speed);
    void Step(int axis, float gap, float speed);  // the ground isn't cut anew yet

    Ref<Transform> rocker;  // the knob
};

}
