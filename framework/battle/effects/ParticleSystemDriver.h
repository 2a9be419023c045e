#pragma once
#include "engine/animation/director.h"
#include "engine/draw/particles.h"
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/effects/ParticleUtility.h"
#include "framework/battle/effects/StencilRenderer.h"

namespace Dravo::Battle {
class ParticleConfig;
class SkillEffectConfig;
}

// The pool of skill effects. The first gives none when there is no copy to be had; the second takes none too.
GenericObjectPool::Element TakeEffect(const engine::Ref<engine::Template>& prefab, const engine::Ref<engine::Transform>& parent = {});
void GiveBackEffect(GenericObjectPool::Element& copy);

// Takes a copy of an effect from the pool, places it, plays it by its director or else its particles, and gives it back.
class ParticleSystemDriver {
public:
    template<class T> using Ref = engine::Ref<T>;
    using Node = Ref<Dravo::Battle::BattleActorNode>;
    static constexpr int NoMask = -1;

    Ref<engine::TimelineDirector> playable;
    Ref<engine::ParticleSystem> particleSystem;  // only without a director
    Ref<engine::SceneObject> instance;
    Ref<Dravo::Battle::AnimatorHub> animatorHub;
    Ref<Dravo::Battle::SkillEffectConfig> config_new;
    Ref<Dravo::Battle::ParticleConfig> config;  // comes before the other
    engine::List<Ref<engine::Renderer>> rendererList;
    int maskFlag = NoMask;
    GenericObjectPool::Element objectInfo;

    ParticleSystemDriver(const Ref<engine::Template>& prefab, int mask);
    virtual ~ParticleSystemDriver() = default;

    void PrepareParticleSystem(float duration);  // it emits at least so long
    void Attach(const Ref<engine::Transform>& parent, engine::Vector3 offset);
    void Attach(const Node& source, const Node& dest, int index);  // index: of the target among its like
    void Attach(const Node& node);
    void Play();
    void Simulate(float time, float duration);  // in a preview; in the game it plays by itself
    void ResetSimulation(float time);
    double GetMaxTime() const { return playable ? playable->duration() : 0; }
    double GetCurrentTime() const { return playable ? playable->time() : 0; }
    virtual void Clear();
    virtual void Destroy();
};

// Also remembers the stencil values of the copy's materials, so that they can be changed for a while.
class ParticleSystemStencilDriver : public ParticleSystemDriver {
public:
    std::map<Ref<engine::Renderer>, StencilRenderer> rendererStencilSet;

    explicit ParticleSystemStencilDriver(const Ref<engine::Template>& prefab) : ParticleSystemDriver(prefab, NoMask) {}
    static bool IsMaterialSupportStencil(const Ref<engine::Material>& material);
    void InitStencilData();
    void ClearStencilData();
    void SetStencil(int stencilID, int compareFunction, int stencilOp);
    void Clear() override;
    void Destroy() override;
};

// Plays effects that outlive their clip, and gives each back after its time.
class ParticleExtraDriver : public engine::Component {
public:
    static constexpr const char* DriverName = "ParticleExtraDriver";
    struct ParticleInfo {
        GenericObjectPool::Element objectInfo;
        float duration = 0, countTime = 0;

        bool Tick(float deltaTime);  // true: it has gone back
    };
    engine::List<ParticleInfo> playingObjectList;

    static engine::Ref<ParticleExtraDriver> Instance();
    bool PlayParticle(const engine::Ref<engine::Template>& prefab, float duration, const ParticleSystemDriver::Node& source,
                      const ParticleSystemDriver::Node& dest, int index);  // always false
    void Update() override;
};
