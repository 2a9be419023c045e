#pragma once
#include "engine/core/scene.h"

namespace starter {
using namespace engine;

// Copies of templates by the template's name, parked under this object. At its limit a template's oldest copy in use is taken
// back and handed out again.
class SpawnPool : public Component {
public:
    void Add(Ref<SceneObject> prefab, int preload, int limit);  // limit 0: none
    Ref<SceneObject> Spawn(const std::string& name);
    void Despawn(Ref<SceneObject> instance);  // one that isn't in use: nothing

private:
    struct Kind {
        Ref<SceneObject> prefab;
        int limit = 0;
        List<Ref<SceneObject>> parked, used;  // the oldest first
    };
    Ref<SceneObject> Make(Kind& kind);
    void Park(Kind& kind, Ref<SceneObject> instance);
    std::map<std::string, Kind> templates_;
};

}
