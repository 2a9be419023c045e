#pragma once
#include "minigames/kits/starter/KitExtension.h"

namespace starter {

// Components of a pooled object hear when it is handed out again, and when it is parked.
class IPoolItem {
public:
    virtual ~IPoolItem() = default;
    virtual void OnSpawnFromPool() = 0;
    virtual void OnRecoverToPool() = 0;
};

// Marks an instance as the pool's, and counts how often it was handed out: a return that was put off must not take the
// object away from its next owner.
class PoolItemInfo : public Component {
public:
    std::string assetPath;
    int handedOut = 0;
    bool parked = false;
};

// One template and its parked copies, the oldest first.
struct PrefabItem {
    std::string assetPath;
    Ref<SceneObject> assetObj;
    List<Ref<SceneObject>> mPrefabList;

    Ref<SceneObject> Get();
    void Recycle(Ref<SceneObject> go, Ref<Transform> root);  // one that is parked already: nothing
};

// A return for later: it does nothing once the object is gone, or has been handed out again.
Callback<void()> WhileSameOwner(Ref<SceneObject> go, Callback<void()> giveBack);

// Pools the copies of a level's templates by their paths. A level holds one.
class PrefabPool : public Component {
public:
    Ref<Transform> RootTrans;  // of the parked ones
    List<PrefabItem> mPrefabArr;

    Ref<SceneObject> Get(const std::string& assetPath);   // none for a path that isn't there
    void Recycle(Ref<SceneObject> go, float delay = -1);  // below 0: at once; what isn't the pool's is destroyed

    void Awake() override;

private:
    std::map<std::string, int> mPrefabDict;  // path → place in the list
};

// The same with an Instance for each game:
//
//     using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
//     REGISTER(Ambrosk::PrefabPoolManager, starter::PrefabPool);
template<class Game> class PrefabPoolManager : public PrefabPool {
public:
    static inline Ref<PrefabPoolManager> Instance;

    void Awake() override {
        PrefabPool::Awake();
        Instance = Ref(this);
    }
    void OnDestroy() override {
        if (Instance.object() == this) Instance = nullptr;
    }
};

}

DESCRIBE_KIT(starter::PrefabPoolManager) { STATICS(Instance) }
