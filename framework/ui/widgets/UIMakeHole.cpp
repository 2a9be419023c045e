#include "framework/ui/widgets/UIMakeHole.h"

using namespace engine;

DESCRIBE(Dravo::UI::UIMakeHole, Graphic) {
    FIELDS(arrow, center, size)
    METHODS(SetArrow, RemoveArrow, DoUpdate, IsRaycastLocationValid)
}
DESCRIBE(HoleMask, Mask) { METHODS(IsRaycastLocationValid) }
DESCRIBE(HoleImage, Image) {}

namespace Dravo::UI {

void UIMakeHole::SetArrow(Ref<RectTransform> rt) {
    REPLACEABLE(SetArrow, rt);
    arrow = rt;
}
void UIMakeHole::RemoveArrow() {
    REPLACEABLE(RemoveArrow);
    arrow = {};
}
void UIMakeHole::Update() {
    REPLACEABLE(Update);
    DoUpdate();
}
void UIMakeHole::DoUpdate() {
    REPLACEABLE(DoUpdate);
    if (!arrow) center = size = {};
    else if (!(arrow->anchoredPosition() == center) || !(arrow->sizeDelta() == size)) {
        center = arrow->anchoredPosition();
        size = arrow->sizeDelta();
    }
    SetAllDirty();
}

// Four bands: left and right at full height, above and below the hole.
void UIMakeHole::OnPopulateMesh(VertexBuilder& vh) {
    REPLACEABLE(OnPopulateMesh, vh);
    Rect outer = rectTransform()->rect();
    float L = outer.x, B = outer.y, R = outer.xMax(), T = outer.yMax();
    float l = center.x - size.x / 2, b = center.y - size.y / 2, r = center.x + size.x / 2, t = center.y + size.y / 2;
    vh.Clear();
    auto band = [&](Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3) {
        for (Vector2 corner : {p0, p1, p2, p3}) vh.AddVertex(corner, color(), {});
        vh.JoinQuad(vh.VertexCount() - 4);
    };
    band({L, B}, {L, T}, {l, T}, {l, B});
    band({l, t}, {l, T}, {r, T}, {r, t});
    band({r, B}, {r, T}, {R, T}, {R, B});
    band({l, B}, {l, b}, {r, b}, {r, B});
}
bool UIMakeHole::IsRaycastLocationValid(Vector2 sp, Ref<Camera> eventCamera) {
    REPLACEABLE(IsRaycastLocationValid, sp, eventCamera);
    return !arrow || !UiGeometry::ContainsScreenPoint(arrow, sp, eventCamera);
}

}

bool HoleMask::IsRaycastLocationValid(Vector2 sp, Ref<Camera> eventCamera) {
    REPLACEABLE(IsRaycastLocationValid, sp, eventCamera);
    return !activeAndEnabled() || !UiGeometry::ContainsScreenPoint(As<RectTransform>(transform), sp, eventCamera);
}

static bool Masks(const Ref<SceneObject>& object) {
    auto mask = object->GetComponent<Mask>();
    return mask && mask->activeAndEnabled();
}
static bool DrawnApart(const Ref<SceneObject>& object) {  // no mask above it counts
    auto canvas = object->GetComponent<Canvas>();
    return canvas && (canvas->overrideSorting || canvas->isRoot());
}
Ref<Material> HoleImage::GetModifiedMaterial(Ref<Material> baseMaterial) {
    REPLACEABLE(GetModifiedMaterial, baseMaterial);
    StencilMaterials::Remove(std::exchange(held_, {}));
    int depth = 0;
    if (maskable)
        for (Ref<Transform> t = transform; !DrawnApart(t->object) && (t = t->parent());) depth += Masks(t->object);
    if (!depth || Masks(object)) return baseMaterial;
    int bits = (1 << depth) - 1;
    constexpr int Keep = 0, AllColors = 15;
    held_ = StencilMaterials::Add(baseMaterial, bits, Keep, StencilMaterials::Compare::NotEqual, AllColors, bits, 0);
    return held_;
}
void HoleImage::OnDisable() {
    Image::OnDisable();
    StencilMaterials::Remove(std::exchange(held_, {}));
}
