#include "minigames/kits/brain_teaser/original/assets/Records.h"
#include "engine/device/app.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::ISerializableData) { FIELDS(_dataVersion) }

namespace tqHalcyra::Plugins::Vorsane::VuCore {

// Otherwise the frame's end saves them.
static const AtStage recordsStarted(Stage::Started, [] { App::onLeft.Add(DataPool::CheckSerialize); });
static const AtStage recordsStopping(Stage::Stopping, DataPool::CheckSerialize), recordsStopped(Stage::Stopped, DataPool::Clear);

const Class& ISerializableData::Type() const {
    if (!type_) throw Error("only a record that DataPool::Get has made has a file");
    return *type_;
}
const std::string& ISerializableData::filePath() {
    if (path_.empty()) {
        const std::string name = Type().name;  // "Game.Data.Profile"
        const size_t dot = name.rfind('.');
        path_ = Format("{}/{}/{}_{}.local", ResourceLoad.GetLocalDataPath(), dot == name.npos ? "" : name.substr(0, dot),
                       name.substr(dot == name.npos ? 0 : dot + 1), GetFileMark());
    }
    return path_;
}

void ISerializableData::Serialize() {
    bool saved = false;
    try {
        _dataVersion = GetDataVersion();
        ResourceLoad.SaveJson(ToJson(dynamic_cast<void*>(this), *Type().record), filePath());
        saved = true;
        IsDataDirty = false;
    } catch (const std::exception& error) {
        LogInfo("Serialize fail:" + filePath() + " exception:" + error.what());
    }
    OnSerializeResult(saved);
}

void ISerializableData::Deserialize() {
    bool read = false;
    try {
        read = Read();
    } catch (const std::exception& error) {
        LogInfo("Serialize fail:" + filePath() + " exception: " + error.what());
    }
    std::error_code missing;
    if (!read) std::filesystem::rename(filePath(), filePath() + ".broken", missing);  // else the next saving would replace it
    OnDeserializeResult(read);
}
bool ISerializableData::Read() {
    if (!FileSize(filePath())) return false;
    const Json stored = Json::Parse(FileBytes(filePath()), filePath());
    if (stored["_dataVersion"].integer(-1) != GetDataVersion()) return false;
    void* self = dynamic_cast<void*>(this);
    const Json before = ToJson(self, *Type().record);
    try {
        JsonReading().Value(self, *Type().record, stored);
    } catch (...) {
        JsonReading().Value(self, *Type().record, before);  // all or nothing
        throw;
    }
    return true;
}

void DataPool::Register(ISerializableData& data, Class& type) {
    data.type_ = &type.Ready();
    saved_.Add(&data);
    data.Deserialize();
}
void DataPool::CheckSerialize() {
    for (auto* data : List(saved_))
        if (data->IsDataDirty) Guarded(data->filePath(), [&] { data->Serialize(); });
}
void DataPool::Clear() {
    saved_.clear();
    all_.clear();
}

}
