#pragma once
#include "engine/core/component.h"
#include "engine/lua/lua.h"
#include <array>

// The events that reach scripts: those of life, those of each frame, and contacts with what they are told of the other party.
#define LIFE_EVENTS(E, X) E(X, OnEnable) E(X, OnDisable) E(X, Start) E(X, OnDestroy)
#define FRAME_EVENTS(E, X) E(X, Update) E(X, FixedUpdate) E(X, LateUpdate)
#define CONTACT_EVENTS(E, X)                                \
    E(X, OnTriggerEnter, engine::Ref<engine::Collider>)     \
    E(X, OnTriggerExit, engine::Ref<engine::Collider>)      \
    E(X, OnTriggerEnter2D, engine::Ref<engine::Collider2D>) \
    E(X, OnTriggerExit2D, engine::Ref<engine::Collider2D>)  \
    E(X, OnCollisionEnter, const engine::Collision&)        \
    E(X, OnCollisionExit, const engine::Collision&)         \
    E(X, OnCollisionEnter2D, const engine::Collision2D&) E(X, OnCollisionExit2D, const engine::Collision2D&)

// Each kind of component has these of its own, so that a script that replaces one leaves the other kinds alone.
#define DECLARE_LUA_HOOK(X, event, ...) void event(__VA_ARGS__) override;
#define DECLARE_COMMON_METHODS                            \
    void BindLuaTable(const engine::Value& obj);          \
    void CallLuaFunction(const std::string& funtionName); \
    void Awake() override;                                \
    LIFE_EVENTS(DECLARE_LUA_HOOK, ) FRAME_EVENTS(DECLARE_LUA_HOOK, ) CONTACT_EVENTS(DECLARE_LUA_HOOK, )

// What the script-backed components share: the flags that say which events scripts hear, the bound table, and how an event finds
// its function.
class LuaEvents : public engine::Component {
public:
    std::string AwakeStartLuaSrcName;
    bool isLuaHaveLifeCycle = false, isUpdate = false, isFixedUpdate = false, isLateUpdate = false;
    bool isInit = false;                     // the creation step has run
    engine::LuaTable luaTable, curLuaTable;  // the globals; the instance, once a script has bound one

    engine::LuaTable GetBindLuaTable();
    void OnDestroyByHand();  // tells the scripts, and the component lives on
    void CopiedFrom(const Component& original) override;

protected:
    enum class Happening { Awake, OnEnable, OnDisable, Start, OnDestroy, Update, FixedUpdate, LateUpdate, Count };
    enum class Lookup { EachTime, Once };  // once: what was found stays, also when another table is bound
    static const char* NameOf(Happening what);
    bool Wants(Happening what) const;  // by the flags

    void Bind(const engine::Value& obj);          // anything but a table binds nothing
    void CallByPath(const std::string& path);     // "view.buttons.Close"
    bool Forward(Happening what, Lookup lookup);  // false: there is a table, and it lacks the function
    void Forward(const char* event, const engine::Value& other);
    void Tell(Happening what);  // what the hooks do

    virtual const char* globalPrefix() const { return nullptr; }  // in static mode: how the shared functions begin
    virtual void Hear(Happening what) = 0;
    virtual void HearContact(const char* event, const engine::Value& other) { Forward(event, other); }
    virtual void Release();  // everything that scripts own, so that a closed panel's table can go

private:
    using Shared = engine::Callback<void(engine::Ref<LuaEvents>)>;                 // a global that serves all components
    using Own = engine::Callback<void(engine::LuaTable, engine::Ref<LuaEvents>)>;  // the bound table's
    std::array<Shared, size_t(Happening::Count)> sharedFunctions;
    std::array<Own, size_t(Happening::Count)> ownFunctions;
    bool isCarryEnableFunDone = false, byHand = false;
};
