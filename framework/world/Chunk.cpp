#include "framework/world/Chunk.h"

const Entity Entity::Null;

DESCRIBE(Entity) {
    FIELDS(index, version)
    GETTER(Null, [] { return Entity::Null; })
    METHOD(__eq, [](Entity a, Entity b) { return a == b; })
}

Entity EntityIndexer::CreateEntity(int arrayIndex, int chunkIndex, Archetype archetype) {
    if (m_NextFreeEntityIndex < 0) {
        m_Entities.Add({arrayIndex, 1, chunkIndex, archetype});
        return {m_Entities.count() - 1, 1};
    }
    EntityItem& item = m_Entities[size_t(m_NextFreeEntityIndex)];
    const Entity entity{std::exchange(m_NextFreeEntityIndex, item.arrayIndex), item.version < lastVersion_ ? item.version + 1 : 1};
    item = {arrayIndex, entity.version, chunkIndex, archetype};
    return entity;
}

void EntityIndexer::DestroyEntity(Entity entity) {
    EntityItem& item = m_Entities[size_t(entity.index)];
    item.arrayIndex = std::exchange(m_NextFreeEntityIndex, entity.index);
    ++item.version;
}

// Scripts can make up a handle, also one with the version of a free slot.
bool EntityIndexer::IsValid(Entity entity) const {
    return size_t(entity.index) < m_Entities.size() && GetItem(entity).version == entity.version && entity.version % 2;
}

Entity Chunk::Add(EntityIndexer& indexer, int chunkIndex, Archetype archetype) {
    currentJobHandle.Wait();
    if (count == capacity) SetCapacity(std::max(leastCapacity_, 2 * capacity));
    const Entity entity = entities[size_t(count)] = indexer.CreateEntity(count, chunkIndex, archetype);
    Push();
    return entity;
}

void Chunk::Remove(EntityIndexer& indexer, Entity entity) {
    currentJobHandle.Wait();
    const int index = indexer.GetItem(entity).arrayIndex;
    indexer.UpdateIndex(entities[size_t(count - 1)], index);
    indexer.DestroyEntity(entity);
    RemoveAtSwapBack(index);
}

void Chunk::RemoveAtSwapBack(int index) { ArrayExtensions::RemoveAtSwapBack(index, count--, entities); }
void Chunk::SetCapacity(int newCapacity) { ArrayExtensions::ResizeArray(capacity = newCapacity, entities); }

void TransformChunk::Push() {
    transformAccessArray->Add({});
    Chunk::Push();
}

void TransformChunk::RemoveAtSwapBack(int index) {
    transformAccessArray->RemoveAtSwapBack(index);
    Chunk::RemoveAtSwapBack(index);
}

Entity TransformAccessChunk::AddTransformEntity(Ref<Transform> transform) {
    const Entity entity = Add(indexer);
    transformAccessArray->Set(count - 1, transform);
    return entity;
}

void TransformAccessChunk::DestroyTransformEntity(Entity entity) {
    if (indexer.IsValid(entity)) Remove(indexer, entity);
}
