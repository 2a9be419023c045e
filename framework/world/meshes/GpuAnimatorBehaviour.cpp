#include "framework/world/meshes/GpuAnimatorBehaviour.h"
#include "engine/core/clock.h"
#include "engine/draw/baked.h"

DESCRIBE(GpuAnimMeshComponent) { FIELDS(transform, mesh, materials, layer) }
DESCRIBE(GpuAnimatorBehaviour, Component) {
    FIELDS(totalNbrOfFrames, animations, stateNames, meshComponents)
    STATE(gpuAnimatorState, animControl, animatorDataGuid, animationStateParam, entity, renderEntities, transformAccessEntities)
    VIEWS(speedFactor)
    METHODS(SetAnimatorState, SetAttackLoopInterval, SetDissolve, SetRenderPropertiesFloat, SetRenderPropertiesColor, StartUpdate,
            StopUpdate)
}

void GpuAnimatorBehaviour::Awake() {
    animControl.animationID = 0;
    animControl.speedFactor = 1;
    animControl.attackLoopInterval = FLT_MAX;
    renders = GetComponentsInChildren<MeshRenderer>();
    if (auto world = World::Instance) {
        gpuAnimatorSystem = As<ModelAnimatorSystem>(world->FindSystem(classOf<ModelAnimatorSystem>));
        skinMeshSystem = As<ModelMeshSystem>(world->FindSystem(classOf<ModelMeshSystem>));
    }
    if (!gpuAnimatorSystem || !skinMeshSystem || !Guarded(name(), [this] { Register(); })) {
        propertyBlock.SetVector(BakedMesh::StateName, animationStateParam);
        ApplyBlock();
    }
    if (std::exchange(hasReplaceMatByCopy, false)) SetDissolve(propertyBlock.GetFloat("_SliceAmount"));  // set while it slept
    for (int i = 0; i < std::min(stateNames.count(), animations.count()); ++i) {
        if (stateNames[i] == "Attack") {
            animations[i].loop = true;
            animControl.attackID = i;
        }
        if (stateNames[i] == "Dead") animations[i].nextStateIndex = -1;
    }
}

void GpuAnimatorBehaviour::OnEnable() {
    if (registered()) return EnableEntities(true);
    if (std::exchange(entity, Entity::Null) != Entity::Null)  // its systems have ended: it shows itself again
        for (auto& renderer : renders)
            if (renderer) renderer->enabled(true);
    StartUpdate();
}

void GpuAnimatorBehaviour::OnDisable() {
    StopUpdate();
    if (registered()) EnableEntities(false);
}

void GpuAnimatorBehaviour::SetAnimatorState(int id) {
    if (!Step().Has(id)) return;
    if (registered()) gpuAnimatorSystem->TakeProgress(entity, gpuAnimatorState, animControl);
    Step().SetAnimatorState(id);
    if (registered()) {
        gpuAnimatorSystem->SetState(entity, gpuAnimatorState);
        gpuAnimatorSystem->SetControl(entity, animControl);
    }
}

void GpuAnimatorBehaviour::SetAttackLoopInterval(bool useLoopInterval, float attackInterval) {
    animControl.useAttackLoopInterval = useLoopInterval;
    animControl.attackLoopInterval = attackInterval;
    SetAnimatorState(useLoopInterval ? animControl.attackID : 0);
}

void GpuAnimatorBehaviour::speedFactor(float v) {
    if (registered()) gpuAnimatorSystem->TakeProgress(entity, gpuAnimatorState, animControl);
    animControl.speedFactor = v;
    if (registered()) gpuAnimatorSystem->SetControl(entity, animControl);
}

// ---- as entities ---------------------------------------------------------------------------------------------------------------

