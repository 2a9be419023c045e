#include "framework/util/pools/PrefabObjectPool.h"
#include "engine/core/engine.h"
#include "framework/util/pools/Instances.h"

DESCRIBE(Dravo::Base::PrefabObjectPool) { METHODS(Get, Release, Clear) }

namespace Dravo::Base {
namespace {

Ref<Transform> ms_PoolRootTrans;

// The instances of one template.
class PrefabPool {
public:
    int countAll = 0;  // made and not destroyed

    explicit PrefabPool(Ref<SceneObject> prefab) : m_Prefab(std::move(prefab)) {}
    int countInactive() const { return m_Stack.count(); }
    int countActive() const { return countAll - countInactive(); }

    Ref<SceneObject> Get() {
        while (!m_Stack.empty()) {
            if (auto element = m_Stack.Take(m_Stack.count() - 1)) return element;
            --countAll;  // somebody destroyed it here
        }
        auto copy = Instantiate(m_Prefab);
        KeepAcrossScenes(copy);
        ++countAll;
        return copy;
    }

    void Release(const Ref<SceneObject>& element, bool destroy) {
        if (!element || destroy) {
            --countAll;
            return Destroy(element);
        }
        element->transform->SetParent(ms_PoolRootTrans, false);
        m_Stack.Add(element);
    }

    // False while instances are in use.
    bool Clear() {
        countAll -= countInactive();
        for (auto& element : std::exchange(m_Stack, {})) Destroy(element);
        return countActive() == 0;
    }

private:
    Ref<SceneObject> m_Prefab;
    List<Ref<SceneObject>> m_Stack;  // idle, the latest last
};

struct Loan {
    Ref<SceneObject> instance;
    std::shared_ptr<PrefabPool> pool;
};
std::map<int, std::shared_ptr<PrefabPool>> ms_Pools;  // by the template's instance id
std::map<int, Loan> ms_Object2Pools;                  // instances in use, by theirs

const AtStage forget(Stage::Stopped, [] {
    ms_PoolRootTrans = nullptr;
    ms_Pools.clear();
    ms_Object2Pools.clear();
});

}

Ref<Object> PrefabObjectPool::Get(const Ref<Object>& prefab) {
    REPLACEABLE_STATIC(Get, prefab);
    if (!ms_PoolRootTrans) ms_PoolRootTrans = CreatePoolRoot("PrefabPool");
    auto original = As<SceneObject>(prefab);
    if (!original) throw Error("Only scene objects can be pooled");
    auto& known = ms_Pools[original.id()];
    if (!known) known = std::make_shared<PrefabPool>(original);
    auto pool = known;  // the copy's hooks may change the map
    auto element = pool->Get();
    ms_Object2Pools[element.id()] = {element, pool};
    ActiveObject(element);
    return element;
}

void PrefabObjectPool::Release(const Ref<Object>& obj, bool destroy) {
    REPLACEABLE_STATIC(Release, obj, destroy);
    if (auto loan = ms_Object2Pools.extract(obj.id())) loan.mapped().pool->Release(loan.mapped().instance, destroy);
}

void PrefabObjectPool::Clear() {
    REPLACEABLE_STATIC(Clear);
    for (auto& [id, loan] : std::map(ms_Object2Pools))
        if (!loan.instance) Release(loan.instance, true);  // destroyed while in use
    std::erase_if(ms_Pools, [](auto& entry) { return entry.second->Clear(); });
    UnloadUnusedAssets();
}

}
