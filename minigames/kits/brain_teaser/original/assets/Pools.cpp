#include "minigames/kits/brain_teaser/original/assets/Pools.h"
#include "engine/draw/lighting.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::PrefabInfo, engine::Component) { FIELDS(prefabName) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::PrefabPoolManager, brainteaser::BaseManager) {
    METHODS(Get, Recycle, Destroy, Clear)
    VIEWS(Instance)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::RecycleManager, brainteaser::BaseManager) {
    VIEWS(Instance)
    OVERLOAD(Recycle, void(const Ref<SceneObject>&))
    METHODS(RecycleDelay)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::DelayedDestroy, engine::Component) {
    FIELDS(bWhenStart, destroyDelay)
    METHODS(DelayDestroy, StopDestroy)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::PrefabLightmapData::RendererInfo) { FIELDS(renderer, lightmapIndex, lightmapOffsetScale) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::PrefabLightmapData, engine::Component) {
    FIELDS(key, m_RendererInfo, m_LightmapColors, m_LightmapDirs)
}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

void PrefabInfo::Awake() {
    effects_ = GetComponentsInChildren<ParticleSystem>(true);
    trails_ = GetComponentsInChildren<TrailRenderer>(true);
}
void PrefabInfo::OnSpawnFromPool() {
    for (auto& effect : effects_)
        if (effect) effect->Play();
}
void PrefabInfo::OnRecoverToPool() {
    for (auto& effect : effects_)
        if (effect) effect->Stop();
    for (auto& trail : trails_)
        if (trail) trail->Clear();
}

// ---- one pool ----------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> PrefabPool::Get() {
    lastGet_ = Time::gameTime();
    while (!parked_.empty()) {
        const auto object = parked_.front();
        parked_.pop_front();
        if (!object) continue;  // destroyed by somebody else
        object->SetActive(true);
        for (auto& item : object->GetComponentsInChildren<IPoolItem>(true)) item->OnSpawnFromPool();
        return object;
    }
    return {};
}
void PrefabPool::Recycle(const Ref<SceneObject>& object) {
    if (!object || Holds(object)) return;
    lastRecycle_ = Time::gameTime();
    object->SetActive(false);
    if (Holds(object)) return;  // its own OnDisable has returned it
    for (auto& item : object->GetComponentsInChildren<IPoolItem>(true)) item->OnRecoverToPool();
    parked_.push_back(object);
}
void PrefabPool::Clear() {
    for (auto& object : std::exchange(parked_, {})) engine::Destroy(object);
}
bool PrefabPool::CheckIsRemove() const { return !parked_.empty() && lastGet_ <= lastRecycle_ && Time::gameTime() - lastRecycle_ > 120; }

// ---- all of them -------------------------------------------------------------------------------------------------------------------

void PrefabPoolManager::Awake() {
    root_ = transform->Find("PoolRoot");
    if (root_) return;
    root_ = CreateObject("PoolRoot")->transform;
    root_->position({999999, 999999, 999999});
    root_->SetParent(transform);
}

PrefabPool& PrefabPoolManager::GetPrefabPool(const std::string& name) {
    auto& pool = pools_[name];
    pool.toRemove_ = false;
    return pool;
}
Ref<SceneObject> PrefabPoolManager::Get(const std::string& name) {
    auto& pool = GetPrefabPool(name);
    pool.toCheck_ = false;
    return pool.Get();
}

void PrefabPoolManager::Park(const Ref<SceneObject>& object) {
    object->transform->SetParent(root_);
    object->transform->localPosition({});
}
void PrefabPoolManager::Recycle(const Ref<SceneObject>& object) {
    const auto all = object->GetComponentsInChildren<PrefabInfo>(true);
    for (auto& info : all) Park(info->object);
    for (auto& info : all) GetPrefabPool(info->prefabName).Recycle(info->object);
    if (!object->GetComponent<PrefabInfo>()) Destroy(object);
}
void PrefabPoolManager::Destroy(const Ref<SceneObject>& object) {
    Park(object);
    engine::Destroy(object);
}

void PrefabPoolManager::Clear(const std::string& name) {
    for (auto& [each, pool] : pools_)
        if ((name.empty() || each == name) && !std::exchange(pool.toRemove_, true)) toRemove_.push_back(each);
}

void PrefabPoolManager::ClearNow() {
    for (auto& [name, pool] : pools_) pool.Clear();
}

void PrefabPoolManager::LateUpdate() {
    // The next pool of a list whose mark still stands.
    auto next = [&](std::vector<std::string>& names, bool PrefabPool::*mark) {
        while (!names.empty()) {
            auto pool = pools_.find(names.back());
            names.pop_back();
            if (pool != pools_.end() && std::exchange(pool->second.*mark, false)) return pool;
        }
        return pools_.end();
    };
    if ((untilScan_ -= Time::frameTime()) < 0) {
        untilScan_ = 10;
        toCheck_.clear();
        for (auto& [name, pool] : pools_) {
            pool.toCheck_ = true;
            toCheck_.push_back(name);
        }
    } else {
        for (int checks = 0; checks < 2; ++checks)
            if (auto pool = next(toCheck_, &PrefabPool::toCheck_); pool != pools_.end() && pool->second.CheckIsRemove()) Clear(pool->first);
    }
    if (auto pool = next(toRemove_, &PrefabPool::toRemove_); pool != pools_.end()) {
        pool->second.Clear();
        pools_.erase(pool);
    }
}
void PrefabPoolManager::OnDestroy() { LogInfo("对象池销毁========================"); }

// ---- later -------------------------------------------------------------------------------------------------------------------------

void RecycleManager::RecycleDelay(float seconds, const Ref<Transform>& transform) {
    transform->object->NeedComponent<DelayedDestroy>()->DelayDestroy(seconds);
}

void DelayedDestroy::OnSpawnFromPool() {
    if (bWhenStart) DelayDestroy(destroyDelay);
}
void DelayedDestroy::DelayDestroy(float seconds) {
    if (Running(delay_)) return;
    destroyDelay = seconds;
    delay_ = StartRoutine(Wait());
}
Routine DelayedDestroy::Wait() {
    co_await Seconds(destroyDelay);
    PrefabPoolManager::Instance()->Recycle(object);
}

// ---- lightmaps ---------------------------------------------------------------------------------------------------------------------

void PrefabLightmapData::ApplyLightmaps(const List<RendererInfo>& renderers, const List<Ref<Texture>>& colors,
                                        const List<Ref<Texture>>& directions) {
    if (renderers.empty()) return;
    auto& scene = Lightmaps::current.maps;
    const int before = scene.count();
    List<int> places;  // of each of ours in the scene's
    for (int i = 0; i < colors.count(); ++i) {
        int place = before;
        while (--place >= 0 && !(scene[size_t(place)].color == colors[size_t(i)])) {}
        if (place < 0) {
            place = scene.count();
            scene.Add({colors[size_t(i)], i < directions.count() ? directions[size_t(i)] : Ref<Texture>(), {}});
        }
        places.Add(place);
    }
    for (auto& info : renderers) {
        info.renderer->lightmapIndex = places[size_t(info.lightmapIndex)];
        info.renderer->lightmapScaleOffset = info.lightmapOffsetScale;
    }
}

}
