// Native lists, maps and events as scripts see them.
#include "engine/lua/binding.h"

namespace engine {
namespace {

Box& Collection(lua_State* L) {
    auto* b = ToBox(L, 1);
    if (!b || !b->type) throw Error("a native list, map or event was expected: write list:Method(…)");
    return *b;
}
Box& ListAt(lua_State* L) {
    auto& b = Collection(L);
    if (b.type->kind != Kind::List) throw Error("a list was expected");
    return b;
}

// A map that only shows another one hears of each entry that has changed.
void TellWritten(const Class* map, void* at, void* key) {
    if (auto* written = map ? map->FindMethod("Written", 1) : nullptr) written->Call(at, &key, nullptr);
}
void Changed(const Box& b) {
    if (auto* written = b.cls ? b.cls->FindMethod("Written", 0) : nullptr) written->Call(b.Address(), nullptr, nullptr);  // such a list
    const Place* item = b.place.get();
    while (item->within && !item->type) item = item->within.get();
    if (item->key) TellWritten(item->cls, item->within->Find(), item->key.get());
}

// Of an item that scripts may hold.
Spot SpotOf(const Box& b, size_t index) { return {.within = b.place, .type = b.type, .cls = b.cls, .index = index}; }
Spot SpotOf(const Box& b, const void* entry, const void* key) {
    auto spot = SpotOf(b, reinterpret_cast<size_t>(entry));
    spot.key = CopyShared(*b.type->key, key);
    return spot;
}

// Written into `make()` only once it is known to fit.
template<class F> void Put(lua_State* L, int i, const Box& b, F make) {
    auto& t = *b.type->item;
    if (t.drop && !t.copy) throw Error("these items can't be assigned");
    Room fresh(t);
    if (!TakeToKeep(L, i, t, fresh.get())) throw Error("an item: " + Mismatch(L, i, t));
    void* at = make();
    if (t.copy) t.copy(at, fresh.get());
    else std::memcpy(at, fresh.get(), t.size);
    Changed(b);
}
void PutNew(lua_State* L, int i, const Box& b, size_t index) {  // before the one that stands there
    Put(L, i, b, [&] {
        MoveParts(*b.place, index, 1);
        return b.type->items->insert(b.Address(), index);
    });
    if (auto* loose = Loose(L, i, *b.type->item)) Settle(*loose, SpotOf(b, index));
}
void Erase(const Box& b, size_t index) {
    Detach(SpotOf(b, index), *b.type->item);
    b.type->items->erase(b.Address(), index);
    MoveParts(*b.place, index + 1, -1);
    Changed(b);
}

const char* Shown(lua_State* L, int i) { return lua_isstring(L, i) ? lua_tostring(L, i) : "?"; }

int Position(lua_State* L, int i, size_t size) {  // from 0
    double d = lua_tonumber(L, i);
    if (lua_type(L, i) != LUA_TNUMBER || !(d >= 1 && d <= double(size)) || d != int(d))
        throw Error(Format("index {} in a list of {}", Shown(L, i), size));
    return int(d) - 1;
}

int Index(lua_State* L) {
    auto& b = Collection(L);
    auto& t = *b.type;
    if (t.kind == Kind::Map) {
        Room key(*t.key);
        void* item = Take(L, 2, *t.key, key.get()) ? t.items->find(b.Address(), key.get(), false) : nullptr;
        if (!item) lua_pushnil(L);
        else if (StaysConnected(*t.item)) PushLive(L, *t.item, PlaceAt(SpotOf(b, item, key.get())));
        else Push(L, *t.item, item);
        return 1;
    }
    if (lua_type(L, 2) == LUA_TNUMBER && t.kind == Kind::List) {
        void* list = b.Address();
        double i = lua_tonumber(L, 2);
        const bool inside = i >= 1 && i <= double(t.items->size(list)) && i == size_t(i);
        if (!inside) lua_pushnil(L);
        else if (StaysConnected(*t.item)) PushLive(L, *t.item, PlaceAt(SpotOf(b, size_t(i) - 1)));
        else Push(L, *t.item, t.items->at(list, size_t(i) - 1));
        return 1;
    }
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    if (lua_isnil(L, -1)) throw Error(Format("a native {} has no member '{}'", t.kind == Kind::List ? "list" : "event", Shown(L, 2)));
    return 1;
}

int NewIndex(lua_State* L) {
    auto& b = Collection(L);
    auto& t = *b.type;
    void* at = b.Address();
    if (t.kind == Kind::Map) {
        Room key(*t.key);
        if (!Take(L, 2, *t.key, key.get())) throw Error("a key: " + Mismatch(L, 2, *t.key));
        const bool connected = StaysConnected(*t.item);
        auto detach = [&] {
            if (void* old = connected ? t.items->find(at, key.get(), false) : nullptr) Detach(SpotOf(b, old, key.get()), *t.item);
        };
        if (lua_isnil(L, 3)) {
            detach();
            t.items->remove(at, key.get());
            return 0;
        }
        void* entry = nullptr;
        Put(L, 3, b, [&] {
            detach();
            return entry = t.items->find(at, key.get(), true);
        });
        TellWritten(b.cls, at, key.get());
        if (auto* loose = Loose(L, 3, *t.item)) Settle(*loose, SpotOf(b, entry, key.get()));
        return 0;
    }
    if (t.kind != Kind::List) throw Error("events take handlers by Add");
    size_t size = t.items->size(at);
    auto i = size_t(Position(L, 2, size + 1));  // the one behind the last is new
    if (i == size) {
        PutNew(L, 3, b, i);
        return 0;
    }
    Put(L, 3, b, [&] {
        if (StaysConnected(*t.item)) Detach(SpotOf(b, i), *t.item);
        return t.items->at(at, i);
    });
    if (auto* loose = Loose(L, 3, *t.item)) Settle(*loose, SpotOf(b, i));
    return 0;
}

int Length(lua_State* L) {
    auto& b = Collection(L);
    void* at = b.Address();
    lua_pushnumber(L, b.type->kind == Kind::Event ? double(static_cast<AnyEvent*>(at)->handlers.size()) : double(b.type->items->size(at)));
    return 1;
}

int CallEvent(lua_State* L) {
    auto& b = Collection(L);
    if (b.type->kind != Kind::Event) throw Error("only events can be called");
    auto handlers = static_cast<AnyEvent*>(b.Address())->handlers;
    int arguments = lua_gettop(L) - 1;
    luaL_checkstack(L, arguments + 4, "too many arguments");
    const NativeCall call(*LuaMachine::Of(L), L);
    for (auto& h : handlers) {
        PushFunction(L, *b.type->call, h.target);
        for (int i = 0; i < arguments; ++i) lua_pushvalue(L, i + 2);
        lua_call(L, arguments, 0);
    }
    return 0;
}

int Add(lua_State* L) {
    auto& b = Collection(L);
    if (b.type->kind == Kind::Event) {
        auto target = TakeFunction(L, 2, *b.type->call);
        if (!target) throw Error("a handler: a function expected");
        static_cast<AnyEvent*>(b.Address())->handlers.push_back({std::move(target)});
        return 0;
    }
    auto& list = ListAt(L);
    PutNew(L, 2, list, list.type->items->size(list.Address()));
    return 0;
}

int RemoveAll(lua_State* L) {  // an event's handlers, but for those wired in its template
    auto& b = Collection(L);
    if (b.type->kind != Kind::Event) throw Error("an event was expected");
    std::erase_if(static_cast<AnyEvent*>(b.Address())->handlers, [](const AnyCallback& h) { return !h.target->wired(); });
    return 0;
}

int Insert(lua_State* L) {  // list:Insert(i, item): before the one that stands there
    auto& b = ListAt(L);
    PutNew(L, 3, b, size_t(Position(L, 2, b.type->items->size(b.Address()) + 1)));
    return 0;
}

int RemoveAt(lua_State* L) {
    auto& b = ListAt(L);
    Erase(b, size_t(Position(L, 2, b.type->items->size(b.Address()))));
    return 0;
}

int Find(lua_State* L, const Box& b) {  // from 0; -1: not there
    lua_settop(L, 2);
    void* at = b.Address();
    const bool connected = StaysConnected(*b.type->item);
    for (size_t i = 0; i < b.type->items->size(at); ++i) {
        if (connected) PushLive(L, *b.type->item, PlaceAt(SpotOf(b, i)));
        else Push(L, *b.type->item, b.type->items->at(at, i));
        bool same = lua_equal(L, 2, -1);
        lua_pop(L, 1);
        if (same) return int(i);
    }
    return -1;
}

int IndexOf(lua_State* L) {
    int i = Find(L, ListAt(L));
    if (i < 0) lua_pushnil(L);
    else lua_pushnumber(L, i + 1);
    return 1;
}

int Contains(lua_State* L) {
    lua_pushboolean(L, Find(L, ListAt(L)) >= 0);
    return 1;
}

int Remove(lua_State* L) {  // whether it was there
    auto& b = Collection(L);
    if (b.type->kind == Kind::Event) {
        const AnyCallback handler{TakeFunction(L, 2, *b.type->call)};
        lua_pushboolean(L, static_cast<AnyEvent*>(b.Address())->Remove(handler));
        return 1;
    }
    int i = Find(L, ListAt(L));
    if (i >= 0) Erase(b, size_t(i));
    lua_pushboolean(L, i >= 0);
    return 1;
}

// Errors name the method, since "return list:RemoveAt(9)" leaves no place of the script's in the trace.
template<int (*F)(lua_State*)> int Named(lua_State* L) try { return F(L); } catch (const LuaError&) {
    throw;
} catch (const std::exception& e) {
    throw Error(Format("{}: {}", lua_tostring(L, lua_upvalueindex(1)), e.what()));
}
template<int (*F)(lua_State*)> constexpr lua_CFunction ByName = Safe<Named<F>>;

// The keys as they are now, so that a loop may change what it walks; none for lists.
int Keys(lua_State* L) {
    auto& b = Collection(L);
    if (b.type->kind != Kind::Map) return 0;
    lua_newtable(L);
    struct Context {
        lua_State* L;
        const Type& key;
        int count;
    } c{L, *b.type->key, 0};
    b.type->items->each(b.Address(), &c, [](void* context, const void* key, void*) {
        auto& c = *static_cast<Context*>(context);
        Push(c.L, c.key, key);
        lua_rawseti(c.L, -2, ++c.count);
    });
    return 1;
}

const char walking[] = R"lua(
local keysOf, native = ...
local next, type, getmetatable, rawget, error, tostring = next, type, getmetatable, rawget, error, tostring
local ipairs_, unpack_ = ipairs, unpack

local function isNative(t)
    if type(t) ~= "userdata" then return false end
    if getmetatable(t) ~= native then error("a list or map expected, not " .. tostring(t), 3) end  -- the script's line
    return true
end

local function following(list, i)
    i = i + 1
    if i <= #list then return i, list[i] end
end

function pairs(t)
    if isNative(t) then
        local keys = keysOf(t)
        if not keys then return following, t, 0 end
        local i = 0
        return function()
            while true do
                i = i + 1
                local key = keys[i]
                if key == nil then return end
                local value = t[key]
                if value ~= nil then return key, value end  -- otherwise the loop has removed it
            end
        end
    end
    local meta = getmetatable(t)
    local walk = type(meta) == "table" and rawget(meta, "__pairs")
    if walk then return walk(t) end
    return next, t, nil
end

function ipairs(t)
    if isNative(t) then return following, t, 0 end
    return ipairs_(t)
end

function unpack(t, i, j)
    if isNative(t) then
        local copy = {}
        for k = 1, #t do copy[k] = t[k] end
        t, j = copy, j or #t
    end
    return unpack_(t, i, j)
end
)lua";

}

