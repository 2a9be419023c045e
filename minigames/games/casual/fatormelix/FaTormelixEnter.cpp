#include "minigames/games/casual/fatormelix/FaTormelixEnter.h"
#include "minigames/games/casual/fatormelix/Dialogs.h"
#include "minigames/games/casual/fatormelix/MainController.h"

DESCRIBE(tqFaTormelixEnter::FaTormelixEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    ALIAS(levelID, levelId)
    METHODS(Finish)
}
DESCRIBE(tqFaTormelixEnter::LevelController) { STATICS(levelId) }

namespace tqFaTormelixEnter {

constexpr const char* RootPath = "dezororevo/fatormelix/prefab/_prefabs/dialogs/mainui.prefab";
constexpr const char* LevelPath = "dezororevo/fatormelix/prefab/res/level_{}.asset";

// The level comes first: without it there is nothing to play, and the game stays in LOADING.
void FaTormelixEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LevelController::levelId = level;
    Load<Attacks>(Format(LevelPath, level), [this](Ref<Attacks> attacks) {
        LoadTemplate(RootPath, [this, attacks](Ref<Template> root) {
            BuildLevel(root);
            if (gameObj) gameObj->GetComponentInChildren<MainController>()->attacks = attacks;
        });
    });
}

bool FaTormelixEnter::windowOpen() const {
    const auto dialogs = DialogController::Instance;
    return dialogs && dialogs->current && dialogs->current->isShowing;
}

void FaTormelixEnter::Pause() {
    LoggingEntry::Pause();
    StopTime();
    if (auto dialogs = DialogController::Instance) dialogs->ShowDialog(DialogType::Pause, DialogShow::REPLACE_CURRENT);
}

void FaTormelixEnter::Resume() {
    LoggingEntry::Resume();
    if (gameObj) gameObj->SetActive(true);
    GoOn();
    if (auto dialogs = DialogController::Instance) dialogs->CloseCurrentDialog();
}

void FaTormelixEnter::Suspend() {
    LoggingEntry::Suspend();
    StopTime();
    if (gameObj) gameObj->SetActive(false);
}

void FaTormelixEnter::EndPlay() {
    GoOn();
    if (auto controller = MainController::Instance) controller->EndPlay();
}

}
