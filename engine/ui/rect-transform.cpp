#include "engine/draw/camera.h"
#include "engine/math/usable.h"
#include "engine/ui/canvas-pass.h"
#include "engine/ui/controls/layout.h"

namespace engine {

DESCRIBE(RectTransform, Transform) {
    VIEWS(anchorMin, anchorMax, pivot, sizeDelta, anchoredPosition, offsetMin, offsetMax, rect)
    METHODS(SetSizeKeepingAnchors)
    METHOD(WorldCorners, [](Ref<RectTransform> self) {
        List<Vector3> c;
        self->WorldCorners(c);
        return c;
    })
}
DESCRIBE(UiGeometry) { METHODS(ScreenToLocalPoint, ScreenToWorldPoint, ContainsScreenPoint, WorldToScreenPoint, RelativeBounds) }

static bool Same(Vector2 a, Vector2 b) { return a.x == b.x && a.y == b.y; }  // to the last bit

Vector2 RectTransform::ParentSize() const {
    auto up = parent();
    auto* r = dynamic_cast<RectTransform*>(up.get());
    return r ? r->size_ : Vector2();
}
Vector2 RectTransform::Anchor() const {
    auto up = parent();
    auto* r = dynamic_cast<RectTransform*>(up.get());
    if (!r) return {};
    return (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - r->pivot_) * r->size_;
}

Vector2 RectTransform::anchoredPosition() const {
    Vector2 p = localPosition();
    return Same(p, settled_) ? anchored_ : p - anchor_;
}
void RectTransform::anchoredPosition(Vector2 v) {
    if (!Usable("a rectangle's place", v)) return;
    Vector3 p = localPosition();
    anchored_ = v;
    settled_ = anchor_ + v;
    if (!Same(p, settled_)) localPosition({settled_.x, settled_.y, p.z});
}

// The place and the size from the anchors as they are now; what lies below follows.
void RectTransform::Settle(Vector2 anchored, Rect before) {
    anchor_ = Anchor();
    anchoredPosition(anchored);
    size_ = (anchorMax_ - anchorMin_) * ParentSize() + sizeDelta_;
    if (before == rect() || !object) return;
    for (auto& c : children())
        if (auto* r = dynamic_cast<RectTransform*>(c.get())) r->Fit();
    if (!object->active()) return;
    MarkLayout(Ref(this));
    for (auto& c : List<Ref<Component>>(object->components()))
        if (c && c->Has(Hook::OnRectChanged)) Guarded(Format("{}.OnRectChanged", c->type().name), [&] { c->OnRectChanged(); });
}
void RectTransform::Fit() { Settle(anchoredPosition(), rect()); }
template<class F> void RectTransform::Change(F&& change) {
    Vector2 anchored = anchoredPosition();
    Rect before = rect();
    change();
    Settle(anchored, before);
}
void RectTransform::Placed(bool keepWorld) {
    if (keepWorld) {
        anchor_ = Anchor();
        settled_ = {NAN, NAN};
    }
    Fit();
    MarkLayout(Ref(this));  // what was to change in it may have been its old group's to settle
}
void RectTransform::ChildrenChanged() {
    CanvasPass::placeAgain = true;
    MarkLayout(Ref(this));
}
void RectTransform::CopiedFrom(const Component& original) {
    auto& o = static_cast<const RectTransform&>(original);
    anchorMin_ = o.anchorMin_;
    anchorMax_ = o.anchorMax_;
    pivot_ = o.pivot_;
    sizeDelta_ = o.sizeDelta_;
    size_ = o.size_;
    anchor_ = o.anchor_;
    anchored_ = o.anchored_;
    settled_ = o.settled_;
}

void RectTransform::sizeDelta(Vector2 v) {
    if (!Same(v, sizeDelta_) && Usable("a rectangle's size", v)) Change([&] { sizeDelta_ = v; });
}
void RectTransform::pivot(Vector2 v) {
    if (!Same(v, pivot_) && Usable("a rectangle's pivot", v)) Change([&] { pivot_ = v; });
}
void RectTransform::anchorMin(Vector2 v) {
    if (!Same(v, anchorMin_) && Usable("a rectangle's anchor", v)) Change([&] { anchorMin_ = v; });
}
void RectTransform::anchorMax(Vector2 v) {
    if (!Same(v, anchorMax_) && Usable("a rectangle's anchor", v)) Change([&] { anchorMax_ = v; });
}

Vector2 RectTransform::offsetMin() const { return anchoredPosition() - sizeDelta_ * pivot_; }
Vector2 RectTransform::offsetMax() const { return anchoredPosition() + sizeDelta_ * (Vector2::one - pivot_); }
void RectTransform::offsetMin(Vector2 v) {
    Vector2 shift = v - offsetMin();
    sizeDelta(sizeDelta_ - shift);
    anchoredPosition(anchoredPosition() + shift * (Vector2::one - pivot_));
}
void RectTransform::offsetMax(Vector2 v) {
    Vector2 shift = v - offsetMax();
    sizeDelta(sizeDelta_ + shift);
    anchoredPosition(anchoredPosition() + shift * pivot_);
}

void RectTransform::SetSizeKeepingAnchors(int axis, float size) {
    Vector2 v = sizeDelta_;
    v[axis] = size - ParentSize()[axis] * (anchorMax_[axis] - anchorMin_[axis]);
    sizeDelta(v);
}
void RectTransform::WorldCorners(List<Vector3>& corners) const {
    Rect r = rect();
    corners.resize(4);
    corners[0] = TransformPoint({r.x, r.y});
    corners[1] = TransformPoint({r.x, r.yMax()});
    corners[2] = TransformPoint({r.xMax(), r.yMax()});
    corners[3] = TransformPoint({r.xMax(), r.y});
}

// ---- conversions ---------------------------------------------------------------------------------------------------------------

bool UiGeometry::ScreenToWorldPoint(Ref<RectTransform> rect, Vector2 screen, Ref<Camera> camera, Vector3& world) {
    world = {};
    if (!rect) return false;
    constexpr float FarInFront = 1000;  // an overlay is looked at from there, straight on
    Vector3 place = rect->position();
    Ray ray = camera ? camera->ScreenPointToRay(screen) : Ray{{screen.x, screen.y, place.z - FarInFront}, Vector3::forward};
    float distance = 0;
    if (!Plane(rect->forward(), place).Raycast(ray, distance)) return false;
    world = ray.GetPoint(distance);
    return true;
}
bool UiGeometry::ScreenToLocalPoint(Ref<RectTransform> rect, Vector2 screen, Ref<Camera> camera, Vector2& local) {
    Vector3 world;
    local = {};
    if (!ScreenToWorldPoint(rect, screen, camera, world)) return false;
    local = rect->InverseTransformPoint(world);
    return true;
}
bool UiGeometry::ContainsScreenPoint(Ref<RectTransform> rect, Vector2 screen, Ref<Camera> camera) {
    const Vector3 scale = rect->worldScale();
    if (scale.x == 0 || scale.y == 0) return false;  // shrunk to nothing: no point maps back into it
    Vector2 local;
    return ScreenToLocalPoint(rect, screen, camera, local) && rect->rect().Contains(local);
}
Vector2 UiGeometry::WorldToScreenPoint(Ref<Camera> camera, Vector3 world) { return camera ? camera->WorldToScreenPoint(world) : world; }
Bounds UiGeometry::RelativeBounds(Ref<Transform> root, Ref<RectTransform> rect) {
    List<Vector3> corners;
    rect->WorldCorners(corners);
    Bounds b{root->InverseTransformPoint(corners[0]), {}};
    for (auto& c : corners) b.Encapsulate(root->InverseTransformPoint(c));
    return b;
}

}
