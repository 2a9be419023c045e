#pragma once
#include "engine/animation/tween.h"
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
    using Pool = std::shared_ptr<TrackedPool<Ref<SceneObject>>>;
    struct Out { Pool pool; int number = 0; };
    Ref<Transform> root;
    std::map<Ref<SceneObject>, Pool> m_prefabLookup;           // by template
    std::map<Ref<SceneObject>, Out> m_instanceLookup;          // what is handed out

    void Init() override {
        m_prefabLookup.clear(), m_instanceLookup.clear();
        root = this->transform;
    }
    void WarmPool(Ref<SceneObject> prefab, int size) {
        if (m_prefabLookup.contains(prefab)) return;
        m_prefabLookup[prefab] = std::make_shared<TrackedPool<Ref<SceneObject>>>([self = Ref<PoolManager>(this), prefab] {
            auto go = Instantiate(prefab);
            go->SetActive(false);
            if (self && self->root) go->transform->SetParent(self->root);
            return go;
        }, size);
    }
    Ref<SceneObject> SpawnObject(Ref<SceneObject> prefab, Vector3 position = {}, Quaternion rotation = {}) {
        WarmPool(prefab, 1);
        Pool pool = m_prefabLookup[prefab];
        auto clone = pool->GetItem();
        clone->transform->SetPlace(position, rotation);
        m_instanceLookup[clone] = {pool, ++handedOut_};
        clone->SetActive(true);
        clone->SendToAll("OnSpawned");
        return clone;
    }
    // After so many real seconds, or at once. False: it isn't out.
    bool ReleaseObject(Ref<SceneObject> clone, float delay = 0) {
        auto i = m_instanceLookup.find(clone);
        if (i == m_instanceLookup.end()) return false;
        if (delay <= 0) return Release(clone), true;
        Tweens::DelayedCall(delay, [self = Ref<PoolManager>(this), clone, number = i->second.number] {
            auto now = self->m_instanceLookup.find(clone);
            if (now != self->m_instanceLookup.end() && now->second.number == number) self->Release(clone);
        }, true).SetTarget(Ref<Object>(this));     // ends with the manager
        return true;
    }
    void ClearPool() {
        for (auto& [prefab, pool] : std::exchange(m_prefabLookup, {})) {
            pool->Clear();
            for (auto& c : pool->GetObjPoolContainerList()) if (c->Item) Destroy(c->Item);
            pool->GetObjPoolContainerList().clear();
        }
        m_instanceLookup.clear();
    }

private:
    void Release(Ref<SceneObject> clone) {
        auto i = m_instanceLookup.find(clone);
        if (i == m_instanceLookup.end()) return;
        Pool pool = i->second.pool;
        m_instanceLookup.erase(i);
        if (!clone) return;
        clone->SendToAll("OnDespawned");
        if (!clone) return;
        clone->SetActive(false);
        clone->transform->SetParent(this->transform);
        pool->ReleaseItem(clone);
    }
    int handedOut_ = 0;
};

}
DESCRIBE_KIT(starter::PoolManager) {
    VIEWS(Instance)
    METHODS(WarmPool, SpawnObject, ReleaseObject, ClearPool)
}
