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

using tq::GAME_STATE;

void LevelMgr::Init(int id) {
    levelId = id;
    levelItem = StaticPool::RowOf<LevelStatic>(levelId);
}
Ref<LevelMap> LevelMgr::GetMap() const {
    return levelItem ? ResBehaviour::Instance->levelConfigs->GetMap(levelItem->m_levelIndex - 1) : nullptr;
}

List<std::string> PirroskEnter::InitDynamicResource() {
    LevelMgr::Instance()->Init(levelId);
    return {};
}

void PirroskEnter::EnterGame() {
    state = GAME_STATE::LOADING;  // and it stays so when there is no level to play
    mLvUIObj->SetActive(false);
    if (!LevelMgr::Instance()->GetMap()) return NoSuchLevel();
    if (!Guarded("building a level", [] { GameMgr::Instance()->Init(); })) return;
    mLvUIObj->SetActive(true);
    state = GAME_STATE::PLAYING;
}

void PirroskEnter::Fail() {
    if (state == GAME_STATE::FINISH) return;
    GameMgr::Instance()->OnGameBackEvent();
    ReportAgain(false, "Fail");
}

void PirroskEnter::CleanGameObj() { GameMgr::Instance()->CleanGameObj(); }

}
