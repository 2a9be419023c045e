#include "framework/assets/pools/BattleObjectPool.h"
#include "engine/animation/animator.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/particles.h"
#include "framework/assets/pools/Instances.h"
#include "framework/util/StringEx.h"

DESCRIBE(PoolType) {
    VALUES(ParticleSystemDriver, BuffFx, BuffIcon, MpEffect, HudEffect, IntroductionBubble, WinningStreak, OutsideSkill, Stay, SimpleShadow)
}
DESCRIBE(GenericObjectPool::GameObjectInfo) {
    FIELDS(gameObject, particleSystemSet, animtors, animations)
    VIEWS(transform)
    METHODS(SetActive)
}
DESCRIBE(GenericObjectPool::GameObjectPool) {
    METHODS(SetMaxCachedCount, GetElement, ReleaseElement, DestroyGameObject, ClearPool, Destroy, TotalCount)
}
DESCRIBE(GenericObjectPool::PrefabObjPool::PrefabInfo) { FIELDS(refreshTime, prefab, type, cachedPool) }
DESCRIBE(GenericObjectPool::PrefabObjPool) {
    FIELDS(poolSwitch, maxCountSet, defaultCachedCount, rootTransform, prefabPool, object2Prefab)
    METHODS(SetActive, SetMaxCachedCount, GetElement, ReleaseElement, DestroyGameObject, ClearPool, Destroy)
}
DESCRIBE(Dravo::Base::BattleObjectPool) {
    METHODS(Initialize, DisposePool, GetPrefabPool, GetPrefabPoolGameObject, ReleasePrefabPoolGameObject)
}

namespace GenericObjectPool {

GameObjectInfo::GameObjectInfo(Ref<SceneObject> object)
    : gameObject(object),
      particleSystemSet(object->GetComponentsInChildren<ParticleSystem>(true)),
      animtors(object->GetComponentsInChildren<Animator>(true)),
      animations(object->GetComponentsInChildren<Animation>(true)) {}

// Parts may have been destroyed, also by the hooks of those before them.
template<class T, class F> static void EachLiving(const List<Ref<T>>& parts, F action) {
    for (size_t i = 0; i < parts.size(); ++i)
        if (auto part = parts[i]) action(*part);
}

void GameObjectInfo::SetActive(bool bActive) {
    REPLACEABLE(SetActive, bActive);
    if (!bActive) return EachLiving(particleSystemSet, [](ParticleSystem& particles) { particles.Clear(); });

    EachLiving(animtors, [](Animator& animator) { animator.object->SetActive(true); });
    EachLiving(particleSystemSet, [](ParticleSystem& particles) {
        particles.Stop();
        particles.object->SetActive(true);
    });
    EachLiving(animations, [](Animation& animation) {
        animation.Rewind();
        animation.object->SetActive(true);
    });
    EachLiving(particleSystemSet, [](ParticleSystem& particles) { particles.Simulate(0); });
    EachLiving(animtors, [](Animator& animator) {
        if (animator.object->active() && animator.controller()) animator.Play(animator.CurrentState().hash, 0, 0);
    });
    PlayOnStart();
}

// Simulate has left the particles paused, and below the pool's root no animation plays.
void GameObjectInfo::PlayOnStart() {
    EachLiving(particleSystemSet, [](ParticleSystem& particles) {
        if (particles.playOnAwake) particles.Play(false);
    });
    EachLiving(animations, [](Animation& animation) { animation.Play(); });
}

// ---- one template --------------------------------------------------------------------------------------------------------------

Element GameObjectPool::Create(const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace) {
    if (!original) return nullptr;
    const Guest::Aside ofApp;
    try {
        auto element = std::make_shared<GameObjectInfo>(Instantiate(original, parent, instantiateInWorldSpace));
        object2GameObjectInfo.insert(element);
        return element;
    } catch (const std::exception& e) {
        LogError("BasePool GetElement 323: " + original->name() + "  " + e.what());
        return nullptr;
    }
}

bool GameObjectPool::GetElement(PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace,
                                Element& element) {
    bool fresh = false;
    auto create = [&] {
        fresh = true;
        return Create(original, parent, instantiateInWorldSpace);
    };
    element = cachedPool.GetElement(type, create);
    while (!fresh && !element->gameObject) {  // somebody destroyed it while it was idle
        DestroyGameObject(element);
        element = cachedPool.GetElement(type, create);
    }
    if (element) element->SetActive(true);
    return fresh;
}

void GameObjectPool::ReleaseElement(PoolType type, const Element& element) {
    if (!Made(element) || cachedPool.Contains(element)) return;
    if (!element->gameObject) return DestroyGameObject(element);  // it died with its parent
    element->SetActive(false);
    element->transform()->SetParent(rootTransform);
    if (!Made(element) || cachedPool.Contains(element)) return;  // its own OnDisable has returned it
    cachedPool.ReleaseElement(type, element, [this](const Element& oldest) { DestroyGameObject(oldest); });
}

void GameObjectPool::DestroyGameObject(const Element& obj) {
    if (!obj) return;
    object2GameObjectInfo.erase(obj);
    DestroyNow(obj->gameObject);
    destroyFunc(obj);
}

void GameObjectPool::ClearPool(PoolType type) {
    cachedPool.Destroy(type, [this](const Element& idle) { DestroyGameObject(idle); });
}

void GameObjectPool::Destroy() {
    cachedPool.Destroy([this](const Element& idle) { DestroyGameObject(idle); });
}

// ---- all templates -------------------------------------------------------------------------------------------------------------

void PrefabObjPool::SetActive(PoolType type, bool bActive) {
    REPLACEABLE(SetActive, type, bActive);
    poolSwitch[type] = bActive;
}

void PrefabObjPool::SetMaxCachedCount(PoolType type, int maxCount) {
    REPLACEABLE(SetMaxCachedCount, type, maxCount);
    for (auto& [prefab, info] : prefabPool) info.cachedPool->SetMaxCachedCount(type, maxCount);
    maxCountSet[type] = maxCount;
}

Element PrefabObjPool::GetElement(const Ref<SceneObject>& prefab, PoolType type, const Ref<SceneObject>& original,
                                  const Ref<Transform>& parent, bool instantiateInWorldSpace) {
    REPLACEABLE(GetElement, prefab, type, original, parent, instantiateInWorldSpace);
    if (!IsOn(type)) return std::make_shared<GameObjectInfo>(Instantiate(original, parent, instantiateInWorldSpace));
    auto& info = prefabPool[prefab];
    if (!info.cachedPool) {
        auto forget = [this](const Element& gone) { DestroyGameObject(gone); };
        info = {0, prefab, type, std::make_shared<GameObjectPool>(rootTransform, forget)};
        info.cachedPool->SetMaxCachedCount(type, defaultCachedCount);
        for (auto& [of, count] : maxCountSet) info.cachedPool->SetMaxCachedCount(of, count);
    }
    info.refreshTime = float(Time::realTime());
    auto pool = info.cachedPool;  // the copy's hooks may change the map
    Element element;
    bool fresh = pool->GetElement(type, original, parent, instantiateInWorldSpace, element);
    if (fresh && element) object2Prefab[element] = prefab;
    return element;
}

void PrefabObjPool::ReleaseElement(PoolType type, const Element& element) {
    REPLACEABLE(ReleaseElement, type, element);
    if (!element) return;
    if (IsOn(type)) {
        auto known = object2Prefab.find(element);
        if (known == object2Prefab.end()) return;
        auto info = prefabPool.find(known->second);
        auto pool = info == prefabPool.end() ? nullptr : info->second.cachedPool;
        if (pool && pool->Made(element)) return pool->ReleaseElement(type, element);
    }
    DestroyGameObject(element);  // no pool is there for it, or only a successor of its own
    engine::Destroy(element->gameObject);
}

void PrefabObjPool::DestroyGameObject(const Element& gameObjectInfo) {
    REPLACEABLE(DestroyGameObject, gameObjectInfo);
    object2Prefab.erase(gameObjectInfo);
}

void PrefabObjPool::ClearPool(PoolType type, bool removeContainer) {
    REPLACEABLE(ClearPool, type, removeContainer);
    for (auto& [prefab, info] : std::map(prefabPool)) {
        info.cachedPool->ClearPool(type);
        if (removeContainer && info.cachedPool->TotalCount() == 0) prefabPool.erase(prefab);
    }
}

void PrefabObjPool::Destroy() {
    REPLACEABLE(Destroy);
    for (auto& [prefab, info] : std::exchange(prefabPool, {})) info.cachedPool->Destroy();
    object2Prefab.clear();
}

}

