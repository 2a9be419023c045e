/*
 * Opens, restarts and ends a level. Open applies the settings and loads the texts, then the game's
 * template; play starts only when GameMgr calls back from SetInitStatus. Reset goes through the
 * same callback with the existing GameMgr.
 */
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
        // BuildLevel may leave no game object, and then there is no GameMgr to set up.
        if (!gameObj) return;
        StillLoads();  // until the boards stand
        PlayOnceBuilt(false);
    });
}

void WisperloEnter::PlayOnceBuilt(bool isReset) {
    GameMgr::Instance()->SetInitStatus([this] { Plays(); }, isReset);
}

void WisperloEnter::Reset() {
    // Taken before Renew, so that the earlier state can be shown until the callback runs Plays.
    const auto before = State();
    if (!Renew()) return;
    ShowState(before);  // until the boards stand again
    GameMgr::Instance()->StopSuccess();
    GameMgr::Instance()->ResetGame();
    PlayOnceBuilt(true);
}

void WisperloEnter::EndPlay() {
    if (!gameObj) return;
    GameMgr::Instance()->StopSuccess();
    GameMgr::Instance()->StopGame();
}

void WisperloEnter::Success() {
    // Stops GameMgr only while a game exists and isn't finished; the report goes out in either
    // case.
    if (gameObj && !finished()) GameMgr::Instance()->StopSuccess();
    Report(true, "Success");
}

}
