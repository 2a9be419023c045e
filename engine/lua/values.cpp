// Values on their way between native code and Lua, by their described types.
#include "engine/lua/binding.h"
#include "engine/data/text.h"
#include "engine/math/math.h"
#include <cmath>

namespace engine {
namespace {

// Small values of the engine's geometry are copied whenever they cross, as numbers are; everything else in a field stays
// connected with it.
bool Small(const Class* c) {
    static const Class* const all[] = {&classOf<Vector2>, &classOf<Vector3>, &classOf<Vector4>,    &classOf<Quaternion>,
                                       &classOf<Matrix4>, &classOf<Rect>,    &classOf<Color>,      &classOf<Ray>,
                                       &classOf<Plane>,   &classOf<Bounds>,  &classOf<Vector2Int>, &classOf<Vector3Int>};
    return std::find(std::begin(all), std::end(all), c) != std::end(all);
}
bool IsVector(const Class* c) { return c == &classOf<Vector2> || c == &classOf<Vector3>; }  // as in C++, one does for the other
bool IsBytes(const Type& t) { return t.kind == Kind::List && t.item->kind == Kind::UInt8; }
bool IsWord(const Type& t) { return t.cls == &classOf<const char*>; }  // a constant
bool IsCollection(const Type& t) { return t.kind == Kind::List || t.kind == Kind::Map || t.kind == Kind::Event; }

template<class T> const T& As(const void* v) { return *static_cast<const T*>(v); }
template<class T> T& To(void* v) { return *static_cast<T*>(v); }

void Copy(const Type& t, void* to, const void* from) {
    if (t.copy) t.copy(to, from);
    else if (t.drop) throw Error(Format("a {} can't be copied", t.cls && t.cls->name ? t.cls->name : "value of this kind"));
    else std::memcpy(to, from, t.size);
}

void PushHeld(lua_State* L, const std::shared_ptr<LuaReference::Held>& held) {
    if (!held || held->machine != LuaMachine::Of(L)) return lua_pushnil(L);  // another state's table means nothing here
    held->Push(L);
}

void PushCopy(lua_State* L, const Type& t, const void* value) {
    if (t.kind == Kind::Record && Small(t.cls)) {
        auto* box = NewBox(L, t.cls, nullptr, t.size);
        box->at = box + 1;
        std::memcpy(box->at, value, t.size);
        return;
    }
    const auto copy = CopyShared(t, value);
    auto* box = NewBox(L, t.cls, IsCollection(t) ? &t : nullptr);
    box->at = copy.get();
    box->place = PlaceAt({.at = copy.get(), .shared = copy});
}

// As everywhere in Lua, a text that spells a number is one.
template<class T> bool TakeNumber(lua_State* L, int i, void* v) {
    int isNumber;
    const double d = lua_tonumberx(L, i, &isNumber);
    int64_t wide;
    if (!isNumber) {
        if (!TakeInteger(L, i, wide)) return false;
        To<T>(v) = T(wide);
    } else if constexpr (std::is_floating_point_v<T>) {
        To<T>(v) = T(d);
    } else {
        if (!(std::abs(d) < 0x1p63)) return false;
        To<T>(v) = T(int64_t(d));  // through the signed form: the bit library's results are negative above 2^31
    }
    return true;
}

bool TakeEnum(lua_State* L, int i, const Type& t, void* v) {
    int64_t n;
    if (!TakeInteger(L, i, n)) return false;
    const Class& c = t.cls->Ready();
    if (!c.values.empty() && !c.otherNumbers && !c.NameOf(n)) return false;
    std::memcpy(v, &n, t.size);
    return true;
}

bool TakeText(lua_State* L, int i, std::string& s) {
    const int kind = lua_type(L, i);
    if (kind <= LUA_TNIL) {
        s.clear();
        return true;
    }
    int64_t whole;
    bool isUnsigned;
    if (kind != LUA_TSTRING && !(kind == LUA_TNUMBER && std::abs(lua_tonumber(L, i)) > 0x1p53) && TakeInteger(L, i, whole, &isUnsigned)) {
        s = isUnsigned ? Format("{}", uint64_t(whole)) : Format("{}", whole);  // ids, which Lua itself writes as 1.2345678901235e+14
        return true;
    }
    if (!lua_isstring(L, i)) return false;
    lua_pushvalue(L, i);  // the caller's own value must stay a number
    size_t n;
    const char* text = lua_tolstring(L, -1, &n);
    s.assign(text, n);
    lua_pop(L, 1);
    return true;
}

// Lua's own length may end at any hole. A table with few items far apart is no list.
size_t LengthWithHoles(lua_State* L, int i, size_t length) {
    size_t last = length, beyond = 0;
    if (length > 50) lua_pushnumber(L, double(length));  // the rest stands behind it; of a short one anywhere
    else lua_pushnil(L);
    for (; lua_next(L, i); lua_pop(L, 1)) {
        const double key = lua_type(L, -2) == LUA_TNUMBER ? lua_tonumber(L, -2) : 0;
        if (key <= double(length) || key != std::floor(key) || key > 1e9) continue;
        last = std::max(last, size_t(key));
        ++beyond;
    }
    return last <= 10 * (length + beyond) ? last : length;
}

bool TakeList(lua_State* L, int i, const Type& t, void* v) {
    t.items->clear(v);
    if (IsBytes(t) && lua_type(L, i) == LUA_TSTRING) {
        size_t n;
        auto* s = reinterpret_cast<const uint8_t*>(lua_tolstring(L, i, &n));
        To<std::vector<uint8_t>>(v).assign(s, s + n);
        return true;
    }
    if (!lua_istable(L, i)) return lua_isnoneornil(L, i);  // none is an empty one, as with texts
    luaL_checkstack(L, 4, "lists nested too deeply");
    lua_rawgeti(L, i, 0);
    const size_t first = lua_isnil(L, -1);  // configuration tables have lists that count from 0
    lua_pop(L, 1);
    const size_t length = lua_objlen(L, i);
    for (size_t k = first, last = LengthWithHoles(L, i, length); k <= last; ++k) {
        lua_rawgeti(L, i, int(k));
        bool fits = TakeToKeep(L, lua_gettop(L), *t.item, t.items->insert(v, k - first));
        lua_pop(L, 1);
        if (!fits && k == length + 1) return t.items->erase(v, k - first), true;  // ends at the hole, where no item can be absent
        if (!fits) return false;
    }
    return true;
}

bool TakeMap(lua_State* L, int i, const Type& t, void* v) {
    t.items->clear(v);
    const StackMark mark{L};
    i = AsPlainTable(L, i);
    if (!lua_istable(L, i)) return lua_isnoneornil(L, i);
    Room key(*t.key);
    for (lua_pushnil(L); lua_next(L, i); lua_pop(L, 1)) {
        int at = lua_gettop(L);
        if (!Take(L, at - 1, *t.key, key.get()) || !Take(L, at, *t.item, t.items->find(v, key.get(), true))) return false;
    }
    return true;
}

// {x = 1, y = 2}: members by name, the others keep their first values.
bool TakeMembers(lua_State* L, int i, const Class& c, void* v) {
    if (!lua_istable(L, i)) return false;
    const StackMark mark{L};
    luaL_checkstack(L, 4, "records nested too deeply");
    for (lua_pushnil(L); lua_next(L, i); lua_pop(L, 1)) {
        int at = lua_gettop(L);
        auto* f = lua_type(L, at - 1) == LUA_TSTRING ? c.FindField(lua_tostring(L, at - 1)) : nullptr;
        const bool own = f && !f->get && !(f->flags & (Field::Static | Field::Constant));
        if (!own || !Take(L, at, *f->type, f->Address(v))) return false;
    }
    return true;
}

// Lists of one class as lists of its base, lists of whole numbers as lists of floats: item by item.
bool TakeItems(lua_State* L, const Type& from, void* source, const Type& to, void* target) {
    to.items->clear(target);
    for (size_t k = 0; k < from.items->size(source); ++k) {
        Push(L, *from.item, from.items->at(source, k));
        bool fits = TakeToKeep(L, lua_gettop(L), *to.item, to.items->insert(target, k));
        lua_pop(L, 1);
        if (!fits) return false;
    }
    return true;
}

bool TakeBoxed(lua_State* L, int i, const Type& t, void* v) {
    auto* b = ToBox(L, i);
    if (!b) return false;
    if (b->type) {
        if (SameType(*b->type, t)) {
            Copy(t, v, b->Address());
            return true;
        }
        return b->type->kind == Kind::List && t.kind == Kind::List && TakeItems(L, *b->type, b->Address(), t, v);
    }
    if (t.kind != Kind::Record) return false;
    if (b->cls->Is(*t.cls)) Copy(t, v, b->Address());
    else if (!IsVector(b->cls) || !IsVector(t.cls)) return false;
    else if (t.cls == &classOf<Vector3>) To<Vector3>(v) = As<Vector2>(b->Address());
    else To<Vector2>(v) = As<Vector3>(b->Address());
    return true;
}

// Interfaces have no description: whether an object has one shows when it is asked for.
bool IsA(const Box& b, const Class& c) { return (b.cls && b.cls->Is(c)) || (!c.name && b.isObject()); }

}

// ---- boxes ---------------------------------------------------------------------------------------------------------------------

Box* NewBox(lua_State* L, const Class* cls, const Type* type, size_t inside) {
    auto* b = new (lua_newuserdata(L, sizeof(Box) + inside)) Box{&boxMark, cls, type, nullptr, {}, {}};
    PushMetatable(L, cls, type);
    lua_setmetatable(L, -2);
    return b;
}

// What has an address of its own is one thing for Lua too, however often it comes: its box is kept. `make` pushes a new one.
template<class Fits, class Make> static void PushKept(lua_State* L, void* address, Fits fits, Make make) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, LuaMachine::Of(L)->boxes);
    lua_pushlightuserdata(L, address);
    lua_rawget(L, -2);
    if (lua_isnil(L, -1) || !fits()) {
        lua_pop(L, 1);
        make();
        lua_pushlightuserdata(L, address);
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    lua_remove(L, -2);
}
static bool Any() { return true; }

