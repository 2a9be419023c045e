#pragma once
#include "minigames/kits/small/NamedActions.h"

// On a level's root: through it the level's parts and buttons reach the entry.
namespace kits {
using namespace engine;

class LevelRelay : public Component {
public:
    ActionTable events;

    void Init(int levelId, const ActionTable& actions);
    void OnWin() { RunAction(events, "Success"); }
    void OnFail() { RunAction(events, "Fail"); }
    void OnReset() { RunAction(events, "Reset"); }
    void OnClickRestBtn() { OnReset(); }
    void OnClose() { RunAction(events, "Close"); }
};

// For results alone, which it logs.
class ResultRelay : public Component {
public:
    ActionTable zidian;

    void Winover();
    void Failover();
};

}
