#include "engine/lua/array.h"
#include "engine/lua/binding.h"

namespace engine {

WeakLuaTable::WeakLuaTable(const LuaTable& table) {
    const StackMark mark{table.held()->machine->Stack()};
    lua_State* L = mark.L;
    lua_createtable(L, 1, 0);
    lua_createtable(L, 0, 1);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    table.held()->Push(L);
    lua_rawseti(L, -2, 1);
    holder_ = LuaTable(std::make_shared<LuaReference::Held>(L, -1));
}

// Makes no object, so neither the collector nor a finaliser runs: the slots of other tables stay where they are.
const void* WeakLuaTable::address() const {
    if (!holder_ || !holder_.held()->machine->running) return nullptr;
    const StackMark mark{holder_.held()->machine->Stack()};
    holder_.held()->Push(mark.L);
    lua_rawgeti(mark.L, -1, 1);
    return lua_topointer(mark.L, -1);
}

std::span<uint64_t> WeakLuaTable::slots() const {
    constexpr size_t ArrayAt = 16, SizeAt = 48;  // in a table's header; each new state checks that the library is the one meant
    auto* header = static_cast<const char*>(address());
    if (!header) return {};
    return {*reinterpret_cast<uint64_t* const*>(header + ArrayAt), *reinterpret_cast<const uint32_t*>(header + SizeAt)};
}

}
