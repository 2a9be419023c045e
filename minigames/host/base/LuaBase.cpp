/*
 * Connects mini-games written in Lua with the engine and their host. LuaEnvManager runs scripts in
 * a state that it either borrows or makes and closes itself; modules for its own state are fetched
 * through LoadMgr's loadFunc. A game is a Lua table: LuaGame forwards the host's calls to it
 * through CallOwn and relays its messages back while the session lasts. LuaContainer passes a
 * component's hooks to a bound table in the same way. A state must be set by Create, InitLuaEnv or
 * SetCustomLuaEnv before scripts can run; without one RunSafely returns an empty value.
 */
#include "minigames/host/base/LuaBase.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/lua/handle.h"
#include "framework/core/LuaEnvironment.h"

// Scripts can hand over the state that the manager has; anything else stands for the main game's, the only one that outlives it.
static engine::LuaState* StateFor(const engine::Value& env, engine::LuaState* held) {
    auto* handle = env.If<engine::SharedRef<engine::LuaHandle>>();
    if (handle && held && (*handle)->state == held) return held;
    // An empty value gives null, on which Create makes a state of its own.
    return env ? Dravo::Script::LuaEnvironment::LuaEnv() : nullptr;
}

DESCRIBE(tq::MiniGameBase::LoadMgr) {
    VIEWS(Instance)
    METHODS(Create, LoadAsset, LoadPrefab, LoadTexture2D, LoadText)
}
// Scripts see a state as a LuaHandle and not as a pointer, so GetLuaEnv, Create and
// SetCustomLuaEnv are wrapped here to convert it.
DESCRIBE(tq::MiniGameBase::LuaEnvManager, engine::Component) {
    FIELDS(commonMainScriptName)
    VIEWS(Instance, IsApplicationQuit)
    METHODS(StartUp, Dispose, InitLuaEnv, LoadCommonLua, LoadScript, ReloadScript, SafeDoString, Restart)
    METHOD(GetLuaEnv, [](Ref<Self> manager) { return LuaHandle::Of(manager->GetLuaEnv()); })
    METHOD(Create, [](Ref<Self> manager, Value env) { manager->Create(StateFor(env, manager->luaEnv)); })
    METHOD(SetCustomLuaEnv, [](Ref<Self> manager, Value env) { manager->SetCustomLuaEnv(StateFor(env, manager->luaEnv)); })
}
DESCRIBE(tq::MiniGameBase::LuaCallHelp) {
    METHODS(Call)
    METHOD(Call, [](std::string funcName) { return Self::Call(funcName); })
}
DESCRIBE(tq::MiniGameBase::LuaContainer, engine::Component) {
    STATE(luaGameObject)
    METHODS(BindLuaGameObject)
}
DESCRIBE(tq::MiniGameBase::LuaGame, tq::GameEntry) { METHODS(From) }
DESCRIBE(tq::MiniGameBase::GameObjectComs) {
    OVERLOAD(RegisterCom, Ref<Component>(Ref<SceneObject>, const Class*))
    OVERLOAD(RegisterCom, Ref<Component>(Ref<SceneObject>, const Class*, std::string))
    OVERLOAD(AddCom, Ref<Component>(Ref<SceneObject>, const Class*))
    OVERLOAD(AddCom, Ref<Component>(Ref<SceneObject>, const Class*, std::string))
    METHODS(GetLuaContainer, AddOrGetLuaContainer)
}
DESCRIBE(tq::MiniGameBase::GameHelp) { METHODS(ScreenPointToWorldPointInRectangle, IsNull) }

namespace tq::MiniGameBase {

// ---- LoadMgr ---------------------------------------------------------------------------------------------------------------------

void LoadMgr::LoadPrefab(const std::string& path, Callback<void(Ref<SceneObject>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) {
        auto original = As<Template>(asset);
        // The handler gets a new instance and not the asset itself. An asset that is missing or no
        // template gives null, so the handler is told of a failure too.
        handler.Try(original ? Instantiate(original) : Ref<SceneObject>());
    });
}

void LoadMgr::LoadTexture2D(const std::string& path, Callback<void(Ref<Texture>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) { handler.Try(As<Texture>(asset)); });
}

void LoadMgr::LoadText(const std::string& path, Callback<void(std::optional<std::string>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) {
        auto file = As<TextAsset>(asset);
        // No value means that there is no text asset; an empty file gives an empty string.
        handler.Try(file ? std::optional(ValidUtf8(file->text)) : std::nullopt);
    });
}

