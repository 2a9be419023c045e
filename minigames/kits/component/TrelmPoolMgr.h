#pragma once
#include "minigames/kits/component/Refer.h"

namespace trelm {

// Items from a factory, handed out in turn. It grows when all are out, and never shrinks.
template<class T> class TrelmObjectPool {
public:
    struct Container {
        T Item;
        bool Used = false;
    };
    List<Container> list;

    TrelmObjectPool(std::function<T()> factory, int initialSize, bool warnsOfIdleItems = true)
        : factoryFunc(std::move(factory)), warns_(warnsOfIdleItems) {
        while (Count() < initialSize) list.Add({factoryFunc()});
    }
    T GetItem() {
        for (int tries = Count(); tries > 0; --tries) {
            lastIndex = (lastIndex + 1) % Count();
            if (!std::exchange(list[lastIndex].Used, true)) return list[lastIndex].Item;
        }
        list.Add({factoryFunc(), true});
        return list.Last().Item;
    }
    void ReleaseItem(const T& item) {
        const auto slot = std::ranges::find_if(list, [&](auto& c) { return c.Used && c.Item == item; });
        if (slot != list.end()) slot->Used = false;
        else if (warns_) LogWarning("This object pool does not contain the item provided: " + Value(item).text());
    }
    void Dispose() {  // releases all, destroys none
        for (auto& c : list) ReleaseItem(c.Item);
    }
    int Count() const { return list.count(); }
    int CountUsedItems() const { return int(std::ranges::count(list, true, &Container::Used)); }

private:
    std::function<T()> factoryFunc;
    int lastIndex = 0;
    bool warns_;
};

// The game's pools by name. A template may also be named by one of its components. What is released stays active.
class TrelmPoolMgr : public TrelmMonoSingleton {
public:
    struct TrelmPooledObject {
        Ref<Object> go;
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
    Ref<Object> InstantiatePrefab(Ref<Object> prefab) const;      // of a component: the same one of the clone
    const Class* ComponentOf(const std::string& poolName) const;  // that names its template, or none
    int LoanOf(Ref<SceneObject> clone) const;                     // another number each time that it is handed out; 0: it isn't out
    void PrintStatus() const;

    bool needAysncInit() const override { return true; }
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    using Clones = TrelmObjectPool<Ref<SceneObject>>;
    struct Named {
        std::string name;
        Clones pool;
        const Class* component;
    };
    Clones* Pool(const std::string& name) const;
    Routine WaitAllLoaded();
    void WarmListed();

    TrelmLoadingHelper _trelmLoadingHelper;
    std::vector<std::unique_ptr<Named>> prefabLookup;  // in the order of their making
    struct Loan {
        Clones* pool;
        int number;
    };
    std::map<int, Loan> instanceLookup;  // by the id of an object that is out
    int loans_ = 0;
    bool dirty = false;
};

}
