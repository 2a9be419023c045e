#include "minigames/kits/starter/SpawnPool.h"
#include "engine/math/usable.h"

DESCRIBE(starter::SpawnPool, engine::Component) { METHODS(Add, Spawn, Despawn) }

namespace starter {

void SpawnPool::Add(Ref<SceneObject> prefab, int preload, int limit) {
    auto& kind = templates_[prefab->name()];
    kind.prefab = prefab;
    kind.limit = limit;
    for (int i = 0; i < Bounded(preload, 100'000); ++i) Park(kind, Make(kind));
}
Ref<SceneObject> SpawnPool::Make(Kind& kind) {
    auto made = Instantiate(kind.prefab, transform);
    made->name(kind.prefab->name());
    return made;
}
void SpawnPool::Park(Kind& kind, Ref<SceneObject> instance) {
    instance->SetActive(false);
    instance->transform->SetParent(transform);
    kind.parked.Add(instance);
}

Ref<SceneObject> SpawnPool::Spawn(const std::string& name) {
    auto i = templates_.find(name);
    if (i == templates_.end()) return {};
    auto& kind = i->second;
    std::erase_if(kind.parked, [](auto& o) { return !o; });
    std::erase_if(kind.used, [](auto& o) { return !o; });
    if (kind.parked.empty() && kind.limit > 0 && kind.used.count() >= kind.limit) Park(kind, kind.used.Take(0));
    auto instance = kind.parked.empty() ? Make(kind) : kind.parked.Take(0);
    instance->SetActive(true);
    kind.used.Add(instance);
    return instance;
}
void SpawnPool::Despawn(Ref<SceneObject> instance) {
    for (auto& [name, kind] : templates_)
        if (instance && kind.used.Remove(instance)) return Park(kind, instance);
}

}
