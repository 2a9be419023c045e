#pragma once
#include "engine/core/component.h"
#include "engine/lua/lua.h"

namespace Dravo::Script {

// The component of the main scene that owns the one Lua state of the process and ticks it every frame.
class LuaEnvironment : public engine::Component {
public:
    static engine::Ref<LuaEnvironment> instance;
    static bool isDestroyed;  // from then on no state is made

    static engine::Ref<LuaEnvironment> GetInstance();
    static engine::LuaState* LuaEnv();  // made on first use

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
};

}
