#pragma once
#include "engine/draw/camera.h"

namespace Controller {
using namespace engine;

// Places, turns and glides the camera on its object.
class CameraController : public Component {
public:
    Ref<Camera> m_Camera;
    RoutineHandle m_MoveCoroutine;

    void SetPosition(float x, float y, float z);  // z of 0: stays as it is
    Vector2 GetPosition();
    void SetRotate(float x, float y, float z);
    void MoveTo(float x, float y, float fTime, Callback<void()> callBack);  // real seconds; stops an earlier move
    Routine Move(Vector3 pos, float fTime, Callback<void()> callBack);
    void Awake() override;
};

}
