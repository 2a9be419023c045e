/*
 * Turns engine events into named events for scripts and holds the table a script has bound. Each
 * engine callback passes its name, its group and, for contacts, the other party to Hear, which
 * derived classes implement. Scripts can also be called by name through CallLuaFunction, either on
 * the bound table or on a table among the globals. OnDestroy is the last event and then lets go of
 * the tables.
 */
#include "framework/core/components/LuaEvents.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"

using namespace engine;

DESCRIBE(LuaEvents, Component) {
    FIELDS(AwakeStartLuaSrcName, isLuaHaveLifeCycle, isUpdate, isFixedUpdate, isLateUpdate)
    STATE(isInit, curLuaTable)
    METHODS(BindLuaTable, GetBindLuaTable, CallLuaFunction)
}

void LuaEvents::BindLuaTable(const Value& obj) {
    REPLACEABLE(BindLuaTable, obj);
    auto* table = obj.If<LuaTable>();
    curLuaTable = table ? *table : LuaTable();
    // The first call sets the flag even if it bound nothing or the object is inactive, so later
    // calls just swap the table and never repeat OnEnable.
    if (std::exchange(isCarryEnableFunDone, true)) return;
    if (object->activeSelf()) Hear(Group::Life, "OnEnable");   // the engine's own event came before there was a table
}

LuaTable LuaEvents::GetBindLuaTable() {
    REPLACEABLE(GetBindLuaTable);
    return curLuaTable;
}

void LuaEvents::CallLuaFunction(const std::string& funtionName) {
    REPLACEABLE(CallLuaFunction, funtionName);
    const bool shared = sharesGlobals();
    // With nothing bound, or after Release, the call ends without a warning.
    if (shared ? !luaTable : !curLuaTable) return;
    // With shared globals, AwakeStartLuaSrcName is the path to the table that holds the function;
    // otherwise it is looked up in the bound table itself.
    auto named = shared ? luaTable.GetPath(AwakeStartLuaSrcName) : Value(curLuaTable);
    auto* table = named.If<LuaTable>();
    auto function = table ? table->GetPath(funtionName) : Value();
    // A shared function gets the component alone, since it has no instance; an own one gets its
    // table first, as self, and then the component.
    if (auto* f = function.If<LuaFunction>()) shared ? f->Call({Ref(this)}) : f->Call({curLuaTable, Ref(this)});
    else NotFound("函数:" + funtionName);
}

void LuaEvents::NotFound(const std::string& function) const { LogWarning("luaTable未实现" + function); }

void LuaEvents::OnDestroy() {
    REPLACEABLE(OnDestroy);
    // The tables must go even when the script's OnDestroy throws; the error is passed on
    // afterwards.
    try {
        Hear(Group::Life, "OnDestroy");
    } catch (...) {
        Release();
        throw;
    }
    Release();
}
void LuaEvents::Release() { luaTable.Release(), curLuaTable.Release(); }

// Life events reach Hear without a test of any flag, so an implementation that wants to honour one
// has to test it itself.
void LuaEvents::OnEnable() { REPLACEABLE(OnEnable); Hear(Group::Life, "OnEnable"); }
void LuaEvents::OnDisable() { REPLACEABLE(OnDisable); Hear(Group::Life, "OnDisable"); }
void LuaEvents::Start() { REPLACEABLE(Start); Hear(Group::Life, "Start"); }
// The flag is tested before Hear, so a component that doesn't want frame events costs scripts
// nothing per frame.
void LuaEvents::Update() { REPLACEABLE(Update); if (isUpdate || ignoresFlags()) Hear(Group::Frame, "Update"); }
void LuaEvents::FixedUpdate() { REPLACEABLE(FixedUpdate); if (isFixedUpdate || ignoresFlags()) Hear(Group::Frame, "FixedUpdate"); }
void LuaEvents::LateUpdate() { REPLACEABLE(LateUpdate); if (isLateUpdate || ignoresFlags()) Hear(Group::Frame, "LateUpdate"); }
// Contacts aren't filtered here either; the collider or collision travels along as a Value.
void LuaEvents::OnTriggerEnter(Ref<Collider> other) { REPLACEABLE(OnTriggerEnter, other); Hear(Group::Contact, "OnTriggerEnter", other); }
void LuaEvents::OnTriggerExit(Ref<Collider> other) { REPLACEABLE(OnTriggerExit, other); Hear(Group::Contact, "OnTriggerExit", other); }
void LuaEvents::OnTriggerEnter2D(Ref<Collider2D> other) { REPLACEABLE(OnTriggerEnter2D, other); Hear(Group::Contact, "OnTriggerEnter2D", other); }
void LuaEvents::OnTriggerExit2D(Ref<Collider2D> other) { REPLACEABLE(OnTriggerExit2D, other); Hear(Group::Contact, "OnTriggerExit2D", other); }
void LuaEvents::OnCollisionEnter(const Collision& other) { REPLACEABLE(OnCollisionEnter, other); Hear(Group::Contact, "OnCollisionEnter", other); }
void LuaEvents::OnCollisionExit(const Collision& other) { REPLACEABLE(OnCollisionExit, other); Hear(Group::Contact, "OnCollisionExit", other); }
void LuaEvents::OnCollisionEnter2D(const Collision2D& other) { REPLACEABLE(OnCollisionEnter2D, other); Hear(Group::Contact, "OnCollisionEnter2D", other); }
void LuaEvents::OnCollisionExit2D(const Collision2D& other) { REPLACEABLE(OnCollisionExit2D, other); Hear(Group::Contact, "OnCollisionExit2D", other); }
