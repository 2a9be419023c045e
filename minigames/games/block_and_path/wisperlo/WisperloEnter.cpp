#include "minigames/games/block_and_path/wisperlo/WisperloEnter.h"
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/wisperlo/GameMgr.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Wisperlo::WisperloEnter, kits::LoggingEntry) {
    ALIAS(curLevelId, levelId)
    ALIAS(loaderAb, loader)
    ALIAS(m_gameMgr, gameObj)
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
    METHODS(Success)
}

namespace Wisperlo {

void WisperloEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    Physics::IgnoreLayerCollision(LayerByName("L13"), LayerByName("Default"), true);
    QualitySettings::level = 4;
    QualitySettings::antiAliasing = 8;
    QualitySettings::shadowDistance = 150;
    QualitySettings::shadows = ShadowQuality::All;
    QualitySettings::shadowResolution = ShadowResolution::VeryHigh;
    TinyStaticData::TinyLang::Load(loader, "wisperlo");
    LoadTemplate("dezororevo/wisperlo/prefab/scene/gamemgr.prefab", [this](Ref<Template> root) {
        BuildLevel(root);
        if (!gameObj) return;
        state = tq::GAME_STATE::LOADING;  // until the boards stand
        PlayOnceBuilt(false);
    });
}

void WisperloEnter::PlayOnceBuilt(bool isReset) {
    auto play = [this] {
        if (!reported()) state = tq::GAME_STATE::PLAYING;
    };
    GameMgr::Instance()->SetInitStatus(play, isReset);
}

void WisperloEnter::Reset() {
    if (!open()) return;
    if (!gameObj && reported()) return LoggingEntry::Reset();  // its loading was given up
    LogInfo("Reset");
    if (!gameObj) return;
    const auto before = state;
    NextAttempt();
    state = before;  // until the boards stand again
    GameMgr::Instance()->StopSuccess();
    GameMgr::Instance()->ResetGame();
    PlayOnceBuilt(true);
}

void WisperloEnter::Fail() {
    if (gameObj && !reported()) {
        GameMgr::Instance()->StopSuccess();
        GameMgr::Instance()->StopGame();
    }
    Report(false, "Fail");
}

void WisperloEnter::Success() {
    if (gameObj && !reported()) GameMgr::Instance()->StopSuccess();
    Report(true, "Success");
}

}
