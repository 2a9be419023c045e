#pragma once
#include "engine/core/scene.h"
#include <deque>
#include <memory>
#include <set>

enum class PoolType {
    ParticleSystemDriver,
    BuffFx,
    BuffIcon,
    MpEffect,
    HudEffect,
    IntroductionBubble,
    WinningStreak,
    OutsideSkill,
    Stay,
    SimpleShadow
};

namespace engine {
class Animation;
class Animator;
class ParticleSystem;
}

namespace GenericObjectPool {
using namespace engine;

// An instance, with what must start again when it is shown again.
class GameObjectInfo : public std::enable_shared_from_this<GameObjectInfo> {
public:
    Ref<SceneObject> gameObject;
    List<Ref<ParticleSystem>> particleSystemSet;
    List<Ref<Animator>> animtors;
    List<Ref<Animation>> animations;

    explicit GameObjectInfo(Ref<SceneObject> object);
    Ref<Transform> transform() const { return gameObject ? gameObject->transform : nullptr; }
    void SetActive(bool bActive);  // the object itself stays as it is
    void PlayOnStart();
};
using Element = SharedRef<GameObjectInfo>;  // or none

// The elements that were returned last, up to a number of them. They leave the list before they are destroyed, as their last
// hooks may come back here.
template<class T> class CorePool {
public:
    using Destroyer = std::function<void(const T&)>;

    void MaxCachedCount(int count) { maxCachedCount = std::max(count, 0); }
    int Count() const { return int(pool.size()); }
    bool Contains(const T& element) const { return std::find(pool.begin(), pool.end(), element) != pool.end(); }

    T GetElement(const std::function<T()>& createElement) {
        while (!pool.empty()) {
            if (T element = TakeFirst()) return element;
            LogError("GetElement Null element");
        }
        return createElement();
    }

    void ReleaseElement(T element, const Destroyer& destroyElement) {
        pool.push_front(std::move(element));
        while (Count() > maxCachedCount) {
            T oldest = std::move(pool.back());
            pool.pop_back();
            destroyElement(oldest);
        }
    }

    void Clear(const Destroyer& destroyElement) {
        while (!pool.empty()) destroyElement(TakeFirst());
    }

private:
    T TakeFirst() {
        T first = std::move(pool.front());
        pool.pop_front();
        return first;
    }

    std::deque<T> pool;
    int maxCachedCount = 20;
};

// Such a list for each type.
template<class T1, class T2> class BasePool {
public:
    using Destroyer = typename CorePool<T2>::Destroyer;

    void SetMaxCachedCount(T1 type, int maxCount) { cachedPool[type].MaxCachedCount(maxCount); }
    T2 GetElement(T1 type, const std::function<T2()>& createElement) { return cachedPool[type].GetElement(createElement); }
    void ReleaseElement(T1 type, T2 element, const Destroyer& destroyFunc) { cachedPool[type].ReleaseElement(element, destroyFunc); }
    void Destroy(T1 type, const Destroyer& destroy) { cachedPool[type].Clear(destroy); }

    void Destroy(const Destroyer& destroy) {
        for (auto& [type, pool] : cachedPool) pool.Clear(destroy);
    }
    bool Contains(const T2& element) const {
        return std::any_of(cachedPool.begin(), cachedPool.end(), [&](auto& entry) { return entry.second.Contains(element); });
    }
    int TotalCount() const {
        int count = 0;
        for (auto& [type, pool] : cachedPool) count += pool.Count();
        return count;
    }

private:
    std::map<T1, CorePool<T2>> cachedPool;  // an emptied list stays, and with it its maximum
};

// The instances of one template, by pool type.
class GameObjectPool {
public:
    using Destroyer = CorePool<Element>::Destroyer;

    // `destroyFunc` hears of each element that the pool gives up.
    GameObjectPool(Ref<Transform> root, Destroyer destroyFunc) : rootTransform(std::move(root)), destroyFunc(std::move(destroyFunc)) {}
    void SetMaxCachedCount(PoolType type, int maxCount) { cachedPool.SetMaxCachedCount(type, maxCount); }
    // Whether it is a new one.
    bool GetElement(PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace,
                    Element& element);
    void ReleaseElement(PoolType type, const Element& element);
    void DestroyGameObject(const Element& obj);
    void ClearPool(PoolType type);
    void Destroy();
    bool Made(const Element& element) const { return object2GameObjectInfo.contains(element); }
    int TotalCount() const { return cachedPool.TotalCount(); }  // idle ones

private:
    Element Create(const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace);

    BasePool<PoolType, Element> cachedPool;
    std::set<Element> object2GameObjectInfo;  // all that it made, idle or not
    Ref<Transform> rootTransform;
    Destroyer destroyFunc;
};

// Instances of templates that the caller holds. Nothing is pooled until scripts switch its type on.
class PrefabObjPool : public std::enable_shared_from_this<PrefabObjPool> {
public:
    std::map<PoolType, bool> poolSwitch;
    std::map<PoolType, int> maxCountSet;
    int defaultCachedCount = 20;
    Ref<Transform> rootTransform;

    explicit PrefabObjPool(Ref<Transform> root) : rootTransform(std::move(root)) {}
    void SetActive(PoolType type, bool bActive);
    bool IsOn(PoolType type) const { return poolSwitch.contains(type) && poolSwitch.at(type); }
    void SetMaxCachedCount(PoolType type, int maxCount);  // for each template
    Element GetElement(const Ref<SceneObject>& prefab, PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent,
                       bool instantiateInWorldSpace);
    void ReleaseElement(PoolType type, const Element& element);
    void DestroyGameObject(const Element& gameObjectInfo);  // only forgets it
    void ClearPool(PoolType type, bool removeContainer);
    void Destroy();

    struct PrefabInfo {
        float refreshTime = 0;  // of the last request
        Ref<SceneObject> prefab;
        PoolType type{};  // of the first request
        SharedRef<GameObjectPool> cachedPool;
    };

    std::map<Ref<SceneObject>, PrefabInfo> prefabPool;
    std::map<Element, Ref<SceneObject>> object2Prefab;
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
    static GenericObjectPool::Element GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType,
                                                              const Ref<Transform>& parent, bool instantiateInWorldSpace);
    static void ReleasePrefabPoolGameObject(PoolType poolType, const GenericObjectPool::Element& obj);
};

}
