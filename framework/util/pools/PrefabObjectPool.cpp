#include "framework/util/pools/PrefabObjectPool.h"
#include "engine/core/engine.h"

DESCRIBE(Dravo::Base::PrefabObjectPool) { METHODS(Get, Release, Clear) }

namespace Dravo::Base {

// The instances of one template.
struct PrefabPool {
    Ref<Object> m_Prefab;
    List<Ref<Object>> m_Stack;                                 // idle, the latest last
    int countAll = 0;                                          // made and not destroyed
};
static Ref<Transform> ms_PoolRootTrans;
static std::map<int, std::shared_ptr<PrefabPool>> ms_Pools;    // by the template's instance id
static std::map<Ref<Object>, std::shared_ptr<PrefabPool>> ms_Object2Pools;
static const AtStage forget(Stage::Stopped, [] { ms_PoolRootTrans = nullptr, ms_Pools.clear(), ms_Object2Pools.clear(); });

static void ForgetDead(PrefabPool& pool) { pool.countAll -= int(std::erase_if(pool.m_Stack, [](const Ref<Object>& o) { return !o; })); }

Ref<Object> PrefabObjectPool::Get(const Ref<Object>& prefab) {
    REPLACEABLE_STATIC(Get, prefab);
    if (!ms_PoolRootTrans) {
        auto root = CreateObject("PrefabPool");
        KeepAcrossScenes(root);
        ms_PoolRootTrans = root->transform;
        root->SetActive(false);
    }
    auto original = As<SceneObject>(prefab);
    if (!original) throw Error("Only scene objects can be pooled");
    auto& pool = ms_Pools[prefab->instanceId()];
    if (!pool) pool = std::make_shared<PrefabPool>(PrefabPool{prefab, {}, 0});
    ForgetDead(*pool);
    Ref<Object> element;
    if (pool->m_Stack.empty()) {
        auto copy = Instantiate(original);
        KeepAcrossScenes(copy);
        element = copy;
        ++pool->countAll;
    } else element = pool->m_Stack.Take(pool->m_Stack.count() - 1);
    ms_Object2Pools[element] = pool;
    As<SceneObject>(element)->transform->SetParent({}, false);
    return element;
}

void PrefabObjectPool::Release(const Ref<Object>& obj, bool destroy) {
    REPLACEABLE_STATIC(Release, obj, destroy);
    auto found = ms_Object2Pools.find(obj);
    if (found == ms_Object2Pools.end()) return;
    auto pool = found->second;
    ms_Object2Pools.erase(found);
    if (!obj || destroy) {
        --pool->countAll;
        return Destroy(obj);
    }
    As<SceneObject>(obj)->transform->SetParent(ms_PoolRootTrans, false);
    pool->m_Stack.Add(obj);
}

void PrefabObjectPool::Clear() {
    REPLACEABLE_STATIC(Clear);
    std::erase_if(ms_Object2Pools, [](auto& entry) {
        if (entry.first) return false;
        --entry.second->countAll;                              // destroyed while in use
        return true;
    });
    std::erase_if(ms_Pools, [](auto& entry) {
        auto& pool = *entry.second;
        pool.countAll -= pool.m_Stack.count();
        for (auto& element : std::exchange(pool.m_Stack, {})) Destroy(element);
        return pool.countAll == 0;
    });
    UnloadUnusedAssets();
}

}
