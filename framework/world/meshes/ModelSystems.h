#pragma once
#include "engine/draw/immediate.h"
#include "framework/world/World.h"
#include "framework/world/meshes/GpuAnimation.h"

// Once a script has created both of these systems, new GpuAnimatorBehaviours leave their work to them: all models of a kind are then
// one draw. Each has entities of its own, apart from the world's.

class ModelAnimatorSystem : public SystemBase {
public:
    IndexAndCount StoreClips(int hash, const List<GpuAnimationData>& clips);  // throws Error
    Entity CreateEntity(GpuAnimatorStateComponent state, GpuAnimatorControl control);
    bool Knows(Entity entity) const { return indexer_.IsValid(entity); }
    void DestroyEntity(Entity entity);
    void SetClips(Entity entity, IndexAndCount clips);  // without any it stands still
    void SetState(Entity entity, GpuAnimatorStateComponent state);
    void SetControl(Entity entity, GpuAnimatorControl control);
    void TakeProgress(Entity entity, GpuAnimatorStateComponent& state, GpuAnimatorControl& control);  // what its steps have changed
    Vector4 ShaderParam(Entity entity);

    bool needsView() const override { return false; }
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;
    void OnSystemDestroy() override;

private:
    std::optional<size_t> Element(Entity entity);  // which no job works on any more

    EntityIndexer indexer_;
    std::unique_ptr<GpuAnimatorChunk> chunk_ = std::make_unique<GpuAnimatorChunk>();
};

class ModelMeshSystem : public SystemBase {
public:
    struct RenderEntity {
        Ref<Mesh> mesh;
        int subMesh = 0;
        Ref<Material> material;
        int layer = 0;
        Entity transform;  // in the registry
        Bounds bounds;
        Entity parent;  // its animator
        bool enabled = false;
        Matrix4 localToWorld = Matrix4::TRS({}, {}, Vector3::zero);  // its last row is the animator's shader vector
        bool mirrored() const {
            return Vector3::Dot(Vector3::Cross(localToWorld.column(0), localToWorld.column(1)), localToWorld.column(2)) < 0;
        }
    };

    std::unique_ptr<TransformAccessChunk> transforms = std::make_unique<TransformAccessChunk>();

    Entity CreateEntity(RenderEntity record);
    void DestroyEntity(Entity entity);
    RenderEntity* Find(Entity entity);

    RunAfterAttribute RunAfter() const override;
    void OnSystemEnable() override;
    bool needsView() const override { return false; }
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;
    void OnSystemDisable() override;
    void OnSystemDestroy() override;

private:
    struct RenderChunk : Chunk {
        List<RenderEntity> records;
        void RemoveAtSwapBack(int index) override;
        void SetCapacity(int newCapacity) override;
    };
    // What is drawn together.
    struct KindOfModel {
        Ref<Mesh> mesh;
        int subMesh;
        Ref<Material> material;
        int layer;
        bool mirrored;
        List<Matrix4> seen;
        bool Holds(const RenderEntity& r) const {
            return mesh == r.mesh && subMesh == r.subMesh && material == r.material && layer == r.layer && mirrored == r.mirrored();
        }
    };
    void MakeBatches(const Camera& camera);

    EntityIndexer indexer_;
    RenderChunk chunk_;
    List<Matrix4> places_;     // of all transforms
    List<KindOfModel> kinds_;  // of the last picture: few, and mostly the same again
    std::optional<BatchGroup> group_;
    List<int> batches_;
};