// ---- LuaEnvManager ---------------------------------------------------------------------------------------------------------------

// A state that is disposed of is closed when the frame ends: one of its own scripts may have asked for it, and still run.
static std::vector<std::unique_ptr<LuaState>> disposedOf;
// The list is taken out before its states are closed, so a state disposed of during the closing
// goes into the new list and waits for the next time.
static void CloseStates() { std::exchange(disposedOf, {}); }
static const AtStage frameEnds(Stage::EndOfFrame, CloseStates), stopped(Stage::Stopped, CloseStates);

void LuaEnvManager::DisposeSelfLuaEnv() {
    // A borrowed state is not in own_ and so is never closed here.
    if (!own_) return;
    luaEnv = nullptr;
    disposedOf.push_back(std::move(own_));
}

void LuaEnvManager::Create(LuaState* env) {
    // A borrowed state is taken as it is; only one made here gets the common main script.
    if (env) SetCustomLuaEnv(env);
    else if (InitLuaEnv()) LoadCommonLua();
}

void LuaEnvManager::SetCustomLuaEnv(LuaState* env) {
    if (env && env == own_.get()) return;  // it can't borrow what it would close
    DisposeSelfLuaEnv();
    luaEnv = env;
    isSelfLuaEnv = false;
}

bool LuaEnvManager::InitLuaEnv() {
    // A borrowed state is kept, but one of its own is replaced: calling this twice gives a fresh
    // state without the globals of the first.
    if (!isSelfLuaEnv && luaEnv) return true;
    LogInfo("未传入luaEnv，将自己创建一个");
    DisposeSelfLuaEnv();
    // On failure there is no state, and Create doesn't go on to the common script.
    if (!Guarded("InitLuaEnv null!!!", [&] { own_ = std::make_unique<LuaState>(); })) return false;
    luaEnv = own_.get();
    isSelfLuaEnv = true;
    luaEnv->AddLoader(CustomLoader);
    return true;
}

// Only has the host fetch the module; the state's other loaders find it then.
std::optional<std::string> LuaEnvManager::CustomLoader(const std::string& filepath) {
    if (auto loads = LoadMgr::Instance(); loads->loadFunc) loads->LoadAsset(filepath, [](Ref<Object>) {});
    return {};
}

// Names go in as arguments and not as text, whatever quotes they hold.
Value LuaEnvManager::RunSafely(const std::string& code, const List<Value>& arguments) {
    Value results;
    if (!luaEnv) return results;
    Guarded("a script of a mini-game", [&] {
        // Code with arguments is wrapped in a function, so that its "..." means them:
        // LoadScript("a") runs "return function(...) require(...) end" and calls the result with
        // "a". Such code must not end in a Lua line comment, which would swallow the closing
        // "end".
        if (arguments.empty()) results = luaEnv->Run(code, "chunk");
        else results = luaEnv->Run("return function(...) " + code + " end", "chunk")[0].If<LuaFunction>()->Call(arguments);
    });
    return results;
}

Value LuaEnvManager::SafeDoString(const std::string& scriptContent) { return RunSafely(scriptContent); }
void LuaEnvManager::LoadCommonLua() { LoadScript(commonMainScriptName); }
// In one state require runs a module only the first time; to run it again takes ReloadScript.
void LuaEnvManager::LoadScript(const std::string& scriptName) { RunSafely("require(...)", {scriptName}); }

// Clears the module's entry in package.loaded, since require would otherwise hand back the old
// result. If loading fails, the old entry returns and the error is raised again, with level 0 so
// that no position is added to its text.
void LuaEnvManager::ReloadScript(const std::string& scriptName) {
    RunSafely(R"(local name, old = ..., package.loaded[...]
                 package.loaded[name] = nil
                 local found, problem = pcall(require, name)
                 if found then return end
                 package.loaded[name] = old  -- a borrowed state may serve each script only once
                 error(problem, 0))",
              {scriptName});
}

void LuaEnvManager::Restart() {
    Ref<LuaEnvManager> self(this);  // disposal may let go of it
    Dispose();
    // Unlike Create this doesn't load the common script; the caller has to ask for it.
    InitLuaEnv();
}

void LuaEnvManager::Update() {
    if (!luaEnv) return;
    luaEnv->Tick();
    // The state is ticked each frame but collected only each hundredth.
    if (Time::frameCount() % 100 == 0) luaEnv->Collect();
}

