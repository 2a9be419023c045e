#pragma once
#include "engine/animation/tween.h"
#include "engine/math/usable.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/Singletons.h"

namespace starter {

// Pools the copies of templates, by the template itself. They hear "OnSpawned" and "OnDespawned". Game::PoolSingleton says how
// the manager comes into being:
//
//     struct Kit { template<class T> using PoolSingleton = starter::SingletonMonoBehavior<T>; };
//     using PoolManager = starter::PoolManager<Kit>;
template<class Game> class PoolManager : public Game::template PoolSingleton<PoolManager<Game>> {
public:
    Ref<Transform> root;  // new copies go under it

    void WarmPool(Ref<SceneObject> prefab, int size) {  // nothing when the template has its pool
        if (m_prefabLookup.contains(prefab)) return;
        auto pool = std::make_shared<Pool>([this, prefab] { return InstantiatePrefab(prefab); }, Bounded(size));
        m_prefabLookup[prefab] = pool;
    }

    Ref<SceneObject> SpawnObject(Ref<SceneObject> prefab, Vector3 position = {}, Quaternion rotation = {}) {
        WarmPool(prefab, 1);
        auto pool = m_prefabLookup[prefab];
        auto clone = pool->GetItem();
        m_instanceLookup[clone] = {pool, ++loans_};
        clone->transform->SetPlace(position, rotation);
        clone->SetActive(true);
        clone->SendToAll("OnSpawned");
        return clone;
    }

    // After so many real seconds, or at once. False: it isn't out.
    bool ReleaseObject(Ref<SceneObject> clone, float delay = 0) {
        if (!m_instanceLookup.contains(clone)) return false;
        auto release = [self = Ref(this), clone, loan = m_instanceLookup[clone].number] { self->Release(clone, loan); };
        if (delay > 0) Tweens::DelayedCall(delay, release, true).SetTarget(Ref(this));  // ends with the manager
        else release();
        return true;
    }

    void ClearPool() {  // destroys all copies, also those that are out
        for (auto& [prefab, pool] : std::exchange(m_prefabLookup, {}))
            for (auto& container : pool->GetObjPoolContainerList()) Destroy(container->Item);
        m_instanceLookup.clear();
    }

protected:
    void Init() override { root = this->transform; }

private:
    using Pool = TrackedPool<Ref<SceneObject>>;
    struct Loan {
        std::shared_ptr<Pool> from;
        int number = 0;  // a release that was put off must not take the copy from its next owner
    };

    Ref<SceneObject> InstantiatePrefab(Ref<SceneObject> prefab) {
        auto clone = Instantiate(prefab);
        clone->SetActive(false);
        if (root) clone->transform->SetParent(root);
        return clone;
    }

    void Release(Ref<SceneObject> clone, int loan) {
        if (!m_instanceLookup.contains(clone) || m_instanceLookup[clone].number != loan) return;
        auto pool = m_instanceLookup.extract(clone).mapped().from;
        if (clone) clone->SendToAll("OnDespawned");
        if (clone) clone->SetActive(false);  // each step may have been its end
        if (clone) clone->transform->SetParent(this->transform);
        pool->ReleaseItem(clone);
    }

    std::map<Ref<SceneObject>, std::shared_ptr<Pool>> m_prefabLookup;  // by template
    std::map<Ref<SceneObject>, Loan> m_instanceLookup;                 // what is out
    int loans_ = 0;
};

}

DESCRIBE_KIT(starter::PoolManager) {
    STATE(root)
    VIEWS(Instance)
    METHODS(WarmPool, SpawnObject, ReleaseObject, ClearPool)
    METHOD(SpawnObject, [](engine::Ref<Self> self, engine::Ref<engine::SceneObject> prefab) { return self->SpawnObject(prefab); })
}
