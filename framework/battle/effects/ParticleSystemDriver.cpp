#include "framework/battle/effects/ParticleSystemDriver.h"
#include "engine/core/clock.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/Authoring.h"
#include "framework/battle/effects/ParticleConfig.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/main/utility/Utility.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(ParticleExtraDriver, Component) {}

// A menu that has shown it has put all of it on its own layer.
static void TakeLayers(const Ref<Transform>& part, const Ref<Transform>& made) {
    part->object->layer = made->object->layer;
    for (int i = 0; i < std::min(part->childCount(), made->childCount()); ++i) TakeLayers(part->child(i), made->child(i));
}

GenericObjectPool::Element TakeEffect(const Ref<Template>& prefab, const Ref<Transform>& parent) {
    auto copy = Dravo::Base::GameObjectPool::GetPrefabPoolGameObject(prefab, PoolType::ParticleSystemDriver, parent, false);
    if (!copy || !copy->gameObject) return nullptr;
    TransformInfo::Of(*prefab->transform).ApplyTo(*copy->transform());  // the pool keeps it as it last was
    TakeLayers(copy->transform(), prefab->transform);
    return copy;
}

void GiveBackEffect(GenericObjectPool::Element& copy) {
    if (copy) Dravo::Base::GameObjectPool::ReleasePrefabPoolGameObject(PoolType::ParticleSystemDriver, std::exchange(copy, nullptr));
}

ParticleSystemDriver::ParticleSystemDriver(const Ref<Template>& prefab, int mask) {
    if (!prefab || !(objectInfo = TakeEffect(prefab))) return;
    instance = objectInfo->gameObject;
    playable = instance->GetComponent<TimelineDirector>();
    config_new = instance->GetComponent<SkillEffectConfig>();
    config = instance->GetComponent<ParticleConfig>();
    rendererList = instance->GetComponentsInChildren<Renderer>(true);

    auto label = [this] { return Format("{} ({})", instance->name(), instance->type().name); };
    if (playable) {
        playable->Stop();
        if (!playable->asset()) LogError("Timeline is missing！Effect name :" + label());
    } else {
        LogWarning("PlayableDirector Component is Missing！Using ParticleSystem Effect：" + label());
        if ((particleSystem = instance->GetComponent<ParticleSystem>())) particleSystem->Stop();
    }
    if (playable || particleSystem) {
        if (config) config->Reset();
        else if (config_new) config_new->Reset();
    }

    if (mask >= 0) {
        for (auto& renderer : rendererList)
            if (renderer->sharedMaterial())  // particles without one would be given a plain one
                CardUtility::SetupMaterialStencil(renderer->material(), mask, 0, mask, Stencil::Equal, Stencil::Replace);
        maskFlag = mask;
    }
    if ((animatorHub = instance->GetComponent<AnimatorHub>())) animatorHub->SetSpeed(0);
}

void ParticleSystemDriver::PrepareParticleSystem(float duration) {
    if (particleSystem) particleSystem->duration = std::max(particleSystem->duration, duration);
}

void ParticleSystemDriver::Attach(const Ref<Transform>& parent, Vector3 offset) {
    if (!parent || !instance || (!playable && !particleSystem)) return;
    instance->transform->SetParent(parent, false);
    instance->transform->localPosition(offset);
    instance->transform->localScale(Vector3::one);
    playable ? playable->Stop() : particleSystem->Stop();
    Dravo::Script::Utility::SetLayer(instance, parent->object->layer);
}

void ParticleSystemDriver::Attach(const Node& source, const Node& dest, int index) {
    if (config) {
        config->Initialize(index == 0, nullptr);
        config->Tweak(source, dest);
    } else if (config_new) {
        config_new->Initialize(index, source);
        config_new->Tweak(source, dest, false);
    }
}

void ParticleSystemDriver::Attach(const Node& node) {
    if (!instance || !node) return;
    instance->transform->SetParent(node->transform, false);
    TransformInfo{{}, {}, Vector3::one}.ApplyTo(*instance->transform);
    ParticleUtility::ReplaceMeshForNode(instance, node);
}

void ParticleSystemDriver::Play() {
    if (playable) playable->Play();
    else if (particleSystem) particleSystem->Play();
    if (animatorHub) animatorHub->SetSpeed(1);
}

void ParticleSystemDriver::Simulate(float time, float duration) {
    if (!particleSystem || !authoringPreview) return;
    constexpr float LongestStep = 0.2f, ShortestStep = 1 / 240.f;
    if (!particleSystem->isPlaying()) PrepareParticleSystem(duration);
    const float step = time - particleSystem->time();
    if (step < 0 || step > LongestStep) ResetSimulation(time);
    else if (step > ShortestStep) particleSystem->Simulate(step, true, false, step > std::max(0.1f, 2 * Time::fixedStep()));
}