void LuaEnvManager::OnDestroy() {
    // Only puts its own state on the list for closing, so a script that destroys the manager can
    // still finish.
    DisposeSelfLuaEnv();
    MonoSingleton::OnDestroy();
}

List<Value> LuaCallHelp::Call(const std::string& funcName, const List<Value>& data) {
    auto manager = LuaEnvManager::Instance();
    // A missing manager is only logged and gives an empty list. With a manager, a missing state or
    // function throws.
    if (!manager) {
        LogError("there is no LuaEnvManager to call " + funcName);
        return {};
    }
    Value found = manager->luaEnv ? manager->luaEnv->globals().GetPath(funcName) : Value();
    auto* function = found.If<LuaFunction>();
    if (!function) throw Error("there is no Lua function " + funcName);
    return function->Call(data);
}

// ---- tables as implementers ------------------------------------------------------------------------------------------------------

List<Value> CallOwn(const LuaTable& table, const char* name, List<Value> arguments) {
    auto function = table.Get<LuaFunction>(name);
    if (!function) throw Error(Format("no such function {}", name));
    // The table goes in front as self, like table:name(...) in Lua: the arguments {3, loader,
    // relay} for "Open" arrive as Open(table, 3, loader, relay).
    arguments.Insert(0, table);
    return function.Call(arguments);
}

Ref<LuaGame> LuaGame::From(const LuaTable& table) {
    // The table isn't checked here; a method that it lacks throws when it is first called.
    auto game = New<LuaGame>();
    game->table = table;
    return game;
}

// Hosts expect a list, whoever sends it.
static Value AsList(const Value& values) {
    auto* table = values.If<LuaTable>();
    if (!table) return values;
    List<Value> list;
    // Lua counts from 1: {true, 51} becomes the list [true, 51]. Fields with names are left out,
    // and values that are no table pass through unchanged.
    for (int i = 1; i <= table->length(); ++i) list.Add(table->Get(i));
    return list;
}

void LuaGame::Open(int level, Loader load, Messager report) {
    // The base opens first, so that session() and loader below are those of this level.
    GameEntry::Open(level, load, report);
    // The relay holds the game strongly, so it lives as long as the script keeps the relay, but
    // the session only weakly, by which it notices that its level has closed.
    Messager relay = [self = Ref(this), opened = session()](std::string name, Value values) {
        if (opened.expired()) return;  // what a closed level still says isn't the next one's
        if (name == "Finish")
            if (auto result = AsList(values); auto* list = result.If<List<Value>>()) {
                // The state is shown before the host hears of the result, so a host that asks
                // inside the message finds FINISH. A "Finish" without a list skips this and goes
                // on below as an ordinary message.
                self->ShowState(GAME_STATE::FINISH);
                return self->Send(name, *list);
            }
        // Ends the session before the host is told. The host may open the next level inside the
        // message, and ending it afterwards would hit that one.
        if (name == "Close") self->EndSession();
        self->messager.Try(name, AsList(values));
    };
    CallOwn(table, "Open", {levelId, loader, relay});
}

GAME_STATE LuaGame::State() {
    auto results = CallOwn(table, "State");
    // A table whose State returns nothing counts as NONE. The answer is also shown to the base,
    // which otherwise wouldn't know what the script did by itself.
    const auto own = results.empty() ? GAME_STATE::NONE : GAME_STATE(int(results[0].number()));
    ShowState(own);
    return own;
}

void LuaGame::Reset() {
    if (!open()) return GameEntry::Reset();  // the loader that the table has kept is silent by now
    BeginRun();
    CallOwn(table, "Reset");
}

void LuaGame::Pause() { CallOwn(table, "Pause"); }
void LuaGame::Resume() { CallOwn(table, "Resume"); }
void LuaGame::Fail() { CallOwn(table, "Fail"); }

// The session ends and the host hears of it, also when the table fails on the way or doesn't say "Close".
void LuaGame::Close() {
    if (!open()) return;
    // The table's Close may send "Close" through the relay, and the host may open another level
    // right there. Then loader is a new one and differs from the copy taken here, so the new level
    // stays open.
    auto end = [this, ofThisLevel = loader] {
        if (loader == ofThisLevel) GameEntry::Close();  // else the host has opened the next one inside the message
    };
    try {
        CallOwn(table, "Close");
    } catch (...) {
        // The base is closed before the error goes on, so a failing script can't leave the session
        // open.
        end();
        throw;
    }
    end();
}

