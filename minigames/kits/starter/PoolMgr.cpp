#include "minigames/kits/starter/PoolMgr.h"

namespace starter {

void NamedPool::AddRes(const std::string& res, Ref<Transform> tf, int preLoadCount, int maxCount) {
    if (!tf || m_prefabDic.Contains(res)) return;
    m_spawnPool->Add(tf->object, preLoadCount, maxCount);
    m_prefabDic.Add(res);
}

Ref<SceneObject> NamedPool::Spawn(const std::string& res) {
    return m_spawnPool && m_prefabDic.Contains(res) ? m_spawnPool->Spawn(res) : nullptr;
}

void NamedPool::Despawn(Ref<Transform> tf) {
    if (m_poolGO) m_spawnPool->Despawn(tf->object);
    else Destroy(tf->object);
}

void NamedPool::Dispose() {
    DestroyNow(std::exchange(m_poolGO, nullptr));
    m_spawnPool = nullptr;
    m_prefabDic.clear();
}

}