void ParticleSystemDriver::ResetSimulation(float time) {
    constexpr float ExactTail = 2 / 3.f;  // only so much is worth fixed steps
    if (!particleSystem) return;
    if (time < ExactTail) return particleSystem->Simulate(time, true, true, true);
    particleSystem->Simulate(time - ExactTail, true, true, false);
    particleSystem->Simulate(ExactTail, true, false, true);
}

void ParticleSystemDriver::Clear() {
    if (playable) playable->Stop();
    else if (particleSystem) {
        particleSystem->Stop();
        particleSystem->Clear();
    }
}

void ParticleSystemDriver::Destroy() {
    if (instance) {
        if (playable) playable->Stop();  // or it would play on in the pool
        if (config_new) config_new->Reset();
        for (auto& renderer : rendererList)
            if (maskFlag >= 0 && renderer && renderer->sharedMaterial()) CardUtility::ClearStencil({renderer->material()});
    }
    maskFlag = NoMask;
    instance = nullptr;
    GiveBackEffect(objectInfo);
}

// ---- with a memory of stencils -------------------------------------------------------------------------------------------------

bool ParticleSystemStencilDriver::IsMaterialSupportStencil(const Ref<Material>& material) {
    return material && material->HasProperty(StencilParameter::StencilID_Name) &&
           material->HasProperty(StencilParameter::CompareFunction_Name) && material->HasProperty(StencilParameter::StencilOp_Name);
}

void ParticleSystemStencilDriver::InitStencilData() {
    ClearStencilData();
    if (!instance) return;
    for (auto& renderer : instance->GetComponentsInChildren<Renderer>()) {
        auto& memory = rendererStencilSet[renderer] = {renderer, {}};
        for (auto& material : renderer->sharedMaterials) {
            if (!IsMaterialSupportStencil(material)) memory.stencilParameters.Add({});
            else
                memory.stencilParameters.Add({true, material->GetInt(StencilParameter::StencilID_Name),
                                              material->GetInt(StencilParameter::CompareFunction_Name),
                                              material->GetInt(StencilParameter::StencilOp_Name)});
        }
    }
}

void ParticleSystemStencilDriver::ClearStencilData() {
    for (auto& [renderer, memory] : std::exchange(rendererStencilSet, {})) memory.Clear();
}

void ParticleSystemStencilDriver::SetStencil(int stencilID, int compareFunction, int stencilOp) {
    for (auto& [renderer, memory] : rendererStencilSet) memory.SetStencil(stencilID, compareFunction, stencilOp);
}

void ParticleSystemStencilDriver::Clear() {
    ClearStencilData();
    ParticleSystemDriver::Clear();
}

void ParticleSystemStencilDriver::Destroy() {
    ClearStencilData();
    ParticleSystemDriver::Destroy();
}

// ---- effects on their own ------------------------------------------------------------------------------------------------------

Ref<ParticleExtraDriver> ParticleExtraDriver::Instance() {
    static Ref<ParticleExtraDriver> instance;
    if (instance) return instance;
    auto holder = Find(DriverName);
    if (!holder) holder = CreateObject(DriverName);
    KeepAcrossScenes(holder);
    return instance = holder->NeedComponent<ParticleExtraDriver>();
}

bool ParticleExtraDriver::PlayParticle(const Ref<Template>& prefab, float duration, const ParticleSystemDriver::Node& source,
                                       const ParticleSystemDriver::Node& dest, int index) {
    const auto copy = TakeEffect(prefab);
    if (!copy) {
        LogError("获取对象失败" + (prefab ? prefab->name() : ""));
        return false;
    }
    playingObjectList.Add({copy, duration});
    if (auto director = copy->gameObject->GetComponent<TimelineDirector>()) director->Play();
    else if (auto particles = copy->gameObject->GetComponent<ParticleSystem>()) {
        particles->Stop();
        particles->Play();
    }
    if (auto config = copy->gameObject->GetComponent<SkillEffectConfig>()) {
        config->Reset();
        config->Initialize(index, source);
        config->Tweak(source, dest, false);
    }
    return false;
}

bool ParticleExtraDriver::ParticleInfo::Tick(float deltaTime) {
    if (objectInfo && (countTime += deltaTime) >= duration) GiveBackEffect(objectInfo);
    return !objectInfo;
}

void ParticleExtraDriver::Update() {
    for (int i = 0; i < playingObjectList.count(); ++i)
        if (playingObjectList[i].Tick(Time::frameTime())) return playingObjectList.RemoveAt(i);
}
