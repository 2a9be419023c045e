#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/glenthor/GamePanel.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"

using namespace engine;

DESCRIBE(Glenthor::GameState) { VALUES(Ready, Gaming, Win, Fail) }
DESCRIBE(Glenthor::GlenthorManager, Component) {
    FIELDS(gameCamera, playerController, midFowllow, camTarget, endPoint, gamePanel, LQuaternion, RQuaternion)
    STATE(gameState, _y, GlenthorStateEvent, totalLength, p, wind, isEnd, gameCameraParnet, RotateL, RotateR, backZero, isQuit)
    VIEWS(Instance, IsInitialized, GameState)
    METHODS(InitGameManager, OutBtnQuit, IsInView, GameCameraViewChange, ChangeCameraZToPlayer, CamDoRotate, PlayWind, Win, Fail)
}
DESCRIBE(Glenthor::FixMobileDepth, Component) {}

namespace Glenthor {

constexpr float RigHeight = 8, RunUp = 40 /* of the path lies behind the finish */, ShadowsUpTo = 30;

void GlenthorManager::InitGameManager(int level, Ref<TextAsset> LangText) {
    gamePanel->InitLevel(level, LangText);
    gameState = GameState::Ready;
    LevelPropInfo::Instance()->InitPropPos(level);
    const auto course = RoadManager::Instance();
    course->InitAllRoadSkinAndBrokenRoad(level);
    playerController->InitPlayer(level);
    if (!midFowllow->splineComputer) midFowllow->splineComputer = course->SplineComputer();
    totalLength = midFowllow->splineComputer->Length() - RunUp;
}

void GlenthorManager::Start() {
    wind = gameCamera->GetComponentInChildren<ParticleSystem>();
    gameCameraParnet = gameCamera->transform->parent();
    GameState(GameState::Ready);
    isEnd = false;
    _y = RigHeight;
    QualitySettings::shadowDistance = ShadowsUpTo;  // the entry puts it back
}

// ---- the run -------------------------------------------------------------------------------------------------------------------

void GlenthorManager::Update() {
    if (gameState == GameState::Ready && Input::ButtonDown() && !IsPointerOverUI()) StartRun();
    if (gameState != GameState::Ready) {
        midFowllow->GetCurrentLength();
        p = std::min(midFowllow->currentlength / totalLength, 1.f);
        gamePanel->FillProcess(p);
    }
    if (Input::KeyDown(Key::A)) {
        const auto camera = gameCamera->transform;
        Tweens::RotateTo(camera, Quaternion::Euler(0, -15, 0) * camera->rotation(), 0.1f);
    }
}

void GlenthorManager::StartRun() {
    GameState(GameState::Gaming);
    playerController->animator->CrossFadeSeconds("run", 0.1f);
    midFowllow->SetMoveSpeedMult(1);
    M_Kit::NewDelay(this, 2, [runner = playerController] { runner->iSStart = true; });
}

void GlenthorManager::GameState(Glenthor::GameState v) {
    gameState = v;
    GlenthorStateEvent(v);
    if (v == GameState::Win) Win();
    if (v == GameState::Fail) Fail();
    M_Kit::NewDelay(this, 1.5f, {this, &GlenthorManager::TellResult});
}

void GlenthorManager::TellResult() {
    const auto entry = GlenthorEnter::Instance();
    const bool won = gameState == GameState::Win;
    if (entry->isEnd || (!won && gameState != GameState::Fail)) return;
    MyMusicController::Instance->StopAllSound();
    if (won) entry->Success();
    else entry->Lose();
}

void GlenthorManager::Win() {
    if (std::exchange(isEnd, true)) return;
    LogInfo("win");
    const auto camera = gameCamera->transform;
    camera->SetParent(endPoint);
    Tweens::LocalMoveTo(camera, {0, 3, 3}, 2);
    Tweens::LocalRotateTo(camera, Quaternion(), 2);
    PlaySound("win");
}

void GlenthorManager::Fail() {
    if (std::exchange(isEnd, true)) return;
    PlaySound("lose");
    StopSound("slide");
}

void GlenthorManager::OutBtnQuit() {
    playerController->PlayerQuit();
    midFowllow->SetMoveSpeedMult(0);
    gameState = GameState::Fail;
    MyMusicController::Instance->StopAllSound();
    isQuit = true;
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

// In every frame, as the runner moves in every frame: following in the physics steps would make him tremble.
void GlenthorManager::LateUpdate() {
    if (gameState != GameState::Ready && gameState != GameState::Gaming) return;
    const auto rig = gameCameraParnet;
    const float share = Clamp01(Time::frameTime() * 5);
    Vector3 target = camTarget->position();
    target.y = playerController->transform->position().y + _y;
    if (!playerController->isOnGround && !playerController->isSlide) target.y = (target.y + rig->position().y) / 2;
    rig->rotation(Quaternion::Lerp(rig->rotation(), camTarget->rotation(), share));
    rig->position(Vector3::Lerp(rig->position(), target, share));
}

bool GlenthorManager::IsInView(Vector3 worldPos) const {
    const auto eye = gameCamera->transform;
    const Vector3 seen = gameCamera->WorldToViewportPoint(worldPos);
    return Vector3::Dot(eye->forward(), worldPos - eye->position()) > 0 && seen.x >= -0.5f && seen.x <= 1.5f && seen.y >= -0.5f &&
           seen.y <= 1;
}

void GlenthorManager::TurnCamera(Quaternion to) {
    Tweens::KillTarget(gameCamera->transform);
    Tweens::LocalRotateTo(gameCamera->transform, to, 1);
}

void GlenthorManager::CamDoRotate(const std::string& dir) {
    if (dir == "L" && !RotateL) {
        TurnCamera(LQuaternion->localRotation());
        RotateL = RotateR = true;
        backZero = false;
    } else if (dir == "R" && !RotateR) {
        TurnCamera(RQuaternion->localRotation());
        RotateL = false;
        RotateR = true;
        backZero = false;
    } else if (dir == "Z" && !backZero) {
        TurnCamera({});
        RotateL = RotateR = false;
        backZero = true;
    }
}

void GlenthorManager::PlayWind(bool isPlay) {
    LogInfo(Format("PlayWind{}", isPlay ? "True" : "False"));
    if (isPlay) {
        LogInfo("PlayWind2");
        wind->Play();
    } else if (wind->isPlaying()) {
        LogInfo("PlayWind3");
        wind->Stop();
        LogInfo(Format("PlayWind4{}", wind->isPlaying() ? "True" : "False"));
    }
}

}
