// Native classes as scripts see them: CS.Namespace.Class with its static side, and the members of what New() and native
// code hand out. Everything follows from the class descriptions, when a class is first used.
#include "engine/lua/binding.h"
#include "engine/core/content.h"
#include <map>
#include <set>

namespace engine {
namespace {

// ---- calls -------------------------------------------------------------------------------------------------------------------

// The methods of one name and class.
struct Group {
    struct Overload {
        const Method* method;
        Form form;
        std::vector<Overload> shorter;  // without its last arguments, which have defaults: the shortest first

        // A call that leaves out the last ones, or passes nil where none suits.
        const Overload& For(lua_State* L) const {
            if (shorter.empty()) return *this;
            auto& s = *method->signature;
            const int first = method->isStatic ? 1 : 2, all = std::min(lua_gettop(L) - first + 1, int(s.count));
            int given = all;
            while (given > 0 && lua_isnil(L, first + given - 1)) --given;
            while (given < all && Suits(L, first + given, *s.parameters[given]) > 0) ++given;
            for (auto& f : shorter)
                if (given <= f.form.ins) return f;
            return *this;
        }
    };
    const Class* cls;
    std::string name;  // with the class's
    std::vector<Overload> forms;

    Group(const Class& c, const char* name) : cls(&c), name(Format("{}.{}", c.name, name)) {}
    void Add(lua_State* L, const Method& m) {
        const Type* first = m.isStatic && m.signature->count ? m.signature->parameters[0] : nullptr;
        Form form(L, *m.signature);
        form.onObject = first && first->cls == cls && (first->kind == Kind::Object || first->kind == Kind::Shared);
        auto& all = m.isShorter ? forms.back().shorter : forms;
        all.push_back({&m, std::move(form)});
    }
};

[[noreturn, gnu::cold]] void Refuse(const char* format, const std::string& name) { throw Error(Format(format, name)); }
constexpr char withoutObject[] = "{} was called without its object: write object:Method(…)";

[[noreturn, gnu::cold]] void RefuseArguments(const Group& g, bool onObject) {
    std::string known;
    for (auto& f : g.forms) {
        if (f.method->isStatic && !f.form.onObject) onObject = true;  // it wants none
        known += known.empty() ? "(" : " or (";
        for (int first = f.form.onObject, i = first; i < f.method->signature->count; ++i)
            known += (i > first ? ", " : "") + Wanted(*f.method->signature->parameters[i]);
        known += ")";
    }
    if (!onObject) Refuse(withoutObject, g.name);
    throw Error(Format("{}: no form of it takes these arguments; known: {}", g.name, known));
}

// The form whose parameters suit the arguments best; equal ones: the first described.
[[gnu::noinline]] const Group::Overload& Choose(lua_State* L, const Group& g) {
    const Box* self = ToBox(L, 1);
    const bool onObject = self && self->cls && self->cls->Is(*g.cls);
    const Group::Overload* best = nullptr;
    int bestScore = 0, top = lua_gettop(L);
    for (auto& whole : g.forms) {
        int first = whole.method->isStatic ? 1 : 2, at = first;
        if (first == 2 && !onObject) continue;
        auto& f = whole.For(L);
        auto& s = *f.method->signature;
        const uint32_t omitted = f.form.Omitted(top - first + 1);
        int score = 1000 - 100 * std::abs(top - first + 1 - (s.count - std::popcount(omitted)));
        for (int i = 0; i < s.count && score > 0; ++i) {
            if (omitted >> i & 1) continue;
            int suits = Suits(L, at++, *s.parameters[i]);
            score = suits ? score + suits : 0;
        }
        if (score > bestScore) {
            best = &f;
            bestScore = score;
        }
    }
    if (!best) RefuseArguments(g, onObject);
    return *best;
}

// The object or record that a member is asked of.
inline Box& Self(lua_State* L, const Class& c, const std::string& member) {
    auto* b = ToBox(L, 1);
    if (!b || !b->cls || !b->cls->Is(c)) Refuse(withoutObject, member);
    if (b->object.object() && !b->object && b->isObject() && member != "engine.Object.destroyed") [[unlikely]]
        Refuse("{}: the object has been destroyed", member);
    return *b;
}

int CallMethod(lua_State* L) try {
    auto& g = Kept<Group>(L);
    auto& f = g.forms.size() == 1 ? g.forms[0].For(L) : Choose(L, g);
    if (!f.method->isStatic) return Call(L, f.form, g.name, 2, f.method, Self(L, *g.cls, g.name).Address());
    if (f.form.onObject && f.method->signature->parameters[0]->kind == Kind::Shared && lua_isnoneornil(L, 1)) Self(L, *g.cls, g.name);
    return Call(L, f.form, g.name, 1, f.method, nullptr);
} catch (const LuaError&) {
    throw;
} catch (const std::exception& e) {  // names the method: "return object:Method()" leaves no place of the script's in the trace
    const std::string text = e.what();
    auto& name = Kept<Group>(L).name;
    throw Error(text.starts_with(name) ? text : name + ": " + text);
}

// ---- fields ------------------------------------------------------------------------------------------------------------------

struct Member {
    const Class* cls;
    const Field* field;
    std::string name;      // with the class's
    const Method* method;  // its getter or setter; of a plain field, who hears that it has changed
    Form form;
    int Through(lua_State* L, void* self) const { return Call(L, form, name, 2, method, self); }
};

// Where it is in its object, in a record or among the statics.
Spot SpotOf(const Field& f, const Box* owner) {
    if (owner && owner->place) return {.within = owner->place, .index = f.at};
    return {.at = f.Address(owner ? owner->at : nullptr), .object = owner ? owner->object : nullptr};
}

int GetField(lua_State* L) {
    auto& m = Kept<Member>(L);
    auto& f = *m.field;
    const Box* owner = f.flags & Field::Static ? nullptr : &Self(L, *m.cls, m.name);
    void* self = owner ? owner->Address() : nullptr;
    if (f.get) return m.Through(L, self);
    if (StaysConnected(*f.type)) PushLive(L, *f.type, PlaceAt(SpotOf(f, owner)));
    else Push(L, *f.type, f.Address(self));
    return 1;
}

// Numbers and texts that a script has set on classes, as they were before: a new start finds nothing of the last run.
std::map<const Field*, Value> setByScripts;
const AtStage stopped(Stage::Stopped, [] {
    for (auto& [field, value] : std::exchange(setByScripts, {})) Assign(field->Address(nullptr), *field->type, value);
});

int SetField(lua_State* L) {
    auto& m = Kept<Member>(L);
    auto& f = *m.field;
    const bool isStatic = f.flags & Field::Static;
    const Box* owner = isStatic ? nullptr : &Self(L, *m.cls, m.name);
    void* self = owner ? owner->Address() : nullptr;
    if (f.set) return m.Through(L, self);
    if (isStatic && f.type->kind <= Kind::Text) setByScripts.try_emplace(&f, *f.type, f.Address(nullptr));
    // Taken apart from the field first: half a list must not be left in it, and an old value's end may run scripts.
    if (f.type->copy) {
        Room fresh(*f.type);
        if (!TakeToKeep(L, 2, *f.type, fresh.get())) throw Error(Format("{}: {}", m.name, Mismatch(L, 2, *f.type)));
        if (StaysConnected(*f.type)) Detach(SpotOf(f, owner), *f.type);
        f.type->copy(f.Address(self), fresh.get());
        if (auto* loose = Loose(L, 2, *f.type)) Settle(*loose, SpotOf(f, owner));
    } else {
        if (f.type->drop) throw Error(Format("{} can't be assigned", m.name));
        if (!Take(L, 2, *f.type, f.Address(self))) throw Error(Format("{}: {}", m.name, Mismatch(L, 2, *f.type)));
    }
    if (m.method && self) m.method->Call(self, nullptr, nullptr);
    return 0;
}

// ---- the members of a class in Lua ---------------------------------------------------------------------------------------------

// From another one, from {x = 1, y = 2}, or from its first fields in order.
void FillRecord(lua_State* L, const Class& c, void* record) {
    if (lua_gettop(L) == 1 && (lua_istable(L, 1) || lua_isuserdata(L, 1)) && Take(L, 1, *c.record, record)) return;
    auto& fields = (c.record->cls ? *c.record->cls : c).fields;  // a map with a name has no class below it
    for (int i = 1, n = lua_gettop(L); i <= n; ++i) {
        auto* f = i <= int(fields.size()) ? &fields[i - 1] : nullptr;
        if (!f || f->get || f->flags & Field::Static) throw Error(Format("{}.New: too many arguments", c.name));
        if (!TakeToKeep(L, i, *f->type, f->Address(record)))
            throw Error(Format("{}.New: {}: {}", c.name, f->name, Mismatch(L, i, *f->type)));
    }
}

int New(lua_State* L) {
    auto& c = *static_cast<Class*>(lua_touserdata(L, lua_upvalueindex(1)));
    if (c.isComponent) throw Error(Format("{} is a component: add it to a scene object", c.name));
    if (c.isObject) {
        PushObject(L, Ref<Object>(Make(c)).object());
    } else if (c.makeShared) {
        const Value made = c.makeShared();
        FillRecord(L, c, static_cast<const std::shared_ptr<void>*>(made.data())->get());
        Push(L, typeOf<Value>, &made);
    } else if (StaysConnected(*c.record)) {
        const auto made = MakeShared(*c.record);
        FillRecord(L, c, made.get());
        PushShared(L, &c, made, nullptr);
    } else {
        Room made(*c.record);
        FillRecord(L, c, made.get());
        Push(L, *c.record, made.get());
    }
    return 1;
}

// Adds to three tables: methods, getters, setters.
void AddMembers(lua_State* L, const Class& c, int tables, bool statics) {
    static constexpr Signature nothing = {&typeOf<void>, nullptr, 0, 0};
    const Method* told = c.FindMethod("OnFieldSet", 0);
    for (auto& f : c.fields) {
        if (statics && !(f.flags & Field::Static)) continue;
        auto add = [&](const Method* property, lua_CFunction function, int table) {
            PushKept<Member>(L, &c, &f, Format("{}.{}", c.name, f.name), property, Form(L, property ? *property->signature : nothing));
            lua_pushcclosure(L, function, 1);
            lua_setfield(L, table, f.name);
        };
        add(f.get, Safe<GetField>, tables + 1);
        const bool seen = f.type->kind != Kind::Event && !(f.flags & Field::State);  // not who listens, nor what it notes for itself
        const Method* hears = f.get ? f.set : seen ? told : nullptr;
        if (f.get ? f.set != nullptr : !(f.flags & Field::Constant)) add(hears, Safe<SetField>, tables + 2);
    }
    std::map<std::string_view, Group> groups;
    for (auto& m : c.methods) {
        if (statics && !m->isStatic) continue;
        groups.try_emplace(m->name, c, m->name).first->second.Add(L, *m);
    }
    for (auto& [name, group] : groups) {
        PushKept<Group>(L, std::move(group));
        lua_pushcclosure(L, Safe<CallMethod>, 1);
        lua_setfield(L, tables, std::string(name).c_str());
    }
    for (auto& v : c.values) {
        lua_pushnumber(L, double(v.value));
        lua_setfield(L, tables, v.name);
    }
}

void PushMembers(lua_State* L, const Class* c, bool statics) {  // the base's first, so that its heirs' win
    std::vector<const Class*> line;
    for (auto* k = c; k; k = k->base) line.insert(line.begin(), k);
    for (int i = 0; i < 3; ++i) lua_newtable(L);
    int tables = lua_gettop(L) - 2;
    for (auto* k : line) AddMembers(L, *k, tables, statics);
}

// A message with what a wrong name in it may mean: those keys of the tables, or without any the classes. Each is put together
// once, since scripts also probe what may be missing.
int WithSimilar(lua_State* L) {
    static std::unordered_map<std::string, std::string> known;
    const std::string message = lua_tostring(L, 1);
    if (known.size() == 1000) known.clear();  // by ever new names
    auto [entry, isNew] = known.try_emplace(message, message);
    if (const char* wrong = isNew ? lua_tostring(L, 2) : nullptr) {
        std::vector<std::string> names;
        const int top = lua_gettop(L);
        for (int i = 3; i <= top; ++i)
            for (lua_pushnil(L); lua_next(L, i); lua_pop(L, 1))
                if (const std::string_view name = lua_tostring(L, -2); !name.starts_with("__")) names.emplace_back(name);
        if (top == 2) {
            std::set<std::string> all;  // with the namespaces
            for (auto* c : AllClasses())
                for (std::string name = c->name; all.insert(name).second && name.find('.') != name.npos;) name.resize(name.rfind('.'));
            names.assign(all.begin(), all.end());
        }
        entry->second += Known(wrong, names, 6);
    }
    lua_pushstring(L, entry->second.c_str());
    return 1;
}

// In Lua, since a call from compiled Lua code into C costs more than the whole look-up.
const char instanceAccess[] = R"lua(
local methods, get, set, name, withSimilar = ...
return function(object, key)
    local method = methods[key]
    if method then return method end
    local getter = get[key]
    if getter then return getter(object) end
    error(withSimilar(name .. " has no member '" .. tostring(key) .. "'", key, methods, get), 2)
end, function(object, key, value)
    local setter = set[key]
    if not setter then error(withSimilar(name .. " has no member '" .. tostring(key) .. "' that can be set", key, set), 2) end
    return setter(object, value)           -- a tail call, so that an error names the script's own line
end
)lua";

const char staticAccess[] = R"lua(
local get, set, name, nested, withSimilar = ...
return function(class, key)
    local getter = get[key]
    if getter then return getter() end
    local inner = nested(tostring(key))
    if not inner then error(withSimilar(name .. " has no static member '" .. tostring(key) .. "'", key, class, get), 2) end
    rawset(class, key, inner)
    return inner
end, function(class, key, value)
    local setter = set[key]
    if not setter then error(withSimilar(name .. " has no static member '" .. tostring(key) .. "' that can be set", key, set), 2) end
    return setter(nil, value)
end
)lua";

