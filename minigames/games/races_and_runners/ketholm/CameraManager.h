#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/ketholm/PlayerControl.h"

namespace Ketholm {

// Follows the player's racer, and sees the whole width of the road on tall screens too.
class CameraManager : public Component {
public:
    Ref<Camera> mCamera;
    Vector3 mInitPos;
    Quaternion mInitRot;
    Vector3 mFocusOffsetVec;  // from the racer

    void Awake() override;
    void OnDestroy() override;
    Ref<Camera> CameraObj() const { return mCamera ? mCamera : GetComponent<Camera>(); }
    void ResetCamera() { transform->SetPlace(mInitPos, mInitRot); }
    void CalcuOffsetVec(Ref<PlayerControl> player) { mFocusOffsetVec = transform->position() - player->transform->position(); }
    void LateUpdatePos(Ref<PlayerControl> player, float t);
};

}
