#pragma once
#include "minigames/kits/shell_b/Shell.h"

namespace tessaly {

// A pool whose user brings the templates: class GameObjectPool : public Singleton<GameObjectPool, KeyedPool> {};
class KeyedPool : public Manager {
public:
    Ref<SceneObject> GameObjectPoolGO;  // its root, during a level

    void Init() override;
    void Clear() override;
    // The first one of the key that is hidden, or a new one.
    Ref<SceneObject> CreateObject(const std::string& key, Ref<Template> original, Vector3 position, Quaternion rotation);
    void CollectObject(Ref<SceneObject> o) { o->SetActive(false); }
    void Destroy(Ref<SceneObject> o) { DestroyNow(o); }
    void ClearKey(const std::string& key);

private:
    std::map<std::string, List<Ref<SceneObject>>> cache;
};

}
