// Functions crossing over: Lua functions as native callbacks, native callbacks as Lua functions, and Lua functions in place
// of native methods.
#include "engine/lua/binding.h"
#include <alloca.h>
#include <bit>

namespace engine {
namespace {

// Most of what crosses in each frame is a real number: those don't go through the long switch.
inline void PushQuickly(lua_State* L, const Type& t, const void* value) {
    if (t.kind == Kind::Float) lua_pushnumber(L, *static_cast<const float*>(value));
    else if (t.kind == Kind::Double) lua_pushnumber(L, *static_cast<const double*>(value));
    else Push(L, t, value);
}
inline bool TakeQuickly(lua_State* L, int index, const Type& t, void* value) {
    const double number = t.kind == Kind::Float || t.kind == Kind::Double ? lua_tonumber(L, index) : 0;
    if (number == 0) return Take(L, index, t, value);  // also what is no number
    if (t.kind == Kind::Float) *static_cast<float*>(value) = float(number);
    else *static_cast<double*>(value) = number;
    return true;
}

uint32_t Passable(const Signature& s) {
    uint32_t mask = 0;
    for (int i = 0; i < s.count; ++i)
        if (s.outs >> i & 1 && StaysConnected(*s.parameters[i]) && s.parameters[i]->copy) mask |= 1u << i;
    return mask;
}

// ---- Lua functions called by native code -----------------------------------------------------------------------------------

// The result, then the out values, above the function. What it didn't return keeps its value.
[[gnu::noinline]] void TakeResults(lua_State* L, int function, const Signature& s, void** arguments, void* result) {
    int at = function + 1;
    auto take = [&](const Type& t, void* value) {
        if (value && !lua_isnil(L, at) && !Take(L, at, t, value)) {
            lua_Debug place;
            lua_pushvalue(L, function);
            lua_getinfo(L, ">S", &place);
            throw LuaError(Format("{}:{}: a script function's result: {}", place.short_src, place.linedefined, Mismatch(L, at, t)));
        }
        ++at;
    };
    if (s.result->kind != Kind::None) take(*s.result, result);
    for (int i = 0; i < s.count; ++i)
        if (s.outs >> i & 1) take(*s.parameters[i], arguments[i]);
}

class ScriptFunction final : public CallTarget {
public:
    LuaReference::Held held;
    const Signature& signature;
    ScriptFunction(lua_State* L, int index, const Signature& s) : held(L, index), signature(s) { bearsItsEnd = true; }

    bool MainThreadOnly() const override { return true; }
    bool Equals(const CallTarget& o) const override {
        auto* f = dynamic_cast<const ScriptFunction*>(&o);
        return f && f->held.identity == held.identity;
    }

    // The function may empty the field or slot that holds it: once it runs, nothing of `this` is touched.
    void Invoke(void** arguments, void* result) override {
        auto& s = signature;
        if (s.outs) [[unlikely]]
            return InvokeWithOuts(arguments, result);
        const StackMark mark{held.machine->Stack()};
        lua_State* L = mark.L;
        lua_rawgeti(L, LUA_REGISTRYINDEX, held.machine->handler);
        held.Push(L);
        const int results = s.result->kind != Kind::None;
        if (results) lua_pushvalue(L, -1);  // tells its place if they are wrong
        for (int i = 0; i < s.count; ++i) PushQuickly(L, *s.parameters[i], arguments[i]);
        if (lua_pcall(L, s.count, results, mark.top + 1)) LuaMachine::Raise(L);
        if (results) TakeResults(L, mark.top + 2, s, arguments, result);
    }

