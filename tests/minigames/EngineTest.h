#pragma once
#include "engine/core/engine.h"
#include "framework/core/LuaEnvironment.h"
#include <gmock/gmock.h>
#include <source_location>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The bare engine, ten frames a second. No error may be logged that a test doesn't take.
class EngineTest : public testing::Test {
public:
    using Texts = std::vector<std::string>;
    static inline Texts heard;  // what a test's own components and callbacks have to tell

protected:
    void SetUp() override {
        LogToOutput(false);
        engine::Start({.headless = true, .frameSeconds = 0.1});
        heard.clear();
    }
    void TearDown() override {
        engine::Stop();
        RemoveLogListener(listener_);
        EXPECT_THAT(Errors(), IsEmpty());
    }

    static void Frames(int count) {
        while (count--) Frame();
    }
    static Ref<SceneObject> Build(const std::string& text) { return Instantiate(ParseTemplate(text, "test")); }
    static Callback<void()> Say(const std::string& what) {
        return [what] { heard.push_back(what); };
    }
    static LuaState& Lua() { return *Dravo::Script::LuaEnvironment::LuaEnv(); }
    // Its first result. An error names the line here.
    static std::string Script(const std::string& code, std::source_location at = std::source_location::current()) {
        auto results = Lua().Run(std::string(at.line() - 1, '\n') + code, std::string("@") + at.file_name());
        return results.empty() ? "" : results[0].text();
    }

    // Each since it was last asked for.
    static Texts Heard() { return std::exchange(heard, {}); }
    Texts Logged(LogLevel level) { return std::exchange(logged_[level], {}); }
    Texts Errors() { return Logged(LogLevel::Error); }

private:
    std::map<LogLevel, Texts> logged_;
    int listener_ = AddLogListener([this](LogLevel level, std::string_view text) { logged_[level].emplace_back(text); });
};
