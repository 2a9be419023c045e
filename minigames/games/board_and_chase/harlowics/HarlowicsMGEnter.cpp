#include "minigames/games/board_and_chase/harlowics/HarlowicsMGEnter.h"
#include "minigames/games/board_and_chase/harlowics/GameMgr.h"

DESCRIBE(HarlowicsMG::LevelMgr, engine::Object) {
    STATE(levelId)
    VIEWS(Instance)
}
DESCRIBE(HarlowicsMG::HarlowicsMGEnter, kits::StagedEntry) {
    STATE(mLvGameObj)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace HarlowicsMG {

void LevelMgr::Init(int levelInde) {
    levelId = levelInde;
    levelItem = StaticPool::RowOf<LevelStatic>(levelId);
}

List<std::string> HarlowicsMGEnter::InitDynamicResource() {
    auto level = LevelMgr::Instance();
    level->Init(levelId);
    if (level->levelItem) return {level->GetLvPrefebPath()};
    NoSuchLevel();
    return {};
}

bool HarlowicsMGEnter::EnterGame() {
    auto level = LevelMgr::Instance();
    auto layout = level->levelItem ? Cached(level->GetLvPrefebPath()) : nullptr;
    if (!layout || !Cached(BundleLoader::PrefabPath(Const::O_Wood))) return false;
    mLvGameObj = Instantiate(layout, gameObj->transform);
    GameMgr::Instance()->Init();
    return true;
}

void HarlowicsMGEnter::CleanGameObj() {
    GameMgr::Instance()->CleanGameObj();
    DestroyNow(std::exchange(mLvGameObj, nullptr));
}

}
