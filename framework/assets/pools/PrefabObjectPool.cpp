#include "framework/assets/pools/PrefabObjectPool.h"
#include "engine/core/begins-anew.h"
#include "framework/assets/pools/Instances.h"

DESCRIBE(Dravo::Base::PrefabObjectPool) { METHODS(Get, Release, Clear) }

namespace Dravo::Base {
namespace {

Ref<Transform> prefabPoolRoot;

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
        const Guest::Aside ofApp;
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
        element->transform->SetParent(prefabPoolRoot, false);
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
std::map<int, std::shared_ptr<PrefabPool>> prefabPools;  // by the template's instance id
std::map<int, Loan> prefabLoans;                         // instances in use, by theirs

const BeginsAnew thePools(prefabPoolRoot, prefabPools, prefabLoans);

}

Ref<Object> PrefabObjectPool::Get(const Ref<Object>& prefab) {
    REPLACEABLE_STATIC(Get, prefab);
    if (!prefabPoolRoot) prefabPoolRoot = CreatePoolRoot("PrefabPool");
    auto original = As<SceneObject>(prefab);
    if (!original) throw Error("Only scene objects can be pooled");
    auto& known = prefabPools[original.id()];
    if (!known) known = std::make_shared<PrefabPool>(original);
    auto pool = known;  // the copy's hooks may change the map
    auto element = pool->Get();
    prefabLoans[element.id()] = {element, pool};
    ActiveObject(element);
    return element;
}

void PrefabObjectPool::Release(const Ref<Object>& obj, bool destroy) {
    REPLACEABLE_STATIC(Release, obj, destroy);
    if (auto loan = prefabLoans.extract(obj.id())) loan.mapped().pool->Release(loan.mapped().instance, destroy);
}

void PrefabObjectPool::Clear() {
    REPLACEABLE_STATIC(Clear);
    for (auto& [id, loan] : std::map(prefabLoans))
        if (!loan.instance) Release(loan.instance, true);  // destroyed while in use
    std::erase_if(prefabPools, [](auto& entry) { return entry.second->Clear(); });
    UnloadUnusedAssets();
}

}