void PushObject(lua_State* L, Object* o) {
    if (!o) return lua_pushnil(L);
    PushKept(L, o, Any, [&] {
        auto* b = NewBox(L, &o->type(), nullptr);
        b->object = Ref<Object>(o);
        b->at = o;
    });
}

void PushShared(lua_State* L, const Class* cls, const std::shared_ptr<void>& value, const Type* sharedType) {
    if (!value) return lua_pushnil(L);
    auto fits = [&] {
        auto* known = ToBox(L, -1);
        return known && known->place && known->place->shared && known->cls->Is(*cls);
    };
    PushKept(L, value.get(), fits, [&] {
        auto* box = NewBox(L, cls, cls->record && IsCollection(*cls->record) ? cls->record : nullptr);
        box->at = value.get();
        box->place = PlaceAt({.at = value.get()});
        box->place->shared = value;
        box->place->sharedType = sharedType;
    });
}

std::shared_ptr<void> CopyShared(const Type& t, const void* from) {
    auto value = MakeShared(t);
    Copy(t, value.get(), from);
    return value;
}

bool SameType(const Type& a, const Type& b) {
    return &a == &b || (a.kind == b.kind && a.size == b.size && a.cls == b.cls && a.call == b.call &&
                        (!a.item || SameType(*a.item, *b.item)) && (!a.key || SameType(*a.key, *b.key)));
}

