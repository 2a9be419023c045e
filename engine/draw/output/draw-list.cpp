#include "engine/draw/output/draw-list.h"
#include "engine/draw/baked.h"
#include "engine/draw/lighting.h"
#include "engine/draw/sorting-group.h"

namespace engine {

DrawList::DrawList(const Camera& c)
    : camera(c), eye(c.transform->position()), right(c.transform->right()), up(c.transform->up()), forward(c.transform->forward()) {}

Bounds BoundsAround(const List<Vector3>& points, float width) {
    Bounds b;
    if (points.empty()) return b;
    b.center = points[0];
    for (auto& p : points) b.Encapsulate(p);
    b.size += Vector3::one * width;
    return b;
}

DrawList::Item DrawList::ItemOf(Ref<Material> material, const char* shader) {
    static std::map<std::string, Ref<Material>> plain;
    if (!material) {
        auto& m = plain[shader];
        if (!m) m = Material::Plain(Color::white, shader);
        material = m;
    }
    Item i;
    i.queue = material->renderQueue();
    i.material = std::move(material);
    return i;
}

DrawList::Item DrawList::ItemOf(const Renderer& by, const char* shader, size_t slot) const {
    auto& materials = by.sharedMaterials;
    return ItemOf(by, materials.empty() ? nullptr : materials[std::min(slot, materials.size() - 1)], shader);
}

DrawList::Item DrawList::ItemOf(const Renderer& by, Ref<Material> material, const char* shader) const {
    Item i = ItemOf(std::move(material), shader);
    i.receivesShadows = by.receiveShadows && by.showsMeshes();
    if (!by.propertyBlock().empty()) i.block = &by.propertyBlock();
    if (i.solid()) return i;
    i.rank = {by.sortingLayerID(), by.sortingOrder};
    if (auto group = SortingGroup::Of(*by.transform))
        i.group = {{SortingLayer(group->sortingLayerName), group->sortingOrder, Ahead(group->transform->position())}, group->instanceId()};
    return i;
}

void DrawList::Add(Item i, Ref<Mesh> mesh, int subMesh, const Matrix4& place) {
    if (mesh->GetTriangles(subMesh).empty()) return;
    i.rank.distance = Ahead(place.MultiplyPoint3x4(mesh->bounds().center));
    i.mirrored = Vector3::Dot(Vector3::Cross(place.column(0), place.column(1)), place.column(2)) < 0;
    i.mesh = std::move(mesh);
    i.subMesh = subMesh;
    i.place = place;
    items.push_back(std::move(i));
}

void DrawList::Add(const Renderer& by, Ref<Mesh> mesh, Matrix4 place, Color tint) {
    Ref<Texture> lightmap;
    if (auto& maps = Lightmaps::current.maps; size_t(by.lightmapIndex) < maps.size() && !As<BakedMesh>(mesh))
        lightmap = maps[size_t(by.lightmapIndex)].color;
    if (lightmap && by.lightmapId && lightmap->instanceId() != by.lightmapId) lightmap = nullptr;
    for (int i = 0; lightmap && i < 4; ++i) place(3, i) = by.lightmapScaleOffset[i];
    for (int s = 0; s < mesh->subMeshCount(); ++s) {
        Item i = ItemOf(by, "Lit", size_t(s));
        i.tint = tint;
        i.lightmap = lightmap;
        Add(std::move(i), mesh, s, place);
    }
}

void DrawList::AddInstances(Item i, Ref<Mesh> mesh, int subMesh, std::span<const Matrix4> places) {
    i.instances = places;
    if (!places.empty()) Add(std::move(i), std::move(mesh), subMesh, places[0]);
}

void DrawList::AddInstances(const Renderer& by, Ref<Mesh> mesh, Ref<Material> material, std::span<const Matrix4> places) {
    if (mesh->subMeshCount()) AddInstances(ItemOf(by, std::move(material), "Lit"), mesh, 0, places);
}

void DrawList::Add(Item i, std::span<const CanvasVertex> v, std::span<const uint32_t> t) {
    if (v.empty() || t.empty()) return;
    Vector3 low = v[0].position, high = low;
    for (auto& p : v) {
        low = Vector3::Min(low, p.position);
        high = Vector3::Max(high, p.position);
    }
    i.rank.distance = Ahead((low + high) / 2);
    i.first = uint32_t(triangles.size());
    i.count = uint32_t(t.size());
    for (uint32_t k : t) triangles.push_back(uint32_t(vertices.size()) + k);
    vertices.insert(vertices.end(), v.begin(), v.end());
    items.push_back(std::move(i));
}

void DrawList::Add(const Renderer& by, std::span<const CanvasVertex> v, std::span<const uint32_t> t, Ref<Texture> texture,
                   const char* shader) {
    Item i = ItemOf(by, shader);
    i.texture = std::move(texture);
    Add(std::move(i), v, t);
}

// Corners keep the width of the pieces that meet there.
void DrawList::AddRibbon(Item item, const List<Joint>& joints, bool loop) {
    int n = joints.count(), pieces = loop ? n : n - 1;
    if (n < 2) return;
    auto Side = [&](int from, int to) {
        Vector3 a = joints[from].place, b = joints[to].place;
        return Vector3::Cross(b - a, ToEye((a + b) / 2)).normalized();
    };
    List<CanvasVertex> corners;
    List<uint32_t> indices;
    for (int i = 0; i <= pieces; ++i) {
        int k = i % n;
        Vector3 before = i > 0 || loop ? Side((k + n - 1) % n, k) : Vector3(),
                after = i < pieces || loop ? Side(k, (k + 1) % n) : Vector3();
        Vector3 side = (before + after).normalized();
        float lean = std::max(Vector3::Dot(side, after.lengthSquared() > 0 ? after : before), 0.5f), along = float(i) / float(pieces);
        auto& [place, color, width] = joints[k];
        side *= width / 2 / lean;
        corners.push_back({place + side, {along, 1}, color});
        corners.push_back({place - side, {along, 0}, color});
        uint32_t v = uint32_t(i) * 2;
        if (i < pieces) indices.AddRange({v, v + 2, v + 1, v + 1, v + 2, v + 3});
    }
    Add(std::move(item), corners, indices);
}

void DrawList::AddQuad(const Renderer& by, const Vector3 (&c)[4], Rect uv, Color color, Ref<Texture> texture) {
    const CanvasVertex v[] = {{c[0], {uv.x, uv.y}, color},
                              {c[1], {uv.xMax(), uv.y}, color},
                              {c[2], {uv.xMax(), uv.yMax()}, color},
                              {c[3], {uv.x, uv.yMax()}, color}};
    static constexpr uint32_t t[] = {0, 3, 2, 0, 2, 1};
    Add(by, v, t, std::move(texture));
}

void DrawList::Add(const CanvasBatch& canvas) {
    Item i;
    i.canvas = &canvas;
    i.queue = UsualBlended;
    i.rank = {canvas.sortingLayer, canvas.sortingOrder, Ahead(canvas.center)};
    items.push_back(std::move(i));
}

static bool DrawnBefore(const DrawList::Item* a, const DrawList::Item* b) {
    if (a->solid() != b->solid()) return a->solid();
    if (a->solid()) return std::tie(a->queue, a->rank.distance) < std::tie(b->queue, b->rank.distance);
    auto Key = [&](const DrawList::Item& i) {
        const bool outside = i.group.id && a->group.id != b->group.id;  // seen from there, a group is one thing
        auto& rank = outside ? i.group.rank : i.rank;
        return std::tuple(rank.layer, rank.order, outside ? DrawList::UsualBlended : i.queue, -rank.distance, i.group.id);
    };
    return Key(*a) < Key(*b);
}

static bool LookAlike(const DrawList::Item& a, const DrawList::Item& b) {
    auto Looks = [](auto& i) {
        return std::tuple(i.mesh.get(), i.subMesh, i.material.get(), i.block, i.texture.get(), i.lightmap.get(), i.receivesShadows,
                          i.mirrored);
    };
    return !a.canvas && !b.canvas && a.instances.empty() && b.instances.empty() && Looks(a) == Looks(b) && a.tint == b.tint &&
           a.tile == b.tile;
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
        if (at >= batches.size() || !LookAlike(*batches[at].item, *i)) {
            at = batches.size();
            batches.push_back({i, {}, uint32_t(sorted.size())});
        }
        if (i->mesh) batches[at].places.push_back(i->place);
        batches[at].count += i->count;
        sorted.insert(sorted.end(), triangles.begin() + i->first, triangles.begin() + i->first + i->count);
    }
    triangles = std::move(sorted);
    return batches;
}

}
