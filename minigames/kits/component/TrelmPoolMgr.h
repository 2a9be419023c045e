#pragma once
#include "minigames/kits/component/Refer.h"

namespace trelm {

// Copies of one template, handed out in turn. It grows when all are out, and never shrinks.
class TrelmObjectPool {
public:
    TrelmObjectPool(std::function<Ref<SceneObject>()> factory, int initialSize, bool warnsOfIdleItems);
    Ref<SceneObject> GetItem();
    void ReleaseItem(const Ref<SceneObject>& item);
    void Dispose();  // releases all, destroys none
    int Count() const { return list.count(); }
    int CountUsedItems() const { return int(lookup.size()); }

    List<Ref<SceneObject>> list;

private:
    std::function<Ref<SceneObject>()> factoryFunc;
    std::set<int> lookup;  // ids of those in use
    int lastIndex = 0;
    bool warns_;
};

// The game's pools by name. A template may also be named by one of its components. What is released stays active.
class TrelmPoolMgr : public TrelmMonoSingleton {
public:
    struct TrelmPooledObject {
        Ref<SceneObject> go;
        std::string prefabName;
    };
    Ref<ReferList> poolRefer;  // two copies of each are made at once
    List<TrelmPooledObject> poolOjectList;
    bool logStatus = false;
    Ref<Transform> root, poolDefaultParent;  // of new and spawned objects; of released ones

    void warmPool(const std::string& poolName, Ref<Object> prefab, int size = 2);
    Ref<SceneObject> spawnObject(const std::string& poolName, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
    Ref<SceneObject> spawnObject(const std::string& poolName, Ref<Transform> parent = {}) { return spawnObject(poolName, {}, {}, parent); }
    void releaseObject(Ref<Object> clone, bool returnToPool = true);
    void PrintStatus() const;

    bool needAysncInit() const override { return true; }
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct Named {
        std::string name;
        TrelmObjectPool pool;
    };
    TrelmObjectPool* Pool(const std::string& name) const;
    Routine WaitAllLoaded();
    void WarmListed();

    TrelmLoadingHelper _trelmLoadingHelper;
    std::vector<std::unique_ptr<Named>> prefabLookup;  // in the order of their making
    std::map<int, TrelmObjectPool*> instanceLookup;    // by the id of an object that is out
    bool dirty = false;
};

}