// ---- untyped lists and maps, as JSON gives them: a script's own tables ----------------------------------------------------------

// JSON's "101" is a script's 101: such a table has it as a number, unless `..` would round that, and finds it by both.
static void PushKey(lua_State* L, const std::string& key) {
    const auto number = ToInteger(key);
    if (number && key.size() < 15 && std::to_string(*number) == key) lua_pushnumber(L, double(*number));
    else lua_pushlstring(L, key.data(), key.size());
}
static int ByEitherKey(lua_State* L);
static void Behave(lua_State* L, int table, const std::string& as) {
    if (luaL_newmetatable(L, as.c_str())) {
        const luaL_Reg access[] = {{"__index", Safe<ByEitherKey>}, {"__newindex", Safe<ByEitherKey>}, {}};
        luaL_register(L, nullptr, access);
        if (as != "list or map") {
            lua_pushboolean(L, as == "list");
            lua_setfield(L, -2, "__isList");
        }
    }
    lua_setmetatable(L, table);
}
static int ByEitherKey(lua_State* L) {  // the value there, or puts a third argument there
    if (lua_type(L, 2) == LUA_TSTRING && lua_type(L, 3) > LUA_TNIL && !luaL_getmetafield(L, 1, "__isList")) Behave(L, 1, "map");
    lua_settop(L, std::min(lua_gettop(L), 3));
    if (std::string key; lua_type(L, 2) > LUA_TNIL && TakeText(L, 2, key)) {
        PushKey(L, key);
        lua_replace(L, 2);
    }
    lua_gettop(L) == 2 ? lua_rawget(L, 1) : lua_rawset(L, 1);
    return lua_gettop(L) - 1;
}

