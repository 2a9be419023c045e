#include "engine/draw/output/draw-list.h"

namespace engine {

DrawList::DrawList(const Camera& c)
    : camera(c), eye(c.transform->position()), right(c.transform->right()), up(c.transform->up()), forward(c.transform->forward()) {}

DrawList::Item DrawList::MakeItem(const Renderer& by, size_t slot, Vector3 center, const char* shader) const {
    static std::map<std::string, Ref<Material>> plain;
    Item i;
    i.by = &by;
    auto& materials = by.sharedMaterials;
    if (!materials.empty()) i.material = materials[std::min(slot, materials.size() - 1)];
    if (!i.material) {
        auto& m = plain[shader];
        if (!m) m = Material::Plain(Color::white, shader);
        i.material = m;
    }
    i.queue = i.material->renderQueue(), i.layer = by.sortingLayerID(), i.order = by.sortingOrder;
    i.distance = Vector3::Dot(center - eye, forward);
    return i;
}

void DrawList::Add(const Renderer& by, Ref<Mesh> mesh, const Matrix4& place, Color tint) {
    Vector3 center = place.MultiplyPoint3x4(mesh->bounds().center);
    for (int s = 0; s < mesh->subMeshCount(); ++s) {
        if (mesh->GetTriangles(s).empty()) continue;
        Item i = MakeItem(by, size_t(s), center, "Lit");
        i.mesh = mesh, i.subMesh = s, i.place = place, i.tint = tint;
        items.push_back(std::move(i));
    }
}

void DrawList::AddInstances(const Renderer& by, Ref<Mesh> mesh, Ref<Material> material, std::span<const Matrix4> places) {
    if (places.empty() || !mesh->subMeshCount()) return;
    Item i = MakeItem(by, 0, places[0].position(), "Lit");
    i.queue = material->renderQueue();
    i.mesh = std::move(mesh);
    i.material = std::move(material);
    i.instances = places;
    items.push_back(std::move(i));
}

void DrawList::Add(const Renderer& by, std::span<const CanvasVertex> v, std::span<const uint32_t> t, Ref<Texture> texture,
                   const char* shader) {
    if (v.empty() || t.empty()) return;
    Vector3 low = v[0].position, high = low;
    for (auto& p : v) low = Vector3::Min(low, p.position), high = Vector3::Max(high, p.position);
    Item i = MakeItem(by, 0, (low + high) / 2, shader);
    i.first = uint32_t(triangles.size()), i.count = uint32_t(t.size()), i.texture = std::move(texture);
    for (uint32_t k : t) triangles.push_back(uint32_t(vertices.size()) + k);
    vertices.insert(vertices.end(), v.begin(), v.end());
    items.push_back(std::move(i));
}

void DrawList::AddQuad(const Renderer& by, const Vector3 (&c)[4], Rect uv, Color color, Ref<Texture> texture, const char* shader) {
    const CanvasVertex v[] = {{c[0], {uv.x, uv.y}, color},
                              {c[1], {uv.xMax(), uv.y}, color},
                              {c[2], {uv.xMax(), uv.yMax()}, color},
                              {c[3], {uv.x, uv.yMax()}, color}};
    static constexpr uint32_t t[] = {0, 3, 2, 0, 2, 1};
    Add(by, v, t, std::move(texture), shader);
}

void DrawList::Add(const CanvasBatch& canvas) {
    Item i;
    i.canvas = &canvas, i.queue = 3000, i.layer = canvas.sortingLayer, i.order = canvas.sortingOrder;
    i.distance = Vector3::Dot(canvas.place.position() - eye, forward);
    items.push_back(std::move(i));
}

void DrawList::Sort() {
    std::stable_sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        bool solid = a.queue < 2500, other = b.queue < 2500;
        if (solid != other) return solid;
        if (solid) return a.queue != b.queue ? a.queue < b.queue : a.distance < b.distance;
        if (a.layer != b.layer) return a.layer < b.layer;
        if (a.order != b.order) return a.order < b.order;
        if (a.queue != b.queue) return a.queue < b.queue;
        return a.distance > b.distance;
    });
}

}
