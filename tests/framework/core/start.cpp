// The main scene from its start: scripts out of a packed bundle, and what they then hear in each frame.
#include "engine/ui/graphic.h"
#include "engine/ui/input.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/core/LuaManager.h"
#include "framework/core/MainLoop.h"
#include "tests/framework/assets/host.h"
#include <gmock/gmock.h>

using namespace Dravo::Script;
using testing::HasSubstr;

static const char init[] = R"lua(
assert(require "tools.helper" == 5)
package.loaded["tools.helper"] = nil
servedOnce = not pcall(require, "tools.helper")

updates, passed, back = 0, 0, ""
function Update(dt) updates = updates + 1; passed = passed + dt; if updates == 3 then error "the third frame" end end
function FixedUpdate(step) fixedStep = step end
function LateUpdate() late = true end
function ClickBackBtn(double) back = back .. tostring(double) .. " " end

local timer = CS.Dravo.Script.BaseObject.New()
timer:AddTimer(0.05, function(elapsed) timerAfter = elapsed; return -1 end)
)lua";

TEST(Start, ScriptsRunOnceAndHearEachFrame) {
    LogToOutput(false);
    TemporaryFolder temporary;
    const fs::path root = temporary.path, content = root / "content", out = root / "out";
    WriteFile(content / "luascript/init.lua", init);
    WriteFile(content / "luascript/tools.helper.lua", "return 5");
    PackContent({.content = content, .out = out, .hosts = {}, .remote = {}});
    RunningApp app(out / "package", root / "storage");

    auto screen = ParseTemplate(R"({"name": "StartupCanvas", "Canvas": {}, "children": [{"name": "Tips", "children": [{"name": "content", "children": [
        {"name": "progressBg", "RectTransform": {}, "children": [{"name": "progressFill", "RectTransform": {}}]}, {"name": "percent", "Text": {}}]}]}]})", "test");
    Instantiate(screen)->name("StartupCanvas");
    auto scene = CreateObject("Main");
    auto loop = scene->AddComponent<MainLoop>();
    scene->AddComponent<LuaEnvironment>();
    auto scripts = scene->AddComponent<LuaManager>();
    EXPECT_EQ(scripts->GetDecryptorPercent(), -1);

    ASSERT_TRUE(app.Until(20, [&] { return bool(scripts->LateUpdateFunc); }));
    EXPECT_GE(scripts->GetDecryptorPercent(), 0);
    EXPECT_LE(scripts->GetDecryptorPercent(), 0.2f);
    EXPECT_THAT(Find("StartupCanvas/Tips/content/percent")->GetComponent<Text>()->text(), HasSubstr("%"));
    auto global = [&](const char* name) { return scripts->luaEnv->globals().Get(name); };
    EXPECT_EQ(global("servedOnce").text(), "true");

    const double before = Time::realTime();
    ASSERT_TRUE(app.Until(5, [&] { return global("timerAfter").number() > 0 && global("fixedStep").number() > 0; }));
    EXPECT_GT(global("updates").number(), 3);                  // the error ended one pass
    EXPECT_GE(global("passed").number(), Time::realTime() - before - 0.2);
    EXPECT_EQ(global("fixedStep").number(), double(Time::fixedStep()));
    EXPECT_EQ(global("late").text(), "true");

    for (int i = 0; i < 2; ++i) {
        Input::FeedKey(Key::Escape, true);
        Frame();
        Input::FeedKey(Key::Escape, false);
        Frame();
    }
    EXPECT_EQ(global("back").text(), "false true ");

    // Without the scripts' host the native objects go on.
    DestroyNow(scripts);
    auto object = New<BaseObject>();
    int runs = 0;
    object->SetUpdateTimer([&](float) { ++runs; });
    Frame();
    Frame();
    EXPECT_EQ(runs, 2);
    DestroyNow(loop);
    EXPECT_TRUE(object->m_IsDestroyed);
    EXPECT_THROW(object->SetUpdateTimer([](float) {}), Error);
}