// ---- the pool of battles -------------------------------------------------------------------------------------------------------

namespace Dravo::Base {
using GenericObjectPool::Element, GenericObjectPool::PrefabObjPool;

static std::shared_ptr<PrefabObjPool> prefabObjPool;
static Ref<SceneObject> battleObjectPool;
static const BeginsAnew battlePools(prefabObjPool, battleObjectPool);

void BattleObjectPool::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    if (prefabObjPool) return;
    auto root = CreatePoolRoot("BattleObjectPool");
    battleObjectPool = root->object;
    prefabObjPool = std::make_shared<PrefabObjPool>(root);
}

void BattleObjectPool::DisposePool() {
    REPLACEABLE_STATIC(DisposePool);
    if (prefabObjPool) std::exchange(prefabObjPool, nullptr)->Destroy();
    DestroyNow(std::exchange(battleObjectPool, nullptr));
}

std::shared_ptr<PrefabObjPool> BattleObjectPool::GetPrefabPool() {
    REPLACEABLE_STATIC(GetPrefabPool);
    return prefabObjPool;
}

Element BattleObjectPool::GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType, const Ref<Transform>& parent,
                                                  bool instantiateInWorldSpace) {
    REPLACEABLE_STATIC(GetPrefabPoolGameObject, prefab, poolType, parent, instantiateInWorldSpace);
    if (!prefabObjPool || !prefab) return nullptr;
    const bool pooled = prefabObjPool->IsOn(poolType);  // else it is a mere copy, which starts by itself
    auto element = prefabObjPool->GetElement(prefab, poolType, prefab, {}, false);
    if (!element || !element->gameObject) {
        LogError("GetPrefabPoolGameObject" + prefab->name() + "poolType=" + EnumText(poolType));
        return element;
    }
    if (element->transform()->parent() != parent) element->transform()->SetParent(parent);
    if (pooled) element->PlayOnStart();
    return element;
}

void BattleObjectPool::ReleasePrefabPoolGameObject(PoolType poolType, const Element& obj) {
    REPLACEABLE_STATIC(ReleasePrefabPoolGameObject, poolType, obj);
    if (prefabObjPool) prefabObjPool->ReleaseElement(poolType, obj);
    else if (obj) engine::Destroy(obj->gameObject);
}

}