static void PushTable(lua_State* L, const List<Value>* list, const std::map<std::string, Value>* map) {
    luaL_checkstack(L, 4, "lists or maps nested too deeply");
    lua_createtable(L, list ? list->count() : 0, map ? int(map->size()) : 0);
    for (int i = 0; list && i < list->count(); ++i) {
        Push(L, typeOf<Value>, &(*list)[i]);
        lua_rawseti(L, -2, i + 1);
    }
    if (map)
        for (auto& [key, value] : *map) {
            PushKey(L, key);
            Push(L, typeOf<Value>, &value);
            lua_rawset(L, -3);
        }
    const bool isEither = map && map->empty();  // it may have been a script's empty list: a text as key tells
    Behave(L, lua_gettop(L), isEither ? "list or map" : list ? "list" : "map");
}

// ---- to Lua ----------------------------------------------------------------------------------------------------------------------

void Push(lua_State* L, const Type& t, const void* v) {
    switch (t.kind) {
    case Kind::None: return lua_pushnil(L);
    case Kind::Bool: return lua_pushboolean(L, As<bool>(v));
    case Kind::Int8: return lua_pushnumber(L, As<int8_t>(v));
    case Kind::UInt8: return lua_pushnumber(L, As<uint8_t>(v));
    case Kind::Int16: return lua_pushnumber(L, As<int16_t>(v));
    case Kind::UInt16: return lua_pushnumber(L, As<uint16_t>(v));
    case Kind::Int32: return lua_pushnumber(L, As<int32_t>(v));
    case Kind::UInt32: return lua_pushnumber(L, As<uint32_t>(v));
    case Kind::Int64: return PushInteger(L, As<int64_t>(v));
    case Kind::UInt64: return PushUnsigned(L, As<uint64_t>(v));
    case Kind::Float: return lua_pushnumber(L, As<float>(v));
    case Kind::Double: return lua_pushnumber(L, As<double>(v));
    case Kind::Enum: return Push(L, *t.item, v);
    case Kind::Text: return lua_pushlstring(L, As<std::string>(v).data(), As<std::string>(v).size());
    case Kind::OptionalText: {
        auto& s = As<std::optional<std::string>>(v);
        return s ? lua_pushlstring(L, s->data(), s->size()) : lua_pushnil(L);
    }
    case Kind::Object: return PushObject(L, As<Ref<Object>>(v).object());
    case Kind::Shared: return PushShared(L, t.cls, As<std::shared_ptr<void>>(v), &t);
    case Kind::List:
        if (IsBytes(t))
            return lua_pushlstring(L, reinterpret_cast<const char*>(As<std::vector<uint8_t>>(v).data()),
                                   As<std::vector<uint8_t>>(v).size());
        return PushCopy(L, t, v);
    case Kind::Record: return IsWord(t) ? lua_pushstring(L, As<const char*>(v)) : PushCopy(L, t, v);
    case Kind::Map:
    case Kind::Event: return PushCopy(L, t, v);
    case Kind::Function: return PushFunction(L, *t.call, As<AnyCallback>(v).target);
    case Kind::Any: {
        auto& any = As<Value>(v);
        if (!any) return lua_pushnil(L);
        auto* list = any.If<List<Value>>();
        auto* map = any.If<std::map<std::string, Value>>();
        if (list || map) return PushTable(L, list, map);
        auto& of = *any.type();
        if (!StaysConnected(of)) return Push(L, of, any.data());
        if (of.kind == Kind::Record) return PushShared(L, of.cls, any.shared(), nullptr);
        return PushLive(L, of, PlaceAt({.at = any.shared().get(), .shared = any.shared()}));
    }
    case Kind::Class: return As<const Class*>(v) ? PushClass(L, *As<const Class*>(v)) : lua_pushnil(L);
    case Kind::Script: return PushHeld(L, As<LuaReference>(v).held());
    }
}

