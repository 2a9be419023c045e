#include "minigames/games/board_and_chase/chase/ChaseEntry.h"
#include "engine/ui/input.h"

DESCRIBE(Chase::ChaseEntry, kits::LoggingEntry) {
    STATE(btnLable, level, str)
    VIEWS(strLevel, strstr)
    METHODS(Success)
}

namespace Chase {

void ChaseEntry::Open(int id, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(id, std::move(load), std::move(report));
    LoadLevel();
}

bool ChaseEntry::BuildRoot(Ref<Template> root) {
    BuildLevel(root);
    if (!gameObj) return false;
    KeepAcrossScenes(gameObj);
    Input::multiTouch(false);  // one officer at a time
    btnLable = kits::NamedActions(
        this, [this] { Success(); }, "Success");
    return true;
}

}
