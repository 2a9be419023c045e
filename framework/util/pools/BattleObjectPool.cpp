/*
 * Lends out instances of templates and takes them back for reuse. A request goes from
 * BattleObjectPool to PrefabObjPool, which keeps a GameObjectPool for each template, and on to the
 * CorePool of the pool type; a copy is made when nothing idle is left there. A release takes the
 * same way back, hides the element below an inactive root and destroys what exceeds the limit. An
 * element made by a pool is on record twice, in object2GameObjectInfo and in object2Prefab, and
 * both entries have to go when it is destroyed. Types that are not switched on bypass all this:
 * they are copied on request and destroyed on release.
 */
#include "framework/util/pools/BattleObjectPool.h"
#include "engine/animation/animator.h"
#include "engine/core/engine.h"
#include "engine/draw/particles.h"

DESCRIBE(PoolType) { VALUES(ParticleSystemDriver, BuffFx, BuffIcon, MpEffect, HudEffect, IntroductionBubble, WinningStreak, OutsideSkill, Stay, SimpleShadow) }
DESCRIBE(GenericObjectPool::GameObjectInfo) {
    FIELDS(gameObject, particleSystemSet, animtors, animations)
    VIEWS(transform)
    METHODS(SetActive)
}
DESCRIBE(GenericObjectPool::PrefabObjPool) { METHODS(SetActive, SetMaxCachedCount, GetElement, ReleaseElement, DestroyGameObject, ClearPool, Destroy) }
DESCRIBE(Dravo::Base::BattleObjectPool) { METHODS(GetPrefabPool, GetPrefabPoolGameObject, ReleasePrefabPoolGameObject) }

