#pragma once
// A running engine with the main Lua state, for tests that are mostly scripts. These tell what they see by hear(…).
#include "engine/core/engine.h"
#include "framework/core/LuaEnvironment.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct ScriptsTest : testing::Test {
    List<std::string> warnings;  // and errors
    int listener = 0;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        listener = AddLogListener([&](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) warnings.Add(std::string(text));
        });
        Run(R"lua(
            Script, Utility, heard = CS.Dravo.Script, CS.Dravo.Script.Utility, ""
            function hear(...) heard = heard .. table.concat({...}, " ") .. ";" end
            function fails(text, ...)
                local ok, message = pcall(...)
                assert(not ok and message:find(text, 1, true), message)
            end
        )lua");
    }
    void TearDown() override {
        RemoveLogListener(listener);
        Stop();
        auto left = LiveObjects();
        left.erase("Font");  // the default font and the shaders stay for the next run
        left.erase("Shader");
        EXPECT_THAT(left, IsEmpty());
    }

    static LuaState& Lua() { return *Dravo::Script::LuaEnvironment::LuaEnv(); }
    static void Run(const char* code) { Lua().Run(code, "=test"); }
    static void Set(const char* name, const Value& value) { Lua().globals().Set(name, value); }
    static std::string Heard() {
        auto text = Lua().globals().Get("heard").text();
        Run("heard = ''");
        return text;
    }
    // From a template's text; scripts know it by its name.
    static Ref<SceneObject> Make(const char* text) {
        auto original = ParseTemplate(text, "test"), object = Instantiate(original);
        Set(original->name().c_str(), object);
        return object;
    }
};
