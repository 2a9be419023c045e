#include "minigames/host/HostScripts.h"
#include "framework/core/LuaEnvironment.h"

void tq::RunHostScripts() {
    using namespace engine;
    if (!ReadFile("lua/init.lua")) return;
    auto* lua = Dravo::Script::LuaEnvironment::LuaEnv();
    lua->AddLoader([](const std::string& module) { return ReadFile("lua/" + module + ".lua"); });
    lua->Run("require 'init'", "host");
}
