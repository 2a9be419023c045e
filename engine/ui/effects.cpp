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
void Shadow::AddCopy(const List<UiVertex>& original, List<UiVertex>& into, Vector2 shift) const {
    const Color32 color = color_;
    for (auto& v : original) {
        auto& copy = into.emplace_back(v);
        copy.position += shift;
        copy.color = color;
        if (useGraphicAlpha) copy.color.a = uint8_t(color.a * v.color.a / 255);
    }
}
// The mesh itself is drawn last, over its copies.
static void DrawOver(VertexBuilder& mesh, List<UiVertex> copies) {
    const int vertices = mesh.VertexCount(), corners = mesh.IndexCount();
    copies.insert(copies.end(), mesh.vertices.begin(), mesh.vertices.end());
    mesh.vertices = std::move(copies);
    for (int first = vertices; first < mesh.VertexCount(); first += vertices)
        for (int i = 0; i < corners; ++i) mesh.triangles.push_back(first + mesh.triangles[i]);
}
void Shadow::ModifyMesh(VertexBuilder& b) {
    List<UiVertex> copies;
    copies.reserve(b.vertices.size() * 2);
    AddCopy(b.vertices, copies, distance_);
    DrawOver(b, std::move(copies));
}
void Outline::ModifyMesh(VertexBuilder& b) {
    List<UiVertex> copies;
    copies.reserve(b.vertices.size() * 5);
    Vector2 d = effectDistance();
    for (Vector2 shift : {Vector2(d.x, d.y), {d.x, -d.y}, {-d.x, d.y}, {-d.x, -d.y}}) AddCopy(b.vertices, copies, shift);
    DrawOver(b, std::move(copies));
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
