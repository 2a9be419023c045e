#pragma once
#include "engine/data/jobs.h"
#include "engine/data/transform-array.h"
#include <climits>

using namespace engine;

// A handle that stays true to its element wherever that moves, and finds nothing once it is gone.
struct Entity {
    int index = 0, version = 0;
    static const Entity Null;
    bool operator==(const Entity&) const = default;
};

enum class Archetype : int16_t { Animator, SkinMesh, Sprite };

struct EntityItem {
    int arrayIndex;  // in its chunk; of a free slot, the next free one
    int version;     // odd while it lives
    int chunkIndex;
    Archetype archetype;
};

// Where the element of each handle is now. Slots are used again, under a higher version.
class EntityIndexer {
public:
    explicit EntityIndexer(int lastVersion = INT_MAX - 2) : lastVersion_(lastVersion) {}  // after it they start again at 1

    Entity CreateEntity(int arrayIndex, int chunkIndex = 0, Archetype archetype = {});
    void DestroyEntity(Entity entity);
    bool IsValid(Entity entity) const;
    EntityItem GetItem(Entity entity) const { return m_Entities[size_t(entity.index)]; }
    void UpdateIndex(Entity entity, int newArrayIndex) { m_Entities[size_t(entity.index)].arrayIndex = newArrayIndex; }
    void Clear() {
        m_Entities = {};
        m_NextFreeEntityIndex = -1;
    }

private:
    List<EntityItem> m_Entities;
    int m_NextFreeEntityIndex = -1;
    int lastVersion_;
};

namespace ArrayExtensions {

void RemoveAtSwapBack(int index, int count, auto&... arrays) {
    ((arrays[size_t(index)] = std::exchange(arrays[size_t(count - 1)], {})), ...);
}
void ResizeArray(int capacity, auto&... arrays) { (arrays.resize(size_t(capacity)), ...); }

}

// Parallel arrays with one element for each entity, without holes: the last element moves into a place that becomes free.
class Chunk {
public:
    List<Entity> entities;
    int count = 0, capacity = 0;
    Jobs::Handle currentJobHandle;  // that works on the arrays

    virtual ~Chunk() = default;
    Entity Add(EntityIndexer& indexer, int chunkIndex = 0, Archetype archetype = {});  // its element is the last one
    void Remove(EntityIndexer& indexer, Entity entity);                                // a valid one of this chunk

protected:
    explicit Chunk(int leastCapacity = 8) : leastCapacity_(leastCapacity) {}
    virtual void Push() { ++count; }
    virtual void RemoveAtSwapBack(int index);
    virtual void SetCapacity(int newCapacity);

private:
    int leastCapacity_;
};

// One whose elements each belong to a transform of the scene.
class TransformChunk : public Chunk {
public:
    const Ref<TransformArray> transformAccessArray = New<TransformArray>();

protected:
    using Chunk::Chunk;
    void Push() override;
    void RemoveAtSwapBack(int index) override;
};

// A registry of transforms, for reading all their matrices at once.
class TransformAccessChunk : public TransformChunk {
public:
    using TransformAccessEntity = Entity;
    EntityIndexer indexer;

    TransformAccessChunk() : TransformChunk(64) {}
    TransformAccessEntity AddTransformEntity(Ref<Transform> transform);
    void DestroyTransformEntity(TransformAccessEntity entity);
};
