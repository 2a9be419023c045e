#pragma once
#include "framework/core/LuaEnvironment.h"
#include "tests/engine/ui/screen.h"

namespace engine {

// Bundles answer when the test says so, in any order, with anything.
struct LateLoaderTest : UiTest {
    LuaState* lua = nullptr;
    LateLoaderTest() {
        CreateObject("Lua")->AddComponent<Dravo::Script::LuaEnvironment>();
        lua = Dravo::Script::LuaEnvironment::LuaEnv();
        lua->Run(R"(
            waiting, held = {}, {}
            local Loader = CS.Dravo.Base.AssetLoader
            native.replace(Loader, "LoadAssetAsync", function(name, _, callback)
                held[name] = (held[name] or 0) + 1
                waiting[#waiting + 1] = {name = name, callback = callback}
            end)
            native.replace(Loader, "UnloadAssetBundle", function(name) held[name] = held[name] - 1 end)
            function Answer(n, asset) table.remove(waiting, n).callback(asset) end
            function Held() local t = {} for k, v in pairs(held) do if v ~= 0 then t[#t + 1] = k .. "=" .. v end end table.sort(t) return table.concat(t, " ") end
        )",
                 "test");
    }
    void TearDown() override {
        lua->Run("for _, name in ipairs{'LoadAssetAsync', 'UnloadAssetBundle'} do native.replace(CS.Dravo.Base.AssetLoader, name, nil) end",
                 "test");
        UiTest::TearDown();
    }
    int Waiting() { return lua->globals().Get<LuaTable>(std::string("waiting")).length(); }
    std::string Next(int n) { return lua->globals().GetPath("waiting").If<LuaTable>()->Get<LuaTable>(n).Get(std::string("name")).text(); }
    void Answer(int n, Ref<Object> asset) { lua->globals().Get<LuaFunction>(std::string("Answer")).Call({n, asset}); }
    std::string Held() { return lua->Run("return Held()", "test")[0].text(); }
};

}
