#include "minigames/games/arena_battles/mandrove/MandroveEnter.h"
#include "engine/draw/lighting.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"

DESCRIBE(Mandrove::LevelMgr, engine::Object) {
    STATE(levelId, levelItem)
    VIEWS(Instance)
    METHODS(Init, GetLevelInfo, GetLvPrefebPath)
}
DESCRIBE(Mandrove::MandroveEnter, kits::StagedEntry) {
    STATE(mLvGameObj)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace Mandrove {

using tq::GAME_STATE;

constexpr float ShadowDistance = 50;

void LevelMgr::Init(int id) {
    levelId = id;
    levelItem = StaticPool::RowOf<LevelStatic>(levelId);
}

List<std::string> MandroveEnter::MoreStaticAssets() const {
    List<std::string> paths;
    for (auto name : {Const::O_Ally, Const::O_Crate, Const::O_Robot, Const::O_Buff_Speech}) paths.Add(BundleLoader::PrefabPath(name));
    return paths;
}

List<std::string> MandroveEnter::InitDynamicResource() {
    LevelMgr::Instance()->Init(levelId);
    return {LevelMgr::Instance()->GetLvPrefebPath()};
}

void MandroveEnter::EnterGame() {
    state = GAME_STATE::LOADING;  // and it stays so when there is no level to play
    mLvUIObj->SetActive(false);
    if (!LevelMgr::Instance()->levelItem) return NoSuchLevel();
    auto map = Cached(LevelMgr::Instance()->GetLvPrefebPath());
    for (auto& path : MoreStaticAssets())
        if (!map || !Cached(path)) return;
    mLvGameObj = Instantiate(map, gameObj->transform);
    if (!Guarded("building a match", [] { GameMgr::Instance()->Init(); })) return;
    QualitySettings::shadowDistance = ShadowDistance;
    mLvUIObj->SetActive(true);
    state = GAME_STATE::PLAYING;
}

void MandroveEnter::Fail() {
    if (state == GAME_STATE::FINISH) return;
    if (auto game = GameMgr::Instance(); game->CurGameState != EGameState::Over) game->OnGameBackEvent();
    ReportAgain(false, "Fail");
}

void MandroveEnter::CleanGameObj() {
    GameMgr::Instance()->CleanGameObj();
    DestroyNow(std::exchange(mLvGameObj, nullptr));
}

}
