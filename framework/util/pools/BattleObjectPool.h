#pragma once
#include "engine/core/scene.h"
#include <list>
#include <memory>
#include <set>

enum class PoolType { ParticleSystemDriver, BuffFx, BuffIcon, MpEffect, HudEffect, IntroductionBubble, WinningStreak, OutsideSkill, Stay, SimpleShadow };

namespace engine { class Animation; class Animator; class ParticleSystem; }

namespace GenericObjectPool {
using namespace engine;

// An instance, with what must start again when it is shown again.
class GameObjectInfo {
public:
    Ref<SceneObject> gameObject;
    List<Ref<ParticleSystem>> particleSystemSet;
    List<Ref<Animator>> animtors;
    List<Ref<Animation>> animations;

    explicit GameObjectInfo(Ref<SceneObject> object);
    Ref<Transform> transform() const { return gameObject ? gameObject->transform : nullptr; }
    void SetActive(bool bActive);                              // the object itself stays as it is
    void PlayOnStart();
};
using Element = std::shared_ptr<GameObjectInfo>;

// The elements that were returned last, up to a number of them.
template<class T> class CorePool {
public:
    int maxCachedCount = 20;
    int Count() const { return int(pool.size()); }

    template<class F> T GetElement(F createElement) {
        while (!pool.empty()) {
            T element = std::move(pool.front());
            pool.pop_front();
            if (element) return element;
            LogError("GetElement Null element");
        }
        return createElement();
    }
    template<class F> void ReleaseElement(T element, F destroyElement) {
        pool.push_front(std::move(element));
        for (; Count() > maxCachedCount; pool.pop_back()) destroyElement(pool.back());
    }
    template<class F> void Clear(F destroyElement) { for (; !pool.empty(); pool.pop_front()) destroyElement(pool.front()); }
    template<class F> void Forget(F match) { pool.remove_if(match); }
    bool Contains(const T& element) const { return std::find(pool.begin(), pool.end(), element) != pool.end(); }

private:
    std::list<T> pool;
};

// The instances of one template, by pool type.
class GameObjectPool {
public:
    explicit GameObjectPool(Ref<Transform> root) : rootTransform(std::move(root)) {}
    void SetMaxCachedCount(PoolType type, int maxCount);
    // Whether it is a new one.
    bool GetElement(PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace, Element& element);
    void ReleaseElement(PoolType type, const Element& element, const std::function<void(const Element&)>& destroyFunc);
    void DestroyGameObject(const Element& obj);
    void ClearPool(PoolType type);
    void Destroy();
    int TotalCount() const;                                    // idle ones

private:
    CorePool<Element>& Pool(PoolType type);
    std::map<PoolType, CorePool<Element>> cachedPool;
    std::map<PoolType, int> maxCountSet;
    std::set<Element> object2GameObjectInfo;                   // all that it made, idle or not
    Ref<Transform> rootTransform;
};

// Instances of templates that the caller holds. Nothing is pooled until scripts switch its type on.
class PrefabObjPool {
public:
    explicit PrefabObjPool(Ref<Transform> root) : rootTransform(std::move(root)) {}
    void SetActive(PoolType type, bool bActive) { poolSwitch[type] = bActive; }
    void SetMaxCachedCount(PoolType type, int maxCount);       // for each template
    Element GetElement(const Ref<SceneObject>& prefab, PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace);
    void ReleaseElement(PoolType type, const Element& element);
    void DestroyGameObject(const Element& gameObjectInfo) { object2Prefab.erase(gameObjectInfo); }
    void ClearPool(PoolType type, bool removeContainer);
    void Destroy();

private:
    struct PrefabInfo { float refreshTime; Ref<SceneObject> prefab; PoolType type; std::shared_ptr<GameObjectPool> cachedPool; };
    std::map<Ref<SceneObject>, PrefabInfo> prefabPool;
    std::map<Element, Ref<SceneObject>> object2Prefab;
    std::map<PoolType, bool> poolSwitch;
    std::map<PoolType, int> maxCountSet;
    Ref<Transform> rootTransform;
};

}

namespace Dravo::Base {
using namespace engine;

// The one pool of effects, icons and bubbles in battles.
class BattleObjectPool {
public:
    static void Initialize();
    static void DisposePool();
    static std::shared_ptr<GenericObjectPool::PrefabObjPool> GetPrefabPool();
    static GenericObjectPool::Element GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType, const Ref<Transform>& parent, bool instantiateInWorldSpace);
    static void ReleasePrefabPoolGameObject(PoolType poolType, const GenericObjectPool::Element& obj);
};

}
