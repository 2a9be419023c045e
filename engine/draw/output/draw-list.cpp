#include "engine/draw/output/draw-list.h"

namespace engine {

DrawList::DrawList(const Camera& c)
    : camera(c), eye(c.transform->position()), right(c.transform->right()), up(c.transform->up()), forward(c.transform->forward()) {}

DrawList::Item DrawList::MakeItem(const Renderer& by, size_t slot, Vector3 center, const char* shader) const {
    static std::map<std::string, Ref<Material>> plain;
    Item i;
    i.receivesShadows = by.receiveShadows;
    if (!by.propertyBlock().empty()) i.block = &by.propertyBlock();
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
        i.mirrored = Vector3::Dot(Vector3::Cross(place.column(0), place.column(1)), place.column(2)) < 0;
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

static bool DrawnBefore(const DrawList::Item* a, const DrawList::Item* b) {
    if (a->solid() != b->solid()) return a->solid();
    if (a->solid()) return std::tie(a->queue, a->distance) < std::tie(b->queue, b->distance);
    return std::tie(a->layer, a->order, a->queue, b->distance) < std::tie(b->layer, b->order, b->queue, a->distance);
}

static bool LookAlike(const DrawList::Item& a, const DrawList::Item& b) {
    auto Looks = [](auto& i) {
        return std::tuple(i.mesh.get(), i.subMesh, i.material.get(), i.block, i.texture.get(), i.receivesShadows, i.mirrored);
    };
    return !a.canvas && !b.canvas && a.instances.empty() && b.instances.empty() && Looks(a) == Looks(b) && a.tint == b.tint;
}

// A solid mesh joins the nearest of its kind; whatever else only the item before it, as its place in the order shows.
std::vector<DrawList::Batch> DrawList::Batches() {
    std::vector<const Item*> order;
    for (auto& i : items) order.push_back(&i);
    std::stable_sort(order.begin(), order.end(), DrawnBefore);
    std::vector<Batch> batches;
    std::map<std::tuple<const Mesh*, int, const Material*, bool>, size_t> kinds;  // the last batch of each
    List<uint32_t> sorted;
    for (const Item* i : order) {
        size_t previous = batches.size() - 1;
        size_t& at = i->mesh && i->solid()
                         ? kinds.try_emplace({i->mesh.get(), i->subMesh, i->material.get(), i->mirrored}, previous).first->second
                         : previous;
        if (at >= batches.size() || !LookAlike(*batches[at].item, *i))
            at = batches.size(), batches.push_back({i, {}, uint32_t(sorted.size())});
        if (i->mesh) batches[at].places.push_back(i->place);
        batches[at].count += i->count;
        sorted.insert(sorted.end(), triangles.begin() + i->first, triangles.begin() + i->first + i->count);
    }
    triangles = std::move(sorted);
    return batches;
}

}
