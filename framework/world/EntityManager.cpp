#include "framework/world/EntityManager.h"

DESCRIBE(EntityManager, Object) {
    METHODS(CreateGpuAnimatorEntity, CreateSkinMeshChunkIndex, CreateSkinMeshEntity, UpdateSkinMeshEntityData, CreateSpriteChunkIndex,
            CreateSpriteEntity, UpdateSpriteMeshEntityData, DestoryEntity, Dispose)
    OVERLOAD(UpdateGpuAnimatorEntityData, void(Entity, GpuAnimatorStateComponent, IndexAndCount, GpuAnimatorControl))
    OVERLOAD(UpdateGpuAnimatorEntityData, void(Entity, GpuAnimatorStateComponent, GpuAnimatorControl))
}

std::optional<EntityItem> EntityManager::Find(Entity entity, Archetype archetype) const {
    if (!entityIndexer.IsValid(entity) || entityIndexer.GetItem(entity).archetype != archetype) return {};
    return entityIndexer.GetItem(entity);
}

Entity EntityManager::CreateGpuAnimatorEntity(int hash, const List<GpuAnimationData>& shareGpuAnimationData,
                                              GpuAnimatorStateComponent state, GpuAnimatorControl animControl) {
    CompleteJobs();
    const IndexAndCount clips = animationChunk->gpuAnimationDataArray.GetOrCreateElement(hash, shareGpuAnimationData);  // may refuse
    const Entity entity = animationChunk->Add(entityIndexer);
    UpdateGpuAnimatorEntityData(entity, state, clips, animControl);
    return entity;
}

void EntityManager::UpdateGpuAnimatorEntityData(Entity entity, GpuAnimatorStateComponent state, IndexAndCount clips,
                                                GpuAnimatorControl animControl) {
    auto item = Find(entity, Archetype::Animator);
    if (!item) return;
    UpdateGpuAnimatorEntityData(entity, state, animControl);
    animationChunk->shaderParamArr[item->arrayIndex] = {};
    animationChunk->animationDataIndexArr[item->arrayIndex] = clips;
}

void EntityManager::UpdateGpuAnimatorEntityData(Entity entity, GpuAnimatorStateComponent state, GpuAnimatorControl animControl) {
    auto item = Find(entity, Archetype::Animator);
    if (!item) return;
    CompleteJobs();
    animationChunk->animationStateArr[item->arrayIndex] = state;
    animationChunk->animatorControlArr[item->arrayIndex] = animControl;
}

int EntityManager::CreateSkinMeshChunkIndex(int hash, Ref<Mesh> mesh, const List<Ref<Material>>& materials, int layer) {
    auto [entry, isNew] = skinMeshToChunkIndex.try_emplace(hash, skinMeshChunkList.count());
    if (isNew) skinMeshChunkList.emplace_back(std::make_unique<SkinMeshChunk>())->rendererSharedComponent = {mesh, materials, layer};
    return entry->second;
}

Entity EntityManager::CreateSkinMeshEntity(int hash, Entity animator, Ref<Transform> t, Ref<Mesh> mesh,
                                           const List<Ref<Material>>& materials, int layer) {
    const Bounds bounds = mesh->bounds();
    const int chunk = CreateSkinMeshChunkIndex(hash, mesh, materials, layer);
    const Entity entity = skinMeshChunkList[chunk]->Add(entityIndexer, chunk, Archetype::SkinMesh);
    UpdateSkinMeshEntityData(entity, animator, t, bounds);
    return entity;
}

void EntityManager::UpdateSkinMeshEntityData(Entity entity, Entity animator, Ref<Transform> t, Bounds localBound) {
    auto item = Find(entity, Archetype::SkinMesh);
    if (!item) return;
    SkinMeshChunk& chunk = *skinMeshChunkList[item->chunkIndex];
    chunk.animatorEntityArr[item->arrayIndex] = animator;
    chunk.localBoundArr[item->arrayIndex] = localBound;
    chunk.transformAccessArray->Set(item->arrayIndex, t);
}

int EntityManager::CreateSpriteChunkIndex(int64_t instanceID, Ref<Texture> tex) {
    auto [entry, isNew] = spriteMeshToChunkIndex.try_emplace(instanceID, spriteMeshChunkList.count());
    if (isNew && emptied_.empty()) spriteMeshChunkList.push_back(std::make_unique<SpriteMeshChunk>());
    else if (isNew) {
        entry->second = emptied_.extract(emptied_.begin()).value();
        spriteMeshToChunkIndex.erase(spriteMeshChunkList[entry->second]->key);
    }
    SpriteMeshChunk& chunk = *spriteMeshChunkList[entry->second];
    chunk.key = instanceID;
    chunk.material->mainTexture(tex);  // a known one may show another by now
    return entry->second;
}

Entity EntityManager::CreateSpriteEntity(Ref<Transform> t, Ref<Material> material, Ref<Texture> tex,
                                         const GpuSpriteRenderData& spriteData) {
    const int chunk = CreateSpriteChunkIndex(int64_t(material.id()) << 32 | t->instanceId(), tex);
    emptied_.erase(chunk);
    const Entity entity = spriteMeshChunkList[chunk]->Add(entityIndexer, chunk, Archetype::Sprite);
    UpdateSpriteMeshEntityData(entity, t, spriteData);
    return entity;
}

void EntityManager::UpdateSpriteMeshEntityData(Entity entity, Ref<Transform> t, const GpuSpriteRenderData& spriteData) {
    auto item = Find(entity, Archetype::Sprite);
    if (!item) return;
    SpriteMeshChunk& chunk = *spriteMeshChunkList[item->chunkIndex];
    chunk.spriteRenderDataArr[item->arrayIndex] = spriteData;
    chunk.transformAccessArray->Set(item->arrayIndex, t);
}

void EntityManager::DestoryEntity(Entity entity) {
    if (!entityIndexer.IsValid(entity)) return;
    const EntityItem item = entityIndexer.GetItem(entity);
    switch (item.archetype) {
    case Archetype::Animator: return animationChunk->Remove(entityIndexer, entity);
    case Archetype::SkinMesh: return skinMeshChunkList[item.chunkIndex]->Remove(entityIndexer, entity);
    case Archetype::Sprite:
        spriteMeshChunkList[item.chunkIndex]->Remove(entityIndexer, entity);
        if (!spriteMeshChunkList[item.chunkIndex]->count) emptied_.insert(item.chunkIndex);
    }
}

void EntityManager::Dispose() {
    entityIndexer.Clear();
    animationChunk = std::make_unique<GpuAnimatorChunk>();
    skinMeshToChunkIndex.clear();
    skinMeshChunkList.clear();
    spriteMeshToChunkIndex.clear();
    spriteMeshChunkList.clear();
    emptied_.clear();
}
