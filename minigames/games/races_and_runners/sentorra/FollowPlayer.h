#pragma once
#include "engine/core/engine.h"

namespace SentorraMiniGame {
using namespace engine;

// Moves the camera: behind the runner, beside a ropeway, and on to the track's end once the last wall is broken.
class FollowPlayer : public Component {
public:
    Ref<Transform> player, destionTarget;     // destionTarget: for scripts
    float xFollowSpeed = 20;                  // sideways; height and depth keep up at once
    Vector3 ropewayPosV3, rotateV3;           // on a ropeway: y is taken off its height; its angles
    Vector3 ropewayTargetOffset{0, 32, -32};  // the same, from the runner
    Vector3 targetPos, preAngleV3;            // preAngleV3: its angles behind the runner
    float orinXFollowSpeed = 0;
    bool startFollowPlayerMove = false, startFollowPlayerRopeway = false, isWaitArriveLast = false;

    void Awake() override;
    void Start() override { StartFollowPlayerMove(); }
    void LateUpdate() override;
    void StartFollowPlayerMove();
    void StartFollowPlayerRopeway();
    void StopFollowPlayerMove() { startFollowPlayerMove = false; }
    void StopFollowPlayerRopeway() { startFollowPlayerRopeway = false; }
    void StopFollow() { startFollowPlayerMove = startFollowPlayerRopeway = false; }
    void ResetCamera();
    void StartWaitArriveLastDestion(bool isSucceed);  // the level's result, once the camera is near the track's end
    void StopWaitArriveLastDestion();                 // the result now

private:
    Routine WaitArriveLast(bool isSucceed);
};

}
