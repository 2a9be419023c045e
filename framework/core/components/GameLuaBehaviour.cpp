#include "framework/core/components/GameLuaBehaviour.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/core/LuaEnvironment.h"

using namespace engine;
using Dravo::Script::LuaEnvironment;

#define INJECTION_DESCRIPTIONS(Single, Several, ...) \
    DESCRIBE(Single) { FIELDS(name, value) } \
    DESCRIBE(Several) { FIELDS(name, value) }
INJECTIONS(INJECTION_DESCRIPTIONS)
DESCRIBE(InjectionTweenAnimation) { FIELDS(name) }
DESCRIBE(InjectionTweenAnimationArray) { FIELDS(name) }

DESCRIBE(GameLuaBehaviour, LuaEvents) {
    FIELDS(isStaticType, TweenAnimationObj, TweenAnimationObjAry)
#define INJECTION_MEMBERS(Single, Several, Type, stem, dicAry) FIELDS(stem, stem##Ary) STATE(stem##Dic, dicAry)
    INJECTIONS(INJECTION_MEMBERS)
}

// ---- tables by name ----------------------------------------------------------------------------------------------------------------

// Scripts read the value itself, but of the plain kinds the record.
template<class Record, class T> static Value Shown(const Record& r, const T& value) {
    if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) return r;
    else return value;
}
template<class Single, class Several> static void Fill(LuaState& lua, const List<Single>& one, const List<Several>& many, LuaTable& byName, LuaTable& listsByName) {
    byName = lua.NewTable(), listsByName = lua.NewTable();
    std::set<std::pair<const LuaTable*, std::string>> names;
    auto add = [&](const LuaTable& table, const std::string& name, const Value& value) {
        if (name.empty()) throw Error("a reference for scripts has no name");
        if (!names.emplace(&table, name).second) throw Error("two references for scripts are called " + name);
        table.Set(name, value);
    };
    for (auto& r : one) add(byName, r.name, Shown(r, r.value));
    for (auto& r : many) {
        if constexpr (std::is_same_v<Single, Injectionlong> || std::is_same_v<Single, Injectionstring> || std::is_same_v<Single, Injectiondouble>) add(listsByName, r.name, r);
        else add(listsByName, r.name, r.value);
    }
}

// ---- the common component ------------------------------------------------------------------------------------------------------------

void GameLuaBehaviour::Awake() {
    REPLACEABLE(Awake);
    auto* lua = LuaEnvironment::LuaEnv();
    if (!isInit && lua) try {
#define INJECTION_TABLES(Single, Several, Type, stem, dicAry) Fill(*lua, stem, stem##Ary, stem##Dic, dicAry);
        INJECTIONS(INJECTION_TABLES)
    } catch (const std::exception& e) {
        LogWarning(e.what());                                             // the tables after the faulty one stay absent
    }
    isInit = true;
    if (lua) luaTable = lua->globals();
}

void GameLuaBehaviour::Hear(Group group, const std::string& event, const Value& other) {
    if (group == Group::Life && !isLuaHaveLifeCycle) return;
    const LuaTable& table = isStaticType ? luaTable : curLuaTable;
    if (!table) return;
    const std::string name = isStaticType ? "Tq_Perfect_Base_" + event : event;
    if (group == Group::Contact) {
        auto function = table.Get(name);
        if (auto* f = function.If<LuaFunction>()) isStaticType ? f->Call({Ref(this), other}) : f->Call({curLuaTable, other});
        return;
    }
    // The functions of each frame are kept once found, also when another table is bound.
    if (isStaticType) {
        Shared fresh, &function = group == Group::Frame ? fun_shared[event] : fresh;
        if (!function) function = table.Get<Shared>(name);
        if (auto f = function) return f(Ref(this));
    } else {
        Own fresh, &function = group == Group::Frame ? fun_own[event] : fresh;
        if (!function) function = table.Get<Own>(name);
        if (auto f = function) return f(curLuaTable, Ref(this));
    }
    if (group == Group::Life) NotFound(event + "函数");
}

