#pragma once
#include "engine/draw/assets/material.h"
#include "engine/draw/assets/mesh.h"

namespace engine {

class DrawList;

// What can be seen of an object. Bounds are exact at any time: also inactive, disabled, never drawn.
class Renderer : public Component {
public:
    List<Ref<Material>> sharedMaterials;  // what is on the renderer: assets, or its own copies once made
    std::string sortingLayerName = "Default";
    int sortingOrder = 0;
    bool castShadows = true, receiveShadows = true;
    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    int lightmapId = 0;  // of the picture that was meant: another in its place doesn't count. 0: any does

    Ref<Material> material() const;  // the renderer's own copy; the first read makes it
    void material(Ref<Material> v) { sharedMaterial(std::move(v)); }
    List<Ref<Material>> materials() const;  // own copies of all; write the list back to change a slot
    void materials(List<Ref<Material>> v) { sharedMaterials = std::move(v); }
    Ref<Material> sharedMaterial() const { return sharedMaterials.empty() ? nullptr : sharedMaterials[0]; }  // without copying
    void sharedMaterial(Ref<Material> v);

    void GetPropertyBlock(PropertyBlock& block) const { block = propertyBlock(); }
    void SetPropertyBlock(const PropertyBlock& block);  // an empty one clears it
    const PropertyBlock& propertyBlock() const;

    virtual Bounds bounds() const;  // in the world, from the local ones and the transform as they are now
    virtual Bounds localBounds() const { return {}; }
    bool isVisible() const;  // some camera has its bounds in view
    int sortingLayerID() const;
    void sortingLayerID(int id);

    virtual void Draw(DrawList&) {}                     // adds what is to be seen now
    virtual bool showsMeshes() const { return false; }  // only those cast and receive shadows

    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override;
    static List<Ref<Renderer>> Active();  // all that are switched on, oldest first

private:
    Ref<Material> OwnCopy(size_t slot);
    std::unique_ptr<PropertyBlock> block_;  // few have one
    List<Ref<Material>> own_;
};

class MeshRenderer : public Renderer {
public:
    Bounds localBounds() const override;  // of the mesh filter's mesh
    void Draw(DrawList&) override;
    bool showsMeshes() const override { return true; }
};

// A mesh that bones and blend shapes bend.
class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Mesh> sharedMesh;
    List<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    List<float> blendShapeWeights;  // in per cent; grows when one is set

    float GetBlendShapeWeight(int shape) const;  // not clamped
    void SetBlendShapeWeight(int shape, float weight);
    void BakeMesh(Ref<Mesh> into) const;  // the present pose, relative to place and turn, the scale in it

    Bounds bounds() const override;  // follows the bones
    Bounds localBounds() const override;
    void Draw(DrawList&) override;
    bool showsMeshes() const override { return true; }

private:
    Ref<Mesh> pose_;
};

// A number for each sorting layer, in drawing order. Unknown names join in front of all others.
int SortingLayer(const std::string& name);

}
