#include "minigames/kits/shell_a/Enter.h"

DESCRIBE(shella::LevelEnter, engine::Component) {}
DESCRIBE(shella::Enter, kits::LoggingEntry) { METHODS(Finish) }

namespace shella {

void Enter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    lostLine = copy().lostLine;
    LoadTemplate(copy().level, [this](Ref<Template> original) {
        BuildLevel(original);
        if (!gameObj || gameObj->GetComponent<LevelEnter>()->Init(levelId, kits::NamedActions(this, {}))) return;
        TearDown();
        NoSuchLevel();
    });
}

void Enter::TearDown() {
    copy().Clear();  // pools that the level hasn't taken to itself
    LoggingEntry::TearDown();
}

}
