#include "minigames/host/base/LuaBase.h"
#include "engine/draw/camera.h"
#include "framework/core/LuaEnvironment.h"

DESCRIBE(tq::MiniGameBase::LoadMgr) {
    auto instance = +[] { return std::shared_ptr<Self>(&Self::Instance(), [](auto*) {}); };
    engine::AddProperty(c, "Instance", engine::Field::Static | engine::Field::View, engine::MakeMethod<Self>("Instance", instance), nullptr);
    METHODS(Create, LoadAsset, LoadPrefab, LoadTexture2D, LoadText)
}
DESCRIBE(tq::MiniGameBase::LuaEnvManager, engine::Component) {
    FIELDS(commonMainScriptName)
    VIEWS(Instance)
    METHODS(InitLuaEnv, LoadCommonLua, LoadScript, ReloadScript, SafeDoString, Restart)
    // Scripts have one state to hand over: the one that they run in.
    METHOD(Create, [](engine::Ref<tq::MiniGameBase::LuaEnvManager> m, engine::Value env) { m->Create(env ? Dravo::Script::LuaEnvironment::LuaEnv() : nullptr); })
    METHOD(SetCustomLuaEnv, [](engine::Ref<tq::MiniGameBase::LuaEnvManager> m, engine::Value env) { m->SetCustomLuaEnv(env ? Dravo::Script::LuaEnvironment::LuaEnv() : nullptr); })
}
DESCRIBE(tq::MiniGameBase::LuaCallHelp) { METHODS(Call) }
DESCRIBE(tq::MiniGameBase::LuaContainer, engine::Component) { METHOD(BindLuaGameObject, [](engine::Ref<tq::MiniGameBase::LuaContainer> c, engine::LuaTable t) { c->Bind(t); }) }
DESCRIBE(tq::MiniGameBase::LuaGame, engine::Object) { METHODS(From) }
DESCRIBE(tq::MiniGameBase::GameObjectComs) {
    METHODS(GetLuaContainer, AddOrGetLuaContainer)
    METHOD(RegisterCom, [](engine::Ref<engine::SceneObject> go, const engine::Class* c) { return Self::RegisterCom(go, c); })
    METHOD(RegisterCom, [](engine::Ref<engine::SceneObject> go, const engine::Class* c, std::string path) { return Self::RegisterCom(go, c, path); })
    METHOD(AddCom, [](engine::Ref<engine::SceneObject> go, const engine::Class* c) { return Self::AddCom(go, c); })
    METHOD(AddCom, [](engine::Ref<engine::SceneObject> go, const engine::Class* c, std::string path) { return Self::AddCom(go, c, path); })
}
DESCRIBE(tq::MiniGameBase::GameHelp) { METHODS(ScreenPointToWorldPointInRectangle, IsNull) }

namespace tq::MiniGameBase {

// ---- LoadMgr -------------------------------------------------------------------------------------------------------------------

LoadMgr& LoadMgr::Instance() {
    static LoadMgr instance;
    static const AtStage stopping(Stage::Stopping, [] { instance.loadFunc = {}; });
    return instance;
}
void LoadMgr::LoadPrefab(const std::string& path, Callback<void(Ref<SceneObject>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) {
        auto t = As<Template>(asset);
        handler.Try(t ? Instantiate(t) : Ref<SceneObject>());
    });
}
void LoadMgr::LoadTexture2D(const std::string& path, Callback<void(Ref<Texture>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) { handler.Try(As<Texture>(asset)); });
}
void LoadMgr::LoadText(const std::string& path, Callback<void(std::optional<std::string>)> handler) {
    loadFunc(path, [handler](Ref<Object> asset) {
        auto t = As<TextAsset>(asset);
        handler.Try(t ? std::optional(t->text) : std::nullopt);
    });
}

// ---- LuaEnvManager -------------------------------------------------------------------------------------------------------------

void LuaEnvManager::Create(LuaState* env) {
    if (env) return SetCustomLuaEnv(env);
    if (InitLuaEnv()) LoadCommonLua();
}

void LuaEnvManager::SetCustomLuaEnv(LuaState* env) {
    DisposeSelfLuaEnv();
    luaEnv = env;
    isSelfLuaEnv = false;
}

bool LuaEnvManager::InitLuaEnv() {
    if (!isSelfLuaEnv && luaEnv) return true;
    LogInfo("未传入luaEnv，将自己创建一个");
    DisposeSelfLuaEnv();
    if (!Guarded("InitLuaEnv null!!!", [&] { own_ = std::make_unique<LuaState>(); })) return false;
    luaEnv = own_.get();
    isSelfLuaEnv = true;
    luaEnv->AddLoader([](const std::string& module) -> std::optional<std::string> {
        // The host fetches the script; the other loaders find it then.
        if (auto& load = LoadMgr::Instance(); load.loadFunc) load.LoadAsset(module, [](Ref<Object>) {});
        return {};
    });
    return true;
}

void LuaEnvManager::LoadCommonLua() { if (luaEnv) LoadScript(commonMainScriptName); }
void LuaEnvManager::LoadScript(const std::string& scriptName) {
    Try([&] {
        auto require = luaEnv->globals().Get("require");
        return require.If<LuaFunction>()->Call({scriptName});
    });
}
void LuaEnvManager::ReloadScript(const std::string& scriptName) {
    Try([&] {
        auto loaded = luaEnv->globals().GetPath("package.loaded");
        loaded.If<LuaTable>()->Set(scriptName, {});
        return List<Value>();
    });
    LoadScript(scriptName);
}
List<Value> LuaEnvManager::SafeDoString(const std::string& scriptContent) {
    return Try([&] { return luaEnv->Run(scriptContent, "chunk"); });
}
List<Value> LuaEnvManager::Try(const std::function<List<Value>()>& run) {
    List<Value> results;
    if (luaEnv) Guarded("a script of a mini-game", [&] { results = run(); });
    return results;
}

