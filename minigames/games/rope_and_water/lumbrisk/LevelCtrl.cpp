#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"
#include "minigames/games/rope_and_water/lumbrisk/Containers.h"
#include "minigames/games/rope_and_water/lumbrisk/Hazards.h"
#include "minigames/games/rope_and_water/lumbrisk/RopeController.h"

using namespace engine;

DESCRIBE(Lumbrisk::RopeGroupCtrl, Component) { FIELDS(ropeControllerList) }
DESCRIBE(Lumbrisk::LevelCtrl, Component) {
    FIELDS(cameraPosYList, m_ropeGroupCtrlList, tutorDangerObj, moveTime)
    STATE(isActionCheck, isCanDraw, isSoftSuccess, inContainerNum, recordBallNum)
    VIEWS(Instance)
    METHODS(PullRopeCallback, IsHaveFunctionDoor, SetTutorDangerStatus, LevelIndex, MoveCamera, ResetLevel)
}

namespace Lumbrisk {

constexpr float ReplayDelay = 1;

void LevelCtrl::Start() {
    m_bigBallNum = GetComponentsInChildren<BigBallCtrl>().count();
    ShowRope();
}

void LevelCtrl::OnDestroy() {
    m_moveTween.Kill();
    m_delayTween.Kill();
    SingletonMonoBehavior::OnDestroy();
}

void LevelCtrl::ShowRope() { Ropes()[m_ropeIndex]->object->SetActive(true); }

void LevelCtrl::PullRopeCallback() {
    if (++m_ropeIndex < Ropes().count()) ShowRope();
    else MainCtxEvtManager::PubEvt(MainEventDefine::BALL_LATCH_HIDE, m_cameraIndex);
}

bool LevelCtrl::IsHaveFunctionDoor() const {
    return std::ranges::any_of(GetComponentsInChildren<FunctionDoor>(),
                               [this](auto& door) { return door->doorType == EnumDoorType::kMultiply && door->index > m_cameraIndex; });
}

void LevelCtrl::SetTutorDangerStatus(bool val) {
    if (tutorDangerObj) tutorDangerObj->SetActive(val);
}

void LevelCtrl::Update() {
    if (!isActionCheck || m_end || (m_noActionTime += Time::frameTime()) < m_checkActionTime) return;
    m_noActionTime = 0;
    const bool enough = inContainerNum >= GameMgr::Instance()->curLevelTargetNum;
    if (!enough && BallFac::Instance()->BallsHaveMove()) return;
    const bool allBurst = m_bigBallNum < 1 || isSoftSuccess;
    if (enough || (allBurst && inContainerNum >= 1 && IsHaveFunctionDoor())) MoveCamera();
    else Lose();
}

bool LevelCtrl::Decide() {
    isActionCheck = false;
    return !std::exchange(m_end, true);
}

void LevelCtrl::Lose() {
    if (!Decide()) return;
    SoundMgr::Instance()->PlayAudio(LostSound);
    GameMgr::Instance()->isAgain = true;
    LumbriskEnter::Instance()->Fail();
}

// ---- stages --------------------------------------------------------------------------------------------------------------------

// Where a taller screen shows more, the camera moves less.
float LevelCtrl::CameraHeight() const {
    const float top = GameMgr::Instance()->cameraInitPosY;
    return m_cameraIndex < 1 ? top : top - (top - cameraPosYList[m_cameraIndex - 1]) / CamAdjust::Instance()->scale;
}

void LevelCtrl::MoveCamera() {
    isActionCheck = false;
    if (m_cameraIndex >= cameraPosYList.count()) return;
    ++m_cameraIndex;
    burstsAgain = false;
    m_ropeIndex = 0;
    ShowRope();
    recordBallNum = std::exchange(inContainerNum, 0);
    isCanDraw = false;
    m_moveTween = Tweens::LocalMoveY(GameMgr::Instance()->mainCamera->transform, CameraHeight(), moveTime).OnComplete([self = Ref(this)] {
        self->isCanDraw = true;
    });
}

void LevelCtrl::ResetLevel() {
    auto game = GameMgr::Instance();
    m_cameraIndex = game->levelIndex;
    recordBallNum = game->ballNum;
    if (m_cameraIndex == 1 && game->isSoftSuccess) return BurstAgain();
    if (m_cameraIndex == 0) {
        if (auto spawner = GetComponentInChildren<BallSpawner>()) spawner->StartBornBall(game->initBallNum);
        return;
    }
    game->PlaceCamera(CameraHeight());
    for (int i = 0; i < m_cameraIndex; ++i) m_ropeGroupCtrlList[i]->object->SetActive(false);
    for (auto& cup : GetComponentsInChildren<InContainerTrigger>()) {
        if (cup->index != m_cameraIndex) continue;
        auto spawner = cup->transform->parent()->object->AddComponent<BallSpawner>();
        return spawner->StartBornBall(game->ballNum, cup->bornTran ? cup->bornTran : spawner->transform);
    }
}

// The balls of the second stage came out of big ones: they do so again.
void LevelCtrl::BurstAgain() {
    SetTutorDangerStatus(false);
    m_cameraIndex = 0;
    isSoftSuccess = burstsAgain = true;
    m_delayTween = Tweens::DelayedCall(
        ReplayDelay, [self = Ref(this)] { self->isActionCheck = true; }, true);
    GameMgr::Instance()->PlaceCamera(CameraHeight());
    for (auto& ball : GetComponentsInChildren<BigBallCtrl>()) ball->isNeedExplode = true;
    for (auto& obstacle : GetComponentsInChildren<ObstacleCtrl>()) obstacle->SetColliderStatus(false);
    MainCtxEvtManager::PubEvt(MainEventDefine::BIG_BALL_EXPLODE, {});
    m_ropeGroupCtrlList[0]->object->SetActive(false);
}

}
