#include "minigames/kits/small/NamedActions.h"

namespace kits {

// The entry holds the table and outlives its levels: a Ref would keep it for ever.
ActionTable NamedActions(tq::GameEntry* entry, Callback<void()> win, const std::string& winName) {
    ActionTable table;
    table["Open"] = [entry] {
        if (!entry->TellSureWin()) entry->GameEntry::Reset();
    };
    table["State"] = [entry] { LogInfo(EnumName(entry->State())); };
    table["Reset"] = [entry] { entry->Again(); };
    table["Pause"] = [entry] { entry->Pause(); };
    table["Fail"] = [entry] { entry->Lose(); };
    table["Suspend"] = [entry] { entry->Suspend(); };
    table["Close"] = [entry] { entry->Back(); };
    table["WinIsSure"] = [entry] { entry->WinIsSure(); };
    if (win) table[winName] = std::move(win);
    return table;
}

void RunAction(const ActionTable& table, const std::string& name) {
    if (table.contains(name)) Callback<void()>(table.at(name)).Try();  // a copy: the action may replace the table
}

List<std::pair<std::string, Callback<void()>>> InOrder(const ActionTable& table, const List<std::string>& names) {
    List<std::pair<std::string, Callback<void()>>> listed;
    for (auto& name : names)
        if (table.contains(name)) listed.Add({name, table.at(name)});
    return listed;
}

}
