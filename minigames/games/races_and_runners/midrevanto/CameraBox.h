#pragma once
#include "minigames/games/races_and_runners/midrevanto/App.h"

namespace MiDrevanto {

// The views of a run: where the camera looks, seen from the hero, and for the last three where it stands in its rig.
struct CameraPointCfg {
    static constexpr float duration = 1;  // of a change, at rate 1
    static constexpr Vector3 DefaultPos{0, 1, 0}, LeftWallPos{1, 0.67f, 0}, RightWallPos{-1, 0.67f, 0}, EndingPos{0, 1.78f, 1},
        BossPos{0.2f, 2.7f, 1}, ResultPos{0, 1.25f, 0};
    static constexpr Vector3 CameraEndPos{1.5f, 6, -6.5f}, CameraBattleBossPos{2, 2.2f, -6.5f}, CameraResultBossPos{0, 4, -8};
};

// The rig above the camera. It follows the hero, and the camera looks at a point that moves with him.
class CameraBox : public Component {
public:
    Vector3 mainCameraDefaultPos{0, 15, -8};
    Ref<Transform> camera;
    Ref<Transform> target, cameraPoint;  // both: the point
    Vector3 targetPos, cameraTargetPos;  // where the point and the camera are on their way to
    float m_timer = CameraPointCfg::duration, ratio = 1;
    bool isCameraChange = false;  // the camera moves too
    bool isPlaying = false;
    bool followHero = false;  // these three are kept without effect
    float offsetX = 0, lerp_t = 0;

    void LateUpdate() override;
    void Init(Ref<Transform> point);
    void Reset();
    void BackToRoad(float scale) { Change(CameraPointCfg::DefaultPos, scale); }
    void HeroJumpToLeft(float scale) { Change(CameraPointCfg::LeftWallPos, scale); }
    void HeroJumpToRight(float scale) { Change(CameraPointCfg::RightWallPos, scale); }
    void HeroReachEnd(float scale) { Change(CameraPointCfg::EndingPos, scale, CameraPointCfg::CameraEndPos); }
    void HeroFightBoss(float scale) { Change(CameraPointCfg::BossPos, scale, CameraPointCfg::CameraBattleBossPos); }
    void EndingBack(float scale) { Change(CameraPointCfg::ResultPos, scale, CameraPointCfg::CameraResultBossPos); }
    void SetOffset(float) {}

private:
    void Change(Vector3 point, float scale, std::optional<Vector3> cameraPlace = {});
};

}
