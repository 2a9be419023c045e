#include "minigames/games/aim_duel_arena/ophrinal/BattleData.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include <regex>

using namespace engine;

DESCRIBE(Ophrinal::ISerializableData) { FIELDS(_dataVersion) }
DESCRIBE(Ophrinal::BattleData, Ophrinal::ISerializableData) {
    FIELDS(_HpLV, _SpeedLV, _diamond)
    VIEWS(HpLV, SpeedLV, diamond)
    METHODS(addDiamond, SubDiamond)
}

namespace Ophrinal {

static int Sum(int64_t a, int64_t b) { return int(std::clamp<int64_t>(a + b, INT_MIN, INT_MAX)); }

int BattleData::addDiamond(int addVal) {
    IsDataDirty = true;
    return _diamond = Sum(_diamond, addVal);
}

bool BattleData::SubDiamond(int subVal) {
    if (_diamond < subVal) return false;
    addDiamond(subVal == INT_MIN ? INT_MAX : -subVal);
    return true;
}

void BattleData::OnDeserializeResult(bool isSuccess) {
    if (isSuccess) return;
    HpLV(1);
    SpeedLV(1);
    _diamond = 100;
}

// ---- the text ------------------------------------------------------------------------------------------------------------------

std::string ISerializableData::ToText() const { return Replace(ToJson(this, Kind()).Write(), "\"", "#"); }

bool ISerializableData::FromText(std::string text) {
    text = Replace(text, "#", "\"");
    static const std::regex version("\"_dataVersion\":([0-9]{1,10})");
    std::smatch found;
    if (!std::regex_search(text, found, version) || found[1] != std::to_string(GetDataVersion())) return false;
    try {
        JsonReading().Value(this, Kind(), Json::Parse(text));
        return true;
    } catch (const Error& e) {
        LogWarning(Format("the stored record can't be read: {}", e.what()));
        return false;
    }
}

void ISerializableData::Serialize() {
    _dataVersion = GetDataVersion();
    auto& text = OphrinalEnter::Instance()->PullToServerData;
    text = ToText();
    LogInfo("Serialize: " + text);
    IsDataDirty = false;
    OnSerializeResult(true);
}

void ISerializableData::Deserialize() {
    const std::string text = OphrinalEnter::Instance()->GetServerData();
    const bool success = !text.empty() && FromText(text);
    LogInfo(Format("Deserialize: {} {}", text, success));
    if (!success && !text.empty()) Preferences::SetText("Ophrinal.BattleData.broken", text);  // the next saving replaces it
    OnDeserializeResult(success);
}

// ---- the pool ------------------------------------------------------------------------------------------------------------------

void DataPool::CheckSerialize() {
    for (auto& data : Instance().m_serializables)
        if (data->IsDataDirty) data->Serialize();
}

void DataPool::Clear() {
    Instance().m_mapInstance.clear();
    Instance().m_serializables.clear();
}

}
