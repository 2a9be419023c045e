#include "minigames/games/aim_duel_arena/ambrosk/AmbroskEnter.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_duel_arena/ambrosk/GameMgr.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(Ambrosk::AmbroskEnter, kits::StagedEntry) {
    STATICS(bgmVolume, effectVolume)
    ALIAS(mLevelId, levelId)
    ALIAS(mLoader, loader)
    ALIAS(mGameRootObj, gameObj)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace Ambrosk {

using TinyStaticData::TinyLang;
using tq::GAME_STATE;

void AmbroskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    TinyLang::Load(load, Kit::folder);
    StagedEntry::Open(level, std::move(load), std::move(report));
}

List<std::string> AmbroskEnter::InitDynamicResource() {
    LevelMgr::Instance()->Init(levelId);
    return {};
}

void AmbroskEnter::EnterGame() {
    auto level = LevelMgr::Instance();
    if (!level->levelItem || !level->GetAiInfo()) {
        gameObj->SetActive(false);
        state = GAME_STATE::LOADING;  // there is no match to play
        return NoSuchLevel();
    }
    for (auto side : {"L12", "L13"}) Physics2D::IgnoreLayerCollision(LayerByName(side), LayerByName(side));  // nobody hits himself
    GameMgr::Instance()->Init();
}

void AmbroskEnter::Fail() {
    if (state == GAME_STATE::FINISH) return;
    if (auto game = GameMgr::Instance(); open() && game->CurGameState != EGameState::Over) game->OnGameBackEvent();
    Report(false, "Fail");
}

void AmbroskEnter::CleanGameObj() { GameMgr::Instance()->CleanGameObj(); }

}
