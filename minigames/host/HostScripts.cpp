/*
 * Lets the shared Lua state load modules from the content's luascript/ and then requires
 * "minigames", unless that file is missing.
 */
#include "minigames/host/HostScripts.h"
#include "framework/core/LuaEnvironment.h"

void tq::RunHostScripts() {
    using namespace engine;
    auto file = [](const std::string& module) { return ReadFile("luascript/" + module + ".lua"); };
    if (!file("minigames")) return;
    auto* lua = Dravo::Script::LuaEnvironment::LuaEnv();
    lua->AddLoader(file);
    lua->Run("require 'minigames'", "host");
}