namespace GenericObjectPool {

// The parts are collected once, here. A component added to the object later is not restarted by
// SetActive.
GameObjectInfo::GameObjectInfo(Ref<SceneObject> object)
    : gameObject(object), particleSystemSet(object->GetComponentsInChildren<ParticleSystem>(true)), animtors(object->GetComponentsInChildren<Animator>(true)),
      animations(object->GetComponentsInChildren<Animation>(true)) {}

// Switching on rewinds the parts in stages: they are stopped and activated first, then set to
// their first moment. Switching off just clears the particles; hiding the object is left to the
// inactive root that the pool moves it to.
void GameObjectInfo::SetActive(bool bActive) {
    auto forget = [](auto& all) { std::erase_if(all, [](auto& c) { return !c; }); };            // parts may have been destroyed
    forget(particleSystemSet), forget(animtors), forget(animations);
    if (!bActive) {
        for (auto& particles : particleSystemSet) particles->Clear();
        return;
    }
    for (auto& animator : animtors) animator->object->SetActive(true);
    for (auto& particles : particleSystemSet) particles->Stop(), particles->object->SetActive(true);
    for (auto& animation : animations) animation->Rewind(), animation->object->SetActive(true);
    for (auto& particles : particleSystemSet) particles->Simulate(0);
    // Starts the current state again from time 0. An animator that is not active or has no
    // controller is passed over.
    for (auto& animator : animtors) if (animator->object->active() && animator->controller()) animator->Play(animator->CurrentState().hash, 0, 0);
    for (auto& animation : animations) animation->Play();
}

// Simulate has left them paused.
void GameObjectInfo::PlayOnStart() {
    // Systems without playOnAwake stay at the first moment, where SetActive left them.
    for (auto& particles : particleSystemSet) if (particles && particles->playOnAwake) particles->Play(false);
}

// Enters the copy in no record. GameObjectPool::GetElement does that for pooled elements; copies
// of a type that is off stay unrecorded.
static Element Copy(const Ref<SceneObject>& original, const Ref<Transform>& parent, bool keepWorld) {
    return std::make_shared<GameObjectInfo>(Instantiate(original, parent, keepWorld));
}

// ---- one template --------------------------------------------------------------------------------------------------------------

CorePool<Element>& GameObjectPool::Pool(PoolType type) {
    auto [found, fresh] = cachedPool.try_emplace(type);
    // A remembered limit is applied just when the pool is new; later changes reach it through
    // SetMaxCachedCount.
    if (auto most = maxCountSet.find(type); fresh && most != maxCountSet.end()) found->second.maxCachedCount = most->second;
    return found->second;
}
void GameObjectPool::SetMaxCachedCount(PoolType type, int maxCount) {
    // Remembered for a pool that does not exist yet. A lower limit trims an existing pool at its
    // next release, not here.
    maxCountSet[type] = maxCount;
    if (auto found = cachedPool.find(type); found != cachedPool.end()) found->second.maxCachedCount = maxCount;
}

bool GameObjectPool::GetElement(PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent, bool instantiateInWorldSpace, Element& element) {
    auto& pool = Pool(type);
    // Drops idle elements whose object has died, from the list and from the record at once: erase
    // returns 1 for a recorded element, which makes the match true.
    pool.Forget([&](const Element& e) { return !e->gameObject && object2GameObjectInfo.erase(e); });
    bool fresh = false;
    element = pool.GetElement([&]() -> Element {
        // Set even if the copy then fails, so the caller has to check the element as well as the
        // result.
        fresh = true;
        if (!original) return nullptr;
        try {
            return *object2GameObjectInfo.insert(Copy(original, parent, instantiateInWorldSpace)).first;
        } catch (const std::exception& e) {
            LogError("BasePool GetElement 323: " + original->name() + "  " + e.what());
            return nullptr;
        }
    });
    if (element) element->SetActive(true);
    return fresh;
}

void GameObjectPool::ReleaseElement(PoolType type, const Element& element, const std::function<void(const Element&)>& destroyFunc) {
    if (!object2GameObjectInfo.contains(element)) return;
    // An element that is idle already is ignored. Listed twice, it would be lent to two users at
    // the same time.
    for (auto& [other, pool] : cachedPool) if (pool.Contains(element)) return;
    auto destroy = [&](const Element& e) {
        // A copy of the pointer, because `e` may refer to an entry that is erased on the way, and
        // destroyFunc still needs the element.
        Element keep = e;
        DestroyGameObject(keep);
        if (destroyFunc) destroyFunc(keep);
    };
    if (!element->gameObject) return destroy(element);         // it died with its parent
    element->SetActive(false);
    element->gameObject->transform->SetParent(rootTransform);
    // With a limit of 20 and 20 idle, this element goes to the front and the one at the back is
    // destroyed. With a limit of 0 it is destroyed itself.
    Pool(type).ReleaseElement(element, destroy);
}

void GameObjectPool::DestroyGameObject(const Element& obj) {
    object2GameObjectInfo.erase(obj);
    DestroyNow(obj->gameObject);
}
// Reaches idle elements only. Those in use stay on record and can still be released.
void GameObjectPool::ClearPool(PoolType type) { Pool(type).Clear([&](const Element& e) { DestroyGameObject(Element(e)); }); }
// ClearPool finds each of these types present, so the map does not grow during the loop.
void GameObjectPool::Destroy() { for (auto& [type, pool] : cachedPool) ClearPool(type); }
int GameObjectPool::TotalCount() const {
    int count = 0;
    for (auto& [type, pool] : cachedPool) count += pool.Count();
    return count;
}

// ---- all templates -------------------------------------------------------------------------------------------------------------

void PrefabObjPool::SetMaxCachedCount(PoolType type, int maxCount) {
    for (auto& [prefab, info] : prefabPool) info.cachedPool->SetMaxCachedCount(type, maxCount);
    // For templates that get their pools later.
    maxCountSet[type] = maxCount;
}

Element PrefabObjPool::GetElement(const Ref<SceneObject>& prefab, PoolType type, const Ref<SceneObject>& original, const Ref<Transform>& parent,
    bool instantiateInWorldSpace) {
    // A type that was never switched reads as false here, so pooling is off by default.
    if (!poolSwitch[type]) return Copy(original, parent, instantiateInWorldSpace);
    auto& info = prefabPool[prefab];
    // The lookup above makes an empty entry for a new template, recognised by its missing pool.
    if (!info.cachedPool) {
        info = {0, prefab, type, std::make_shared<GameObjectPool>(rootTransform)};
        auto most = maxCountSet.find(type);
        info.cachedPool->SetMaxCachedCount(type, most == maxCountSet.end() ? 20 : most->second);
    }
    info.refreshTime = float(Time::realTime());
    Element element;
    bool fresh = info.cachedPool->GetElement(type, original, parent, instantiateInWorldSpace, element);
    // A reused element still has its entry from the time it was made.
    if (fresh && element) object2Prefab[element] = prefab;
    return element;
}

void PrefabObjPool::ReleaseElement(PoolType type, const Element& element) {
    if (!element) return;
    auto found = object2Prefab.find(element);
    // A type that is off has no list to return to. The entry is dropped for elements that were
    // made while it was on.
    if (!poolSwitch[type]) {
        DestroyGameObject(element);
        return engine::Destroy(element->gameObject);
    }
    if (found == object2Prefab.end()) return;
    auto info = prefabPool.find(found->second);
    // ClearPool can remove a template's pools while elements are still in use. Such an element has
    // nowhere to go back to and is destroyed.
    if (info == prefabPool.end()) return engine::Destroy(element->gameObject);
    // The callback takes elements that are destroyed, this one or one pushed out by the limit, off
    // the template record.
    info->second.cachedPool->ReleaseElement(type, element, [this](const Element& e) { DestroyGameObject(e); });
}

void PrefabObjPool::ClearPool(PoolType type, bool removeContainer) {
    std::erase_if(prefabPool, [&](auto& entry) {
        entry.second.cachedPool->ClearPool(type);
        // The container stays while elements of another type are idle in it.
        return removeContainer && !entry.second.cachedPool->TotalCount();
    });
    // Clearing destroyed the objects without touching this record, so their entries are found by
    // the dead object.
    std::erase_if(object2Prefab, [](auto& entry) { return !entry.first->gameObject; });
}

void PrefabObjPool::Destroy() {
    for (auto& [prefab, info] : prefabPool) info.cachedPool->Destroy();
    prefabPool.clear(), object2Prefab.clear();
}

}