// A namespace is a table that finds its classes by name and keeps them.
const char namespaces[] = R"lua(
local find, exists, withSimilar = ...
local function namespace(prefix)
    return setmetatable({}, {__index = function(space, key)
        local name = prefix .. tostring(key)
        local inner = find(name) or exists(name .. ".") and namespace(name .. ".")
        if not inner then error(withSimilar("no class or namespace '" .. name .. "'", name), 2) end
        rawset(space, key, inner)
        return inner
    end})
end
return namespace ""
)lua";

int FindByName(lua_State* L) {
    Class* c = FindClass(lua_tostring(L, 1));
    if (!c) return 0;
    PushClass(L, *c);
    return 1;
}

// A class inside this one or a base.
int FindNested(lua_State* L) {
    for (auto* k = static_cast<const Class*>(lua_touserdata(L, lua_upvalueindex(1))); k && k->name; k = k->base)
        if (Class* c = FindClass(Format("{}.{}", k->name, lua_tostring(L, 1)))) {
            PushClass(L, *c);
            return 1;
        }
    return 0;
}

int NamespaceExists(lua_State* L) {
    std::string_view prefix = lua_tostring(L, 1);
    for (auto* c : AllClasses())
        if (std::string_view(c->name).starts_with(prefix)) {
            lua_pushboolean(L, true);
            return 1;
        }
    return 0;
}

