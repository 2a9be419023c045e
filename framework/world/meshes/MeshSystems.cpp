#include "framework/world/meshes/MeshSystems.h"
#include "engine/core/begins-anew.h"
#include "framework/world/crowd/LuaEntityTransformUpdate.h"

DESCRIBE(GpuAnimatorSystem, SystemBase) { STATICS(Instacne) }
DESCRIBE(SkinMeshSytem, SystemBase) {}
DESCRIBE(SpriteMeshSytem, SystemBase) {
    METHODS(EncodeColorToFloat, EncodeRectXY, EncodeSpriteMetadata, EncodeTileSize, EncodeAnimationSpeed)
}
DESCRIBE(RenderMeshSystem, SystemBase) { VIEWS(batchCount) }

Ref<GpuAnimatorSystem> GpuAnimatorSystem::Instacne;
static const BeginsAnew theAnimators(GpuAnimatorSystem::Instacne);

Jobs::Handle GpuAnimatorSystem::ScheduleUpdate(Jobs::Handle dependsOn) {
    GpuAnimatorChunk& chunk = *GetEntityManager()->animationChunk;
    if (chunk.count == 0) return dependsOn;
    chunk.ScheduleStep();
    if (auto barrier = LuaBarrierSystem::Instance) barrier->AddJobHandle(chunk.currentJobHandle);
    return dependsOn;
}

void GpuAnimatorSystem::OnSystemDestroy() {
    if (Instacne == this) Instacne = nullptr;
}

// ---- matrices ------------------------------------------------------------------------------------------------------------------

RunAfterAttribute MatrixSystem::RunAfter() const { return {&classOf<LuaEntityTransformUpdate>}; }
List<RunBeforeAttribute> MatrixSystem::RunBefore() const { return {RunBeforeAttribute{&classOf<RenderMeshSystem>}}; }

Jobs::Handle SkinMeshSytem::ScheduleUpdate(Jobs::Handle dependsOn) {
    for (auto& chunk : GetEntityManager()->skinMeshChunkList) chunk->ReadTransforms();
    return dependsOn;
}

// What is no number counts as the most.
static uint32_t Scaled(float value, float most, float factor) { return uint32_t((value < 0 ? 0 : value < most ? value : most) * factor); }

uint32_t SpriteMeshSytem::EncodeColorToFloat(Color c) {
    return Scaled(c.r, 1, 255) << 24 | Scaled(c.g, 1, 255) << 16 | Scaled(c.b, 1, 255) << 8 | Scaled(c.a, 1, 255);
}
uint32_t SpriteMeshSytem::EncodeRectXY(float x, float y) { return Scaled(x, 1, 65535) << 16 | Scaled(y, 1, 65535); }
uint32_t SpriteMeshSytem::EncodeSpriteMetadata(int drawMode, int flipX, int flipY, float width, float height) {
    return uint32_t(drawMode << 30 | (flipX & 1) << 29 | (flipY & 1) << 28) | Scaled(width, 1, 16383) << 14 | Scaled(height, 1, 16383);
}
uint32_t SpriteMeshSytem::EncodeTileSize(float width, float height) {
    return Scaled(width, 1000, 100) << 15 | (Scaled(height, 1000, 100) & 0x7fff);
}
uint32_t SpriteMeshSytem::EncodeAnimationSpeed(float x, float y, float z, float w) {
    return Scaled(x, 10, 12.7f) << 24 | Scaled(y, 10, 12.7f) << 16 | Scaled(z, 10, 12.7f) << 8 | Scaled(w, 10, 12.7f);
}

