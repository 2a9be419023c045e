#include "engine/core/clock.h"
#include "engine/ui/canvas-pass.h"
#include "engine/ui/controls/layout.h"

namespace engine {

DESCRIBE(UiVertex) { FIELDS(position, normal, tangent, color, uv0, uv1, uv2, uv3) }
DESCRIBE(VertexBuilder) {
    FIELDS(vertices, triangles)
    METHODS(Clear, VertexCount, IndexCount, AddTriangle, GetVertex, SetVertex, GetTriangleStream, AddTriangleStream)
    OVERLOAD(AddVertex, void(const UiVertex&))
    OVERLOAD(AddVertex, void(Vector3, Color32, Vector4))
    OVERLOAD(AddQuad, void(const List<UiVertex>&))
}
DESCRIBE(Graphic, Component) {
    NEEDS(RectTransform)
    FIELDS(raycastTarget, maskable)
    PROPERTIES(color, material)
    VIEWS(alpha, rectTransform, depth, renderedAlpha)
    METHODS(canvas, mainTexture, PixelAdjustedRect, SetNativeSize, PreferredSize, CrossFadeAlpha, CrossFadeColor)
    METHODS(OnPopulateMesh, GetModifiedMaterial, SetVerticesDirty, SetMaterialDirty, SetLayoutDirty, SetAllDirty)
    METHODS(OnFieldSet, OnDidApplyAnimationProperties)
}

// ---- meshes --------------------------------------------------------------------------------------------------------------------

void VertexBuilder::AddVertex(Vector3 position, Color32 color, Vector4 uv) {
    UiVertex v;
    v.position = position;
    v.color = color;
    v.uv0 = uv;
    vertices.push_back(v);
}
void VertexBuilder::JoinQuad(int first) {
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}
void VertexBuilder::AddQuad(const List<UiVertex>& four) {
    for (int i = 0; i < 4; ++i) vertices.push_back(four[i]);
    JoinQuad(VertexCount() - 4);
}
void VertexBuilder::AddQuad(Rect box, Rect uv, Color32 color) {
    AddVertex({box.x, box.y}, color, {uv.x, uv.y, 0, 0});
    AddVertex({box.x, box.yMax()}, color, {uv.x, uv.yMax(), 0, 0});
    AddVertex({box.xMax(), box.yMax()}, color, {uv.xMax(), uv.yMax(), 0, 0});
    AddVertex({box.xMax(), box.y}, color, {uv.xMax(), uv.y, 0, 0});
    JoinQuad(VertexCount() - 4);
}
void VertexBuilder::GetTriangleStream(List<UiVertex>& stream) const {
    stream.clear();
    stream.reserve(triangles.size());
    for (int i : triangles) stream.push_back(vertices[i]);
}
void VertexBuilder::AddTriangleStream(const List<UiVertex>& stream) {
    for (size_t i = 0; i + 2 < stream.size(); i += 3) {
        int first = VertexCount();
        vertices.insert(vertices.end(), stream.begin() + i, stream.begin() + i + 3);
        AddTriangle(first, first + 1, first + 2);
    }
}

// ---- graphics ------------------------------------------------------------------------------------------------------------------

void Graphic::color(Color v) {
    if (!(v == color_)) {
        color_ = v;
        SetVerticesDirty();
    }
}
void Graphic::alpha(float v) { color({color_.r, color_.g, color_.b, v}); }
void Graphic::material(Ref<Material> v) {
    if (!(v == material_)) {
        material_ = v;
        SetMaterialDirty();
    }
}
Ref<RectTransform> Graphic::rectTransform() const { return As<RectTransform>(transform); }
Ref<Canvas> Graphic::canvas() { return Canvas::Of(transform); }
Rect Graphic::PixelAdjustedRect() const {
    auto r = rectTransform();
    return r ? r->rect() : Rect();
}

void Graphic::SetVerticesDirty() { CanvasPass::Add(*this, Vertices); }
void Graphic::SetMaterialDirty() { CanvasPass::Add(*this, MaterialOnly); }
void Graphic::SetLayoutDirty() { MarkLayout(rectTransform()); }
void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}
void Graphic::OnEnable() {
    CanvasPass::placeAgain = true;
    SetAllDirty();
}
void Graphic::OnDisable() {
    CanvasPass::placeAgain = true;
    depth_ = -1;
    SetLayoutDirty();
}
void Graphic::OnRectChanged() { SetVerticesDirty(); }

void Graphic::OnPopulateMesh(VertexBuilder& b) {
    b.Clear();
    b.AddQuad(PixelAdjustedRect(), {0, 0, 1, 1}, color_);
}
VertexBuilder Graphic::BuildMesh() {
    VertexBuilder b;
    OnPopulateMesh(b);
    b.bare = b.VertexCount();
    for (auto& c : List<Ref<Component>>(object->components()))
        if (auto e = As<MeshEffect>(c); e && e->activeAndEnabled()) e->ModifyMesh(b);
    return b;
}

void Graphic::CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale) {
    CrossFadeColor({fade_.r, fade_.g, fade_.b, alpha}, seconds, ignoreTimeScale);
}
void Graphic::CrossFadeColor(Color to, float seconds, bool ignoreTimeScale, bool withAlpha) {
    if (!withAlpha) to.a = fade_.a;
    if (seconds <= 0 || !activeAndEnabled()) {
        fade_ = to;
        fading_.length = 0;
        return;
    }
    if (!CanvasPass::fading.Contains(Ref(this))) CanvasPass::fading.push_back(Ref(this));
    fading_ = {fade_, to, seconds, 0, ignoreTimeScale};
}
bool Graphic::StepFade() {
    auto& f = fading_;
    if (f.length <= 0) return false;
    f.passed += f.unscaled ? Time::unscaledFrameTime() : Time::frameTime();
    fade_ = Color::Lerp(f.from, f.to, f.passed / f.length);
    if (f.passed >= f.length) f.length = 0;
    return f.length > 0;
}

// One refusal on the object or anywhere above it lets the touch through. Groups may shut out those above them.
bool Graphic::Raycast(Vector2 point, Ref<Camera> camera) {
    if (!activeAndEnabled()) return false;
    bool askGroups = true;
    for (Ref<Transform> t = transform; t; t = t->parent())
        for (size_t i = 0; i < t->object->components().size(); ++i) {  // a filter may be a script, and change the list
            Ref<Component> c = t->object->components()[i];
            auto* filter = dynamic_cast<RaycastFilter*>(c.get());
            if (!filter || !c->enabled()) continue;
            if (auto* group = dynamic_cast<CanvasGroup*>(c.get())) {
                if (!std::exchange(askGroups, askGroups && !group->ignoreParentGroups)) continue;
            }
            if (!filter->IsRaycastLocationValid(point, camera)) return false;
        }
    return true;
}

}