int classKey;  // its address is a key

}

// Emptied rather than ended, since another finaliser may still use it.
int DropBox(lua_State* L) {
    if (auto* b = ToBox(L, 1)) *b = {};
    return 0;
}

int ToText(lua_State* L) {
    lua_pushstring(L, TakeAny(L, 1).text().c_str());
    return 1;
}

void PushMetatable(lua_State* L, const Class* c, const Type* type) {
    auto& machine = *LuaMachine::Of(L);
    if (type) return lua_rawgeti(L, LUA_REGISTRYINDEX, machine.collections);
    auto& known = machine.metatables[c];
    if (known) return lua_rawgeti(L, LUA_REGISTRYINDEX, known);

    luaL_checkstack(L, 12, "too many calls");
    const_cast<Class*>(c)->Ready();
    lua_newtable(L);
    int meta = lua_gettop(L);
    lua_pushcfunction(L, DropBox);
    lua_setfield(L, meta, "__gc");
    lua_pushcfunction(L, Safe<ToText>);
    lua_setfield(L, meta, "__tostring");
    PushChunk(L, instanceAccess, "=members");
    PushMembers(L, c, false);
    // Methods such as __add and __eq make a record's operators.
    for (lua_pushnil(L); lua_next(L, meta + 2); lua_pop(L, 1)) {
        if (!std::string_view(lua_tostring(L, -2)).starts_with("__")) continue;
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_rawset(L, meta);
    }
    lua_pushstring(L, c->name ? c->name : "an undescribed class");
    lua_pushcfunction(L, Safe<WithSimilar>);
    lua_call(L, 5, 2);
    lua_setfield(L, meta, "__newindex");
    lua_setfield(L, meta, "__index");
    lua_pushvalue(L, meta);
    known = luaL_ref(L, LUA_REGISTRYINDEX);
}

