#pragma once
#include "minigames/kits/starter/SpawnPool.h"

namespace Dunmerel {
using namespace engine;

// Pools the copies of templates by resource names; each template must bear its resource's name.
class PoolMgr {
public:
    static PoolMgr* Instance;  // the last one made

    PoolMgr() { Instance = this; }
    PoolMgr(const PoolMgr&) = delete;
    ~PoolMgr() { Dispose(); }

    void AddRes(const std::string& res, Ref<Transform> tf, int preLoadCount, int maxCount);
    Ref<SceneObject> Spawn(const std::string& res);  // at the limit the oldest one in use; none for an unknown name
    void Despawn(Ref<Transform> tf);
    void Dispose();  // with all that stands under the holder

private:
    Ref<SceneObject> m_poolGO = CreateObject("PoolMgrGO");
    Ref<starter::SpawnPool> m_spawnPool = m_poolGO->AddComponent<starter::SpawnPool>();
    List<std::string> m_prefabDic;  // the resources that were added
};

}
