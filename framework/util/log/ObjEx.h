#pragma once
#include "engine/core/describe.h"

struct ObjEx {
    // "12.5:x	null	3": the game time and the values.
    static void Print(const engine::List<engine::Value>& values);
    template<class... A>
    requires(sizeof...(A) > 0) static void Print(const A&... a) { Print(engine::List<engine::Value>{engine::Value(a)...}); }
};
