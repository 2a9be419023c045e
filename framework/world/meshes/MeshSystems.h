#pragma once
#include "engine/draw/immediate.h"
#include "framework/world/EntityManager.h"
#include "framework/world/World.h"

// Steps the world's animator entities while the frame goes on; nobody waits for it but the sync point.
class GpuAnimatorSystem : public SystemBase {
public:
    static Ref<GpuAnimatorSystem> Instacne;

    GpuAnimatorSystem() { Instacne = Ref(this); }
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;
    void OnSystemDestroy() override;
};

// One that takes matrices from the scene: after the entities are placed, and before they are drawn.
class MatrixSystem : public SystemBase {
public:
    RunAfterAttribute RunAfter() const override;
    List<RunBeforeAttribute> RunBefore() const override;

protected:
    MatrixSystem() = default;
};

class SkinMeshSytem : public MatrixSystem {
public:
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;
};

// Packs all that the shader needs of a sprite into its matrix.
class SpriteMeshSytem : public MatrixSystem {
public:
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;

    // The bits of one cell each. As floats they may be no numbers, so they are only ever copied.
    static uint32_t EncodeColorToFloat(Color color);
    static uint32_t EncodeRectXY(float x, float y);
    static uint32_t EncodeSpriteMetadata(int drawMode, int flipX, int flipY, float width, float height);
    static uint32_t EncodeTileSize(float width, float height);
    static uint32_t EncodeAnimationSpeed(float x, float y, float z, float w);
};

// Draws each chunk of sprites as one batch.
class RenderMeshSystem : public SystemBase {
public:
    int batchCount() const { return m_BatchRenderer ? m_BatchRenderer->batchCount() : 0; }

    void OnSystemEnable() override;
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) override;
    void OnSystemDisable() override;

private:
    struct BatchInstanceData {
        int BatchIndex = 0;  // the group's, plus 1
        Matrix4* MatrixPtr = nullptr;
        int InstanceCount = 0;
    };
    void ResizeBatchData(size_t newSize);
    void RemoveBatch(BatchInstanceData& entry);
    BatchInstanceData CreateNewBatch(const SpriteMeshChunk& chunk);
    void UpdateBatch(BatchInstanceData& entry, const SpriteMeshChunk& chunk);

    std::optional<BatchGroup> m_BatchRenderer;
    Ref<EntityManager> m_EntityManager;
    List<BatchInstanceData> m_BatchData;  // one for each chunk
};
