/*
 * Runs a Lua script on behalf of a component. The script text is either already assigned, loaded
 * on its own, or looked up in a resource table that is loaded first; the three ways meet in
 * InitScript. That runs the text, builds one script object from the returned module and keeps its
 * Start and OnDestroy functions for the engine's own events. The second component joins its
 * arguments to one text and passes it to a global Lua function, which Init has to fetch
 * beforehand.
 */
#include "framework/core/components/LuaBehaviour.h"
#include "engine/core/engine.h"
#include "engine/data/bundle.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/core/LuaManager.h"
#include "framework/core/utility/Utility.h"

DESCRIBE(Dravo::Script::LuaBehaviour, engine::Component) {
    FIELDS(lScript, lScriptAssetBundleName, prefabDatabase, doTextAssetName, luaInitFncName, strParams)
    STATE(scriptModule, scriptObject)
    VIEWS(Database)
    METHODS(InitScript)
}
DESCRIBE(Dravo::Script::LuaMgr, engine::Component) {
    STATE(tree_ind)
    METHODS(Init, LReal, LReset)
    METHOD(L, [](Ref<Self> self, const std::string& m, const std::optional<std::string>& a1, const std::optional<std::string>& a2, const std::optional<std::string>& a3,
                 const std::optional<std::string>& a4, const std::optional<std::string>& a5) {
        List<std::string> args = {m};
        // Arguments left out are dropped, not kept as gaps: m, a1 = "x" and a3 = "z" arrive as
        // "m#x#z", so the receiver can't tell which position a value had.
        for (auto* a : {&a1, &a2, &a3, &a4, &a5}) if (*a) args.Add(**a);
        return self->LReal(args);
    })
}