void LuaEnvManager::Restart() {
    Ref<LuaEnvManager> self(this);
    Dispose();
    InitLuaEnv();
}
void LuaEnvManager::OnSingletonInit() { isSelfLuaEnv = true; }
void LuaEnvManager::DisposeSelfLuaEnv() {
    if (!isSelfLuaEnv || !luaEnv) return;
    luaEnv = nullptr;
    own_ = nullptr;
}
void LuaEnvManager::Update() {
    if (!luaEnv) return;
    luaEnv->Tick();
    if (Time::frameCount() % 100 == 0) Try([&] { return luaEnv->Run("collectgarbage()", "chunk"); });
}

List<Value> LuaCallHelp::Call(const std::string& funcName, const List<Value>& data) {
    auto manager = LuaEnvManager::Instance();
    if (!manager) return LogError("there is no LuaEnvManager to call " + funcName), List<Value>();
    Value f = manager->luaEnv ? manager->luaEnv->globals().GetPath(funcName) : Value();
    if (!f.If<LuaFunction>()) throw Error("there is no Lua function " + funcName);
    return f.If<LuaFunction>()->Call(data);
}

// ---- tables as implementers ----------------------------------------------------------------------------------------------------

static List<Value> CallOf(const LuaTable& table, const char* name, List<Value> arguments = {}) {
    Value f = table.Get(name);
    if (!f.If<LuaFunction>()) throw Error(std::string("no such function ") + name);
    arguments.Insert(0, table);
    return f.If<LuaFunction>()->Call(arguments);
}

struct LuaGameObject final : ILuaGameObject {
    LuaTable table;
    explicit LuaGameObject(LuaTable t) : table(std::move(t)) {}
    void OnEnable() override { CallOf(table, "OnEnable"); }
    void OnDisable() override { CallOf(table, "OnDisable"); }
    void Update() override { CallOf(table, "Update"); }
    void FixedUpdate() override { CallOf(table, "FixedUpdate"); }
    void LateUpdate() override { CallOf(table, "LateUpdate"); }
    void OnDestroy() override { CallOf(table, "OnDestroy"); }
};

void LuaContainer::Bind(LuaTable table) { BindLuaGameObject(std::make_shared<LuaGameObject>(std::move(table))); }
void LuaContainer::OnEnable() { if (auto o = luaGameObject) o->OnEnable(); }
void LuaContainer::OnDisable() { if (auto o = luaGameObject) try { o->OnDisable(); } catch (const std::exception&) {} }
void LuaContainer::Update() { if (auto o = luaGameObject) o->Update(); }
void LuaContainer::FixedUpdate() { if (auto o = luaGameObject) o->FixedUpdate(); }
void LuaContainer::LateUpdate() { if (auto o = luaGameObject) o->LateUpdate(); }
void LuaContainer::OnDestroy() {
    if (auto o = std::exchange(luaGameObject, nullptr)) try { o->OnDestroy(); } catch (const std::exception&) {}
}

Ref<LuaGame> LuaGame::From(const LuaTable& table) {
    auto game = New<LuaGame>();
    game->table = table;
    return game;
}
void LuaGame::Open(int levelId, Loader loader, Messager messager) { CallOf(table, "Open", {levelId, loader, messager}); }
GAME_STATE LuaGame::State() {
    auto results = CallOf(table, "State");
    if (results.empty()) return GAME_STATE::NONE;
    auto* state = results[0].If<GAME_STATE>();
    return state ? *state : GAME_STATE(int(results[0].number()));
}
void LuaGame::Reset() { CallOf(table, "Reset"); }
void LuaGame::Pause() { CallOf(table, "Pause"); }
void LuaGame::Resume() { CallOf(table, "Resume"); }
void LuaGame::Fail() { CallOf(table, "Fail"); }
void LuaGame::Close() { CallOf(table, "Close"); }

// ---- helpers for scripts -------------------------------------------------------------------------------------------------------

static Ref<SceneObject> Below(const Ref<SceneObject>& go, const std::string& path) {
    if (path.empty()) return go;
    auto t = go->transform->Find(path);
    return t ? t->object : Ref<SceneObject>();
}
Ref<Component> GameObjectComs::RegisterCom(Ref<SceneObject> go, const Class* comType, const std::string& path) {
    auto o = Below(go, path);
    return o ? o->GetComponent(*comType) : Ref<Component>();
}
Ref<Component> GameObjectComs::AddCom(Ref<SceneObject> go, const Class* comType, const std::string& path) {
    auto o = Below(go, path);
    return o ? o->AddComponent(const_cast<Class&>(*comType)) : Ref<Component>();
}
Ref<LuaContainer> GameObjectComs::GetLuaContainer(Ref<SceneObject> go) { return go->GetComponent<LuaContainer>(); }
Ref<LuaContainer> GameObjectComs::AddOrGetLuaContainer(Ref<SceneObject> go) { return go->NeedComponent<LuaContainer>(); }

bool GameHelp::ScreenPointToWorldPointInRectangle(Ref<RectTransform> rect, Vector3 screen, Ref<Camera> camera, Vector3& world) {
    return UiGeometry::ScreenToWorldPoint(rect, screen, camera, world);
}

}
