/*
 * Runs the parking puzzle for the host: it loads the root template, builds the chosen level, and
 * reports how it ends. Open and Reset both lead to StartGame, which tears down the old level
 * before building the new one, so a restart needs no second load. The level answers through
 * OnMessage, which leads to Finish for a win and to GiveUp otherwise. Pause stops time, and
 * Resume, TearDown and EndPlay each let it go on.
 */
#include "minigames/games/casual/fahemborel/FaHemborelEnter.h"
#include "engine/device/sound.h"
#include "minigames/games/casual/fahemborel/Cars.h"

DESCRIBE(FaHemborel::LevelAssets, engine::Component) { FIELDS(levels) }
DESCRIBE(FaHemborelEnter::FaHemborelEnter, tq::GameEntry) {
    STATE(goAsset, gameLevel)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace FaHemborelEnter {

using FaHemborel::Car, FaHemborel::GameManager, FaHemborel::IngameUi, FaHemborel::LevelAssets;

FaHemborelEnter::FaHemborelEnter() {
    tellsEach = true;
    lostLine = "Fail";
}

void FaHemborelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    goAsset = nullptr;
    LoadTemplate("dezororevo/fahemborel/prefab/hemborel.prefab", [this](auto root) {
        goAsset = root;
        StartGame();
    });
}

// goAsset must have arrived before this is called. Levels count from 1, so id 1 takes levels[0];
// for an id outside the list, the root just built is torn down again before the host is told.
void FaHemborelEnter::StartGame() {
    TearDown();
    BuildLevel(goAsset);
    if (!gameObj) return;
    auto& levels = gameObj->GetComponentInChildren<LevelAssets>()->levels;
    if (levelId < 1 || levelId > levels.count()) {
        TearDown();
        return NoSuchLevel();
    }
    IngameUi::levelId = levelId;
    gameLevel = Instantiate(levels[levelId - 1]);
    auto ui = gameLevel->GetComponentInChildren<IngameUi>();
    ui->coinscount->object->SetActive(false);
    ui->coinspos->object->SetActive(false);
    ui->SetMessageAction({this, &FaHemborelEnter::OnMessage});
    ui->SetReplayAction({this, &FaHemborelEnter::OnReplayer});
    if (auto camera = gameLevel->transform->Find("Main Camera")) {
        if (auto listener = camera->GetComponent<AudioListener>()) listener->enabled(false);
        camera->object->SetActive(true);
    }
}

// Time goes on first, so a level left during a pause doesn't leave it stopped. The exchange
// empties gameLevel before the old level is destroyed.
void FaHemborelEnter::TearDown() {
    GoOn();
    GameEntry::TearDown();
    DestroyNow(std::exchange(gameLevel, nullptr));
}

void FaHemborelEnter::Reset() {
    if (!open()) return;
    LogInfo("Reset-----------");
    // Until the template has arrived there is nothing to build from, so the base class takes over.
    if (goAsset) StartGame();
    else GameEntry::Reset();
}

void FaHemborelEnter::Pause() {
    StopTime();
    LogInfo("Pause");
    GameEntry::Pause();
}
void FaHemborelEnter::Resume() {
    GoOn();
    if (gameObj) gameObj->SetActive(true);
    LogInfo("Resume");
    GameEntry::Resume();
}
void FaHemborelEnter::Suspend() {
    if (gameObj) gameObj->SetActive(false);
    GameEntry::Suspend();
}

// The level stays in view until the host closes it.
void FaHemborelEnter::EndPlay() {
    GoOn();
    if (!gameLevel) return;
    KillTweens();
    // Disabled cars no longer react to the finger, so a later release can't set them driving
    // again.
    for (auto& car : gameLevel->GetComponentsInChildren<Car>()) car->enabled(false);
    gameLevel->GetComponentInChildren<GameManager>()->stop = true;
    gameLevel->GetComponentInChildren<IngameUi>(true)->object->SetActive(false);
}

// Play ends before the report goes out. The check of open() drops a result that comes after the
// game was closed.
void FaHemborelEnter::Finish() {
    if (!open()) return;
    EndPlay();
    Report(true, "Finish3");
}
void FaHemborelEnter::Close() {
    if (open()) LogInfo("Close");
    goAsset = nullptr;
    GameEntry::Close();
}

void FaHemborelEnter::OnMessage(List<Value> args) {
    if (args.count() > 1 && args[1].text() == "100") Finish();
    else GiveUp();  // by the home button: the level itself can't be lost
}

}
