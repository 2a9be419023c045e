#pragma once
#include "engine/lua/lua.h"

namespace engine {

// What scripts hold of a state, always the same for the same one. It outlives the state.
struct LuaHandle {
    LuaState* state = nullptr;  // none: closed
    static SharedRef<LuaHandle> Of(LuaState* state);

    LuaState& Open() const;  // throws Error
    LuaTable Global() const { return Open().globals(); }
    List<Value> DoString(const std::string& code) const { return Open().Run(code, "chunk"); }
};

}
