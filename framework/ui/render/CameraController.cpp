#include "framework/ui/render/CameraController.h"

#include "engine/core/clock.h"

using namespace engine;

DESCRIBE(Controller::CameraController, Component) {
    STATE(m_Camera, m_MoveCoroutine)
    METHODS(SetPosition, GetPosition, SetRotate, MoveTo)
    METHOD(Move, [](Ref<Self> self, Vector3 pos, float fTime, const Callback<void()>& callBack) {
        return std::make_shared<Routine>(self->Move(pos, fTime, callBack));
    })
}

namespace Controller {

void CameraController::Awake() {
    REPLACEABLE(Awake);
    m_Camera = GetComponent<Camera>();
}
void CameraController::SetPosition(float x, float y, float z) {
    REPLACEABLE(SetPosition, x, y, z);
    transform->position({x, y, z == 0 ? transform->position().z : z});
}
Vector2 CameraController::GetPosition() {
    REPLACEABLE(GetPosition);
    return transform->position();
}
void CameraController::SetRotate(float x, float y, float z) {
    REPLACEABLE(SetRotate, x, y, z);
    transform->rotation(Quaternion::Euler(x, y, z));
}
void CameraController::MoveTo(float x, float y, float fTime, Callback<void()> callBack) {
    REPLACEABLE(MoveTo, x, y, fTime, callBack);
    StopRoutine(m_MoveCoroutine);
    auto move = StartRoutine(Move({x, y, transform->position().z}, fTime, callBack));
    if (Running(move)) m_MoveCoroutine = move;  // else it is over, and its callback may have begun another
}

Routine CameraController::Move(Vector3 pos, float fTime, Callback<void()> callBack) {
    REPLACEABLE_ROUTINE(Move, pos, fTime, callBack);
    const auto clock = mark().guests() ? Time::playTime : Time::realTime;  // a mini-game's own stands in its pause
    double startTime = clock();
    Vector3 start = transform->position();
    while (true) {
        float passed = float(clock() - startTime);
        transform->position(Vector3::Lerp(start, pos, fTime != 0 ? passed / fTime : 1));
        if (passed >= fTime) break;
        co_await NextFrame();
    }
    callBack.Try();  // may start the next move
}

}