bool StaysConnected(const Type& t) { return (IsCollection(t) || t.kind == Kind::Record) && !IsBytes(t) && !IsWord(t) && !Small(t.cls); }

void PushLive(lua_State* L, const Type& t, std::shared_ptr<Place> at) {
    PushKept(L, at.get(), Any, [&] { NewBox(L, t.cls, IsCollection(t) ? &t : nullptr)->place = at; });
}

// ---- from Lua --------------------------------------------------------------------------------------------------------------------

int AsPlainTable(lua_State* L, int i) {
    luaL_checkstack(L, 12, "tables nested too deeply");
    auto* b = ToBox(L, i);
    if (!(b && b->type && b->type->items) && !luaL_getmetafield(L, i, "__pairs")) return i;
    PushChunk(L, "local copy = {} for k, v in pairs(...) do copy[k] = v end return copy", "=copy");
    lua_pushvalue(L, i);
    LuaMachine::Of(L)->Call(L, 1, 1);  // a script's error passing a StackMark would lose its text
    return lua_gettop(L);
}

bool Take(lua_State* L, int i, const Type& t, void* v) {
    switch (t.kind) {
    case Kind::None: return true;
    case Kind::Bool: To<bool>(v) = lua_toboolean(L, i); return lua_type(L, i) <= LUA_TBOOLEAN;  // none, nil, boolean
    case Kind::Int8: return TakeNumber<int8_t>(L, i, v);
    case Kind::UInt8: return TakeNumber<uint8_t>(L, i, v);
    case Kind::Int16: return TakeNumber<int16_t>(L, i, v);
    case Kind::UInt16: return TakeNumber<uint16_t>(L, i, v);
    case Kind::Int32: return TakeNumber<int32_t>(L, i, v);
    case Kind::UInt32: return TakeNumber<uint32_t>(L, i, v);
    case Kind::Int64: return TakeNumber<int64_t>(L, i, v);
    case Kind::UInt64: return TakeNumber<uint64_t>(L, i, v);
    case Kind::Float: return TakeNumber<float>(L, i, v);
    case Kind::Double: return TakeNumber<double>(L, i, v);
    case Kind::Enum: return TakeEnum(L, i, t, v);
    case Kind::Text: return TakeText(L, i, To<std::string>(v));
    case Kind::OptionalText: {
        auto& s = To<std::optional<std::string>>(v);
        if (lua_isnoneornil(L, i)) {
            s.reset();
            return true;
        }
        return TakeText(L, i, s.emplace());
    }
    case Kind::Object: {
        auto& r = To<Ref<Object>>(v);
        if (lua_isnoneornil(L, i)) {
            r = nullptr;
            return true;
        }
        auto* b = ToBox(L, i);
        if (!b || !b->isObject() || !IsA(*b, *t.cls)) return false;
        r = b->object;
        return true;
    }
    case Kind::Shared: {
        auto& s = To<std::shared_ptr<void>>(v);
        if (lua_isnoneornil(L, i)) {
            s.reset();
            return true;
        }
        auto* b = ToBox(L, i);
        if (auto* items = t.cls->record; items && items->items && !(b && b->cls == t.cls)) {  // a table becomes a new one
            auto fresh = MakeShared(*items);
            return Take(L, i, *items, fresh.get()) && (s = fresh);
        }
        if (!b || !b->place || !IsA(*b, *t.cls)) return false;
        const Place* whole = b->place.get();
        while (whole->within && !whole->type) whole = whole->within.get();
        if (!whole->shared) return false;
        s = std::shared_ptr<void>(whole->shared, b->Address());
        return true;
    }
    case Kind::Record: return TakeBoxed(L, i, t, v) || TakeMembers(L, i, t.cls->Ready(), v);
    case Kind::List: return TakeBoxed(L, i, t, v) || TakeList(L, i, t, v);
    case Kind::Map: return TakeBoxed(L, i, t, v) || TakeMap(L, i, t, v);
    case Kind::Function: {
        auto& c = To<AnyCallback>(v);
        if (lua_isnoneornil(L, i)) {
            c.target = nullptr;
            return true;
        }
        return (c.target = TakeFunction(L, i, *t.call)) != nullptr;
    }
    case Kind::Event: {  // a function takes the place of all handlers
        if (TakeBoxed(L, i, t, v)) return true;
        auto& e = To<AnyEvent>(v);
        if (!lua_isnoneornil(L, i)) {
            auto target = TakeFunction(L, i, *t.call);
            if (!target) return false;
            e.handlers = {AnyCallback{target}};
        } else {
            e.handlers.clear();
        }
        return true;
    }
    case Kind::Any: To<Value>(v) = TakeAny(L, i); return true;
    case Kind::Class: return (To<const Class*>(v) = ToClass(L, i)) || lua_isnoneornil(L, i);
    case Kind::Script: {
        auto& r = To<LuaReference>(v);
        r.Release();
        if (lua_isnoneornil(L, i)) return true;
        if (!Suits(L, i, t) && !(t.cls == &classOf<LuaTable> && lua_istable(L, i))) return false;
        r = LuaReference(std::make_shared<LuaReference::Held>(L, i));
        return true;
    }
    }
    return false;
}

