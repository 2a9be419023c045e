#include "framework/core/LuaEnvironment.h"
#include "engine/lua/handle.h"
#include "framework/core/FileEd.h"
#include "generated/release.h"

DESCRIBE(Dravo::Script::LuaEnvironment, engine::Component) {
    STATICS(instance, isDestroyed)
    METHODS(GetInstance)
    GETTER(LuaEnv, [] { return engine::LuaHandle::Of(Self::LuaEnv()); })
}

namespace Dravo::Script {
using namespace engine;

Ref<LuaEnvironment> LuaEnvironment::instance;
bool LuaEnvironment::isDestroyed = false;
static std::unique_ptr<LuaState> state;
static const AtStage stopped(Stage::Stopped, [] {
    state = nullptr;
    LuaEnvironment::instance = nullptr;
    LuaEnvironment::isDestroyed = false;
});

LuaState* LuaEnvironment::LuaEnv() {
    // What fails on the way leaves no state; the next one to ask tries again.
    if (!state && !isDestroyed)
        state = std::make_unique<LuaState>([](LuaState& fresh) {
            fresh.Run(Common::UnlockText(INIT_CHUNK, INIT_CHUNK_VECTOR), "Init");
            // Or each start would bring everybody the same luck. Random's own seed is one of a thousand by now.
            fresh.Run(Format("math.randomseed({})", StartedWith().seed), "Init");
        });
    return state.get();
}

Ref<LuaEnvironment> LuaEnvironment::GetInstance() {
    REPLACEABLE_STATIC(GetInstance);
    return instance;
}

void LuaEnvironment::Awake() {
    REPLACEABLE(Awake);
    KeepAcrossScenes(object);
    if (!instance) {
        instance = Ref(this);
        return;
    }
    LogError("已经存在LuaEnvironment组件，节点名:" + instance->name());
    Destroy(Ref(this));
}

void LuaEnvironment::Update() {
    REPLACEABLE(Update);
    if (state) state->Tick();
}

void LuaEnvironment::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (instance != this) return;
    instance = nullptr;
    isDestroyed = true;
}

}
