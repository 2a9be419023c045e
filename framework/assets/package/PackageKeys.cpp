#include "framework/assets/package/PackageKeys.h"

#include "engine/core/engine.h"
#include "engine/data/json.h"
#include "engine/device/app.h"
#include "framework/util/StringEx.h"

#include <mutex>

namespace Dravo::Common {
using namespace engine;

namespace {

std::mutex lock;                               // around the instances
std::shared_ptr<const ResKey> resKey;
std::shared_ptr<const ABPathKey> pathKey;
bool bInited = false;                          // whether there is a pathKey has been found out

// {"worker": "3"}
template<class Pair> void Fill(List<Pair>& keys, std::map<std::string, std::string>& configs, const Json& table) {
    for (const auto& [key, value] : table.members()) {
        keys.Add({key, value.isText() ? value.text() : value.Write()});
        configs.emplace(key, keys.Last().value);
    }
}

std::optional<std::string> Find(const std::map<std::string, std::string>& configs, const std::string& key) {
    auto value = configs.find(key);
    return value == configs.end() ? std::nullopt : std::optional(value->second);
}

const AtStage ended(Stage::Stopped, ForgetPackageKeys);

}

void ForgetPackageKeys() {
    std::lock_guard hold(lock);
    resKey = nullptr, pathKey = nullptr, bInited = false;
}

std::shared_ptr<const ResKey> ResKey::Instance() {
    std::lock_guard hold(lock);
    if (resKey) return resKey;
    auto text = ReadFile("builtin/bconfig.json");
    if (text) Guarded("bconfig", [&] {
        auto made = std::make_shared<ResKey>();
        Fill(made->keys, made->configs, Json::Parse(*text, "bconfig.json"));
        resKey = made;
    });
    return resKey;
}

std::optional<std::string> ResKey::Get(const std::string& key) const { return Find(configs, key); }
int ResKey::GetInt(const std::string& key) const { return Base::StringEx::ToInt(GetBytes(key)); }

void ResKey::CalContent(std::string& content, size_t len, int offset) {
    if (offset < 1) return;
    for (size_t i = 0; i < std::min(len, content.size()); i += offset) content[i] = char(~content[i]);
}

// {"singleEcryptWorker": 1, "keys": {"luascript.zip": "a/5f.bin"}}
std::shared_ptr<const ABPathKey> ABPathKey::Instance() {
    std::lock_guard hold(lock);
    if (std::exchange(bInited, true)) return pathKey;
    auto text = ReadFile("builtin/garbleabpath.json");
    if (text) Guarded("garbleABPath", [&] {
        auto made = std::make_shared<ABPathKey>();
        const Json json = Json::Parse(*text, "garbleabpath.json");
        Fill(made->keys, made->configs, json["keys"]);
        made->singleEcryptWorker = int(json["singleEcryptWorker"].integer(1));
        pathKey = made;
    });
    if (!pathKey) LogWarning("ABPathKey Init failed!");
    return pathKey;
}

std::optional<std::string> ABPathKey::Get(const std::string& key) const { return Find(configs, key); }
int ABPathKey::GetInt(const std::string& key) const { return Base::StringEx::ToInt(Get(key).value_or("")); }

const std::string& ABPathKey::GarbleABPathLogName() {
    static const std::string garbledABPathLogName = [] {
        std::string name = "/garbledABPathLog_.ccmm";
        const std::string& id = App::packageId();
        int part = 0;
        for (size_t dot = id.find('.'); dot != id.npos; dot = id.find('.', dot + 1))
            name += std::to_string(++part) + "obj" + id.substr(dot + 1, id.find('.', dot + 1) - dot - 1);
        return name;
    }();
    return garbledABPathLogName;
}

}

DESCRIBE(Dravo::Common::ResKey::KeyValuePair) { FIELDS(key, value) }
DESCRIBE(Dravo::Common::ABPathKey::KeyValuePair) { FIELDS(key, value) }
DESCRIBE(Dravo::Common::ResKey) {
    FIELDS(keys)
    METHODS(Get, GetBytes, GetB, GetInt)
    auto instance = +[] { return std::const_pointer_cast<Self>(Self::Instance()); };
    engine::MakeProperty<Self>(c, "Instance", 0, instance, instance, 0);
}
DESCRIBE(Dravo::Common::ABPathKey) {
    FIELDS(keys, singleEcryptWorker)
    STATICS(luaStr)
    METHODS(Get, GetInt, GarbleABPathLogName)
    auto instance = +[] { return std::const_pointer_cast<Self>(Self::Instance()); };
    engine::MakeProperty<Self>(c, "Instance", 0, instance, instance, 0);
}
