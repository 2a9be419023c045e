/*
 * Opens a level by loading the texts and then the game's template, in this order because the
 * screen's level caption is looked up among the texts. The volumes are kept here and handed to the
 * sounds of each level once it is built.
 */
#include "minigames/games/arena_battles/oskavel/OskavelEnter.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(Oskavel::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Oskavel::OskavelEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(originData, BGMVolume, FXVolume)
    METHODS(Success)
}

namespace Oskavel {

void OskavelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (level < 1) return NoSuchLevel();  // past the last one they begin again
    WorldManager::LevelID = level;
    TinyStaticData::TinyLang::Load(loader, "oskavel", [this](auto) {
        LoadTemplate(GameDefine::PREFAB_GAME, [this](Ref<Template> game) {
            BuildLevel(game);
            auto sounds = SoundManager::Instance;
            if (!gameObj || !sounds) return;
            sounds->BGMVolume = BGMVolume;
            sounds->FXVolume = FXVolume;
        });
    });
}

void OskavelEnter::Reset() {
    // The world restarts only if Renew agrees; without a world Renew is still called, but nothing
    // else happens.
    if (auto world = WorldManager::Instance; Renew() && world) world->RestartBattle();
}

}