int ClearCollection(lua_State* L) {
    auto& b = Collection(L);
    if (b.type->kind == Kind::Event) {
        static_cast<AnyEvent*>(b.Address())->handlers.clear();
    } else {
        for (Place* part : std::vector(b.place->parts.begin(), b.place->parts.end())) Detach(*part, *b.type->item);
        b.type->items->clear(b.Address());
    }
    Changed(b);
    return 0;
}

void OpenCollections(lua_State* L) {
    lua_newtable(L);
    const luaL_Reg meta[] = {{"__newindex", Safe<NewIndex>},
                             {"__len", Safe<Length>},
                             {"__call", Safe<CallEvent>},
                             {"__gc", DropBox},
                             {"__tostring", Safe<ToText>}};
    for (auto& f : meta) {
        lua_pushcfunction(L, f.func);
        lua_setfield(L, -2, f.name);
    }
    lua_newtable(L);
    const luaL_Reg methods[] = {
        {"Add", ByName<Add>},         {"Insert", ByName<Insert>},     {"RemoveAt", ByName<RemoveAt>},     {"Remove", ByName<Remove>},
        {"IndexOf", ByName<IndexOf>}, {"Contains", ByName<Contains>}, {"Clear", ByName<ClearCollection>}, {"RemoveAll", ByName<RemoveAll>},
        {"Invoke", ByName<CallEvent>}};
    for (auto& f : methods) {
        lua_pushstring(L, f.name);
        lua_pushcclosure(L, f.func, 1);
        lua_setfield(L, -2, f.name);
    }
    lua_pushcclosure(L, Safe<Index>, 1);
    lua_setfield(L, -2, "__index");
    LuaMachine::Of(L)->collections = luaL_ref(L, LUA_REGISTRYINDEX);

    PushChunk(L, walking, "=pairs");
    lua_pushcfunction(L, Safe<Keys>);
    lua_rawgeti(L, LUA_REGISTRYINDEX, LuaMachine::Of(L)->collections);
    lua_call(L, 2, 0);
}

}
