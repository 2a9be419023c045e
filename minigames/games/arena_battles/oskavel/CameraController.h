#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/arena_battles/oskavel/GameDefine.h"

namespace Oskavel {

// Glides after its target, at the target's distance. It never turns.
class CameraController : public Component {
public:
    class IFocusTarget : public Component {
    public:
        virtual Vector3 GetFocusTargetPos() = 0;  // once a frame: it moves on with each call
        virtual float GetFocusTargetDis() = 0;
    };
    float FollowSmoothTime = 0.3f;
    Ref<IFocusTarget> mFocusTarget;

    Ref<Camera> CameraObj() const { return GetComponent<Camera>(); }
    void BindTarget(Ref<IFocusTarget> target) { mFocusTarget = target; }
    Vector3 GetScreenPoint(Vector3 world) const { return CameraObj()->WorldToScreenPoint(world); }

    void LateUpdate() override;

private:
    Vector3 mMovementVelocity;
};

}
