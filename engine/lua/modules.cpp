// The built-in modules that are mostly written in Lua themselves.
#include "engine/lua/stack.h"
#include <cmath>

namespace engine {
namespace {

void Run(lua_State* L, const char* text, const char* name, int results) {
    PushChunk(L, text, name);
    lua_call(L, 0, results);
}

const char integers[] = R"lua(
local ffi = require "ffi"
local signed, unsigned, place = ffi.typeof "int64_t", ffi.typeof "uint64_t", ffi.typeof "int64_t*"

-- A table finds such a key by the very same value only, so there is but one of each that comes from outside.
local known = setmetatable({}, {__mode = "v"})
local function only(value)
    local digits = tostring(value)
    local one = known[digits] or value
    known[digits] = one
    return one
end

local function make(address, asUnsigned)
    local value = ffi.cast(place, address)[0]
    return only(asUnsigned and ffi.cast(unsigned, value) or value)
end

local function read(value, address)
    if not (ffi.istype(signed, value) or ffi.istype(unsigned, value)) then return false end
    ffi.cast(place, address)[0] = ffi.cast(signed, value)
    return true, ffi.istype(unsigned, value)
end

local int64 = {}

-- A 64-bit integer from a number or from decimal digits.
function int64.new(value)
    if type(value) ~= "string" then return ffi.cast(signed, value) end
    local sign, digits = value:match "^(%-?)(%d+)$"
    if not digits then error("int64.new: no whole number: " .. value, 2) end
    local n = 0LL
    for digit in digits:gmatch "." do n = n * 10 + tonumber(digit) end
    return only(sign == "-" and -n or n)
end

function int64.text(value) return type(value) == "number" and ("%d"):format(value) or (tostring(value):gsub("U?LL$", "")) end

return make, read, function() return int64 end
)lua";

const char profiler[] = R"lua(
local profile = require "jit.profile"
local samples, total
local profiler = {}

function profiler.start()
    samples, total = {}, 0
    profile.start("li1", function(thread, count)
        local line = profile.dumpstack(thread, "pl", 1)
        samples[line] = (samples[line] or 0) + count
        total = total + count
    end)
end

-- The busiest lines first, each with its share of the time.
function profiler.stop()
    profile.stop()
    local lines = {}
    for line, count in pairs(samples or {}) do lines[#lines + 1] = {line = line, share = count / total} end
    table.sort(lines, function(a, b) return a.share > b.share end)
    return lines
end

return profiler
)lua";

const char memory[] = R"lua(
local memory = {}

-- Every object that can be reached, with a road to it.
function memory.snapshot()
    collectgarbage()
    local found = setmetatable({}, {__mode = "k"})
    local queue, first, last = {}, 1, 0
    local function see(object, road)
        local kind = type(object)
        if kind ~= "table" and kind ~= "function" and kind ~= "userdata" and kind ~= "thread" or found[object] then return end
        found[object] = road
        last = last + 1
        queue[last] = object
    end
    see(_G, "_G")
    see(debug.getregistry(), "registry")
    while first <= last do
        local object, road = queue[first], found[queue[first]]
        queue[first] = nil
        first = first + 1
        if object ~= found and object ~= queue then
            see(debug.getmetatable(object), road .. ":metatable")
            if type(object) == "table" then
                for key, value in next, object do
                    see(key, road .. ":key")
                    see(value, road .. "." .. (type(key) == "string" and key or "[" .. type(key) .. "]"))
                end
            elseif type(object) == "function" then
                see(debug.getfenv(object), road .. ":environment")
                for i = 1, math.huge do
                    local name, value = debug.getupvalue(object, i)
                    if not name then break end
                    see(value, road .. ":" .. name)
                end
            end
        end
    end
    return found
end

-- The roads to what only the later snapshot holds.
function memory.grown(before, after)
    local roads = {}
    for object, road in pairs(after) do
        if not before[object] and object ~= before then roads[#roads + 1] = road end
    end
    table.sort(roads)
    return roads
end

return memory
)lua";

int makeKey, readKey;  // their addresses are keys of the registry

const int64_t exact = int64_t(1) << 53;  // up to here a double holds every whole number

void PushWide(lua_State* L, const void* value, bool isUnsigned) {
    lua_pushlightuserdata(L, &makeKey);
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_pushlightuserdata(L, const_cast<void*>(value));
    lua_pushboolean(L, isUnsigned);
    lua_call(L, 2, 1);
}

}

void PushInteger(lua_State* L, int64_t v) {
    if (v >= -exact && v <= exact) lua_pushnumber(L, double(v));
    else PushWide(L, &v, false);
}

void PushUnsigned(lua_State* L, uint64_t v) {  // most are ids, which other sources give as signed ones
    if (v >> 63) PushWide(L, &v, true);
    else PushInteger(L, int64_t(v));
}

bool TakeInteger(lua_State* L, int index, int64_t& value, bool* isUnsigned) {
    if (lua_type(L, index) == LUA_TNUMBER) {
        double v = lua_tonumber(L, index);
        if (v != std::floor(v) || v < -0x1p63 || v >= 0x1p64) return false;
        value = v < 0x1p63 ? int64_t(v) : int64_t(uint64_t(v));
        if (isUnsigned) *isUnsigned = v >= 0x1p63;
        return true;
    }
    if (lua_type(L, index) != luaCData) return false;
    if (index < 0) index += lua_gettop(L) + 1;
    lua_pushlightuserdata(L, &readKey);
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, &value);
    lua_call(L, 2, 2);
    bool whole = lua_toboolean(L, -2);
    if (isUnsigned) *isUnsigned = lua_toboolean(L, -1);
    lua_pop(L, 2);
    return whole;
}

int OpenIntegers(lua_State* L) {
    Run(L, integers, "=int64", 3);
    for (auto [key, at] : {std::pair{&makeKey, -4}, {&readKey, -3}}) {
        lua_pushlightuserdata(L, key);
        lua_pushvalue(L, at);
        lua_rawset(L, LUA_REGISTRYINDEX);
    }
    lua_replace(L, -3);
    lua_pop(L, 1);
    return 1;
}

int OpenProfiler(lua_State* L) {
    Run(L, profiler, "=profiler", 1);
    return 1;
}
int OpenMemorySnapshot(lua_State* L) {
    Run(L, memory, "=memory", 1);
    return 1;
}

}