namespace {

// By value: the script may bind another table meanwhile.
void Relay(LuaTable bound, const char* hook) {
    // Without a bound table nothing happens. A bound one needs each hook that is relayed here, as
    // CallOwn throws for a missing one.
    if (bound) CallOwn(bound, hook);
}

// For the hooks of the end, when what the script needs may be gone already.
void RelayQuietly(LuaTable bound, const char* hook) {
    // A missing hook is an exception too, so a table may do without OnDisable and OnDestroy.
    try {
        Relay(std::move(bound), hook);
    } catch (const std::exception&) {}
}

}

void LuaContainer::BindLuaGameObject(LuaTable table) {
    REPLACEABLE(BindLuaGameObject, table);
    // Binding calls no hook: an OnEnable that came earlier isn't made up for, and a table that is
    // replaced isn't told.
    luaGameObject = std::move(table);
}
void LuaContainer::OnEnable() {
    REPLACEABLE(OnEnable);
    Relay(luaGameObject, "OnEnable");
}
void LuaContainer::OnDisable() {
    REPLACEABLE(OnDisable);
    RelayQuietly(luaGameObject, "OnDisable");
}
void LuaContainer::Update() {
    REPLACEABLE(Update);
    Relay(luaGameObject, "Update");
}
void LuaContainer::FixedUpdate() {
    REPLACEABLE(FixedUpdate);
    Relay(luaGameObject, "FixedUpdate");
}
void LuaContainer::LateUpdate() {
    REPLACEABLE(LateUpdate);
    Relay(luaGameObject, "LateUpdate");
}
void LuaContainer::OnDestroy() {
    REPLACEABLE(OnDestroy);
    RelayQuietly(luaGameObject, "OnDestroy");
    // Let go after the last hook, so that the component no longer keeps the table alive and later
    // hooks do nothing.
    luaGameObject = {};
}

// ---- helpers for scripts ---------------------------------------------------------------------------------------------------------

static Class& Given(const Class* comType) {
    // Stops a null class before it is dereferenced. The cast is there because the component calls
    // take a Class that isn't const.
    if (!comType) throw Error("a component's class is missing");
    return const_cast<Class&>(*comType);
}

Ref<Component> GameObjectComs::RegisterCom(Ref<SceneObject> go, const Class* comType) {
    REPLACEABLE_STATIC(RegisterCom, go, comType);
    // Despite the name this only looks for a component and adds none; AddCom does that.
    return go->GetComponent(Given(comType));
}
Ref<Component> GameObjectComs::RegisterCom(Ref<SceneObject> go, const Class* comType, std::string path) {
    REPLACEABLE_STATIC(RegisterCom, go, comType, path);
    auto below = go->transform->Find(path);
    // The path starts below go. If it leads nowhere the result is null, as when scripts probe for
    // optional parts.
    return below ? below->object->GetComponent(Given(comType)) : Ref<Component>();
}
Ref<Component> GameObjectComs::AddCom(Ref<SceneObject> go, const Class* comType) {
    REPLACEABLE_STATIC(AddCom, go, comType);
    return go->AddComponent(Given(comType));
}
Ref<Component> GameObjectComs::AddCom(Ref<SceneObject> go, const Class* comType, std::string path) {
    REPLACEABLE_STATIC(AddCom, go, comType, path);
    auto below = go->transform->Find(path);
    // Adds to the object at the path and not to go; a path that leads nowhere adds nothing and
    // gives null.
    return below ? below->object->AddComponent(Given(comType)) : Ref<Component>();
}
Ref<LuaContainer> GameObjectComs::GetLuaContainer(Ref<SceneObject> go) {
    REPLACEABLE_STATIC(GetLuaContainer, go);
    return go->GetComponent<LuaContainer>();
}
Ref<LuaContainer> GameObjectComs::AddOrGetLuaContainer(Ref<SceneObject> go) {
    REPLACEABLE_STATIC(AddOrGetLuaContainer, go);
    return go->NeedComponent<LuaContainer>();
}

bool GameHelp::ScreenPointToWorldPointInRectangle(Ref<RectTransform> rect, Vector3 screen, Ref<Camera> camera, Vector3& world) {
    return UiGeometry::ScreenToWorldPoint(rect, screen, camera, world);
}

}
