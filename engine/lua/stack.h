#pragma once
// The plain stack of the virtual machine, for the few files that work on it themselves. Everybody else takes lua.h.
#include <cstdint>
#include <lua.hpp>
#include <new>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace engine {

inline constexpr int luaCData = 10;  // what lua_type gives for values of the ffi library

// One of the binding's own texts as a function; they are right, so a failure is a broken virtual machine.
inline void PushChunk(lua_State* L, std::string_view text, const char* name) {
    if (luaL_loadbuffer(L, text.data(), text.size(), name)) lua_error(L);
}

// A native record that lives as long as Lua holds it, as a closure's upvalue. A script's finaliser may come after its own.
template<class T, class... A> void PushKept(lua_State* L, A&&... arguments) {
    new (lua_newuserdata(L, sizeof(std::optional<T>))) std::optional<T>(std::in_place, std::forward<A>(arguments)...);
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, [](lua_State* s) {
        static_cast<std::optional<T>*>(lua_touserdata(s, 1))->reset();
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
}
[[noreturn, gnu::cold]] inline void Collected() { throw std::runtime_error("this native function has been collected"); }
template<class T> T& Kept(lua_State* L, int index = lua_upvalueindex(1)) {
    auto& kept = *static_cast<std::optional<T>*>(lua_touserdata(L, index));
    if (!kept) Collected();
    return *kept;
}

// Whole numbers beyond 2^53 travel as 64-bit cdata, all others as plain numbers.
void PushInteger(lua_State* L, int64_t value);
void PushUnsigned(lua_State* L, uint64_t value);
bool TakeInteger(lua_State* L, int index, int64_t& value,
                 bool* isUnsigned = nullptr);  // false: no whole number; from 2^63 on it comes as its bit pattern

// Openers of the built-in modules: each leaves its module on the stack.
int OpenIntegers(lua_State* L);         // a function that gives "int64", to be opened once and first: the functions above need it
int OpenProfiler(lua_State* L);         // "profiler"
int OpenMemorySnapshot(lua_State* L);   // "memory"
int OpenProtocolBuffers(lua_State* L);  // "pb"

}
