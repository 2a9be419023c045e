#pragma once
// The plain stack of the virtual machine, for the few files that work on it themselves. Everybody else takes lua.h.
#include <cstdint>
#include <lua.hpp>

namespace engine {

// Whole numbers beyond 2^53 travel as 64-bit cdata, all others as plain numbers.
void PushInteger(lua_State* L, int64_t value);
void PushUnsigned(lua_State* L, uint64_t value);
bool TakeInteger(lua_State* L, int index, int64_t& value);    // false: no whole number; from 2^63 on it comes as its bit pattern

// Openers of the built-in modules: each leaves its module on the stack.
int OpenIntegers(lua_State* L);            // "int64", to be opened first: the functions above need it
int OpenProfiler(lua_State* L);            // "profiler"
int OpenMemorySnapshot(lua_State* L);      // "memory"
int OpenProtocolBuffers(lua_State* L);     // "pb"

}