static void SpriteTransformJob(Matrix4& place, const GpuSpriteRenderData& r) {
    using S = SpriteMeshSytem;
    const Vector2 size = Vector2(r.spriteRectWidth, r.spriteRectHeight) / r.spritePixelsPerUnit,
                  pivot = r.spritePivot / r.spritePixelsPerUnit;
    place = place * Matrix4::TRS({-pivot.x, -pivot.y, 0}, {}, {size.x, size.y, 1});

    auto Put = [&](int row, int column, uint32_t bits) { std::memcpy(&place(row, column), &bits, sizeof bits); };
    const float width = float(r.spriteTextureWidth), height = float(r.spriteTextureHeight);
    const Vector4 &cut = r.spriteTextureRect, &speed = r.animationSpeed;
    Put(2, 2, S::EncodeRectXY(cut.x / width, cut.y / height));
    Put(3, 0, S::EncodeColorToFloat(r.color));
    Put(3, 1, S::EncodeSpriteMetadata(r.drawMode, r.flip.x, r.flip.y, cut.z / width, cut.w / height));
    Put(3, 2, S::EncodeTileSize(r.tileSize.x, r.tileSize.y));
    Put(3, 3, S::EncodeAnimationSpeed(speed.x, speed.y, speed.z, speed.w));
}

// Most chunks hold one sprite, so the workers share out the chunks.
Jobs::Handle SpriteMeshSytem::ScheduleUpdate(Jobs::Handle dependsOn) {
    constexpr int Batch = 512;
    auto& chunks = GetEntityManager()->spriteMeshChunkList;
    for (auto& chunk : chunks) chunk->ReadTransforms();
    World::InBatches(chunks.count(), Batch, [&](int begin, int end) {
        for (auto& chunk : std::span(chunks).subspan(size_t(begin), size_t(end - begin)))
            for (int i = 0; i < chunk->count && !chunk->noTransform; ++i)
                SpriteTransformJob(chunk->localToWorldArr[i], chunk->spriteRenderDataArr[i]);
    });
    return dependsOn;
}

// ---- drawing -------------------------------------------------------------------------------------------------------------------

void RenderMeshSystem::OnSystemEnable() {
    m_EntityManager = GetEntityManager();
    m_BatchRenderer.emplace();
    m_BatchData.clear();
}

void RenderMeshSystem::OnSystemDisable() {
    m_BatchData.clear();
    m_BatchRenderer.reset();
}

Jobs::Handle RenderMeshSystem::ScheduleUpdate(Jobs::Handle dependsOn) {
    if (!m_BatchRenderer) return dependsOn;
    dependsOn.Wait();
    auto& chunks = m_EntityManager->spriteMeshChunkList;
    ResizeBatchData(chunks.size());
    for (size_t i = 0; i < chunks.size(); ++i) UpdateBatch(m_BatchData[i], *chunks[i]);
    return dependsOn;
}

void RenderMeshSystem::ResizeBatchData(size_t newSize) {
    for (size_t i = newSize; i < m_BatchData.size(); ++i) RemoveBatch(m_BatchData[i]);
    m_BatchData.resize(newSize);
}

void RenderMeshSystem::RemoveBatch(BatchInstanceData& entry) {
    if (entry.BatchIndex) m_BatchRenderer->RemoveBatch(entry.BatchIndex - 1);
    entry = {};
}

RenderMeshSystem::BatchInstanceData RenderMeshSystem::CreateNewBatch(const SpriteMeshChunk& chunk) {
    constexpr float Everywhere = 16738;
    const int index =
        m_BatchRenderer->AddBatch(SpriteMeshChunk::Quad(), 0, chunk.material, 0, {{}, Vector3::one * Everywhere}, chunk.count);
    return {index + 1, m_BatchRenderer->Matrices(index).data(), chunk.count};
}

void RenderMeshSystem::UpdateBatch(BatchInstanceData& entry, const SpriteMeshChunk& chunk) {
    if (chunk.count != entry.InstanceCount) {
        RemoveBatch(entry);
        if (chunk.count) entry = CreateNewBatch(chunk);
    }
    std::copy_n(chunk.localToWorldArr.begin(), chunk.count, entry.MatrixPtr);
}
