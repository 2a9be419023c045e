#pragma once
#include "framework/world/meshes/GpuAnimation.h"
#include "framework/world/meshes/MeshChunk.h"

// Makes and destroys the three kinds of entity: animators in one chunk, skinned meshes and sprites in a chunk for each batch.
// A handle that is stale, or of another kind, changes nothing.
class EntityManager : public Object {
public:
    EntityIndexer entityIndexer;
    std::unique_ptr<GpuAnimatorChunk> animationChunk = std::make_unique<GpuAnimatorChunk>();
    List<std::unique_ptr<SkinMeshChunk>> skinMeshChunkList;
    List<std::unique_ptr<SpriteMeshChunk>> spriteMeshChunkList;

    Entity CreateGpuAnimatorEntity(int hash, const List<GpuAnimationData>& shareGpuAnimationData, GpuAnimatorStateComponent state,
                                   GpuAnimatorControl animControl);
    void UpdateGpuAnimatorEntityData(Entity entity, GpuAnimatorStateComponent state, IndexAndCount clips, GpuAnimatorControl animControl);
    void UpdateGpuAnimatorEntityData(Entity entity, GpuAnimatorStateComponent state, GpuAnimatorControl animControl);

    int CreateSkinMeshChunkIndex(int hash, Ref<Mesh> mesh, const List<Ref<Material>>& materials, int layer);
    Entity CreateSkinMeshEntity(int hash, Entity animator, Ref<Transform> t, Ref<Mesh> mesh, const List<Ref<Material>>& materials,
                                int layer);
    void UpdateSkinMeshEntityData(Entity entity, Entity animator, Ref<Transform> t, Bounds localBound);

    int CreateSpriteChunkIndex(int64_t instanceID, Ref<Texture> tex);
    Entity CreateSpriteEntity(Ref<Transform> t, Ref<Material> material, Ref<Texture> tex, const GpuSpriteRenderData& spriteData);
    void UpdateSpriteMeshEntityData(Entity entity, Ref<Transform> t, const GpuSpriteRenderData& spriteData);

    void DestoryEntity(Entity entity);
    void CompleteJobs() { animationChunk->currentJobHandle.Wait(); }
    void Dispose();

private:
    std::optional<EntityItem> Find(Entity entity, Archetype archetype) const;
    std::unordered_map<int, int> skinMeshToChunkIndex;
    std::unordered_map<int64_t, int> spriteMeshToChunkIndex;
    std::set<int> emptied_;  // chunks that the next new sprites take over
};
