/*
 * Takes a level id to a running match and clears it away afterwards. InitDynamicResource looks up
 * the level's row, which EnterGame checks before it builds anything. The match is cleared before
 * the arena, since its objects hang below that.
 */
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

bool MandroveEnter::EnterGame() {
    if (!LevelMgr::Instance()->levelItem) {
        NoSuchLevel();
        return false;
    }
    auto map = Cached(LevelMgr::Instance()->GetLvPrefebPath());
    // All assets must be in the cache before the first object is made, so a failed load leaves no
    // half-built arena behind.
    for (auto& path : MoreStaticAssets())
        if (!map || !Cached(path)) return false;
    // Has to be set before the match is built, because GameMgr puts its leaders, crates and free
    // archers below it.
    mLvGameObj = Instantiate(map, gameObj->transform);
    QualitySettings::shadowDistance = ShadowDistance;
    return Guarded("building a match", [] { GameMgr::Instance()->Init(); });
}

void MandroveEnter::EndPlay() {
    // A match that was won or lost has been through this already and is not ended twice.
    if (auto game = GameMgr::Instance(); game->CurGameState != EGameState::Over) game->OnGameBackEvent();
}

void MandroveEnter::CleanGameObj() {
    GameMgr::Instance()->CleanGameObj();
    DestroyNow(std::exchange(mLvGameObj, nullptr));
}

}
