#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "minigames/games/component_games/vosarnovel/VoSarnovelEnter.h"

namespace DezoroRevo::VoSarnovel {
inline namespace UI {

// Sees more of the world on tall screens, and turns after the vehicles.
class CameraMgr : public TrelmMonoSingleton {
public:
    Ref<Camera> camMain;
    float defaultFov = 60, curFov = 60, camRatio = 1;
    Ref<Transform> target;
    bool isRunning = false;
    Quaternion defaultQua;
    float defaultXEuler = 5;
    Vector3 firstPlace;
    Tween fovTween;

    void FollowTran(Ref<Transform> tran) { target = tran; }
    void DoFov(float v, float d);
    void BackFov(float d) { DoFov(60, d); }
    void ToFirstPlace();  // and view: where the player has moved and zoomed to, a lesson may lie out of sight
    void Sync2DSize() {}
    void TranFrom2DTo3D() { isRunning = true; }
    void TranFrom3DTo2D();
    void TranFrom3DTo2DFast();

    void Awake() override;
    void LateUpdate() override;
};

}
}
