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
    const std::shared_ptr<Held>& held() const { return held_; }
protected:
    explicit LuaReference(std::shared_ptr<Held> h) : held_(std::move(h)) {}
    std::shared_ptr<Held> held_;
};

class LuaFunction : public LuaReference {
public:
    using LuaReference::LuaReference;
    List<Value> Call(const List<Value>& arguments = {}) const;                 // throws LuaError
};

class LuaTable : public LuaReference {
public:
    using LuaReference::LuaReference;
    Value Get(const Value& key) const;                                         // absent: an empty value
    Value GetPath(std::string_view path) const;                                // "a.b.c"; a missing step gives none
    void Set(const Value& key, const Value& value) const;
    int length() const;
    void Each(const std::function<void(const Value& key, const Value& value)>& f) const;
};

template<> struct ScriptType<LuaTable> : std::true_type {};
template<> struct ScriptType<LuaFunction> : std::true_type {};

// One virtual machine. The app has one main state; references know theirs.
class LuaState {
public:
    LuaState();
    ~LuaState();
    LuaState(const LuaState&) = delete;

    LuaTable globals() const;
    List<Value> Run(std::string_view code, const std::string& chunkName, const LuaTable& environment = {});   // source or bytecode
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);                                             // asked in order, for modules not loaded yet
    void Tick();                                                               // once a frame: drops what native code has released
    LuaTable NewTable();
    lua_State* raw() const { return state_; }

private:
    lua_State* state_ = nullptr;
};

}
