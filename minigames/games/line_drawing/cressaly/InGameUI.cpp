#include "minigames/games/line_drawing/cressaly/InGameUI.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "minigames/games/line_drawing/cressaly/WorldManager.h"

using namespace engine;

DESCRIBE(Cressaly::InGameUI, Component) {
    STATICS(Instance)
    FIELDS(mLevelTxt, mVictoryFx)
    METHODS(InitUI, PlayVictoryEffect)
}
DESCRIBE(Cressaly::CameraAdapter, Component) { FIELDS(mMainCamera) }

namespace Cressaly {

void InGameUI::InitUI(int levelID) {
    mLevelTxt->text(WorldManager::Instance->mEntry->Caption(levelID));
    mVictoryFx->SetActive(false);
}

void InGameUI::PlayVictoryEffect() {
    mVictoryFx->SetActive(true);
    for (auto& particles : mVictoryFx->GetComponentsInChildren<ParticleSystem>()) {
        particles->Clear();
        particles->Play();
    }
}

void CameraAdapter::Awake() {
    constexpr float Width = 720, Height = 1280;  // of the screen that the levels are made for
    const float height = std::round(Width / float(Screen::width) * float(Screen::height));
    if (height > Height) mMainCamera->fieldOfView *= height / Height;
}

}
