#include "minigames/games/app_shell_a/gastrel/Cameras.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"

DESCRIBE(GastrelEnter::CameraFollow, engine::Component) {
    FIELDS(move_speed, follow_target, follow_offset)
    METHODS(Get)
}
DESCRIBE(GastrelEnter::CameraFollowX, engine::Component) {
    FIELDS(move_speed, follow_target, follow_offset, isOpen)
    METHODS(Get)
}
DESCRIBE(GastrelEnter::TriggerCamFollowX, engine::Component) {}
DESCRIBE(GastrelEnter::CameraMove, engine::Component) {}
DESCRIBE(GastrelEnter::Ghost, shella::Ghost) {}

namespace GastrelEnter {

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void CameraFollow::LateUpdate() {
    if (!follow_target) return;
    const Vector3 to = follow_target->position();
    transform->position(Vector3::SmoothDamp(transform->position(), {0, to.y + follow_offset.y, to.z + follow_offset.z}, current_vel,
                                            1 / move_speed, Time::frameTime()));

    // The camera looks up to a runner whose stack would lift him out of the picture.
    constexpr float Highest = 17;  // degrees above its middle
    const auto eye = GetComponentInChildren<Camera>();
    if (!eye) return;
    Vector3 turn = eye->transform->localEulerAngles();
    if (!pitch_) pitch_ = turn.x;
    const Vector3 runner = to + Vector3(0, follow_offset.y, 0) - eye->transform->position();
    turn.x = std::min(*pitch_, std::atan2(-runner.y, runner.z) * RadToDeg + Highest);
    eye->transform->localEulerAngles(turn);
}

void CameraFollowX::LateUpdate() {
    if (!isOpen || !follow_target) return;
    transform->localPosition(Vector3::SmoothDamp(transform->localPosition(), {follow_target->position().x + follow_offset.x, 0, 0},
                                                 current_vel, 1 / move_speed, Time::frameTime()));
}

void TriggerCamFollowX::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == "Player") CameraFollowX::instance->isOpen = true;
}
void TriggerCamFollowX::OnTriggerExit(Ref<Collider> other) {
    if (other->object->tag == "Player") CameraFollowX::instance->isOpen = false;
}

bool Ghost::Slides() const { return PlayerControl::instance->moveBoolIng; }

}
