#pragma once
#include "framework/world/meshes/ModelSystems.h"

struct GpuAnimMeshComponent {
    Ref<Transform> transform;
    Ref<Mesh> mesh;
    List<Ref<Material>> materials;
    int layer = 0;
};

// Plays the baked states of a model. It steps itself and tells its renderers, or, where the world has the two model systems when it
// wakes, registers with those, which then draw it instead.
class GpuAnimatorBehaviour : public Component {
public:
    int totalNbrOfFrames = 0;
    List<GpuAnimationData> animations;
    List<std::string> stateNames;  // "Attack" and "Dead" have a meaning
    GpuAnimatorStateComponent gpuAnimatorState;
    GpuAnimatorControl animControl;
    int animatorDataGuid = 0;  // models of one name share their clips
    List<GpuAnimMeshComponent> meshComponents;
    Vector4 animationStateParam;
    Entity entity;  // Null while it steps itself
    List<Entity> renderEntities, transformAccessEntities;

    void SetAnimatorState(int id);
    void SetAttackLoopInterval(bool useLoopInterval, float attackInterval);
    float speedFactor() const { return animControl.speedFactor; }
    void speedFactor(float v);

    // These reach the renderers with the next step.
    void SetDissolve(float dissolve);
    void SetRenderPropertiesFloat(const std::string& propertie, float value) { propertyBlock.SetFloat(propertie, value); }
    void SetRenderPropertiesColor(const std::string& propertie, Color color) { propertyBlock.SetColor(propertie, color); }

    void StartUpdate();
    void StopUpdate() { StopRoutine(std::exchange(updateCoroutine, nullptr)); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    GpuAnimatorStep Step() { return {animations, gpuAnimatorState, animControl}; }
    bool registered() const { return gpuAnimatorSystem && gpuAnimatorSystem->Knows(entity); }
    void Register();
    void EnableEntities(bool on);
    Routine StepEachFrame();
    void ApplyBlock();
    void UseMaterials(const List<List<Ref<Material>>>& materials);

    PropertyBlock propertyBlock;
    List<Ref<MeshRenderer>> renders;
    List<List<Ref<Material>>> cacheECSMats, cacheModifiedMats;  // for each renderer: its own, and their dissolving copies
    bool hasReplaceMatByCopy = false, needDelayRefreshOnce = false;
    Ref<ModelAnimatorSystem> gpuAnimatorSystem;
    Ref<ModelMeshSystem> skinMeshSystem;
    IndexAndCount clips_;
    RoutineHandle updateCoroutine;
};
