#include "framework/main/behaviours/LuaBehaviour.h"
#include "engine/animation/behaviour-tree.h"
#include "engine/core/begins-anew.h"
#include "engine/data/bundle.h"
#include "engine/lua/handle.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/LuaManager.h"
#include "framework/main/utility/Utility.h"
#include "framework/util/log/ObjEx.h"

DESCRIBE(Dravo::Script::LuaBehaviour, engine::Component) {
    FIELDS(lScript, lScriptAssetBundleName, prefabDatabase, doTextAssetName, luaInitFncName, strParams)
    STATE(luaStart, luaOnDestroy, scriptModule, scriptObject)
    VIEWS(Database)
    METHODS(OnDatabaseLoadComplete, OnScriptLoadComplete, InitScript)
}
DESCRIBE(Dravo::Script::LuaMgr, engine::Component) {
    using More = const std::optional<std::string>&;
    STATE(LuaCall, tree_ind)
    GETTER(luaEnv, [] { return engine::LuaHandle::Of(Self::luaEnv); })
    METHODS(Init, LReal, LReset)
    METHOD(L, [](Ref<Self> self, const std::string& m, More a1, More a2, More a3, More a4, More a5) {
        List<std::string> args = {m};
        for (size_t at = 1; auto* a : {&a1, &a2, &a3, &a4, &a5}) {
            if (*a) {
                args.resize(at);  // those left out before it are empty
                args.Add(**a);
            }
            ++at;
        }
        return self->LReal(args);
    })
}

namespace Dravo::Script {

// ---- the script and its object ------------------------------------------------------------------------------------------------------

void LuaBehaviour::Awake() {
    REPLACEABLE(Awake);
    LogInfo("driver behaviour Awak");
    if (lScript) return InitScript();
    const bool table = !doTextAssetName.empty() && !prefabDatabase.empty();
    const std::string path = table ? prefabDatabase : lScriptAssetBundleName;
    if (path.empty()) return;
    auto loaded = [self = Ref(this), table](Ref<Object> obj, std::string assetPath, Ref<Bundle> bundle) {
        if (table) self->OnDatabaseLoadComplete(obj, assetPath, bundle);
        else self->OnScriptLoadComplete(obj, assetPath, bundle);
    };
    if (auto task = Utility::LoadAssetFileAsync(path, path.substr(path.rfind('/') + 1), loaded)) StartRoutine(std::move(*task));
}

void LuaBehaviour::OnDatabaseLoadComplete(const Ref<Object>& obj, const std::string& assetPath, const Ref<Bundle>& assetBundle) {
    REPLACEABLE(OnDatabaseLoadComplete, obj, assetPath, assetBundle);
    if (assetBundle) assetBundle->Unload(false);
    if (!obj) return LogError("OnDatabaseLoadComplete failed:" + assetPath);
    auto holder = As<SceneObject>(obj);
    if (!holder) return;
    database = holder->GetComponent<ResourceTable>();
    if (!database) return LogError("OnDatabaseLoadComplete 未找到资源配置");
    if (doTextAssetName.empty()) return LogError("OnDatabaseLoadComplete 未配置初始化接口");
    auto script = As<TextAsset>(database->Get(doTextAssetName));
    if (!script) return LogError("OnDatabaseLoadComplete 初始化接口需要为TextAsset");
    lScript = script;
    InitScript();
}

void LuaBehaviour::OnScriptLoadComplete(const Ref<Object>& obj, const std::string& assetPath, const Ref<Bundle>& assetBundle) {
    REPLACEABLE(OnScriptLoadComplete, obj, assetPath, assetBundle);
    lScript = As<TextAsset>(obj);
    if (!lScript) return LogError("Can not load asset bundle:" + lScriptAssetBundleName + ", asset path:" + assetPath);
    if (assetBundle) assetBundle->Unload(false);
    InitScript();
}

void LuaBehaviour::InitScript() {
    REPLACEABLE(InitScript);
    auto* lua = lScript ? LuaEnvironment::LuaEnv() : nullptr;
    if (!lua) return;
    const auto results = lua->Run(lScript->text, lScript->name() + fileExtension);
    if (results.empty()) return;
    auto* module = results[0].If<LuaTable>();
    scriptModule = module ? *module : LuaTable();
    if (!module) return;

    const auto make = scriptModule.Get<LuaFunction>("New");
    const auto made = make ? make.Call({scriptModule}) : List<Value>();
    auto* instance = made.empty() ? nullptr : made[0].If<LuaTable>();
    scriptObject = instance ? *instance : LuaTable();
    if (!instance) return;

    // What fails in these two is logged and ends nothing else.
    auto call = [&](const std::string& name, const Value& arguments) {
        if (auto function = instance->Get<LuaFunction>(name)) Guarded(name, [&] { function.Call({*instance, arguments}); });
    };
    call("Awake", List<Ref<SceneObject>>{object});
    if (!luaInitFncName.empty()) call(luaInitFncName, strParams);
    if (!scriptObject) return;  // they have destroyed the component
    luaStart = scriptObject.Get<Callback<void(LuaTable)>>("Start");
    luaOnDestroy = scriptObject.Get<Callback<void(LuaTable)>>("OnDestroy");
}

void LuaBehaviour::Start() {
    REPLACEABLE(Start);
    if (luaStart) luaStart(scriptObject);
}

void LuaBehaviour::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (luaOnDestroy) Guarded("OnDestroy", [&] { luaOnDestroy(scriptObject); });
    luaStart = luaOnDestroy = nullptr;
    scriptModule = scriptObject = {};
}

// ---- behaviour trees ----------------------------------------------------------------------------------------------------------------

LuaState* LuaMgr::luaEnv = nullptr;
static const BeginsAnew theState(LuaMgr::luaEnv);

void LuaMgr::Init() {
    REPLACEABLE(Init);
    auto host = LuaManager::Instance;
    luaEnv = host ? host->luaEnv : nullptr;
    if (!luaEnv) throw Error("the scripts haven't started yet");
    LuaCall = luaEnv->globals().Get<Callback<void(std::string)>>("__LuaCall");
    ObjEx::Print("LuaCallis", LuaCall ? Value("a function") : Value());
}

bool LuaMgr::LReal(const List<std::string>& args) {
    REPLACEABLE(LReal, args);
    std::string text;
    for (auto& a : args) text += (&a == &args[0] ? "" : "#") + a;
    if (LuaCall) {
        ++tree_ind;
        LuaCall(text);
    } else {
        LogInfo("LuaCall = null");
    }
    return false;
}

void LuaMgr::LReset() {
    REPLACEABLE(LReset);
    tree_ind = -1;
    if (BehaviourTask::current) BehaviourTask::current->Succeed();
}

}
