#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/pointer.h"
#include "minigames/games/action/pembrovi/Toolbox.h"

namespace DezoroRevo::Pembrovi {

// Takes the finger anywhere on the screen. A drag steers; a tap names a place and leaves a ripple there.
class GameJoystickManager : public Component {
public:
    Ref<Transform> mBg, mDirection, mTouch;           // the ring, its arrow and its knob
    Callback<void(Vector3, Vector3)> DragAction;      // the drag's direction, and the arrow's angles
    Callback<void()> PointDownAction, PointUpAction;  // never called
    float _distance = 0;                              // of the water from the camera
    float mRadius = 30;                               // how far the knob goes, in pixels
    Vector2 direction;
    static inline float getAngle_angle = 0;  // the last one, in full
    Vector2 mStartPosition;
    float mDownTime = 0;
    Ref<Camera> _camera;
    bool _isDrag = false;  // this press has become one
    static inline Ref<GameJoystickManager> _instance;

    static Ref<GameJoystickManager> Instance() { return _instance; }
    Ref<Camera> moveCamera() const { return _camera; }
    void moveCamera(Ref<Camera> v);

    void Start() override;
    void OnDestroy() override;
    void OnDisable() override {
        if (mBg) ToRest();
    }  // the level may end under the finger
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    static float getAngle(Vector2 dir);  // 0 up, 90 right, to two decimals
    static float GetFloat2(float f) { return std::trunc(f * 100) / 100; }

private:
    void ToRest();
    Vector3 PlaceBelow(const Ref<Transform>& parent, Vector2 screenPoint) const;
    void ShowRipple(Vector2 place);

    Ref<Transform> _poolTransform;  // the parent of the ripples, which end by themselves
};

}
