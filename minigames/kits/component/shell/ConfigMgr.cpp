#include "minigames/kits/component/shell/ConfigMgr.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/component/shell/Managers.h"

DESCRIBE(trelm::GameConfig, engine::DataAsset) {
    FIELDS(gameVersion, maxLevel, camTranTime, popTranTime, copyOffset, maxX, maxY, minY, camMaxOrthoSize, camMinOrthoSize, shadowDistance)
}
DESCRIBE(trelm::PlayerData) { FIELDS(isCompletedTutorialOne) }
DESCRIBE(trelm::ConfigMgr, trelm::TrelmMonoSingleton) {
    FIELDS(playerData, gameVersion)
    METHODS(SavePlayerConfig)
}

namespace trelm {

DataTable ConvertCSVtoDataTable(std::string_view text) {
    const auto lines = Split(text, "\n");
    DataTable table;
    if (lines.count() > 1) table.columns = Split(lines[1], ",");
    for (int i = 2; i < lines.count(); ++i)
        if (auto cells = Split(lines[i], ","); cells.size() == table.columns.size() && !Trim(lines[i]).empty())
            table.rows.Add(std::move(cells));
    return table;
}

int WholeNumber(std::string_view cell) {
    const auto number = ToInteger(cell);
    if (!number || *number != int(*number)) throw Error(Format("\"{}\" in a table is no whole number", Trim(cell)));
    return int(*number);
}

std::string ConfigMgr::SaveKey() const { return gameVersion + ":" + hub()->Paths()->savePath + ":playerData"; }

void ConfigMgr::SavePlayerConfig() {
    if (playerData) Preferences::SetText(SaveKey(), ToJson(*playerData).Write());
}

void ConfigMgr::ReadPlayerConfig() {
    const std::string stored = Preferences::GetText(SaveKey());
    LogInfo(stored);
    if (auto record = tq::StoredRecord<PlayerData>(stored)) playerData = std::make_shared<PlayerData>(*record);
}

}
