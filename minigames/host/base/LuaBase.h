#pragma once
#include "engine/draw/assets/texture.h"
#include "engine/lua/lua.h"
#include "engine/ui/canvas.h"
#include "minigames/host/GameEntry.h"
#include "minigames/host/base/Singletons.h"

// What mini-games written partly or wholly in Lua stand on.
namespace tq::MiniGameBase {

// Holds the loader of the level being played, for components that load by themselves.
class LoadMgr : public Singleton<LoadMgr> {
public:
    Loader loadFunc;

    void Create(Loader loader) { loadFunc = std::move(loader); }
    void LoadAsset(const std::string& path, Callback<void(Ref<Object>)> handler) { loadFunc(path, handler); }
    void LoadPrefab(const std::string& path, Callback<void(Ref<SceneObject>)> handler);  // hands over a copy
    void LoadTexture2D(const std::string& path, Callback<void(Ref<Texture>)> handler);
    void LoadText(const std::string& path, Callback<void(std::optional<std::string>)> handler);
};

// Owns a Lua state for the script-driven mini-games, or borrows one.
class LuaEnvManager : public MonoSingleton<LuaEnvManager> {
public:
    LuaState* luaEnv = nullptr;
    bool isSelfLuaEnv = true;  // made here, so closed here
    std::string commonMainScriptName = "tq_common_game_ctrl";

    void Create(LuaState* env);  // none: makes one of its own and loads the common script
    void SetCustomLuaEnv(LuaState* env);
    bool InitLuaEnv();  // false: there is no state
    void LoadCommonLua();
    void LoadScript(const std::string& scriptName);
    void ReloadScript(const std::string& scriptName);
    Value SafeDoString(const std::string& scriptContent);  // the list of its results; none after an error, which is logged
    LuaState* GetLuaEnv() const { return luaEnv; }
    void Restart();
    static std::optional<std::string> CustomLoader(const std::string& filepath);

    void OnSingletonInit() override { isSelfLuaEnv = true; }
    void OnDispose() override { DisposeSelfLuaEnv(); }
    void Update() override;
    void OnDestroy() override;

private:
    Value RunSafely(const std::string& code, const List<Value>& arguments = {});
    void DisposeSelfLuaEnv();
    std::unique_ptr<LuaState> own_;
};

struct LuaCallHelp {
    static List<Value> Call(const std::string& funcName, const List<Value>& data = {});  // "a.b.c"; throws Error
};

// table:name(arguments), for tables that stand in for a native interface. Throws "no such function name".
List<Value> CallOwn(const LuaTable& table, const char* name, List<Value> arguments = {});

// Relays what happens to its object to a Lua table.
class LuaContainer : public Component {
public:
    LuaTable luaGameObject;  // with these six functions

    void BindLuaGameObject(LuaTable table);

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnDestroy() override;
};

// A Lua table as a mini-game: each operation calls the table's function of that name, and its absence is an error.
// From Open to its "Close" it has a session like any other game.
class LuaGame : public GameEntry {
public:
    LuaTable table;

    LuaGame() { hearsAll = true; }
    static Ref<LuaGame> From(const LuaTable& table);
    void Open(int levelId, Loader loader, Messager messager) override;
    GAME_STATE State() override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Fail() override;
    void Close() override;
};

// Scripts find ("register") and add components: on the object, or on its descendant at a path, if there is one.
struct GameObjectComs {
    static Ref<Component> RegisterCom(Ref<SceneObject> go, const Class* comType);
    static Ref<Component> RegisterCom(Ref<SceneObject> go, const Class* comType, std::string path);
    static Ref<Component> AddCom(Ref<SceneObject> go, const Class* comType);
    static Ref<Component> AddCom(Ref<SceneObject> go, const Class* comType, std::string path);
    static Ref<LuaContainer> GetLuaContainer(Ref<SceneObject> go);
    static Ref<LuaContainer> AddOrGetLuaContainer(Ref<SceneObject> go);
};

struct GameHelp {
    static bool ScreenPointToWorldPointInRectangle(Ref<RectTransform> rect, Vector3 screen, Ref<Camera> camera, Vector3& world);
    static bool IsNull(const Value& o) { return !o || (o.type()->kind == Kind::Object && !*static_cast<const Ref<Object>*>(o.data())); }
};

}
