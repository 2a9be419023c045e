#pragma once
#include "engine/core/scene.h"

namespace Dravo::Base {
using namespace engine;

// Instances of templates that the caller holds, at once and without a limit.
class PrefabObjectPool {
public:
    static Ref<Object> Get(const Ref<Object>& prefab);
    static void Release(const Ref<Object>& obj, bool destroy = false);  // what isn't out is ignored
    static void Clear();                                                // templates with instances in use stay
};

}
