#include "framework/assets/package/PackageKeys.h"

#include "engine/core/engine.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/util/StringEx.h"

#include <mutex>

namespace Dravo::Common {
using namespace engine;

namespace {

std::recursive_mutex lock;  // around the instances; who hears of a broken table may ask for it
std::shared_ptr<const ResKey> resKey;
std::shared_ptr<const ABPathKey> pathKey;
bool bInited = false;  // whether there is a pathKey has been found out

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

const AtStage ended(Stage::Stopped, [] {
    std::lock_guard hold(lock);
    resKey = nullptr;
    pathKey = nullptr;
    bInited = false;
});

}

std::shared_ptr<const ResKey> ResKey::Instance() {
    std::lock_guard hold(lock);
    if (resKey) return resKey;
    auto text = ReadFile("builtin/bconfig.json");
    if (text)
        Guarded("bconfig", [&] {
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
    if (text)
        Guarded("garbleABPath", [&] {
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

std::string ABPathKey::GarbleABPathLogName() {
    const auto parts = Split(App::packageId(), ".");
    std::string name = "/garbledABPathLog_.ccmm";
    for (int i = 1; i < parts.count(); ++i) name += Format("{}obj{}", i, parts[i]);
    return name;
}

}

DESCRIBE(Dravo::Common::ResKey::KeyValuePair) { FIELDS(key, value) }
DESCRIBE(Dravo::Common::ABPathKey::KeyValuePair) { FIELDS(key, value) }
DESCRIBE(Dravo::Common::ResKey) {
    FIELDS(keys)
    METHODS(Get, GetB, GetInt)
    engine::AddMethod(c, engine::MakeMethod<Self>("GetBytes", &Self::Get));
    METHOD(CalContent, [](std::string content, int len, int offset) {  // a script's text can't be changed in place
        Self::CalContent(content, size_t(std::max(len, 0)), offset);
        return content;
    })
    GETTER(Instance, [] { return std::const_pointer_cast<Self>(Self::Instance()); })
}
DESCRIBE(Dravo::Common::ABPathKey) {
    FIELDS(keys, singleEcryptWorker)
    CONSTANTS(luaStr)
    PROPERTIES(GarbleABPathLogName)
    METHODS(Get, GetInt)
    GETTER(Instance, [] { return std::const_pointer_cast<Self>(Self::Instance()); })
}