void GameLuaBehaviour::Release() {
    LuaEvents::Release();
    fun_shared.clear(), fun_own.clear();
#define INJECTION_RELEASE(Single, Several, Type, stem, dicAry) stem##Dic.Release(), dicAry.Release();
    INJECTIONS(INJECTION_RELEASE)
}

// ---- one list of keys and objects ------------------------------------------------------------------------------------------------------

DESCRIBE(GameLuaObjectData) { FIELDS(key, gameObject) }
DESCRIBE(GameLuaObjectDataComparer) { METHODS(Compare) }
DESCRIBE(GameLuaBehaviour_New, LuaEvents) {
    FIELDS(isStaticType, data)
    STATE(objDic)
    METHODS(Get, DataLoaded)
}

int GameLuaObjectDataComparer::Compare(const GameLuaObjectData& x, const GameLuaObjectData& y) { return x.key.compare(y.key); }

template<class Entry> static std::map<std::string, Ref<Object>> ByKey(const List<Entry>& data) {
    std::map<std::string, Ref<Object>> all;
    for (auto& entry : data) all.emplace(entry.key, entry.gameObject);
    return all;
}
static Ref<Object> Look(const std::map<std::string, Ref<Object>>& dict, const std::string& key) {
    auto found = dict.find(key);
    return found == dict.end() ? nullptr : found->second;
}

Ref<Object> GameLuaBehaviour_New::Get(const std::string& key) { return Look(dict, key); }
void GameLuaBehaviour_New::DataLoaded() { dict = ByKey(data); }

void GameLuaBehaviour_New::Awake() {
    REPLACEABLE(Awake);
    auto* lua = LuaEnvironment::LuaEnv();
    DataLoaded();
    if (!isInit) {
        objDic = dict;
        for (auto* name : {"Start", "OnEnable", "OnDisable", "OnDestroy"}) lifeCycleFunc[name], lifeCycleFunc_1[name];
        for (auto* name : {"Update", "FixedUpdate", "LateUpdate"}) allUpdateFunc[name], allUpdateFunc_1[name];
    }
    isInit = true;
    if (lua) luaTable = lua->globals();
}

void GameLuaBehaviour_New::CallCached(const std::string& event, Cache<Shared>& shared, Cache<Own>& own) {
    if (isStaticType) {
        auto& function = shared[event];
        if (!function && luaTable) function = luaTable.Get<Shared>("Tq_Perfect_Base_New_" + event);
        if (auto f = function) f(Ref(this));
    } else if (curLuaTable) {
        auto& function = own[event];
        if (!function) function = curLuaTable.Get<Own>(event);
        if (auto f = function) f(curLuaTable, Ref(this));
    }
}

void GameLuaBehaviour_New::Hear(Group, const std::string& event, const Value& other) {
    if (lifeCycleFunc.contains(event)) {
        if (isLuaHaveLifeCycle) CallCached(event, lifeCycleFunc, lifeCycleFunc_1);
    } else if (allUpdateFunc.contains(event)) {
        CallCached(event, allUpdateFunc, allUpdateFunc_1);     // its flag has been asked
    } else if (auto& table = isStaticType ? luaTable : curLuaTable) {
        auto function = table.Get(isStaticType ? "Tq_Perfect_Base_New_" + event : event);
        if (auto* f = function.If<LuaFunction>()) isStaticType ? f->Call({Ref(this), other}) : f->Call({curLuaTable, other});
    }
}

void GameLuaBehaviour_New::Release() {
    LuaEvents::Release();
    lifeCycleFunc.clear(), lifeCycleFunc_1.clear(), allUpdateFunc.clear(), allUpdateFunc_1.clear();
}

// ---- with an instance of its own -------------------------------------------------------------------------------------------------------

DESCRIBE(GameLuaObjectData_3) { FIELDS(key, gameObject) }
DESCRIBE(GameLuaObjectDataComparer_3) { METHODS(Compare) }
DESCRIBE(Injectionlong_3) { FIELDS(name, value) }
DESCRIBE(Injectionstring_3) { FIELDS(name, value) }
DESCRIBE(Injectiondouble_3) { FIELDS(name, value) }
DESCRIBE(GameLuaBehaviour_3, LuaEvents) {
    FIELDS(data, longObj, stringObj, doubleObj, isShowTableV)
    STATE(objDic, luaData, longObjDic, stringObjDic, doubleObjDic)
    METHODS(Get, DataLoaded, TrackEvent)
}

