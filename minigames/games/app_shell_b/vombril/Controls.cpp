// A figure that is steered by keys, as its template may say. Those of the game are not.
#include "engine/data/text.h"
#include "engine/ui/input.h"
#include "minigames/games/app_shell_b/vombril/APRController.h"
#include "minigames/games/app_shell_b/vombril/CameraMgr.h"

namespace VombrilEnter {

// Reaching is read in the air too, while walking and punching need the ground. It comes last
// because it looks at the punching flags that InputPunch has just set: a punch ends the reach of
// that arm in the same call.
void APRController::Controls() {
    if (!inAir) {
        InputMove();
        if (canPunch) {
            InputPunch(PunchType::Right, punchRight, punchingRight);
            InputPunch(PunchType::Left, punchLeft, punchingLeft);
        }
    }
    InputReach();
}
void APRController::ControlsStep() {
    InputTurn();
    if (ResetPose && !jumping) {
        Rest({BODY, UPPER_RIGHT_ARM, LOWER_RIGHT_ARM, UPPER_LEFT_ARM, LOWER_LEFT_ARM});
        ResetPose = false;
    }
    InputJump();
}

void APRController::InputMove() {
    const float ahead = Input::Axis(forwardBackward);
    const auto hips = Rigid(ROOT);
    if (forwardIsCameraDirection) {
        const float side = Input::Axis(leftRight);
        Vector3 way = hips->rotation() * Vector3(side, 0, ahead);
        way = Vector3(way.x, 0, way.z) * moveSpeed;
        // Keeps the present vertical speed, so that steering does not cancel a fall.
        way.y = hips->velocity().y;
        hips->velocity(Vector3::Lerp(hips->velocity(), way, 0.8f));
        // Sideways steps count as walking forward: ahead -0.5 gives -1, but side -0.5 alone gives
        // 0.5.
        Walk(ahead != 0 ? Sign(ahead) : std::abs(side));
    } else if (ahead != 0) Move(Sign(ahead), hips->transform->forward(), moveSpeed * std::abs(ahead));
    else Walk(0);
}

void APRController::InputPunch(PunchType type, const std::string& key, bool& punching) {
    const bool held = Input::KeyHeld(EnumFrom<Key>(Upper(key)).value_or(Key::None));
    // Only a change of the key goes on: pressing it draws the arm back, and letting go strikes.
    if (held == punching) return;
    punching = held;
    const float side = type == PunchType::Right ? 1 : -1;
    const Part upper = side > 0 ? UPPER_RIGHT_ARM : UPPER_LEFT_ARM, lower = side > 0 ? LOWER_RIGHT_ARM : LOWER_LEFT_ARM;
    if (held) {
        Pose(BODY, -0.15f, -0.15f * side);
        Pose(upper, {-0.62f * side, -0.51f, 0.02f, 1});
        Pose(lower, {1.31f * side, 0.5f, -0.5f * side, 1});
    } else {
        Pose(BODY, -0.15f, 0.15f * side);
        Pose(upper, 0.74f * side, 0.04f);
        Pose(lower, 0.2f * side, 0);
        // The body gets the same impulse as the hand, so the whole figure goes into the blow.
        for (const Part part : {side > 0 ? RIGHT_HAND : LEFT_HAND, BODY})
            Rigid(part)->AddForce(Root->transform->forward() * punchForce, ForceMode::Impulse);
        StartRoutine(Release(type));
    }
}
Routine APRController::Release(PunchType type) {
    // Leaves the arm stretched for a moment before it returns to rest.
    co_await Seconds(0.3f);
    if (type == PunchType::Right) Rest({UPPER_RIGHT_ARM, LOWER_RIGHT_ARM});
    else Rest({UPPER_LEFT_ARM, LOWER_LEFT_ARM});
}

void APRController::InputReach() {
    const float moved = Input::Axis("Mouse Y") * reachSensitivity * Time::frameTime();
    // Both pitches follow the pointer even while no arm reaches, so a new reach starts from the
    // height gathered so far.
    bodyPitch = Clamp(bodyPitch - moved, -0.9f, 0.9f);
    armPitch = Clamp(armPitch - moved, -1.2f, 1.2f);
    auto reach = [&](const std::string& axis, bool& used, bool punching, Part upper, Part lower, float side) {
        const bool asked = Input::Axis(axis) != 0 && !punching;
        // The joint drives are changed only when a reach starts or ends. At the end their strength
        // depends on balance, so a fallen figure goes limp again.
        if (asked != used) {
            used = asked;
            Drive({upper, lower}, asked ? armReachStiffness : balanced ? limbStrength : LIMP);
            Drive({BODY}, asked ? coreStrength : balanced ? limbStrength : LIMP);
        }
        if (!asked) return;
        Pose(BODY, bodyPitch, 0);
        Pose(upper, 0.74f * side, armPitch);
        Pose(lower, 0, 0);
    };
    reach(reachRight, reachRightAxisUsed, punchingRight, UPPER_RIGHT_ARM, LOWER_RIGHT_ARM, 1);
    reach(reachLeft, reachLeftAxisUsed, punchingLeft, UPPER_LEFT_ARM, LOWER_LEFT_ARM, -1);
}

void APRController::InputTurn() {
    const auto camera = CameraMgr::Instance()->camera;
    // The turn is the left factor, which makes it go round the world's up axis and not the
    // figure's own.
    if (forwardIsCameraDirection && camera) Rotate(camera->transform->forward());
    else rotateAngle = Quaternion::AngleAxis(Input::Axis(leftRight) * turnSpeed, Vector3::up) * rotateAngle;
}

void APRController::InputJump() {
    // True only in the step where the axis goes up, so holding the key gives one jump.
    const bool asked = Input::Axis(jump) > 0, pressed = asked && !jumpAxisUsed;
    jumpAxisUsed = asked;
    // For a figure off balance the press is spent on DeactivateRagdoll; a jump needs another
    // press.
    if (pressed && !balanced) DeactivateRagdoll();
    else if (pressed && !inAir && !isJumping) jumping = true;
    if (std::exchange(jumping, false)) {
        const auto hips = Rigid(ROOT);
        // The upward speed is set, not added, so the take-off does not depend on the vertical
        // speed before it. The horizontal speed is kept.
        hips->velocity({hips->velocity().x, jumpForce, hips->velocity().z});
        isJumping = true;
        timer = 0;
    }
    // inAir follows 0.2 s after the take-off, about ten steps of 0.02 s. Until then isJumping is
    // what refuses a second jump.
    if (isJumping && (timer += Time::fixedStep()) >= 0.2f) {
        isJumping = false;
        inAir = true;
    }
}

}
