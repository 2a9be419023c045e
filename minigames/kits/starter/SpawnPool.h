#pragma once
#include "engine/core/scene.h"

namespace starter {
using namespace engine;

// Copies of templates by the template's name, parked under this object. At its limit a template's oldest copy in use is taken
// back and handed out again.
class SpawnPool : public Component {
public:
    void Add(Ref<SceneObject> prefab, int preload, int limit);             // limit 0: none
    bool Has(const std::string& name) const { return templates_.contains(name); }
    Ref<SceneObject> Spawn(const std::string& name);
    void Despawn(Ref<SceneObject> instance);                               // one that isn't in use: nothing

private:
    struct Kind {
        Ref<SceneObject> prefab;
        int limit = 0;
        List<Ref<SceneObject>> parked, used;                               // the oldest first
    };
    Ref<SceneObject> Make(Kind& kind);
    void Park(Kind& kind, Ref<SceneObject> instance);
    std::map<std::string, Kind> templates_;
};

// The same by resource names, for a game that makes its pool itself.
template<class Game> class PoolMgr {
public:
    static inline PoolMgr* Instance = nullptr;
    Ref<SceneObject> m_poolGO = CreateObject("PoolMgrGO");
    Ref<SpawnPool> m_spawnPool = m_poolGO->AddComponent<SpawnPool>();

    PoolMgr() { Instance = this; }
    ~PoolMgr() { if (Instance == this) Instance = nullptr; }
    // The template must bear the resource's name.
    void AddRes(const std::string& res, Ref<Transform> tf, int preLoadCount, int maxCount) { if (tf && !m_spawnPool->Has(res)) m_spawnPool->Add(tf->object, preLoadCount, maxCount); }
    Ref<SceneObject> Spawn(const std::string& res) { return m_spawnPool->Spawn(res); }
    void Despawn(Ref<Transform> tf) { m_poolGO ? m_spawnPool->Despawn(tf->object) : Destroy(tf->object); }
    void Dispose() {
        Destroy(m_poolGO);
        m_spawnPool = nullptr, Instance = nullptr;
    }
};

}
