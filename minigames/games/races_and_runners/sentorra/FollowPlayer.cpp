#include "minigames/games/races_and_runners/sentorra/FollowPlayer.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::FollowPlayer, Component) {
    FIELDS(player, xFollowSpeed, ropewayPosV3, rotateV3, ropewayTargetOffset)
    STATE(destionTarget, targetPos, preAngleV3, orinXFollowSpeed, startFollowPlayerMove, startFollowPlayerRopeway, isWaitArriveLast)
    METHODS(StartFollowPlayerMove, StartFollowPlayerRopeway, StopFollowPlayerMove, StopFollowPlayerRopeway, StopFollow, ResetCamera,
            StartWaitArriveLastDestion, StopWaitArriveLastDestion)
}

namespace SentorraMiniGame {

void FollowPlayer::Awake() {
    orinXFollowSpeed = xFollowSpeed;
    preAngleV3 = transform->eulerAngles();
}

void FollowPlayer::StartFollowPlayerMove() {
    startFollowPlayerRopeway = false;
    startFollowPlayerMove = true;
    transform->eulerAngles(preAngleV3);
}
void FollowPlayer::StartFollowPlayerRopeway() {
    startFollowPlayerMove = false;
    startFollowPlayerRopeway = true;
    transform->eulerAngles(rotateV3);
}
void FollowPlayer::ResetCamera() {
    StopAllRoutines();
    StopFollow();
    xFollowSpeed = orinXFollowSpeed;
}

void FollowPlayer::LateUpdate() {
    if (startFollowPlayerMove) {
        targetPos = Game()->targetCameraPos + player->position();
        const float x = Vector3::MoveTowards(transform->position(), targetPos, xFollowSpeed * Time::frameTime()).x;
        transform->position({x, targetPos.y, targetPos.z});
    } else if (startFollowPlayerRopeway) {
        targetPos = ropewayTargetOffset + player->position();
        const float car = player->parent()->parent()->parent()->position().y;
        transform->position({0, ropewayTargetOffset.y + car - 9 - ropewayPosV3.y, targetPos.z});
    }
}

void FollowPlayer::StartWaitArriveLastDestion(bool isSucceed) {
    isWaitArriveLast = true;
    StartRoutine(WaitArriveLast(isSucceed));
}
void FollowPlayer::StopWaitArriveLastDestion() {
    isWaitArriveLast = false;
    StopFollow();
}
Routine FollowPlayer::WaitArriveLast(bool isSucceed) {
    while (isWaitArriveLast && transform->position().z < Game()->lastPosZ - 50) co_await NextFrame();
    isWaitArriveLast = false;
    StopFollow();
    Game()->CheckLevelSucceed(isSucceed, 0);
}

}
