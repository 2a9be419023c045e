#include "minigames/kits/component/lua/LuaMono.h"
#include "minigames/kits/component/lua/LuaData.h"
#include "minigames/kits/component/lua/LuaMonoEvents.h"

#define LOOK_UPS(From, suffix, scope)                                                                                    \
    METHOD(GetLuaComp##suffix,                                                                                           \
           [](Ref<From> from, const std::string& name) { return LuaMono::Instance(from, LuaMono::Scope::scope, name); }) \
    METHOD(GetLuaComps##suffix,                                                                                          \
           [](Ref<From> from, const std::string& name) { return LuaMono::Instances(from, LuaMono::Scope::scope, name); })

DESCRIBE(DezoroRevo::lib_Belmoran::LuaMono, trelm::TrelmMono) {
    using namespace DezoroRevo::lib_Belmoran;
    FIELDS(forceValidate, debug, luaName, fullPath, luaName2, isStaticType, isLuaHaveLifeCycle, isUpdate, isFixedUpdate, isLateUpdate)
    FIELDS(luaBehaviour, luaData, referCol, hasLuaMonoEvent)
    STATE(luaComp)
    METHODS(Init)
    LOOK_UPS(LuaMono, , Object)
    LOOK_UPS(LuaMono, InChildren, Children)
    LOOK_UPS(LuaMono, InParent, Parent)
    NEEDS(GameLuaBehaviour)
    ORDER(-10)
}
DESCRIBE(DezoroRevo::lib_Belmoran::LuaMonoSingleton, DezoroRevo::lib_Belmoran::LuaMono) {
    FIELDS(CallLuaFunctionStr)
    STATE(isAsyncInited)
    VIEWS(needAysncInit)
    METHODS(CallLuaFunction, SetAysncInitBool, RegisterOnAsyncInited)
    NEEDS(GameLuaBehaviour)
    ORDER(-11)
}
DESCRIBE(DezoroRevo::lib_Belmoran::LuaShowData, engine::Component) { NEEDS(DezoroRevo::lib_Belmoran::LuaMono) }

namespace DezoroRevo::lib_Belmoran {

static Ref<SceneObject> ObjectOf(const Ref<Object>& from) {
    auto component = As<Component>(from);
    return component ? component->object : As<SceneObject>(from);
}
template<class T> static Ref<T> Beside(Ref<Object> from) {
    auto object = ObjectOf(from);
    return object ? object->GetComponent<T>() : nullptr;
}

}

DESCRIBE(DezoroRevo::lib_Belmoran::LuaMonoExt) {
    using namespace DezoroRevo::lib_Belmoran;
    METHOD(GetLuaMono, Beside<LuaMono>)
    METHOD(GetLuaData, Beside<LuaData>)
    METHOD(GetLuaLuaData, Beside<LuaData>)
    METHOD(GetTrelmReferCollection, Beside<TrelmReferCollection>)
    METHOD(GetLuaComp, [](Ref<Object> from) {
        auto mono = Beside<LuaMono>(from);
        return mono ? mono->luaComp : LuaTable();
    })
    METHOD(GetLuaComp, [](Ref<Object> from, const std::string& name) {
        return LuaMono::Instance(ObjectOf(from), LuaMono::Scope::Object, name);  // its own, too
    })
    METHOD(GetLuaComps,
           [](Ref<Object> from, const std::string& name) { return LuaMono::Instances(ObjectOf(from), LuaMono::Scope::Object, name); })
    LOOK_UPS(Object, InChildren, Children)
    LOOK_UPS(Object, InParent, Parent)
}
#undef LOOK_UPS

namespace DezoroRevo::lib_Belmoran {

// ---- the component ---------------------------------------------------------------------------------------------------------------

void LuaMono::Validate() {
    if (validated_ && !forceValidate) return;
    if (!luaName2.empty()) luaName = luaName2;
    if (!luaData) luaData = GetComponent<LuaData>();
    if (!luaBehaviour) luaBehaviour = GetComponent<GameLuaBehaviour>();
    if (!referCol) referCol = GetComponent<TrelmReferCollection>();
    hasLuaMonoEvent = bool(GetComponent<LuaMonoEvent>());
    luaBehaviour->enabled(false);  // until it is bound
    if (!std::exchange(validated_, true)) {
        luaBehaviour->isStaticType = isStaticType;
        luaBehaviour->AwakeStartLuaSrcName = isStaticType ? luaName : "";
    }
    luaBehaviour->isLuaHaveLifeCycle = isLuaHaveLifeCycle;
    luaBehaviour->isUpdate = isUpdate;
    luaBehaviour->isFixedUpdate = isFixedUpdate;
    luaBehaviour->isLateUpdate = isLateUpdate;
}

static void CreateLuaComponent(const LuaMono& mono) { As<Sorvil::TrelmGame>(mono.hub())->CreateLuaComponent(mono.object); }

void LuaMono::Awake() {
    Validate();
    if (debug) LogInfo(Format("{} : {} Awake", luaName, name()));
    WhenGameInited([this] {
        CreateLuaComponent(*this);
        if (debug) LogInfo(Format("{} : {} CreateLuaComponent", luaName, name()));
    });
}

void LuaMono::Init() {
    Validate();
    WhenGameInited([this] {
        CreateLuaComponent(*this);
        LogInfo(Format("LuaMono : Inited : {} : {} ", name(), luaName));
    });
}

void LuaMono::OnDestroy() {
    luaComp.Release();
    TrelmMono::OnDestroy();
}

// ---- look-ups --------------------------------------------------------------------------------------------------------------------

List<Ref<LuaMono>> LuaMono::Named(const Ref<Object>& from, Scope scope, const std::string& name) {
    const auto object = ObjectOf(from);
    if (!object) return {};
    auto all = scope == Scope::Children ? object->GetComponentsInChildren<LuaMono>()
               : scope == Scope::Parent ? object->GetComponentsInParent<LuaMono>()
                                        : object->GetComponents<LuaMono>();
    std::erase_if(all, [&](auto& mono) { return mono == from || mono->luaName != name; });
    return all;
}

List<LuaTable> LuaMono::Instances(Ref<Object> from, Scope scope, const std::string& name) {
    List<LuaTable> instances;
    for (auto& mono : Named(from, scope, name)) instances.Add(mono->luaComp);
    return instances;
}

LuaTable LuaMono::Instance(Ref<Object> from, Scope scope, const std::string& name) {
    const auto all = Named(from, scope, name);
    return all.empty() ? LuaTable() : all[0]->luaComp;
}

// ---- managers --------------------------------------------------------------------------------------------------------------------

void LuaMonoSingleton::Validate() {
    isStaticType = true;
    LuaMono::Validate();
}

void LuaMonoSingleton::CallLuaFunction(const std::string& name) {
    if (luaBehaviour) luaBehaviour->CallLuaFunction(name.empty() ? CallLuaFunctionStr : name);
}

void LuaMonoSingleton::SetAysncInitBool(bool inited) {
    isAsyncInited = inited;
    if (inited) std::exchange(onAsyncInited, {})();
}

void LuaMonoSingleton::RegisterOnAsyncInited(const Callback<void()>& f) {
    onAsyncInited.Add(f);
    std::exchange(onAsyncInited, {})();
}

}