// ---- the pool of battles -------------------------------------------------------------------------------------------------------

namespace Dravo::Base {
using namespace GenericObjectPool;

static std::shared_ptr<PrefabObjPool> prefabObjPool;
static Ref<SceneObject> battleObjectPool;
static const AtStage forget(Stage::Stopped, [] { prefabObjPool = nullptr, battleObjectPool = nullptr; });

void BattleObjectPool::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    if (prefabObjPool) return;
    battleObjectPool = CreateObject("BattleObjectPool");
    // Whatever is put below an inactive root is hidden, without changing the object's own switch.
    battleObjectPool->SetActive(false);
    prefabObjPool = std::make_shared<PrefabObjPool>(battleObjectPool->transform);
    KeepAcrossScenes(battleObjectPool);
}
void BattleObjectPool::DisposePool() {
    REPLACEABLE_STATIC(DisposePool);
    // The pointer is emptied first, so code that runs during the destruction finds no pool. The
    // root goes last, as idle elements hang below it.
    if (prefabObjPool) std::exchange(prefabObjPool, nullptr)->Destroy();
    DestroyNow(std::exchange(battleObjectPool, nullptr));
}
std::shared_ptr<PrefabObjPool> BattleObjectPool::GetPrefabPool() {
    REPLACEABLE_STATIC(GetPrefabPool);
    return prefabObjPool;
}

Element BattleObjectPool::GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType, const Ref<Transform>& parent, bool instantiateInWorldSpace) {
    REPLACEABLE_STATIC(GetPrefabPoolGameObject, prefab, poolType, parent, instantiateInWorldSpace);
    if (!prefabObjPool || !prefab) return nullptr;
    auto element = prefabObjPool->GetElement(prefab, poolType, prefab, {}, false);
    if (!element || !element->gameObject) {
        LogError("GetPrefabPoolGameObject" + prefab->name() + "poolType=" + EnumName(poolType));
        return element;
    }
    // A reused element still hangs below the hidden root and a fresh one has no parent, so both
    // are moved if needed. Playing has to wait for this, since nothing is active below that root.
    if (element->transform()->parent() != parent) element->transform()->SetParent(parent);
    element->PlayOnStart();
    return element;
}

void BattleObjectPool::ReleasePrefabPoolGameObject(PoolType poolType, const Element& obj) {
    REPLACEABLE_STATIC(ReleasePrefabPoolGameObject, poolType, obj);
    // Elements that outlive DisposePool are destroyed when they are returned.
    if (prefabObjPool) prefabObjPool->ReleaseElement(poolType, obj);
    else if (obj) engine::Destroy(obj->gameObject);
}

}
