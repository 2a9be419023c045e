#include "framework/main/behaviours/GameLuaBehaviour.h"
#include "engine/data/text.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/core/LuaEnvironment.h"

using namespace engine;
using Dravo::Script::LuaEnvironment;

#define DEFINE_HOOK(Class, event) \
    void Class::event() {         \
        REPLACEABLE(event);       \
        Tell(Happening::event);   \
    }
#define DEFINE_CONTACT_HOOK(Class, event, Other) \
    void Class::event(Other other) {             \
        REPLACEABLE(event, other);               \
        HearContact(#event, other);              \
    }
#define DEFINE_COMMON_METHODS(Class)                                                                                         \
    LIFE_EVENTS(DEFINE_HOOK, Class)                                                                                          \
    FRAME_EVENTS(DEFINE_HOOK, Class) CONTACT_EVENTS(DEFINE_CONTACT_HOOK, Class) void Class::BindLuaTable(const Value& obj) { \
        REPLACEABLE(BindLuaTable, obj);                                                                                      \
        Bind(obj);                                                                                                           \
    }                                                                                                                        \
    void Class::CallLuaFunction(const std::string& funtionName) {                                                            \
        REPLACEABLE(CallLuaFunction, funtionName);                                                                           \
        CallByPath(funtionName);                                                                                             \
    }
DEFINE_COMMON_METHODS(GameLuaBehaviour)
DEFINE_COMMON_METHODS(GameLuaBehaviour_New)
DEFINE_COMMON_METHODS(GameLuaBehaviour_3)

// ---- references by kind ------------------------------------------------------------------------------------------------------------

#define INJECTION_DESCRIPTIONS(Single, Several, ...) \
    DESCRIBE(Single) { FIELDS(name, value) }         \
    DESCRIBE(Several) { FIELDS(name, value) }
INJECTIONS(INJECTION_DESCRIPTIONS)
DESCRIBE(InjectionTweenAnimation) { FIELDS(name) }
DESCRIBE(InjectionTweenAnimationArray) { FIELDS(name) }

DESCRIBE(GameLuaBehaviour, LuaEvents) {
    FIELDS(isStaticType, TweenAnimationObj, TweenAnimationObjAry)
#define INJECTION_MEMBERS(Single, Several, Type, stem, dicAry) \
    FIELDS(stem, stem##Ary)                                    \
    INJECTION_TABLE(stem##Dic)                                 \
    INJECTION_TABLE(dicAry)
#define INJECTION_TABLE(name) \
    engine::MakeProperty<Self>(c, #name, Field::State, &Self::GetTable<Self::Table::name>, &Self::SetTable<Self::Table::name>, 0);
    INJECTIONS(INJECTION_MEMBERS)
    METHODS(BindLuaTable, CallLuaFunction)
}

// Scripts read the value itself, but of numbers and texts the record.
template<class T> constexpr bool showsRecord = std::is_arithmetic_v<T> || std::is_same_v<T, std::string>;

template<bool wholeRecord, class Record> static void AddByName(const LuaTable& table, const List<Record>& records) {
    std::set<std::string_view> names;
    for (auto& r : records) {
        if (r.name.empty()) throw Error("a reference for scripts has no name");
        if (!names.insert(r.name).second) throw Error("two references for scripts are called " + r.name);
        if constexpr (wholeRecord) table.Set(r.name, r);
        else table.Set(r.name, r.value);
    }
}

void GameLuaBehaviour::Awake() {
    REPLACEABLE(Awake);
    auto* lua = LuaEnvironment::LuaEnv();
    if (!isInit && lua) try {
            ready = 0;
#define INJECTION_TABLES(Single, Several, Type, stem, ...)                                      \
    ready += 2;                                                                                 \
    if (!stem.empty()) AddByName<showsRecord<Type>>(tables[ready - 2] = lua->NewTable(), stem); \
    if (!stem##Ary.empty()) AddByName<showsRecord<Type>>(tables[ready - 1] = lua->NewTable(), stem##Ary);
            INJECTIONS(INJECTION_TABLES)
        } catch (const std::exception& e) {
            LogWarning(e.what());  // the tables after the faulty one stay absent
        }
    isInit = true;
    if (lua) luaTable = lua->globals();
}

void GameLuaBehaviour::Hear(Happening what) {
    if (!Wants(what)) return;
    if (what >= Happening::Update) Forward(what, Lookup::Once);
    else if (!Forward(what, Lookup::EachTime)) LogWarning(Format("luaTable未实现{}函数", NameOf(what)));
}

void GameLuaBehaviour::Release() {
    LuaEvents::Release();
    tables = {};
    ready = 0;
}

LuaTable GameLuaBehaviour::At(size_t which) const {
    auto& table = tables[which];
    if (!table && which < ready)
        if (auto* lua = LuaEnvironment::LuaEnv()) table = lua->NewTable();
    return table;
}

// ---- one list of keys and objects --------------------------------------------------------------------------------------------------

DESCRIBE(GameLuaObjectData) { FIELDS(key, gameObject) }
DESCRIBE(GameLuaObjectDataComparer) { METHODS(Compare) }
DESCRIBE(KeyedLuaEvents, LuaEvents) {
    STATE(dict, objDic)
    METHODS(DataLoaded, DataSaving)
    OVERLOAD(Get, Ref<Object>(const std::string&))
    OVERLOAD(Get, Ref<Object>(const std::string&, const Class*))
}
DESCRIBE(GameLuaBehaviour_New, KeyedLuaEvents) {
    FIELDS(isStaticType, data)
    METHODS(BindLuaTable, CallLuaFunction)
}

int GameLuaObjectDataComparer::Compare(const GameLuaObjectData& x, const GameLuaObjectData& y) {
    REPLACEABLE_STATIC(Compare, x, y);
    return ToUtf16(x.key).compare(ToUtf16(y.key));
}

void KeyedLuaEvents::Load() {
    if (!loaded) DataLoaded();
}
void KeyedLuaEvents::DataLoaded() {
    REPLACEABLE(DataLoaded);
    loaded = true;
    dict.clear();
    for (auto& entry : entries()) dict.emplace(entry.key, entry.gameObject);
}
void KeyedLuaEvents::DataSaving() { REPLACEABLE(DataSaving); }

Ref<Object> KeyedLuaEvents::Get(const std::string& key) {
    REPLACEABLE(Get, key);
    Load();
    auto found = dict.find(key);
    return found == dict.end() ? nullptr : found->second;
}
Ref<Object> KeyedLuaEvents::Get(const std::string& key, const Class* type) {
    auto found = Get(key);
    return found && type && found->type().Is(*type) ? found : nullptr;
}

void GameLuaBehaviour_New::Awake() {
    REPLACEABLE(Awake);
    Load();
    if (!std::exchange(isInit, true)) {
        objDic = dict;
        prepared = true;
    } else if (!luaTable) prepared = false;  // the template said `isInit`
    if (auto* lua = LuaEnvironment::LuaEnv()) luaTable = lua->globals();
}

void GameLuaBehaviour_New::Hear(Happening what) {
    if (!prepared) Forward(NameOf(what), Value());  // it knows no event then, and takes each for a contact
    else if (Wants(what)) Forward(what, Lookup::Once);
}

// ---- with an instance of its own ---------------------------------------------------------------------------------------------------

DESCRIBE(GameLuaObjectData_3) { FIELDS(key, gameObject) }
DESCRIBE(GameLuaObjectDataComparer_3) { METHODS(Compare) }
DESCRIBE(Injectionlong_3) { FIELDS(name, value) }
DESCRIBE(Injectionstring_3) { FIELDS(name, value) }
DESCRIBE(Injectiondouble_3) { FIELDS(name, value) }
DESCRIBE(GameLuaBehaviour_3, KeyedLuaEvents) {
    FIELDS(data, longObj, stringObj, doubleObj, isShowTableV)
    STATE(luaData, longObjDic, stringObjDic, doubleObjDic)
    METHODS(BindLuaTable, CallLuaFunction, TrackEvent)
}

int GameLuaObjectDataComparer_3::Compare(const GameLuaObjectData_3& x, const GameLuaObjectData_3& y) {
    REPLACEABLE_STATIC(Compare, x, y);
    return GameLuaObjectDataComparer::Compare(x, y);
}

void GameLuaBehaviour_3::TrackEvent(const std::string& ev, const SharedRef<Dravo::Base::EventFields>& dic, int jsonModule) {
    REPLACEABLE_STATIC(TrackEvent, ev, dic, jsonModule);
    Dravo::Base::AssetBundleManager::TrackEvent(ev, dic, Dravo::Base::JsonModule(jsonModule));
}

// Errors of the script are logged and told to the analytics, and end nothing else.
void GameLuaBehaviour_3::Reported(const std::function<void()>& call) {
    try {
        call();
    } catch (const std::exception& e) {
        LogError(Format("{} of \"{}\"", AwakeStartLuaSrcName, name()), e);
        const Dravo::Base::EventFields fields = {{"error", e.what()}, {"luaname", AwakeStartLuaSrcName}};
        TrackEvent("StandAlongGameError", std::make_shared<Dravo::Base::EventFields>(fields), 1);
    }
}

void GameLuaBehaviour_3::Awake() {
    REPLACEABLE(Awake);
    Load();
    Reported([&] {
        auto* lua = LuaEnvironment::LuaEnv();
        if (!lua) return;
        luaData = lua->NewTable();
        if (!std::exchange(isInit, true)) {
            FillData(*lua);
            prepared = true;
        } else if (!luaTable) prepared = false;
        luaTable = lua->globals();
        MakeInstance(*lua);
        Hear(Happening::Awake);
    });
}

void GameLuaBehaviour_3::FillData(LuaState& lua) try {
    objDic = dict;
    for (auto& [key, value] : objDic) luaData.Set(key, value);
    auto fill = [&](LuaTable& byName, const auto& records) {
        byName = lua.NewTable();
        AddByName<true>(byName, records);
        AddByName<false>(luaData, records);
    };
    fill(longObjDic, longObj);
    fill(stringObjDic, stringObj);
    fill(doubleObjDic, doubleObj);
} catch (const std::exception& e) {
    LogWarning(e.what());
}

void GameLuaBehaviour_3::MakeInstance(LuaState& lua) {
    if (AwakeStartLuaSrcName.empty()) return LogWarning("AwakeStartLuaSrcName is string.Empty");
    // The name is an argument and never part of the code.
    const auto make = lua.Run("return function(name) local class = require(name) return class:New() end", "chunk");
    const auto made = make[0].If<LuaFunction>()->Call({AwakeStartLuaSrcName});
    if (made.empty()) return LogWarning("objectarr is null");
    auto* table = made[0].If<LuaTable>();
    curLuaTable = table ? *table : LuaTable();
}

void GameLuaBehaviour_3::Hear(Happening what) {
    if (!curLuaTable || !Wants(what)) return;
    if (what >= Happening::Update) {
        Forward(what, Lookup::Once);
        return;
    }
    Reported([&] {
        if (!prepared) throw Error(Format("the creation step hasn't prepared {}", NameOf(what)));
        Forward(what, Lookup::Once);
    });
}

void GameLuaBehaviour_3::HearContact(const char* event, const Value& other) {
    Reported([&] { Forward(event, other); });
}

void GameLuaBehaviour_3::Release() {
    LuaEvents::Release();
    luaData = longObjDic = stringObjDic = doubleObjDic = {};
}
