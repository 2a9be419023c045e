#pragma once
#include "minigames/kits/starter/SpawnPool.h"

namespace starter {

// Pools the copies of templates by resource names; each template must bear its resource's name.
class NamedPool {
public:
    NamedPool() = default;
    NamedPool(const NamedPool&) = delete;
    ~NamedPool() { Dispose(); }

    void AddRes(const std::string& res, Ref<Transform> tf, int preLoadCount, int maxCount);
    Ref<SceneObject> Spawn(const std::string& res);  // at the limit the oldest one in use; none for an unknown name
    void Despawn(Ref<Transform> tf);
    void Dispose();  // with all that stands under the holder

private:
    Ref<SceneObject> m_poolGO = CreateObject("PoolMgrGO");
    Ref<SpawnPool> m_spawnPool = m_poolGO->AddComponent<SpawnPool>();
    List<std::string> m_prefabDic;  // the resources that were added
};

template<class Kit> class PoolMgr : public NamedPool {
public:
    static inline PoolMgr* Instance = nullptr;  // the last one made

    PoolMgr() { Instance = this; }
    ~PoolMgr() {
        if (Instance == this) Instance = nullptr;
    }
};

}
