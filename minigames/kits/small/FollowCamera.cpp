#include "minigames/kits/small/FollowCamera.h"

DESCRIBE(kits::FollowCamera, engine::Component) {
    FIELDS(target, freazeX, freazeY, freazeZ, smoothTime, offset)
    STATE(xVelocity, yVelocity, zVelocity, oldPosition, startPosition, originePos)
    METHODS(SetTarget, SetFreezeX, ResetPosition, ShakeCam)
}

namespace kits {

void FollowCamera::LateUpdate() {
    if (!target) return;
    Vector3 aim = Aim();
    float step = Time::frameTime();
    oldPosition = transform->position();
    if (!freazeX) oldPosition.x = SmoothDamp(oldPosition.x, aim.x, xVelocity, smoothTime, step);
    if (!freazeY) oldPosition.y = SmoothDamp(oldPosition.y, aim.y, yVelocity, smoothTime, step);
    if (!freazeZ) oldPosition.z = SmoothDamp(oldPosition.z, aim.z, zVelocity, smoothTime, step);
    transform->position(oldPosition);
}

void FollowCamera::SetTarget(Ref<Transform> trans) {
    target = trans;
    if (trans) offset = transform->position() - trans->position();
}

void FollowCamera::ShakeCam(bool normalShake) {
    if (!Running(shake_)) originePos = transform->localPosition();
    StopRoutine(shake_);
    shake_ = StartRoutine(normalShake ? CameraShake(0.02f, 0.2f, 2) : CameraShake(0.04f, 0.4f, 3));
}

Routine FollowCamera::CameraShake(float duration, float magnitude, int times) {
    float period = duration / float(times);
    for (float t = 0; t < duration;) {
        float swing = std::sin(t / period * 360 * DegToRad) * magnitude * (1 - t / duration);
        transform->localPosition(originePos + Vector3(swing, swing, 0));
        t += Time::frameTime();
        co_await NextFrame();
    }
    transform->localPosition(originePos);
}

}