bool TakeToKeep(lua_State* L, int i, const Type& t, void* v) {
    const bool checked = t.checked || t.cls == &classOf<RoutineState>;  // whoever uses a routine's handle bears none
    return !(t.kind == Kind::Shared && !checked && lua_isnoneornil(L, i)) && Take(L, i, t, v);
}

Value TakeAny(lua_State* L, int i) {
    switch (lua_type(L, i)) {
    case LUA_TBOOLEAN: return bool(lua_toboolean(L, i));
    case LUA_TNUMBER: {
        double d = lua_tonumber(L, i);
        if (d != std::floor(d) || std::abs(d) > 0x1p53) return d;
        if (d >= INT32_MIN && d <= INT32_MAX) return int32_t(d);
        return int64_t(d);
    }
    case LUA_TSTRING: {
        std::string s;
        TakeText(L, i, s);
        return s;
    }
    case LUA_TTABLE:
        if (auto* c = ToClass(L, i)) return c;
        return LuaTable(std::make_shared<LuaReference::Held>(L, i));
    case LUA_TFUNCTION: return LuaFunction(std::make_shared<LuaReference::Held>(L, i));
    case luaCData: {
        int64_t n;
        bool isUnsigned;
        if (!TakeInteger(L, i, n, &isUnsigned)) return {};
        return isUnsigned && n < 0 ? Value(uint64_t(n)) : Value(n);
    }
    case LUA_TUSERDATA: {
        auto* b = ToBox(L, i);
        if (!b) return {};
        if (b->isObject()) return b->object;
        if (!b->type && b->place && b->place->sharedType) return Value(*b->place->sharedType, &b->place->shared);
        const Type* type = b->type ? b->type : b->cls->record;
        if (type && b->place && b->place->shared) return Value(*type, b->place->shared);
        return type && type->copy ? Value(*type, b->Address()) : Value();
    }
    default: return {};
    }
}

