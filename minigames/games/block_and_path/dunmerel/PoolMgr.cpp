#include "minigames/games/block_and_path/dunmerel/PoolMgr.h"

namespace Dunmerel {

PoolMgr* PoolMgr::Instance = nullptr;

void PoolMgr::AddRes(const std::string& res, Ref<Transform> tf, int preLoadCount, int maxCount) {
    if (!tf || m_prefabDic.Contains(res)) return;
    m_spawnPool->Add(tf->object, preLoadCount, maxCount);
    m_prefabDic.Add(res);
}

Ref<SceneObject> PoolMgr::Spawn(const std::string& res) {
    return m_spawnPool && m_prefabDic.Contains(res) ? m_spawnPool->Spawn(res) : nullptr;
}

void PoolMgr::Despawn(Ref<Transform> tf) {
    if (m_poolGO) m_spawnPool->Despawn(tf->object);
    else Destroy(tf->object);
}

void PoolMgr::Dispose() {
    Destroy(std::exchange(m_poolGO, nullptr));
    m_spawnPool = nullptr;
    m_prefabDic.clear();
    if (Instance == this) Instance = nullptr;
}

}