namespace Dravo::Script {

// ---- the script and its object -----------------------------------------------------------------------------------------------------------

void LuaBehaviour::Awake() {
    REPLACEABLE(Awake);
    LogInfo("driver behaviour Awak");
    // An assigned script wins over both configured paths and runs at once, within Awake.
    if (lScript) return InitScript();
    // The table is used when both names are set. With just one of them the choice falls to
    // lScriptAssetBundleName, and if that is empty the component stays idle without a message.
    const bool table = !doTextAssetName.empty() && !prefabDatabase.empty();
    const std::string path = table ? prefabDatabase : lScriptAssetBundleName;
    if (path.empty()) return;
    // The asset's name is the last part of the path: "ui/panels/shop" gives "shop". Without a
    // slash, rfind gives npos, npos + 1 wraps to 0 and the whole path is the name. Loading may end
    // after the component is gone, hence the test of self.
    StartRoutine(Utility::LoadAssetFileAsync(path, path.substr(path.rfind('/') + 1), [self = Ref(this), table](Ref<Object> obj, std::string assetPath, Ref<Bundle> bundle) {
        if (self) table ? self->OnDatabaseLoadComplete(obj, assetPath, bundle) : self->OnScriptLoadComplete(obj, assetPath, bundle);
    }));
}

void LuaBehaviour::OnDatabaseLoadComplete(const Ref<Object>& obj, const std::string& assetPath, const Ref<Bundle>& assetBundle) {
    REPLACEABLE(OnDatabaseLoadComplete, obj, assetPath, assetBundle);
    // Stands before the checks, so that the bundle is let go on the failing paths as well; obj is
    // still needed afterwards.
    if (assetBundle) assetBundle->Unload(false);
    if (!obj) return LogError("OnDatabaseLoadComplete failed:" + assetPath);
    auto holder = As<SceneObject>(obj);
    if (!holder) return;
    database = holder->GetComponent<ResourceTable>();
    if (!database) return LogError("OnDatabaseLoadComplete 未找到资源配置");
    if (doTextAssetName.empty()) return LogError("OnDatabaseLoadComplete 未配置初始化接口");
    auto script = As<TextAsset>(database->Get(doTextAssetName));
    if (!script) return LogError("OnDatabaseLoadComplete 初始化接口需要为TextAsset");
    // From here on it is the same as with an assigned script.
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
    const auto results = lua->Run(lScript->text, lScript->name() + ".txt");
    if (results.empty()) return;
    auto* module = results[0].If<LuaTable>();
    // A script that returns something else than a table leaves an empty module behind, not the one
    // of an earlier run.
    scriptModule = module ? *module : LuaTable();
    if (!module) return;

    // What fails in Awake and in the init function is logged and ends nothing else.
    scriptObject = LuaTable();
    // New gets the module as its first argument, as Lua's colon call would pass it. If New is
    // missing or its first result is no table, scriptObject stays empty and neither the init
    // function nor the hooks are set up.
    if (auto make = scriptModule.Get<LuaFunction>("New")) {
        const auto made = make.Call({scriptModule});
        if (auto* object = made.empty() ? nullptr : made[0].If<LuaTable>()) scriptObject = *object;
        if (scriptObject)
            if (auto awake = scriptObject.Get<LuaFunction>("Awake")) Guarded("Awake", [&] { awake.Call({scriptObject, List<Ref<SceneObject>>{object}}); });
    }
    if (!scriptObject) return;
    if (!luaInitFncName.empty())
        if (auto init = scriptObject.Get<LuaFunction>(luaInitFncName)) Guarded(luaInitFncName, [&] { init.Call({scriptObject, strParams}); });
    // Looked up after Awake and the init function have run, so hooks which those two put on the
    // object still count.
    luaStart = scriptObject.Get<Callback<void(LuaTable)>>("Start");
    luaOnDestroy = scriptObject.Get<Callback<void(LuaTable)>>("OnDestroy");
}

void LuaBehaviour::Start() {
    REPLACEABLE(Start);
    if (luaStart) luaStart(scriptObject);
}

void LuaBehaviour::OnDestroy() {
    REPLACEABLE(OnDestroy);
    // The hook and the object move to locals before the members are released. The script's last
    // call thus still has its table, a second OnDestroy finds no hook to call, and an error in the
    // script can't prevent the release.
    const auto last = std::exchange(luaOnDestroy, nullptr);
    const auto self = scriptObject;
    luaStart = nullptr;
    scriptModule.Release(), scriptObject.Release();
    if (last) last(self);
}

// ---- behaviour trees ---------------------------------------------------------------------------------------------------------------------

LuaState* LuaMgr::luaEnv = nullptr;
// Init merely borrows this pointer from the manager, so it is cleared here and not left to point
// at a state that has ended.
static const AtStage stopped(Stage::Stopped, [] { LuaMgr::luaEnv = nullptr; });

void LuaMgr::Init() {
    REPLACEABLE(Init);
    auto host = LuaManager::Instance;
    luaEnv = host ? host->luaEnv : nullptr;
    if (!luaEnv) throw Error("the scripts haven't started yet");
    // Fetched once per Init. If the global is missing, Init still succeeds, and LReal then logs
    // instead of calling.
    LuaCall = luaEnv->globals().Get<Callback<void(std::string)>>("__LuaCall");
    LogInfo(LuaCall ? "LuaCallis\ta function" : "LuaCallis\tnone");
}

bool LuaMgr::LReal(const List<std::string>& args) {
    REPLACEABLE(LReal, args);
    std::string text;
    // Comparing addresses finds the first argument even when a later one has the same text.
    // "open", "shop", "2" become "open#shop#2"; an empty list gives an empty text.
    for (auto& a : args) text += (&a == &args[0] ? "" : "#") + a;
    if (LuaCall) {
        // Counted before the call, so the called function already meets the new number. Calls that
        // find no LuaCall aren't counted.
        ++tree_ind;
        LuaCall(text);
    } else {
        LogInfo("LuaCall = null");
    }
    // The same result whether the call went out or not, so it tells the caller nothing about
    // delivery.
    return false;
}

void LuaMgr::LReset() {
    REPLACEABLE(LReset);
    // One below zero, so that the next delivered call is number 0.
    tree_ind = -1;
}

}
