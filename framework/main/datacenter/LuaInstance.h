#pragma once
// For .cpp files only: it brings Lua's own header.
#include "framework/main/datacenter/DataCenter.h"

#include <lua.hpp>

#undef lua_newtable  // operations bear these names
#undef lua_pop
#undef lua_isnil
#undef lua_istable

namespace basetools {

class LuaInstance : public ILuaInstance {
public:
    explicit LuaInstance(lua_State* state) : state(state) {}

    int lua_gettop() override { return ::lua_gettop(state); }
    void lua_settop(int top) override { ::lua_settop(state, top); }
    void lua_newtable() override { lua_createtable(state, 0, 0); }
    void lua_pop(int count) override { ::lua_settop(state, -count - 1); }
    void lua_gettable(int index) override { ::lua_gettable(state, index); }
    void lua_settable(int index) override { ::lua_settable(state, index); }
    void lua_pushnumber(int value) override { ::lua_pushnumber(state, value); }
    void lua_pushnumber(double value) override { ::lua_pushnumber(state, value); }
    void lua_pushstring(std::string_view text) override { lua_pushlstring(state, text.data(), text.size()); }
    bool lua_isnil(int index) override { return lua_type(state, index) == LUA_TNIL; }
    bool lua_istable(int index) override { return lua_type(state, index) == LUA_TTABLE; }

private:
    lua_State* const state;
};

}
