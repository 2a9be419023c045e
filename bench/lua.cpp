// Calls across the border, each beside what the bare library needs for the same.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "engine/lua/lua.h"
#include "engine/lua/stack.h"

using namespace engine;

namespace benches {

struct Adder : Component {
    double Add(double a, double b) { return a + b; }
    [[gnu::noinline]] int Plain(int a) {
        benchmark::DoNotOptimize(this);
        return a + 1;
    }
    [[gnu::noinline]] int Open(int a);
};
int Adder::Open(int a) {
    REPLACEABLE(Open, a);
    benchmark::DoNotOptimize(this);
    return a + 1;
}

}
DESCRIBE(benches::Adder, Component) { METHODS(Add, Open) }

struct RunningEngine {
    RunningEngine() {
        LogToOutput(false);
        Options options;
        options.headless = true;
        options.frameSeconds = 1 / 60.;
        Start(options);
    }
    ~RunningEngine() { Stop(); }
};

static int PlainAdd(lua_State* L) {
    lua_pushnumber(L, luaL_checknumber(L, 1) + luaL_checknumber(L, 2));
    return 1;
}

static void LuaCallsMethod(benchmark::State& state) {  // at most 3
    RunningEngine running;
    LuaState lua;
    lua.globals().Set("adder", CreateObject("adder")->AddComponent<benches::Adder>());
    lua_register(lua.raw(), "plainAdd", PlainAdd);
    auto ours =
        lua.Run("local a = adder return function() local s = 0 for i = 1, 10000 do s = s + a:Add(i, 2) end return s end", "=ours")[0];
    auto bare =
        lua.Run("local f = plainAdd return function() local s = 0 for i = 1, 10000 do s = s + f(i, 2) end return s end", "=bare")[0];
    Compare(
        state, [&] { ours.If<LuaFunction>()->Call(); }, [&] { bare.If<LuaFunction>()->Call(); });
}
BENCHMARK(LuaCallsMethod);

static void NativeCallsLua(benchmark::State& state) {  // at most 1.5
    RunningEngine running;
    LuaState lua;
    lua.Run("function Update(dt) end function handler(text) return text end", "=test");
    auto update = lua.globals().Get<Callback<void(double)>>("Update");
    lua_State* L = lua.raw();
    lua_getglobal(L, "Update");
    int function = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_getglobal(L, "handler");
    int handler = luaL_ref(L, LUA_REGISTRYINDEX);
    Compare(
        state,
        [&] {
            for (int i = 0; i < 10000; ++i) update(0.5);
        },
        [&] {
            for (int i = 0; i < 10000; ++i) {
                lua_rawgeti(L, LUA_REGISTRYINDEX, handler);
                lua_rawgeti(L, LUA_REGISTRYINDEX, function);
                lua_pushnumber(L, 0.5);
                if (lua_pcall(L, 1, 0, -3)) std::abort();
                lua_pop(L, 1);
            }
        });
}
BENCHMARK(NativeCallsLua);

static void EmptySlot(benchmark::State& state) {  // at most 1.1
    RunningEngine running;
    auto adder = CreateObject("adder")->AddComponent<benches::Adder>();
    auto& a = *adder;
    Compare(
        state,
        [&] {
            for (int i = 0, n = 0; i < 100000; ++i) n = a.Open(n);
        },
        [&] {
            for (int i = 0, n = 0; i < 100000; ++i) n = a.Plain(n);
        });
}
BENCHMARK(EmptySlot);
