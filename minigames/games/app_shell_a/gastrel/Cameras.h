#pragma once
#include "minigames/kits/shell_a/Ghost.h"

namespace GastrelEnter {
using namespace engine;

// Follows the runner along the course. Its offset grows with the stack.
class CameraFollow : public shella::MonoSingleton<CameraFollow> {
public:
    float move_speed = 2;
    Ref<Transform> follow_target;
    Vector3 follow_offset;

    static Ref<CameraFollow> Get() { return instance; }
    void LateUpdate() override;

private:
    Vector3 current_vel;
    std::optional<float> pitch_;  // of the camera, as in the template
};

// Follows it sideways, but only within zones.
class CameraFollowX : public shella::MonoSingleton<CameraFollowX> {
public:
    float move_speed = 2;
    Ref<Transform> follow_target;
    Vector3 follow_offset;
    bool isOpen = false;

    static Ref<CameraFollowX> Get() { return instance; }
    void LateUpdate() override;

private:
    Vector3 current_vel;
};

// Such a zone.
class TriggerCamFollowX : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

class CameraMove : public Component {};  // was to shake the camera; nothing does

// Leaves images behind the sliding runner.
class Ghost : public shella::Ghost {
    bool Slides() const override;
};

}
