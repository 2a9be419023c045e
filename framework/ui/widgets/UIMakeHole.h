#pragma once
#include "engine/ui/graphic.h"

// Coverings with a hole that shows one element and lets it be touched.
namespace Dravo::UI {
using namespace engine;

// Covers its rectangle but for the one of `arrow`, which must be anchored where this has its pivot.
class UIMakeHole : public Graphic, public RaycastFilter {
public:
    Ref<RectTransform> arrow;
    Vector2 center, size;  // of the hole, around the graphic's pivot

    void SetArrow(Ref<RectTransform> rt);
    void RemoveArrow();
    void DoUpdate();
    void Update() override;
    void OnPopulateMesh(VertexBuilder& vh) override;
    bool IsRaycastLocationValid(Vector2 sp, Ref<Camera> eventCamera) override;
};

}

// A mask that lets touches through inside its rectangle, for everything below it too.
class HoleMask : public engine::Mask {
public:
    bool IsRaycastLocationValid(engine::Vector2 sp, engine::Ref<engine::Camera> eventCamera) override;
};

// Below a mask it is drawn where the mask is not.
class HoleImage : public engine::Image {
public:
    engine::Ref<engine::Material> GetModifiedMaterial(engine::Ref<engine::Material> baseMaterial) override;
    void OnDisable() override;

private:
    engine::Ref<engine::Material> held_;
};