Ref<Object> GameLuaBehaviour_3::Get(const std::string& key) { return Look(dict, key); }
void GameLuaBehaviour_3::DataLoaded() { dict = ByKey(data); }
void GameLuaBehaviour_3::TrackEvent(const std::string& ev, const std::map<std::string, Value>& dic, int jsonModule) {
    Dravo::Base::AssetBundleManager::TrackEvent(ev, dic, Dravo::Base::JsonModule(jsonModule));
}

// Errors of the script are told to the analytics and end nothing else.
template<class F> static void Reported(const std::string& module, F f) {
    try {
        f();
    } catch (const std::exception& e) {
        GameLuaBehaviour_3::TrackEvent("StandAlongGameError", {{"error", std::string(e.what())}, {"luaname", module}}, 1);
    }
}

void GameLuaBehaviour_3::Awake() {
    REPLACEABLE(Awake);
    DataLoaded();
    Reported(AwakeStartLuaSrcName, [&] {
        if (auto* lua = LuaEnvironment::LuaEnv()) Create(*lua);
    });
}

void GameLuaBehaviour_3::Create(LuaState& lua) {
    luaData = lua.NewTable();
    if (!isInit) {
        try {
            objDic = dict;
            for (auto& [key, value] : objDic) luaData.Set(key, value);
            auto fill = [&](LuaTable& byName, const auto& records) {
                byName = lua.NewTable();
                for (auto& r : records) {
                    if (r.name.empty() || byName.Get(r.name)) throw Error("a value for scripts needs a name of its own: " + r.name);
                    byName.Set(r.name, r);
                }
                for (auto& r : records) luaData.Set(r.name, r.value);
            };
            fill(longObjDic, longObj), fill(stringObjDic, stringObj), fill(doubleObjDic, doubleObj);
        } catch (const std::exception& e) {
            LogWarning(e.what());
        }
        for (auto* name : {"Awake", "Start", "OnEnable", "OnDisable", "OnDestroy"}) lifeCycleFunc_1[name];
    }
    isInit = true;
    luaTable = lua.globals();
    if (AwakeStartLuaSrcName.empty()) {
        LogWarning("AwakeStartLuaSrcName is string.Empty");
    } else {
        // The name is an argument and never part of the code.
        const auto make = lua.Run("return function(name) local class = require(name) return class:New() end", "chunk");
        const auto made = make[0].If<LuaFunction>()->Call({AwakeStartLuaSrcName});
        if (made.empty()) {
            LogWarning("objectarr is null");
        } else {
            auto* table = made[0].If<LuaTable>();
            curLuaTable = table ? *table : LuaTable();
        }
    }
    if (isLuaHaveLifeCycle) CallLife("Awake");
}

void GameLuaBehaviour_3::CallLife(const std::string& event) {
    if (!curLuaTable) return;
    auto known = lifeCycleFunc_1.find(event);
    if (known == lifeCycleFunc_1.end()) throw Error("the creation step hasn't prepared " + event);
    if (!known->second) known->second = curLuaTable.Get<Own>(event);
    if (auto f = known->second) f(curLuaTable, Ref(this));
}

void GameLuaBehaviour_3::Hear(Group group, const std::string& event, const Value& other) {
    if (!curLuaTable) return;
    if (group == Group::Frame) {
        auto& function = frameFunctions[event];
        if (!function) function = curLuaTable.Get<Own>(event);
        if (auto f = function) f(curLuaTable, Ref(this));
        return;
    }
    Reported(AwakeStartLuaSrcName, [&] {
        if (group == Group::Life) {
            if (isLuaHaveLifeCycle) CallLife(event);
            return;
        }
        auto function = curLuaTable.Get(event);
        if (auto* f = function.If<LuaFunction>()) f->Call({curLuaTable, other});
    });
}

void GameLuaBehaviour_3::Release() {
    LuaEvents::Release();
    lifeCycleFunc_1.clear(), frameFunctions.clear();
    luaData.Release(), longObjDic.Release(), stringObjDic.Release(), doubleObjDic.Release();
}
