#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

// Objects made from templates are parked rather than destroyed.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// Hears when its object leaves the pool and comes back to it.
class IPoolItem {
public:
    virtual ~IPoolItem() = default;
    virtual void OnSpawnFromPool() = 0;
    virtual void OnRecoverToPool() = 0;
};
class PoolBehaviour : public Component, public IPoolItem {
public:
    void OnRecoverToPool() override {}
};

// Marks an object that has a pool; its effects start and stop with it.
class PrefabInfo : public Component, public IPoolItem {
public:
    std::string prefabName;  // of the pool

    void Awake() override;
    void OnSpawnFromPool() override;
    void OnRecoverToPool() override;

private:
    List<Ref<ParticleSystem>> effects_;
    List<Ref<TrailRenderer>> trails_;
};

// The parked copies of one template, the longest parked first.
class PrefabPool {
public:
    Ref<SceneObject> Get();  // none when it is empty
    void Recycle(const Ref<SceneObject>& object);
    void Clear();
    bool Holds(const Ref<SceneObject>& object) const { return std::ranges::find(parked_, object) != parked_.end(); }
    bool CheckIsRemove() const;  // nobody has asked for two minutes

private:
    friend class PrefabPoolManager;
    std::deque<Ref<SceneObject>> parked_;
    float lastGet_ = 0, lastRecycle_ = 0;
    bool toCheck_ = false, toRemove_ = false;
};

class PrefabPoolManager : public BaseManager<PrefabPoolManager> {
public:
    PrefabPool& GetPrefabPool(const std::string& name);  // its removal is called off
    Ref<SceneObject> Get(const std::string& name);
    void Recycle(const Ref<SceneObject>& object);  // it, and all below it that have pools of their own; without a pool it is destroyed
    void Destroy(const Ref<SceneObject>& object);
    void Clear(const std::string& name);  // "": all, one a frame
    void ClearNow();

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void Park(const Ref<SceneObject>& object);

    Ref<Transform> root_;  // far away
    std::map<std::string, PrefabPool> pools_;
    std::vector<std::string> toCheck_, toRemove_;  // names may be outdated: the pool knows
    float untilScan_ = 0;
};

class RecycleManager : public BaseManager<RecycleManager> {
public:
    void Recycle(const Ref<SceneObject>& object) { PrefabPoolManager::Instance()->Recycle(object); }
    void Recycle(const Ref<Transform>& transform) { Recycle(transform->object); }
    void RecycleDelay(float seconds, const Ref<Transform>& transform);
};

// Recycles its object after a while. A delay that runs isn't replaced by another.
class DelayedDestroy : public PoolBehaviour {
public:
    bool bWhenStart = false;
    float destroyDelay = 2.5f;

    void Start() override { OnSpawnFromPool(); }
    void OnSpawnFromPool() override;
    void DelayDestroy(float seconds);
    void StopDestroy() { StopRoutine(delay_); }

private:
    Routine Wait();
    RoutineHandle delay_;
};

// Lightmaps that were baked for a template join the scene's when it is made.
class PrefabLightmapData : public Component {
public:
    struct RendererInfo {
        Ref<Renderer> renderer;
        int lightmapIndex = 0;  // in m_LightmapColors
        Vector4 lightmapOffsetScale;
    };
    std::string key;
    List<RendererInfo> m_RendererInfo;
    List<Ref<Texture>> m_LightmapColors, m_LightmapDirs;

    void Awake() override { ApplyLightmaps(m_RendererInfo, m_LightmapColors, m_LightmapDirs); }
    static void ApplyLightmaps(const List<RendererInfo>& renderers, const List<Ref<Texture>>& colors, const List<Ref<Texture>>& directions);
};

}
