#include "framework/main/behaviours/LuaBehaviourInEditor.h"
#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "engine/data/archive.h"
#include "engine/data/text.h"
#include "engine/device/app.h"

using namespace engine;

DESCRIBE(LuaBehaviourInEditor::UseType) { VALUES(NETGENERATOR, OTHER) }
DESCRIBE(LuaBehaviourInEditor::Injection) { FIELDS(name, value) }
DESCRIBE(LuaBehaviourInEditor, Component) {
    FIELDS(useType, rootPath, microServiceType, startWhenPlay, luaScript, Script, injections, loaders)
    METHODS(Exe, ExeScript, GET_PROTO_PATH, GET_MicroServiceType)
}

std::shared_ptr<LuaState> LuaBehaviourInEditor::luaEnv;
float LuaBehaviourInEditor::lastGCTime = 0;

// None is closed while the app runs: a script may ask for a new one itself, and what it has registered goes on.
static std::vector<std::shared_ptr<LuaState>> environments;
static const BeginsAnew theEnvironments(LuaBehaviourInEditor::luaEnv, environments);

// The first file of that name below one of the folders.
static std::optional<std::string> FindModule(const List<std::string>& folders, const std::string& file) {
    for (auto& folder : folders) {
        std::error_code missing;
        for (auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
            if (entry.path().filename() == file) return FileBytes(entry.path().string());
    }
    return std::nullopt;
}

void LuaBehaviourInEditor::SetUp() {
    luaEnv = environments.emplace_back(std::make_shared<LuaState>());
    state = luaEnv;
    auto& lua = *state;
    scriptEnv = lua.NewTable();
    chunk = luaScript ? luaScript->name() : "LuaBehaviour";
    lua.globals().Set("__environment", scriptEnv);
    lua.Run("setmetatable(__environment, {__index = _G}) __environment = nil", chunk);
    scriptEnv.Set("self", Ref(this));
    if (useType == UseType::NETGENERATOR) {
        scriptEnv.Set("clientPath", App::dataPath() + "/../");
        scriptEnv.Set("rootPath", rootPath);
        scriptEnv.Set("microServiceType", microServiceType);
    }
    for (auto& injection : injections) scriptEnv.Set(injection.name, injection.value);
    lua.AddLoader([folders = loaders](const std::string& module) { return FindModule(folders, module + ".txt"); });
    if (luaScript) lua.Run(luaScript->text, chunk, scriptEnv);

    luaStart = scriptEnv.Get<LuaFunction>("start");
    luaUpdate = scriptEnv.Get<LuaFunction>("update");
    luaOnDestroy = scriptEnv.Get<LuaFunction>("ondestroy");
    if (auto awake = scriptEnv.Get<LuaFunction>("awake")) awake.Call();
}

void LuaBehaviourInEditor::Start() {
    if (luaStart) luaStart.Call();
    if (startWhenPlay) ExeScript(Script);
}

void LuaBehaviourInEditor::Update() {
    if (luaUpdate) luaUpdate.Call();
    if (Time::appTime() - lastGCTime <= GCInterval || !luaEnv) return;
    luaEnv->Tick();
    lastGCTime = Time::appTime();
}

void LuaBehaviourInEditor::OnDestroy() {
    if (luaOnDestroy) Guarded("ondestroy", [&] { luaOnDestroy.Call(); });
    luaStart = luaUpdate = luaOnDestroy = {};
    scriptEnv = {};
    injections.clear();
    state = nullptr;
}

List<Value> LuaBehaviourInEditor::ExeScript(const std::string& text) {
    LogInfo(text);
    SetUp();
    return state->Run(text, chunk, scriptEnv);
}

List<std::string> LuaBehaviourInEditor::GET_PROTO_PATH() {
    List<std::string> paths;
    std::error_code missing;
    for (auto& entry : std::filesystem::recursive_directory_iterator(App::dataPath() + "/../../Proto/Message", missing))
        if (entry.path().extension() == ".proto") paths.Add(entry.path().string());
    return paths;
}

List<std::string> LuaBehaviourInEditor::GET_MicroServiceType() {
    List<std::string> types;
    for (auto& line : Split(FileBytes(App::dataPath() + "/../../Proto/Message/lua.proto"), "\n")) {
        const size_t name = line.find("MicroService_"), value = line.rfind('=');
        if (name < value && value < line.size()) types.Add(line.substr(name, std::min(line.find_first_of(" \t", name), value) - name));
    }
    types.Add("None");
    return types;
}
