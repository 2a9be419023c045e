#include "minigames/games/action/pembrovi/PembroviEnter.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::PembroviEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(_levelEnter)
    METHODS(Win)
}

namespace DezoroRevo::Pembrovi {

void PembroviEnter::Open(int level, tq::Loader load, tq::Messager report) {
    const std::pair standing(std::exchange(gameObj, nullptr), std::exchange(_levelEnter, nullptr));  // the new level uses it again
    LoggingEntry::Open(level, std::move(load), std::move(report));
    std::tie(gameObj, _levelEnter) = standing;
    FishSourceManager::Instance()->Init(loader, [this] {
        if (!DataManager::Instance()->GetFishSceneById(std::to_string(levelId))) {
            TearDown();
            return NoSuchLevel();
        }
        if (_levelEnter) return BeginLevel();
        LoadTemplate(FishSourceManager::Instance()->gamePath, [this](auto game) {
            FishControll::Instance()->ClearAll();  // the last level may have gone with its scene, before its Close
            FishGameTextManager::Instance()->Clear();
            BuildLevel(game);
            if (gameObj) BeginLevel();
        });
    });
}

void PembroviEnter::BeginLevel() {
    _levelEnter = gameObj->GetComponent<LevelEnter>();
    auto actions = kits::NamedActions(
        this, [this] { Win(); }, "Win");
    actions["Resume"] = [this] { Resume(); };
    Plays();
    _levelEnter->Init(levelId, actions);
}

void PembroviEnter::Reset() {
    if (!_levelEnter) return LoggingEntry::Reset();
    LogInfo("Reset");
    GoOn();
    BeginRun();
    _levelEnter->Reset();
}

void PembroviEnter::Pause() {
    StopTime();
    LoggingEntry::Pause();
    if (_levelEnter) _levelEnter->ShowPaused(true);
}
void PembroviEnter::Resume() {
    GoOn();
    LoggingEntry::Resume();
    if (_levelEnter) _levelEnter->ShowPaused(false);
}

void PembroviEnter::EndPlay() {
    if (!_levelEnter) return;
    _levelEnter->CloseCanvas();
    _levelEnter->EndPlay();
}
void PembroviEnter::Win() {
    EndPlay();
    Report(true, "Win");
}

void PembroviEnter::Close() {
    FishSourceManager::Instance()->_loadCount = 0;  // the host may take back what it has loaded
    LoggingEntry::Close();
}

void PembroviEnter::TearDown() {
    if (auto level = std::exchange(_levelEnter, nullptr)) level->ClearAll();
    LoggingEntry::TearDown();
}

}
