#include "minigames/games/action/fanuw/FaNuwEnter.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::FaNuwEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    ALIAS(levelID, levelId)
    METHODS(Finish)
}

namespace tqFaNuwEnter {

void FaNuwEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    GlobalValue::levelPlaying = level;
    LoadTemplate("dezororevo/fanuw/prefab/minigame.prefab", [this](Ref<Template> root) {
        if (!root->GetComponentInChildren<GameLevelSetup>(true)->LevelOf(levelId)) return NoSuchLevel();
        BuildLevel(root);
        if (gameObj) GlobalValue::SavedCoins(GameLevelSetup::Instance->getDefaultCoin());
    });
}

void FaNuwEnter::Pause() {
    LoggingEntry::Pause();
    if (auto menu = MenuManager::Instance) menu->showPause();
}
void FaNuwEnter::Resume() {
    LoggingEntry::Resume();
    if (auto menu = MenuManager::Instance) menu->showPause();
}

void FaNuwEnter::EndPlay() {
    if (auto game = GameManager::Instance) game->State = GameState::GameOver;
    Time::timeScale(1);  // a lesson may have stopped it
    if (auto enemies = LevelEnemyManager::Instance) enemies->IGameOver();
    if (auto menu = MenuManager::Instance) menu->object->SetActive(false);
}

}
