/*
 * Connects the stages of the game's entry to the level. InitDynamicResource looks up the level's
 * row, which has to happen before EnterGame, because GetMap reads that row. A level without a row
 * or a map is reported and never built.
 */
#include "minigames/games/block_and_path/pirrosk/PirroskEnter.h"
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"
#include "minigames/games/block_and_path/pirrosk/Screen.h"

DESCRIBE(Pirrosk::LevelMgr, engine::Object) {
    STATE(levelId)
    VIEWS(Instance)
}
DESCRIBE(Pirrosk::PirroskEnter, kits::StagedEntry) {
    STATICS(bgmVolume, SEVolume)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace Pirrosk {

void LevelMgr::Init(int id) {
    levelId = id;
    levelItem = StaticPool::RowOf<LevelStatic>(levelId);
}
Ref<LevelMap> LevelMgr::GetMap() const {
    // The table counts from 1 and the list from 0: index 1 gives maps[0], and 0 becomes -1, for
    // which GetMap returns null.
    return levelItem ? ResBehaviour::Instance->levelConfigs->GetMap(levelItem->m_levelIndex - 1) : nullptr;
}

List<std::string> PirroskEnter::InitDynamicResource() {
    LevelMgr::Instance()->Init(levelId);
    return {};
}

bool PirroskEnter::EnterGame() {
    if (LevelMgr::Instance()->GetMap()) return Guarded("building a level", [] { GameMgr::Instance()->Init(); });
    NoSuchLevel();
    return false;
}

void PirroskEnter::EndPlay() { GameMgr::Instance()->OnGameBackEvent(); }

void PirroskEnter::CleanGameObj() { GameMgr::Instance()->CleanGameObj(); }

}