const Class* ToClass(lua_State* L, int i) {
    if (!lua_istable(L, i) || !lua_getmetatable(L, i)) return nullptr;
    lua_pushlightuserdata(L, &classKey);
    lua_rawget(L, -2);
    auto* c = static_cast<const Class*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return c;
}

void PushClass(lua_State* L, const Class& c) {
    lua_pushlightuserdata(L, &classKey);  // the known ones, by class
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_pushlightuserdata(L, const_cast<Class*>(&c));
    lua_rawget(L, -2);
    if (!lua_isnil(L, -1)) return lua_remove(L, -2);
    lua_pop(L, 1);
    luaL_checkstack(L, 16, "too many calls");
    const_cast<Class&>(c).Ready();

    int all = lua_gettop(L);
    PushMembers(L, &c, true);
    int methods = all + 1;  // this table becomes the class
    lua_getfield(L, methods, "New");
    if (lua_isnil(L, -1) && (c.isObject || c.record)) {
        lua_pushlightuserdata(L, const_cast<Class*>(&c));
        lua_pushcclosure(L, Safe<New>, 1);
        lua_setfield(L, methods, "New");
    }
    lua_pop(L, 1);

    lua_newtable(L);
    int meta = lua_gettop(L);
    lua_pushlightuserdata(L, &classKey);
    lua_pushlightuserdata(L, const_cast<Class*>(&c));
    lua_rawset(L, meta);
    lua_pushstring(L, c.name);
    lua_setfield(L, meta, "__name");
    PushChunk(L, staticAccess, "=class");
    lua_pushvalue(L, methods + 1);
    lua_pushvalue(L, methods + 2);
    lua_pushstring(L, c.name);
    lua_pushlightuserdata(L, const_cast<Class*>(&c));
    lua_pushcclosure(L, Safe<FindNested>, 1);
    lua_pushcfunction(L, Safe<WithSimilar>);
    lua_call(L, 5, 2);
    lua_setfield(L, meta, "__newindex");
    lua_setfield(L, meta, "__index");
    lua_setmetatable(L, methods);
    lua_settop(L, methods);

    lua_pushlightuserdata(L, const_cast<Class*>(&c));
    lua_pushvalue(L, methods);
    lua_rawset(L, all);
    lua_remove(L, all);
}

void OpenClasses(lua_State* L) {
    lua_pushlightuserdata(L, &classKey);
    lua_newtable(L);
    lua_rawset(L, LUA_REGISTRYINDEX);
    PushChunk(L, namespaces, "=CS");
    lua_pushcfunction(L, Safe<FindByName>);
    lua_pushcfunction(L, Safe<NamespaceExists>);
    lua_pushcfunction(L, Safe<WithSimilar>);
    lua_call(L, 3, 1);
}

}
