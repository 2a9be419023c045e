#pragma once
#include "engine/core/describe.h"

struct lua_State;

namespace engine {

class LuaState;

// An error raised by a script, with its traceback.
struct LuaError : Error {
    using Error::Error;
};

// A table or function of a script, kept alive while somebody holds it. Empty ones test false.
class LuaReference {
public:
    LuaReference() = default;
    explicit operator bool() const { return bool(held_); }
    bool operator==(const LuaReference& o) const;
    void Release() { held_ = nullptr; }

    struct Held;
    explicit LuaReference(std::shared_ptr<Held> h) : held_(std::move(h)) {}
    const std::shared_ptr<Held>& held() const { return held_; }

protected:
    std::shared_ptr<Held> held_;
};

class LuaFunction : public LuaReference {
public:
    using LuaReference::LuaReference;
    List<Value> Call(const List<Value>& arguments = {}) const;  // throws LuaError
};

// Or a native list or map that the script holds: what is written to it, the script finds there.
class LuaTable : public LuaReference {
public:
    using LuaReference::LuaReference;
    Value Get(const Value& key) const;           // absent: an empty value
    Value GetPath(std::string_view path) const;  // "a.b.c"; a missing step gives none
    // As any described type: Get<Callback<void(float)>>("Update"). Absent or of another type: the type's own empty value.
    template<class T> T Get(const Value& key) const {
        T v{};
        if (!GetAs(key, typeOf<T>, &v)) v = T{};
        return v;
    }
    void Set(const Value& key, const Value& value) const;
    int length() const;
    bool isList() const;  // for JSON: what came as a list or an object stays one
    void Each(const std::function<void(const Value& key, const Value& value)>& f) const;  // over the pairs there were at first
private:
    bool GetAs(const Value& key, const Type& type, void* to) const;
};

// A native event that a script names, such as button.onClick.
class LuaEvent : public LuaReference {
public:
    using LuaReference::LuaReference;
    AnyEvent* handlers() const;  // none once its owner is destroyed
    bool dying() const;          // its owner goes at the end of the frame, or has gone
    template<class... A> Event<A...>* As() const { return static_cast<Event<A...>*>(Find(&SignatureOf<void, A...>::value)); }

private:
    AnyEvent* Find(const Signature* signature) const;  // throws Error for an event with other values
};

template<> struct ScriptType<LuaEvent> : std::true_type {};
template<> struct ScriptType<LuaTable> : std::true_type {};
template<> struct ScriptType<LuaFunction> : std::true_type {};

// One virtual machine. The app has one main state; references know theirs.
//
// What scripts see: CS.Namespace.Class with its static members and New(); object:Method(), object.field. A wrong name is an
// error. Out values follow the result. Enumerations are numbers. Lists count from 1 and know #list, pairs, Add, Insert,
// RemoveAt, Remove, IndexOf, Contains and Clear; maps are map[key], nil removes, native.clear(map) empties; events know Add,
// Remove, RemoveAll (spares those wired in templates), Clear and Invoke, or are called like functions. A table does wherever a
// record, list or map is wanted. An out list or record may also be passed, and is then changed in place; replacements get it so.
// Whoever passes all parameters passes the other outs too. A Routine is handed over for somebody's StartRoutine.
// Untyped lists and maps, as JSON gives them, come as plain tables; what a script changes in one it hands back.
// native.replace(class, "Method", f) puts a function in place of a replaceable method, nil puts the method back;
// "Method(int, bool)" names one of several forms.
class LuaState {
public:
    // `first` runs before the scripts have CS and sockets.
    explicit LuaState(const std::function<void(LuaState&)>& first = {});
    ~LuaState();
    LuaState(const LuaState&) = delete;

    LuaTable globals() const;
    List<Value> Run(std::string_view code, const std::string& chunkName, const LuaTable& environment = {}) const;  // source or bytecode
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);  // asked in order, for modules not loaded yet
    void Tick();                    // once a frame: drops what native code has released
    void Collect();                 // all garbage, now
    LuaTable NewTable() const;
    lua_State* raw() const { return state_.get(); }

private:
    std::unique_ptr<lua_State, void (*)(lua_State*)> state_;
};

}
