#include "minigames/kits/small/LevelRelays.h"

DESCRIBE(kits::LevelRelay, engine::Component) {
    STATE(events)
    METHODS(Init, OnWin, OnFail, OnReset, OnClickRestBtn, OnClose)
}
DESCRIBE(kits::ResultRelay, engine::Component) {
    STATE(zidian)
    METHODS(Winover, Failover)
}

namespace kits {

void LevelRelay::Init(int, const ActionTable& actions) {
    LogInfo("-->游戏加载成功-");
    events = actions;
}

void ResultRelay::Winover() {
    LogInfo("游戏胜利：");
    RunAction(zidian, "Finish");
}
void ResultRelay::Failover() {
    LogInfo("游戏失败：");
    RunAction(zidian, "Fail");
}

}
