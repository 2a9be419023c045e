/*
 * Ties the duel to the stages of its entry. InitDynamicResource hands the level's number to
 * LevelMgr, and EnterGame needs that done, as it looks the level up there before it sets up
 * GameMgr. Ending and cleaning up are passed on to GameMgr too.
 */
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

void AmbroskEnter::LoadTexts() { TinyStaticData::TinyLang::Load(loader, Kit::folder); }

List<std::string> AmbroskEnter::InitDynamicResource() {
    LevelMgr::Instance()->Init(levelId);
    return {};
}

bool AmbroskEnter::EnterGame() {
    auto level = LevelMgr::Instance();
    // The AI row must exist as well, since EnemyBehaviour::InitAI reads it as given.
    if (!level->levelItem || !level->GetAiInfo()) {
        gameObj->SetActive(false);
        NoSuchLevel();
        return false;
    }
    for (auto side : {"L12", "L13"}) Physics2D::IgnoreLayerCollision(LayerByName(side), LayerByName(side));  // nobody hits himself
    GameMgr::Instance()->Init();
    return true;
}

void AmbroskEnter::EndPlay() { GameMgr::Instance()->OnGameBackEvent(); }

void AmbroskEnter::CleanGameObj() { GameMgr::Instance()->CleanGameObj(); }

}
