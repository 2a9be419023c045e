#include "framework/main/behaviours/LuaEvents.h"

using namespace engine;

DESCRIBE(LuaEvents, Component) {
    FIELDS(AwakeStartLuaSrcName, isLuaHaveLifeCycle, isUpdate, isFixedUpdate, isLateUpdate, isInit)
    STATE(luaTable, curLuaTable)
    METHODS(GetBindLuaTable)
    METHOD(OnDestroy, [](Ref<LuaEvents> self) { self->OnDestroyByHand(); })
}

// The tables of a living original are its own: its copy makes them anew.
void LuaEvents::CopiedFrom(const Component& original) {
    if (static_cast<const LuaEvents&>(original).luaTable) isInit = false;
}

// ---- the bound table -------------------------------------------------------------------------------------------------------------

void LuaEvents::Bind(const Value& obj) {
    auto* table = obj.If<LuaTable>();
    curLuaTable = table ? *table : LuaTable();
    if (std::exchange(isCarryEnableFunDone, true)) return;
    const bool yetToCome = !luaTable && activeAndEnabled();  // bound by what woke up before it
    if (object->activeSelf() && !yetToCome) OnEnable();      // the engine's own event came before there was a table
}

LuaTable LuaEvents::GetBindLuaTable() {
    REPLACEABLE(GetBindLuaTable);
    return curLuaTable;
}

void LuaEvents::CallByPath(const std::string& path) {
    const bool shared = globalPrefix();
    if (shared ? !luaTable : !curLuaTable) return;
    const LuaTable table = shared ? luaTable.Get<LuaTable>(AwakeStartLuaSrcName) : curLuaTable;
    const Value found = table ? table.GetPath(path) : Value();
    auto* function = found.If<LuaFunction>();
    if (!function) LogWarning("luaTable未实现函数:" + path);
    else if (shared) function->Call({Ref(this)});
    else function->Call({table, Ref(this)});
}

// ---- events ----------------------------------------------------------------------------------------------------------------------

const char* LuaEvents::NameOf(Happening what) {
    static const char* const names[] = {"Awake", "OnEnable", "OnDisable", "Start", "OnDestroy", "Update", "FixedUpdate", "LateUpdate"};
    return names[int(what)];
}

bool LuaEvents::Wants(Happening what) const {
    switch (what) {
    case Happening::Update: return isUpdate;
    case Happening::FixedUpdate: return isFixedUpdate;
    case Happening::LateUpdate: return isLateUpdate;
    default: return isLuaHaveLifeCycle;
    }
}

bool LuaEvents::Forward(Happening what, Lookup lookup) {
    if (const char* prefix = globalPrefix()) {
        if (!luaTable) return true;
        auto& function = sharedFunctions[size_t(what)];
        if (!function || lookup == Lookup::EachTime) function = luaTable.Get<Shared>(std::string(prefix) + NameOf(what));
        if (!function) return false;
        function(Ref(this));
    } else if (curLuaTable) {
        auto& function = ownFunctions[size_t(what)];
        if (!function || lookup == Lookup::EachTime) function = curLuaTable.Get<Own>(NameOf(what));
        if (!function) return false;
        function(curLuaTable, Ref(this));
    }
    return true;
}

void LuaEvents::Forward(const char* event, const Value& other) {
    const char* prefix = globalPrefix();
    const LuaTable table = prefix ? luaTable : curLuaTable;
    if (!table) return;
    if (auto function = table.Get<LuaFunction>(std::string(prefix ? prefix : "") + event))
        function.Call({prefix ? Value(Ref(this)) : Value(table), other});
}

void LuaEvents::Tell(Happening what) {
    const bool last = what == Happening::OnDestroy && !std::exchange(byHand, false);
    try {
        Hear(what);
    } catch (...) {
        if (last) Release();
        throw;
    }
    if (last) Release();
}

void LuaEvents::OnDestroyByHand() {
    byHand = true;
    OnDestroy();
    byHand = false;
}

void LuaEvents::Release() {
    luaTable.Release();
    curLuaTable.Release();
    sharedFunctions = {};
    ownFunctions = {};
}
