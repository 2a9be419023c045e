#include "engine/ui/graphic.h"

namespace engine {

DESCRIBE(MeshEffect, Component) { METHODS(ModifyMesh, graphic) }
DESCRIBE(Shadow, MeshEffect) {
    PROPERTIES(effectColor, effectDistance)
    FIELDS(useGraphicAlpha)
}
DESCRIBE(Outline, Shadow) {}

Ref<Graphic> MeshEffect::graphic() { return GetComponent<Graphic>(); }
void MeshEffect::Changed() {
    if (auto g = object ? graphic() : Ref<Graphic>()) g->SetVerticesDirty();
}

void Shadow::effectColor(Color v) {
    color_ = v;
    Changed();
}
void Shadow::effectDistance(Vector2 v) {
    distance_ = v;
    Changed();
}
void Shadow::AddCopy(const List<UiVertex>& stream, List<UiVertex>& into, Vector2 shift) const {
    for (UiVertex v : stream) {
        uint8_t alpha = v.color.a;
        v.position += shift;
        v.color = color_;
        if (useGraphicAlpha) v.color.a = uint8_t(v.color.a * alpha / 255);
        into.push_back(v);
    }
}
// The copies come first, so that the graphic itself is drawn over them.
void Shadow::ModifyMesh(VertexBuilder& b) {
    List<UiVertex> stream, all;
    b.GetTriangleStream(stream);
    AddCopy(stream, all, distance_);
    all.AddRange(stream);
    b.Clear();
    b.AddTriangleStream(all);
}
void Outline::ModifyMesh(VertexBuilder& b) {
    List<UiVertex> stream, all;
    b.GetTriangleStream(stream);
    Vector2 d = effectDistance();
    for (Vector2 shift : {Vector2(d.x, d.y), {d.x, -d.y}, {-d.x, d.y}, {-d.x, -d.y}}) AddCopy(stream, all, shift);
    all.AddRange(stream);
    b.Clear();
    b.AddTriangleStream(all);
}

// ---- stencil materials ---------------------------------------------------------------------------------------------------------

namespace {
struct Entry {
    Ref<Material> base, made;
    std::array<int, 6> settings;
    int users;
};
List<Entry> entries;
}

Ref<Material> StencilMaterials::Add(Ref<Material> base, int reference, int operation, Compare compare, int colorMask, int readMask,
                                    int writeMask) {
    const std::array settings{reference, operation, int(compare), colorMask, readMask, writeMask};
    for (auto& e : entries) {
        if (e.base != base || e.settings != settings) continue;
        ++e.users;
        return e.made;
    }
    auto made = base ? base->Copy() : Material::Create(Shader::Declare("UI/Default"));
    made->SetInt("_Stencil", reference);
    made->SetInt("_StencilOp", operation);
    made->SetInt("_StencilComp", int(compare));
    made->SetInt("_ColorMask", colorMask);
    made->SetInt("_StencilReadMask", readMask);
    made->SetInt("_StencilWriteMask", writeMask);
    entries.push_back({base, made, settings, 1});
    return made;
}
void StencilMaterials::Remove(Ref<Material> material) {
    for (size_t i = 0; material && i < entries.size(); ++i)
        if (entries[i].made == material && --entries[i].users == 0) return entries.RemoveAt(int(i));
}

}
