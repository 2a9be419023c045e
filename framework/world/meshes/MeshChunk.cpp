#include "framework/world/meshes/MeshChunk.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/immediate.h"

DESCRIBE(GpuSpriteRenderData) {
    FIELDS(color, flip, drawMode, sortingLayerID, orderInLayer, spriteTextureWidth, spriteTextureHeight, spriteRectWidth, spriteRectHeight,
           spriteRectxMin, spriteRectyMin, spritePixelsPerUnit, spritePivot, tileSize, spriteTextureRect, animationSpeed)
}

void MeshChunk::ReadTransforms() {
    if (!noTransform) transformAccessArray->ReadMatrices(localToWorldArr);
}

void MeshChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, localToWorldArr, localBoundArr);
    TransformChunk::RemoveAtSwapBack(index);
}

void MeshChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, localToWorldArr, localBoundArr);
    TransformChunk::SetCapacity(newCapacity);
}

void SkinMeshChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, animatorEntityArr);
    MeshChunk::RemoveAtSwapBack(index);
}

void SkinMeshChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, animatorEntityArr);
    MeshChunk::SetCapacity(newCapacity);
}

SpriteMeshChunk::SpriteMeshChunk() : material(Material::Create(Shader::Declare(BatchGroup::PackedSprites))) {}

static Ref<Mesh> spriteQuad;
static const BeginsAnew theQuad(spriteQuad);

Ref<Mesh> SpriteMeshChunk::Quad() {
    if (spriteQuad) return spriteQuad;
    spriteQuad = New<Mesh>();
    spriteQuad->name("SpriteQuad");
    spriteQuad->vertices({{1, 1, 0}, {1, 0, 0}, {0, 0, 0}, {0, 1, 0}});
    spriteQuad->uv({{1, 1}, {1, 0}, {0, 0}, {0, 1}});
    spriteQuad->triangles({0, 1, 2, 2, 3, 0});
    return spriteQuad;
}

void SpriteMeshChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, spriteRenderDataArr);
    MeshChunk::RemoveAtSwapBack(index);
}

void SpriteMeshChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, spriteRenderDataArr);
    MeshChunk::SetCapacity(newCapacity);
}
