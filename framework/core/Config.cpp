#include "framework/core/Config.h"
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "framework/core/LuaEnvironment.h"
#include <mutex>

namespace Dravo::Base {

std::atomic<bool> Config::EnableMoveAttackBehaviour = true, Config::EnableDimEffect = false, Config::EnableCrazingBehaviour = false,
                  Config::EnableHttpDownloadLog = false, Config::EnableJumpOut = false;
static const BeginsAnew switches(Config::EnableMoveAttackBehaviour, Config::EnableDimEffect, Config::EnableCrazingBehaviour,
                                 Config::EnableHttpDownloadLog, Config::EnableJumpOut);

static std::mutex lock;  // around both
static std::string hookResKey;
static std::map<std::string, Value> userData;
static const AtStage forget(Stage::Stopped, [] {
    std::lock_guard hold(lock);
    hookResKey.clear();
    userData.clear();
});

std::string Config::HookResKey() {
    std::lock_guard hold(lock);
    return hookResKey;
}
void Config::HookResKey(const std::string& key) {
    std::lock_guard hold(lock);
    hookResKey = key;
}

bool Config::IsTrue(const std::string& key, bool defaultValue) {
    REPLACEABLE_STATIC(IsTrue, key, defaultValue);
    std::lock_guard hold(lock);
    auto value = userData.find(key);
    const std::string text = value == userData.end() ? "" : Lower(Trim(value->second.text()));
    return text == "true" || (text != "false" && defaultValue);
}

void Config::AddConfigs(const std::map<std::string, Value>& configs) {
    REPLACEABLE_STATIC(AddConfigs, configs);
    std::lock_guard hold(lock);
    userData.insert(configs.begin(), configs.end());
}

void Config::SetConfig(const std::string& key, const Value& value) {
    REPLACEABLE_STATIC(SetConfig, key, value);
    std::lock_guard hold(lock);
    if (!key.empty()) userData[key] = value;
}

// What scripts get as `userData`: a table whose every use takes the lock.
static Value UserData() {
    static const char view[] = R"lua(
        return function(all, set)
            return setmetatable({}, {
                __index = function(_, key) return all()[key] end,
                __newindex = function(_, key, value) set(key, value) end,
                __pairs = function() return pairs(all()) end})
        end)lua";
    auto* lua = Script::LuaEnvironment::LuaEnv();
    if (!lua) return {};
    const Callback<std::map<std::string, Value>()> all = [] {
        std::lock_guard hold(lock);
        return userData;
    };
    const Callback<void(std::string, Value)> set = &Config::SetConfig;
    return lua->Run(view, "=userData")[0].If<LuaFunction>()->Call({all, set})[0];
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
    SWITCH(EnableMoveAttackBehaviour)
    SWITCH(EnableDimEffect)
    SWITCH(EnableCrazingBehaviour)
    SWITCH(EnableHttpDownloadLog)
    SWITCH(EnableJumpOut)
#undef SWITCH
    PROPERTIES(HookResKey)
    engine::MakeProperty<Self>(c, "userData", 0, &Dravo::Base::UserData, &Dravo::Base::SetUserData, 0);
    METHODS(IsTrue, AddConfigs, SetConfig)
    METHOD(AddConfigs, [](const engine::Value& none) {
        if (none) throw engine::Error("AddConfigs: a map expected");
    })
}
