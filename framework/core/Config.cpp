#include "framework/core/Config.h"

#include <cstring>
#include <mutex>

namespace Dravo::Base {

std::atomic<bool> Config::EnableMoveAttackBehaviour = true, Config::EnableDimEffect = false, Config::EnableCrazingBehaviour = false,
                  Config::EnableHttpDownloadLog = false, Config::EnableJumpOut = false;

static std::mutex lock;                        // around both
static std::string hookResKey;
static std::map<std::string, Value> userData;

std::string Config::HookResKey() {
    std::lock_guard hold(lock);
    return hookResKey;
}
void Config::HookResKey(const std::string& key) {
    std::lock_guard hold(lock);
    hookResKey = key;
}

bool Config::IsTrue(const std::string& key, bool defaultValue) {
    std::lock_guard hold(lock);
    auto value = userData.find(key);
    if (value == userData.end() || !value->second) return defaultValue;
    std::string text = value->second.text();
    text.erase(text.find_last_not_of(" \t\r\n") + 1);
    text.erase(0, text.find_first_not_of(" \t\r\n"));
    if (!strcasecmp(text.c_str(), "true")) return true;
    if (!strcasecmp(text.c_str(), "false")) return false;
    return defaultValue;
}

void Config::AddConfigs(const std::map<std::string, Value>& configs) {
    std::lock_guard hold(lock);
    userData.insert(configs.begin(), configs.end());
}

void Config::SetConfig(const std::string& key, const Value& value) {
    std::lock_guard hold(lock);
    if (!key.empty()) userData[key] = value;
}

static std::map<std::string, Value> UserData() {
    std::lock_guard hold(lock);
    return userData;
}
static void SetUserData(const std::map<std::string, Value>& all) {
    std::lock_guard hold(lock);
    userData = all;
}

template<std::atomic<bool>* Switch> static bool Get() { return *Switch; }
template<std::atomic<bool>* Switch> static void Set(bool on) { *Switch = on; }

}

DESCRIBE(Dravo::Base::Config) {
    using C = Dravo::Base::Config;
#define SWITCH(name) engine::MakeProperty<Self>(c, #name, 0, &Dravo::Base::Get<&C::name>, &Dravo::Base::Set<&C::name>, 0);
    SWITCH(EnableMoveAttackBehaviour) SWITCH(EnableDimEffect) SWITCH(EnableCrazingBehaviour) SWITCH(EnableHttpDownloadLog) SWITCH(EnableJumpOut)
#undef SWITCH
    engine::MakeProperty<Self>(c, "HookResKey", 0, static_cast<std::string (*)()>(&C::HookResKey), static_cast<void (*)(const std::string&)>(&C::HookResKey), 0);
    engine::MakeProperty<Self>(c, "userData", 0, &Dravo::Base::UserData, &Dravo::Base::SetUserData, 0);
    METHODS(IsTrue, AddConfigs, SetConfig)
    METHOD(AddConfigs, [](const engine::Value& none) { if (none) throw engine::Error("AddConfigs: a map expected"); })
}
