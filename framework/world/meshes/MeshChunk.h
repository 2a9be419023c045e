#pragma once
#include "engine/draw/assets/material.h"
#include "engine/draw/assets/mesh.h"
#include "framework/world/Chunk.h"

// Entities that are drawn with one mesh and the same materials.
class MeshChunk : public TransformChunk {
public:
    List<Matrix4> localToWorldArr;
    List<Bounds> localBoundArr;
    bool noTransform = false;  // its matrices don't come from the scene
    struct {
        Ref<Mesh> mesh;
        List<Ref<Material>> material;
        int layer = 0;
    } rendererSharedComponent;

    void ReadTransforms();

protected:
    void RemoveAtSwapBack(int index) override;
    void SetCapacity(int newCapacity) override;
};

class SkinMeshChunk : public MeshChunk {
public:
    List<Entity> animatorEntityArr;  // whose pose each follows

private:
    void RemoveAtSwapBack(int index) override;
    void SetCapacity(int newCapacity) override;
};

// Lengths are in pixels.
struct GpuSpriteRenderData {
    Color color;
    Vector2Int flip;
    int drawMode = 0, sortingLayerID = 0, orderInLayer = 0;
    int spriteTextureWidth = 1, spriteTextureHeight = 1;
    float spriteRectWidth = 0, spriteRectHeight = 0, spriteRectxMin = 0, spriteRectyMin = 0;
    float spritePixelsPerUnit = 100;
    Vector2 spritePivot;
    Vector2 tileSize;           // in tiles
    Vector4 spriteTextureRect;  // x, y, width, height
    Vector4 animationSpeed;
};

class SpriteMeshChunk : public MeshChunk {
public:
    const Ref<Material> material;
    int64_t key = 0;  // whose sprites it holds
    List<GpuSpriteRenderData> spriteRenderDataArr;

    SpriteMeshChunk();
    static Ref<Mesh> Quad();  // from (0, 0) to (1, 1)

private:
    void RemoveAtSwapBack(int index) override;
    void SetCapacity(int newCapacity) override;
};
