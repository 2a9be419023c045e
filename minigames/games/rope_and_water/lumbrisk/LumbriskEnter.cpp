#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/rope_and_water/lumbrisk/Balls.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelView.h"

using namespace engine;

DESCRIBE(Lumbrisk::LumbriskEnter, kits::LoggingEntry) {
    FIELDS(_lang)
    STATICS(lang, effectVolume)
    ALIAS(curLevelId, levelId)
    ALIAS(loaderAb, loader)
    ALIAS(m_gameMgr, gameObj)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(Lumbrisk::StaticPool, starter::TableHolder) {}
DESCRIBE(Lumbrisk::SoundMgr, kits::PooledSound) { VIEWS(Instance) }
DESCRIBE(Lumbrisk::PunctureColor) { FIELDS(centerColor, outColor) }
DESCRIBE(Lumbrisk::GameMgr, kits::BallLevels) {
    FIELDS(levelView, mainCamera, cameraInitPosY, inContainerRadius, outContainerRadius, punctureColorList, uvScale, thicknessScale,
           lineMat)
    STATE(ballNum, levelIndex, isSoftSuccess, isAgain)
    VIEWS(Instance)
    METHODS(SetInitStatus)
}
DESCRIBE(Lumbrisk::CamAdjust, Component) {
    STATE(scale)
    VIEWS(Instance)
    METHODS(UpdateCameraVision)
}

namespace Lumbrisk {

constexpr Vector2 Gravity(0, -30);

void LumbriskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    Physics2D::gravity(Gravity);
    Physics2D::continuous = false;                                            // a bar may be drawn through a wall, and shakes there
    Physics2D::IgnoreLayerCollision(LayerByName("L12"), LayerByName("L13"));  // balls lie in two layers
    LoadTemplate("dezororevo/lumbrisk/prefab/scene/gamemgr.prefab", [this](Ref<Template> root) {
        lang = _lang;
        BuildLevel(root);
        if (gameObj && !StaticPool::Get<LevelStatic>()->GetByKey(levelId)) NoSuchLevel();
    });
}

void LumbriskEnter::Reset() {
    if (Renew()) GameMgr::Instance()->SetInitStatus();
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void GameMgr::SetInitStatus() {
    auto row = StaticPool::Get<LevelStatic>()->GetByKey(LumbriskEnter::Instance()->levelId);
    if (!row) return;  // the entry has said so
    if (m_levelObj) {
        if (auto level = LevelCtrl::Instance(); !level->burstsAgain) {
            ballNum = level->recordBallNum;
            levelIndex = level->LevelIndex();
            isSoftSuccess = level->isSoftSuccess;
        }
        SoundMgr::Instance()->StopAllAudio();
        BallFac::Instance()->ClearAllBall();
        m_isReset = true;
    }
    Build(*row);
}

void GameMgr::LoadLevel(const std::string& name, std::function<void(Ref<Template>)> f) {
    LumbriskEnter::Instance()->LoadTemplate(Format("dezororevo/lumbrisk/prefab/level/{}.prefab", name), std::move(f));
}

void GameMgr::InitSceneData() {
    levelView->UpdateLevel();
    auto bigBalls = m_levelObj->GetComponentsInChildren<BigBallCtrl>();
    for (int i = 0, n = bigBalls.count(); i < n; ++i) bigBalls[i]->bornBallNum = initBallNum / n + (i + 1 == n ? initBallNum % n : 0);

    if (m_isReset && !isAgain) return LevelCtrl::Instance()->ResetLevel();
    if (isAgain) PlaceCamera(cameraInitPosY);
    if (auto spawner = m_levelObj->GetComponentInChildren<BallSpawner>()) spawner->StartBornBall(initBallNum);
    isAgain = false;
}

void GameMgr::PlaceCamera(float height) { mainCamera->transform->localPosition({0, height, mainCamera->transform->localPosition().z}); }

// ---- the screen's shape --------------------------------------------------------------------------------------------------------

constexpr float SCREEN_HEIGHT = 1280, SCREEN_WIDTH = 720;

void CamAdjust::UpdateCameraVision() {
    const float height = std::nearbyint(SCREEN_WIDTH / float(Screen::width) * float(Screen::height));
    scale = std::max(height, SCREEN_HEIGHT) / SCREEN_HEIGHT;
    auto camera = GetComponent<Camera>();
    (camera->orthographic ? camera->orthographicSize : camera->fieldOfView) *= scale;
}

}
