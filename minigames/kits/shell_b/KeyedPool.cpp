#include "minigames/kits/shell_b/KeyedPool.h"

DESCRIBE(tessaly::KeyedPool, tessaly::Manager) {}

namespace tessaly {

void KeyedPool::Init() { GameObjectPoolGO = engine::CreateObject("GameObjectPoolTR"); }
void KeyedPool::Clear() {
    DestroyNow(std::exchange(GameObjectPoolGO, nullptr));
    cache.clear();
}

Ref<SceneObject> KeyedPool::CreateObject(const std::string& key, Ref<Template> original, Vector3 position, Quaternion rotation) {
    auto& all = cache[key];
    std::erase(all, nullptr);
    const auto hidden = std::ranges::find_if(all, [](auto& o) { return !o->activeSelf(); });
    const auto o = hidden == all.end() ? Instantiate(original, position, rotation) : *hidden;
    if (hidden == all.end()) all.Add(o);
    o->transform->SetPlace(position, rotation);
    o->SetActive(true);
    o->transform->SetParent(GameObjectPoolGO->transform);
    return o;
}

void KeyedPool::ClearKey(const std::string& key) {
    for (auto& o : cache[key]) DestroyNow(o);
    cache.erase(key);
}

}