    // The script works on copies of lists and records, which are read back: it may keep them longer than the call lasts.
    [[gnu::noinline]] void InvokeWithOuts(void** arguments, void* result) {
        auto& s = signature;
        const uint32_t passable = Passable(s), omitted = s.outs & ~passable;
        const StackMark mark{held.machine->Stack()};
        lua_State* L = mark.L;
        if (!lua_checkstack(L, 2 * s.count + 8)) throw LuaError("stack overflow");
        for (int i = 0; i < s.count; ++i) omitted >> i & 1 ? lua_pushnil(L) : Push(L, *s.parameters[i], arguments[i]);
        lua_rawgeti(L, LUA_REGISTRYINDEX, held.machine->handler);
        const int handler = lua_gettop(L);
        held.Push(L);
        lua_pushvalue(L, -1);
        for (int i = 0; i < s.count; ++i)
            if (!(omitted >> i & 1)) lua_pushvalue(L, mark.top + 1 + i);
        const int results = (s.result->kind != Kind::None) + std::popcount(s.outs);
        if (lua_pcall(L, s.count - std::popcount(omitted), results, handler)) LuaMachine::Raise(L);
        for (int i = 0; i < s.count; ++i)
            if (passable >> i & 1) Take(L, mark.top + 1 + i, *s.parameters[i], arguments[i]);
        TakeResults(L, handler + 1, s, arguments, result);
    }
};

// ---- native methods and callbacks called by Lua ---------------------------------------------------------------------------------

// A routine can't be copied: the script gets the very one, for somebody's StartRoutine.
void PushResult(lua_State* L, const Type& t, void* result) {
    if (t.kind != Kind::Record || t.cls != &classOf<Routine>) return PushQuickly(L, t, result);
    auto routine = std::make_shared<Routine>(std::move(*static_cast<Routine*>(result)));
    PushShared(L, t.cls, routine, &typeOf<std::shared_ptr<Routine>>);
}

[[noreturn, gnu::cold]] void WrongArgument(lua_State* L, const Form& form, const std::string& name, int number, int at, const Type& t) {
    if (form.onObject && --number == 0) throw Error(Format("{} was called without its object: write object:Method(…)", name));
    throw Error(Format("{}: argument {}: {}", name, number, Mismatch(L, at, t)));
}

// The values of one call, made in its piece of memory and dropped again whatever happens.
class MadeValues {
public:
    MadeValues(const Form& form, char* room) : form_(form), room_(room) {
        std::memset(room, 0, form.size);
        Each([](const Type& t, void* value) {
            if (t.make) t.make(value);
        });
    }
    ~MadeValues() {
        Each([](const Type& t, void* value) {
            if (t.drop) t.drop(value);
        });
    }

private:
    void Each(auto f) {
        auto& s = *form_.signature;
        for (int i = 0; i < s.count; ++i) f(*s.parameters[i], room_ + form_.places[i]);
        f(*s.result, room_ + form_.result);
    }
    const Form& form_;
    char* const room_;
};

template<bool plain>
int CallIn(char* room, lua_State* L, const Form& form, const std::string& name, int first, const Method* method, void* self) {
    auto& s = *form.signature;
    void* arguments[32];
    const uint32_t omitted = plain ? 0 : form.Omitted(lua_gettop(L) - first + 1);
    for (int i = 0, at = first; i < s.count; ++i) {
        arguments[i] = room + form.places[i];
        if (omitted >> i & 1) continue;
        const bool blank = s.outs >> i & 1 && lua_isnil(L, at);  // passed only to hold the place
        if (!blank && !TakeQuickly(L, at, *s.parameters[i], arguments[i]))
            WrongArgument(L, form, name, at - first + 1, at, *s.parameters[i]);
        ++at;
    }
    void* result = s.result->kind == Kind::None ? nullptr : room + form.result;
    {
        const NativeCall call(*form.machine, L);
        if (method) method->Call(self, arguments, result);
        else static_cast<CallTarget*>(self)->Invoke(arguments, result);
    }
    if (plain) {
        if (result) PushQuickly(L, *s.result, result);
        return result ? 1 : 0;
    }
    if (result) PushResult(L, *s.result, result);
    for (int i = 0, at = first; i < s.count; at += !(omitted >> i & 1), ++i) {
        if (!(s.outs >> i & 1)) continue;
        auto& t = *s.parameters[i];
        Push(L, t, arguments[i]);
        if (omitted >> i & 1 || t.kind == Kind::Object || t.kind == Kind::Shared) continue;  // another object, not another content
        auto* passed = ToBox(L, at);
        if (passed && (passed->type ? SameType(*passed->type, t) : passed->cls == t.cls)) t.copy(passed->Address(), arguments[i]);
    }
    return (result != nullptr) + s.count - form.ins;
}

[[gnu::noinline]] int CallWithMadeValues(lua_State* L, const Form& form, const std::string& name, int first, const Method* method,
                                         void* self) {
    auto* room = static_cast<char*>(alloca(form.size + 1));
    const MadeValues values(form, room);
    return CallIn<false>(room, L, form, name, first, method, self);
}

constexpr size_t plainRoom = 256;

struct NativeFunction {
    Form form;
    std::shared_ptr<CallTarget> target;
};

int CallNative(lua_State* L) {
    auto& f = Kept<NativeFunction>(L);
    static const std::string name = "a native function";
    return CallWithMadeValues(L, f.form, name, 1, nullptr, f.target.get());
}

// ---- replaceable methods ------------------------------------------------------------------------------------------------------

extern "C" [[gnu::weak]] Slot __start_slots[], __stop_slots[];

struct SlotName {
    std::string method, parameters;  // "Dravo.UI.Panel.Refresh", "int,int"
};

// Compilers differ in blanks, and in how much of a type's home they name.
std::string Plain(std::string_view parameters) {
    std::string plain;
    for (char c : parameters)
        if (c == ':') plain.erase(plain.find_last_of(" <,(") + 1);
        else plain += c;
    std::erase(plain, ' ');
    return plain;
}

// From the compiler's spelling: "virtual void Dravo::UI::Panel::Refresh(int, int) const [with T = int]", or "[T = int]".
SlotName NameOf(const Slot& slot) {
    std::string_view text = slot.function;
    text = text.substr(0, text.find(" ["));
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
    n.parameters = Plain(text.substr(open + 1, text.rfind(')') - open - 1));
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
    const std::string parameters = oneForm ? Plain(method.substr(open + 1, method.rfind(')') - open - 1)) : "";
    auto machine = LuaMachine::Of(L);
    bool found = false;
    for (auto* k = c; k && !found; k = k->base)  // a method that its base has
        for (auto [i, end] = Slots().equal_range(Format("{}.{}", k->name, method.substr(0, open))); i != end; ++i) {
            auto& [text, slot] = i->second;
            if (oneForm && text != parameters) continue;
            found = true;
            auto target = lua_isfunction(L, 3) ? TakeFunction(L, 3, *slot->signature) : nullptr;
            slot->target = target.get();
            slot->routinesBefore = Routine::made;
            machine->replacements[slot] = std::move(target);
        }
    if (!found) throw Error(Format("{} has no replaceable method {}", c->name, method));
    return 0;
}

Form::Form(lua_State* L, const Signature& s) : signature(&s), machine(LuaMachine::Of(L).get()) {
    size_t at = 0;
    plain = !s.outs;
    auto place = [&](const Type& t) {
        plain = plain && !t.make;
        return uint16_t(std::exchange(at, at + ((t.size + 15) & ~size_t(15))));
    };
    for (int i = 0; i < s.count; ++i) places.push_back(place(*s.parameters[i]));
    result = place(*s.result);
    if (s.count > 32 || at > 60000) throw Error("more arguments than a script can pass");
    size = uint16_t(at);
    plain = plain && size <= plainRoom;
    ins = uint8_t(s.count - std::popcount(s.outs));
    passable = Passable(s);
}
uint32_t Form::Omitted(int arguments) const {
    if (arguments >= signature->count) return 0;
    return arguments < ins + std::popcount(passable) ? signature->outs : signature->outs & ~passable;
}

int Call(lua_State* L, const Form& form, const std::string& name, int first, const Method* method, void* self) {
    if (!form.plain) return CallWithMadeValues(L, form, name, first, method, self);
    alignas(16) char room[plainRoom];
    return CallIn<true>(room, L, form, name, first, method, self);
}

void PushFunction(lua_State* L, const Signature& s, const std::shared_ptr<CallTarget>& target) {
    if (!target) return lua_pushnil(L);
    if (auto* f = dynamic_cast<ScriptFunction*>(target.get()); f && f->held.machine == LuaMachine::Of(L))
        return f->held.Push(L);  // back where it came from: the same function again
    PushKept<NativeFunction>(L, Form(L, s), target);
    lua_pushcclosure(L, Safe<CallNative>, 1);
}

std::shared_ptr<CallTarget> TakeFunction(lua_State* L, int i, const Signature& s) {
    if (!lua_isfunction(L, i)) return nullptr;
    if (lua_tocfunction(L, i) == Safe<CallNative>) {
        lua_getupvalue(L, i, 1);
        auto& f = Kept<NativeFunction>(L, -1);
        lua_pop(L, 1);
        if (f.form.signature == &s) return f.target;
    }
    return std::make_shared<ScriptFunction>(L, i, s);
}

}
