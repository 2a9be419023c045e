// Functions crossing over: Lua functions as native callbacks, native callbacks as Lua functions, and Lua functions in place
// of native methods.
#include "engine/lua/binding.h"
#include <alloca.h>
#include <bit>

namespace engine {
namespace {

// ---- Lua functions called by native code -----------------------------------------------------------------------------------

class ScriptFunction final : public CallTarget {
public:
    LuaReference::Held held;
    const Signature& signature;
    ScriptFunction(lua_State* L, int index, const Signature& s) : held(L, index), signature(s) {}

    bool MainThreadOnly() const override { return true; }
    bool Equals(const CallTarget& o) const override {
        auto* f = dynamic_cast<const ScriptFunction*>(&o);
        return f && f->held.identity == held.identity;
    }

    void Invoke(void** arguments, void* result) override {
        auto& s = signature;
        lua_State* L = held.State();
        const int handler = lua_gettop(L) + 1;
        lua_rawgeti(L, LUA_REGISTRYINDEX, held.machine->handler);
        lua_rawgeti(L, LUA_REGISTRYINDEX, held.reference);
        int ins = 0, results = s.result->kind != Kind::None;
        for (int i = 0; i < s.count; ++i) {
            if (s.outs >> i & 1) ++results;
            else Push(L, *s.parameters[i], arguments[i]), ++ins;
        }
        if (lua_pcall(L, ins, results, handler)) held.machine->Raise(L, handler);
        int at = handler + 1;
        auto take = [&](const Type& t, void* value) {
            if (!lua_isnil(L, at) && !Take(L, at, t, value)) {                 // a function that returned nothing leaves the default
                auto text = "a script function's result: " + Mismatch(L, at, t);
                lua_settop(L, handler - 1);
                throw LuaError(text);
            }
            ++at;
        };
        if (result) take(*s.result, result); else if (s.result->kind != Kind::None) ++at;
        for (int i = 0; s.outs >> i; ++i) if (s.outs >> i & 1) take(*s.parameters[i], arguments[i]);
        lua_settop(L, handler - 1);
    }
};

// ---- native callbacks called by Lua -------------------------------------------------------------------------------------------

struct NativeFunction {
    Form form;
    std::shared_ptr<CallTarget> target;
};

int CallNative(lua_State* L) {
    auto& f = *static_cast<NativeFunction*>(lua_touserdata(L, lua_upvalueindex(1)));
    static const std::string name = "a native function";
    auto keep = f.target;
    return Call(L, f.form, name, 1, nullptr, keep.get());
}

// ---- replaceable methods ------------------------------------------------------------------------------------------------------

extern "C" [[gnu::weak]] Slot __start_slots[], __stop_slots[];

struct SlotName {
    std::string method, parameters;            // "Dravo.UI.Panel.Refresh", "int, int"
};

// From the compiler's spelling: "virtual void Dravo::UI::Panel::Refresh(int, int) const [with …]".
SlotName NameOf(const Slot& slot) {
    std::string_view text = slot.function;
    text = text.substr(0, text.find(" [with "));
    size_t open = 0, start = 0;
    for (int depth = 0; open < text.size() && (depth || text[open] != '('); ++open) {
        if (text[open] == '<') ++depth;
        else if (text[open] == '>') --depth;
        else if (text[open] == ' ' && !depth) start = open + 1;
    }
    SlotName n;
    for (auto part = text.substr(start, open - start); !part.empty();) {
        size_t colon = std::min(part.find("::"), part.size());
        n.method += part.substr(0, colon);
        part.remove_prefix(std::min(colon + 2, part.size()));
        if (!part.empty()) n.method += '.';
    }
    n.parameters = text.substr(open + 1, text.rfind(')') - open - 1);
    return n;
}

std::unordered_multimap<std::string, std::pair<std::string, Slot*>>& Slots() {
    static auto all = [] {
        std::unordered_multimap<std::string, std::pair<std::string, Slot*>> m;
        for (Slot* s = __start_slots; s != __stop_slots; ++s) {
            auto n = NameOf(*s);
            m.emplace(n.method, std::pair(n.parameters, s));
        }
        return m;
    }();
    return all;
}

}

int Replace(lua_State* L) {
    auto* c = ToClass(L, 1);
    if (!c || lua_type(L, 2) != LUA_TSTRING || (!lua_isfunction(L, 3) && !lua_isnoneornil(L, 3)))
        throw Error("replace wants a class, a method's name and a function or nil");
    std::string_view method = lua_tostring(L, 2);
    size_t open = method.find('(');
    bool oneForm = open < method.size();
    auto parameters = oneForm ? method.substr(open + 1, method.rfind(')') - open - 1) : "";
    auto machine = LuaMachine::Of(L);
    bool found = false;
    for (auto* k = c; k && !found; k = k->base)                // a method that its base has
        for (auto [i, end] = Slots().equal_range(Format("{}.{}", k->name, method.substr(0, open))); i != end; ++i) {
            auto& [text, slot] = i->second;
            if (oneForm && text != parameters) continue;
            found = true;
            auto target = lua_isfunction(L, 3) ? TakeFunction(L, 3, *slot->signature) : nullptr;
            // Kept until the next tick: a replacement may take itself out while it runs.
            auto& filled = machine->replacements[slot];
            slot->target = target.get();
            if (filled) machine->replaced.push_back(std::move(filled));
            filled = std::move(target);
        }
    if (!found) throw Error(Format("{} has no replaceable method {}", c->name, method));
    return 0;
}

Form::Form(lua_State* L, const Signature& s) : signature(&s), machine(LuaMachine::Of(L).get()) {
    size_t at = 0;
    auto place = [&](const Type& t) { auto p = at; at += (t.size + 15) & ~size_t(15); return uint16_t(p); };
    for (int i = 0; i < s.count; ++i) places.push_back(place(*s.parameters[i]));
    result = place(*s.result);
    if (s.count > 32 || at > 60000) throw Error("more arguments than a script can pass");
    size = uint16_t(at);
    ins = uint8_t(s.count - std::popcount(s.outs));
}

int Call(lua_State* L, const Form& form, const std::string& name, int first, const Method* method, void* self) {
    auto& s = *form.signature;
    struct Values {                            // dropped again, whatever happens
        const Signature& s;
        const Form& form;
        char* room;
        int made = 0;
        bool hasResult = false;
        ~Values() {
            for (int i = 0; i < made; ++i) if (s.parameters[i]->drop) s.parameters[i]->drop(room + form.places[i]);
            if (hasResult) s.result->drop(room + form.result);
        }
    } v{s, form, static_cast<char*>(alloca(form.size + 1))};
    void* arguments[33];
    for (int i = 0, at = first; i < s.count; ++i) {
        auto& t = *s.parameters[i];
        void* a = arguments[i] = v.room + form.places[i];
        bool out = s.outs >> i & 1;
        if (t.make) t.make(a); else if (out) std::memset(a, 0, t.size);
        ++v.made;
        if (out) continue;
        if (!Take(L, at, t, a)) throw Error(Format("{}: argument {}: {}", name, at - first + 1, Mismatch(L, at, t)));
        ++at;
    }
    void* result = v.room + form.result;
    if (s.result->make) s.result->make(result), v.hasResult = true;

    struct Running {                           // callbacks that come during the call go on in this coroutine
        LuaMachine& m;
        lua_State* before;
        ~Running() { m.running = before; }
    };
    {
        Running running{*form.machine, std::exchange(form.machine->running, L)};
        if (method) method->Call(self, arguments, result);
        else static_cast<CallTarget*>(self)->Invoke(arguments, s.result->kind == Kind::None ? nullptr : result);
    }
    int results = 0;
    if (s.result->kind != Kind::None) Push(L, *s.result, result), ++results;
    for (int i = 0; s.outs >> i; ++i) if (s.outs >> i & 1) Push(L, *s.parameters[i], arguments[i]), ++results;
    return results;
}

void PushFunction(lua_State* L, const Signature& s, const std::shared_ptr<CallTarget>& target) {
    if (!target) return lua_pushnil(L);
    if (auto* f = dynamic_cast<ScriptFunction*>(target.get()); f && f->held.machine == LuaMachine::Of(L))
        return lua_rawgeti(L, LUA_REGISTRYINDEX, f->held.reference);           // back where it came from: the same function again
    new (lua_newuserdata(L, sizeof(NativeFunction))) NativeFunction{Form(L, s), target};
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, [](lua_State* l) { static_cast<NativeFunction*>(lua_touserdata(l, 1))->~NativeFunction(); return 0; });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    lua_pushcclosure(L, Safe<CallNative>, 1);
}

std::shared_ptr<CallTarget> TakeFunction(lua_State* L, int i, const Signature& s) {
    if (!lua_isfunction(L, i)) return nullptr;
    if (lua_tocfunction(L, i) == Safe<CallNative>) {
        lua_getupvalue(L, i, 1);
        auto& f = *static_cast<NativeFunction*>(lua_touserdata(L, -1));
        lua_pop(L, 1);
        if (f.form.signature == &s) return f.target;
    }
    return std::make_shared<ScriptFunction>(L, i, s);
}

}