void GpuAnimatorBehaviour::Register() {
    animatorDataGuid = int(std::hash<std::string>()(name()));
    clips_ = gpuAnimatorSystem->StoreClips(animatorDataGuid, animations);
    entity = gpuAnimatorSystem->CreateEntity(gpuAnimatorState, animControl);
    const bool given = !meshComponents.empty();
    for (auto& renderer : renders) {
        auto filter = renderer->GetComponent<MeshFilter>();
        if (!given)
            meshComponents.Add({renderer->transform, filter ? filter->sharedMesh : nullptr, renderer->sharedMaterials, object->layer});
        renderer->enabled(false);
    }
    for (auto& part : meshComponents) {
        const bool drawn = part.mesh && !part.materials.empty();
        transformAccessEntities.Add(drawn ? skinMeshSystem->transforms->AddTransformEntity(part.transform) : Entity::Null);
        for (int i = 0; drawn && i < part.materials.count(); ++i)
            renderEntities.Add(skinMeshSystem->CreateEntity({part.mesh, std::min(i, part.mesh->subMeshCount() - 1), part.materials[i],
                                                             part.layer, transformAccessEntities.Last(), part.mesh->bounds(), entity}));
    }
}

void GpuAnimatorBehaviour::EnableEntities(bool on) {
    gpuAnimatorSystem->SetClips(entity, on ? clips_ : IndexAndCount());
    for (Entity each : renderEntities)
        if (auto* record = skinMeshSystem->Find(each)) record->enabled = on;
}

void GpuAnimatorBehaviour::OnDestroy() {
    if (!registered()) return;
    gpuAnimatorSystem->DestroyEntity(std::exchange(entity, Entity::Null));
    for (Entity each : std::exchange(transformAccessEntities, {})) skinMeshSystem->transforms->DestroyTransformEntity(each);
    for (Entity each : std::exchange(renderEntities, {})) skinMeshSystem->DestroyEntity(each);
}

// ---- by itself -----------------------------------------------------------------------------------------------------------------

void GpuAnimatorBehaviour::StartUpdate() {
    if (!Running(updateCoroutine)) updateCoroutine = StartRoutine(StepEachFrame());
}

Routine GpuAnimatorBehaviour::StepEachFrame() {
    while (true) {
        const auto vector = Step().Update(Time::frameTime());
        if (vector && vector->z != std::exchange(animationStateParam, *vector).z) propertyBlock.SetVector(BakedMesh::StateName, *vector);
        if (std::exchange(needDelayRefreshOnce, false) || vector || hasReplaceMatByCopy) ApplyBlock();
        co_await NextFrame();
    }
}

void GpuAnimatorBehaviour::ApplyBlock() {
    for (auto& renderer : renders)
        if (renderer) renderer->SetPropertyBlock(propertyBlock);
}

void GpuAnimatorBehaviour::UseMaterials(const List<List<Ref<Material>>>& materials) {
    for (size_t i = 0; i < renders.size(); ++i)
        if (renders[i]) renders[i]->sharedMaterials = materials[i];
    needDelayRefreshOnce = true;
}

static Ref<Material> DissolvingCopy(Ref<Material> material) {
    if (!material) return {};
    auto copy = material->Copy();
    if (copy->shaderName().find("Shadow") == std::string::npos) copy->EnableKeyword("DISSOLVE_ON");
    return copy;
}

void GpuAnimatorBehaviour::SetDissolve(float dissolve) {
    constexpr float ShadowAlpha = 0.4f;
    for (size_t i = cacheECSMats.size(); i < renders.size(); ++i) {
        cacheECSMats.Add(renders[i]->sharedMaterials);
        cacheModifiedMats.Add({});
        for (auto& material : cacheECSMats[i]) cacheModifiedMats[i].Add(DissolvingCopy(material));
    }
    const bool dissolving = dissolve > 0;
    if (dissolving != std::exchange(hasReplaceMatByCopy, dissolving)) UseMaterials(dissolving ? cacheModifiedMats : cacheECSMats);
    if (!dissolving) dissolve = 0;
    propertyBlock.SetFloat("_SliceAmount", dissolve);
    propertyBlock.SetColor("_Shadow_Color", {0, 0, 0, (1 - dissolve) * ShadowAlpha});
}
