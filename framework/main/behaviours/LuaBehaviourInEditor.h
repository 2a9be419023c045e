#pragma once
#include "engine/core/asset.h"
#include "engine/lua/lua.h"

// Runs a script with a state of its own on an object, where the project's source folders are at hand.
class LuaBehaviourInEditor : public engine::Component {
public:
    enum class UseType { NETGENERATOR, OTHER };
    struct Injection {
        std::string name;
        engine::Ref<engine::SceneObject> value;
    };

    UseType useType = UseType::OTHER;
    std::string rootPath = "协议所在路径", microServiceType = "None";
    bool startWhenPlay = false;
    engine::Ref<engine::TextAsset> luaScript;
    std::string Script;  // more to run on request
    engine::List<Injection> injections;
    engine::List<std::string> loaders = {"Assets/Lua"};  // folders of modules

    static std::shared_ptr<engine::LuaState> luaEnv;  // the one made last
    static constexpr float GCInterval = 1;

    void Exe() { ExeScript(Script); }
    engine::List<engine::Value> ExeScript(const std::string& text);
    static engine::List<std::string> GET_PROTO_PATH();
    static engine::List<std::string> GET_MicroServiceType();

    void OnEnable() override { SetUp(); }
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void SetUp();

    static float lastGCTime;
    std::shared_ptr<engine::LuaState> state;  // that this one's functions live in
    engine::LuaTable scriptEnv;
    engine::LuaFunction luaStart, luaUpdate, luaOnDestroy;
    std::string chunk = "LuaBehaviour";
};
