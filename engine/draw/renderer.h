#pragma once
#include "engine/draw/material.h"
#include "engine/draw/mesh.h"

namespace engine {

struct DrawList;

// What can be seen of an object. Bounds are exact at any time: inactive, disabled, never drawn.
class Renderer : public Component {
public:
    List<Ref<Material>> sharedMaterials;                           // what is on the renderer: assets, or its own copies once made
    std::string sortingLayerName = "Default";
    int sortingOrder = 0;
    bool castShadows = true, receiveShadows = true;
    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0};

    Ref<Material> material();                                      // the renderer's own copy; the first read makes it
    void material(Ref<Material> v) { sharedMaterial(std::move(v)); }
    List<Ref<Material>> materials();                               // own copies of all; write the list back to change a slot
    void materials(List<Ref<Material>> v) { sharedMaterials = std::move(v); }
    Ref<Material> sharedMaterial() const;                          // the first one without copying
    void sharedMaterial(Ref<Material> v);

    void GetPropertyBlock(PropertyBlock& block) const { block = block_; }
    void SetPropertyBlock(const PropertyBlock& block) { block_ = block; }
    PropertyBlock& block() { return block_; }

    Bounds bounds() const;                                         // in the world, from the local ones and the transform as they are now
    virtual Bounds localBounds() const = 0;
    bool isVisible() const { return visible_; }                    // as of the last frame
    int sortingLayerID() const;
    void sortingLayerID(int id);

    virtual void Draw(DrawList&) {}                                // adds what is to be seen now

private:
    friend void UpdateVisibility();
    void OwnCopy(size_t slot);
    PropertyBlock block_;
    List<Ref<Material>> own_;
    bool visible_ = false;
};

class MeshRenderer : public Renderer {
public:
    Bounds localBounds() const override;                           // of the mesh filter's mesh
    void Draw(DrawList&) override;
};

// A mesh that bones and blend shapes bend.
class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Mesh> sharedMesh;
    List<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    bool updateWhenOffscreen = false;

    float GetBlendShapeWeight(int shape) const;                    // in per cent, not clamped
    void SetBlendShapeWeight(int shape, float weight);
    void BakeMesh(Ref<Mesh> into);                                 // the present pose, relative to place and turn, the scale in it

    Bounds localBounds() const override;
    void Draw(DrawList&) override;

private:
    List<float> weights_;
    Ref<Mesh> pose_;
};

// The visibility pass, once a frame after all updates: tells the components of objects that came into view or left it.
void UpdateVisibility();

// Sorting layers in drawing order. Unknown names join at the end.
int SortingLayer(const std::string& name);

}
