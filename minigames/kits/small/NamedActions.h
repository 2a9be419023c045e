#pragma once
#include "minigames/host/GameEntry.h"

// The table through which a level reaches its entry.
namespace kits {
using namespace engine;

using ActionTable = std::map<std::string, Callback<void()>>;

// "Open" (the same level anew), "State" (into the log), "Reset", "Pause", "Fail", "Suspend", "Close", "WinIsSure", and the win under its
// name. A game adds, replaces or erases what it has otherwise.
ActionTable NamedActions(tq::GameEntry* entry, Callback<void()> win, const std::string& winName = "Finish");
void RunAction(const ActionTable& table, const std::string& name);  // nothing when it has none

// For the developers' screen, starter::LevelEnter: those of the names that the table has, in this order.
List<std::pair<std::string, Callback<void()>>> InOrder(const ActionTable& table,
                                                       const List<std::string>& names = {"Open", "NextLevel", "State", "Reset", "Pause",
                                                                                         "Fail", "Finish", "Success", "Suspend", "Close"});

}