int Suits(lua_State* L, int i, const Type& t) {
    // Ranks. A call's form has the sum of its arguments', less 100 for each that is missing or too many.
    constexpr int EmptyList = -150;  // for nil, if no form leaves it out
    constexpr int Barely = 1;        // for a type that takes anything; a number as a text, nil as "" or false
    constexpr int Roughly = 2;       // with a fraction cut, items of another type, or an interface that it may lack
    constexpr int Allowed = 3;       // nil for what may be absent, a function for an event's handlers
    constexpr int Converted = 5;     // a table's contents, a 64-bit number as a real one
    constexpr int WholeAsReal = 7, AsEnum = 8, Exactly = 9;
    constexpr int SameItems = 20, OtherVector = 50, SameClass = 100;  // native values; the last less 1 for each step to a base
    if (auto* items = t.kind == Kind::Shared ? t.cls->record : nullptr;
        items && items->items && !lua_isnoneornil(L, i))  // a shared list or map is made of any other
        if (const int suits = Suits(L, i, *items)) return suits;
    const bool whole = t.kind >= Kind::Int8 && t.kind <= Kind::UInt64, real = t.kind == Kind::Float || t.kind == Kind::Double;
    const bool text = t.kind == Kind::Text || t.kind == Kind::OptionalText;
    const int any = t.kind == Kind::Any ? Barely : 0;
    switch (lua_type(L, i)) {
    case LUA_TNONE:
    case LUA_TNIL:
        if (t.kind == Kind::List || t.kind == Kind::Map) return EmptyList;
        if (t.kind == Kind::Text || t.kind == Kind::Bool) return Barely;
        return whole || real || t.kind == Kind::Enum || t.kind == Kind::Record ? 0 : Allowed;
    case LUA_TBOOLEAN: return t.kind == Kind::Bool ? Exactly : any;
    case LUA_TNUMBER: {
        double d = lua_tonumber(L, i);
        bool isWhole = d == std::floor(d);
        if (whole) return isWhole ? Exactly : Roughly;
        if (real) return isWhole ? WholeAsReal : Exactly;
        return t.kind == Kind::Enum ? AsEnum * isWhole : text ? Barely : any;
    }
    case LUA_TSTRING: return text || IsBytes(t) ? Exactly : any;
    case LUA_TFUNCTION:
        if (t.kind == Kind::Function || t.cls == &classOf<LuaFunction>) return Exactly;
        return t.kind == Kind::Event ? Allowed : any;
    case LUA_TTABLE:
        if (ToClass(L, i)) return t.kind == Kind::Class ? Exactly : any;
        if (t.kind == Kind::Script) return t.cls == &classOf<LuaTable> ? Exactly : 0;
        return t.kind == Kind::List || t.kind == Kind::Map || t.kind == Kind::Record ? Converted : any;
    case luaCData: return whole ? Exactly : real ? Converted : text ? Barely : any;
    case LUA_TUSERDATA: {
        auto* b = ToBox(L, i);
        if (!b) return 0;
        if (any) return any;
        if (t.kind == Kind::Script && t.cls == &classOf<LuaEvent>) return Exactly * Holds(b, Kind::Event);
        if (t.kind == Kind::Script) return Barely * (t.cls == &classOf<LuaTable> && b->type && b->type->items);
        if (b->type) return SameType(*b->type, t) ? SameItems : Roughly * (b->type->kind != Kind::Event && b->type->kind == t.kind);
        if (b->isObject() != (t.kind == Kind::Object) || (t.kind != Kind::Object && t.kind != Kind::Shared && t.kind != Kind::Record))
            return 0;
        int near = SameClass;  // the closest base wins
        for (auto* c = b->cls; c; c = c->base, --near)
            if (c == t.cls) return near;
        return IsVector(b->cls) && IsVector(t.cls) ? OtherVector : !t.cls->name && b->isObject() ? Roughly : 0;
    }
    default: return 0;
    }
}

static std::string NameOr(const Class* c, const char* otherwise) { return c && c->name ? c->name : otherwise; }

std::string Wanted(const Type& t) {
    switch (t.kind) {
    case Kind::Bool: return "a boolean";
    case Kind::Text:
    case Kind::OptionalText: return "a text";
    case Kind::Object:
    case Kind::Shared:
    case Kind::Record: return NameOr(t.cls, "an object of another class");
    case Kind::List: return "a list";
    case Kind::Map: return "a map";
    case Kind::Function:
    case Kind::Event: return "a function";
    case Kind::Enum: return "a value of " + NameOr(t.cls, "an enumeration");
    case Kind::Class: return "a class";
    case Kind::Script: return t.cls == &classOf<LuaTable> ? "a table" : t.cls == &classOf<LuaEvent> ? "an event" : "a function";
    default: return "a number";
    }
}

std::string Mismatch(lua_State* L, int i, const Type& t) {
    auto* b = ToBox(L, i);
    std::string is = b && !b->type ? NameOr(b->cls, "userdata") : b ? "a native list or map" : luaL_typename(L, i);
    if (lua_istable(L, i) && (t.kind == Kind::List || t.kind == Kind::Map || t.kind == Kind::Record)) is = "a table with other contents";
    if (auto* c = ToClass(L, i)) is = "the class " + NameOr(c, "");  // as in Class:Method(…) of a static one
    if (lua_type(L, i) == LUA_TNUMBER) {
        lua_pushvalue(L, i);
        is = lua_tostring(L, -1);
        lua_pop(L, 1);
    }  // "nan" says more than "number"
    return Wanted(t) + " expected, not " + is;
}

}
