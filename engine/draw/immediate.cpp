#include "engine/draw/immediate.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/output/draw-list.h"

namespace engine {

DESCRIBE(ShapeScope) { METHODS(Line, Polyline) }

namespace {

// What was asked for in one frame.
struct Once {
    struct Placed {
        Ref<Mesh> mesh;
        Matrix4 place;
        Ref<Material> material;
        int layer;
        PropertyBlock block;
    };
    struct Stroke {
        Ref<Camera> camera;
        List<DrawList::Joint> joints;
        bool closed;
    };
    int frame = -1;
    std::deque<Placed> meshes;
    std::vector<Stroke> strokes;
} once;

// It outlasts the drawing step, as a picture may be taken after the frame.
Once& ThisFrame() {
    if (once.frame != Time::frameCount()) once = {Time::frameCount()};
    return once;
}
const AtStage dropping(Stage::Input, [] { ThisFrame(); });  // also when nobody draws any more
const BeginsAnew nothingYet(once);

Ref<Camera> scoped;
List<const BatchGroup*> batchGroups;

bool SeesLayer(const DrawList& list, int layer) { return list.camera.cullingMask >> (layer & 31) & 1; }
bool HasPart(const Ref<Mesh>& mesh, int subMesh) { return mesh && subMesh >= 0 && subMesh < mesh->subMeshCount(); }

// Sprites that follow each other and look alike become one draw.
void AddPackedSprite(DrawList& list, const BatchGroup::Batch& batch, Matrix4 place) {
    const Mesh& quad = *batch.mesh;
    if (quad.uv().size() != quad.vertices().size()) return;
    auto Take = [&](int row, int column, float plain) { return std::bit_cast<uint32_t>(std::exchange(place(row, column), plain)); };
    auto Share = [](uint32_t bits, int shift, uint32_t whole) { return float(bits >> shift & whole) / float(whole); };
    const uint32_t corner = Take(2, 2, 1), color = Take(3, 0, 0), rest = Take(3, 1, 0), size = Take(3, 2, 0), speeds = Take(3, 3, 1);
    const Rect cut{Share(corner, 16, 0xffff), Share(corner, 0, 0xffff), Share(rest, 14, 0x3fff), Share(rest, 0, 0x3fff)};
    const bool tiled = rest >> 30 == 1, flipX = rest >> 29 & 1, flipY = rest >> 28 & 1;
    const Vector2 tiles = tiled ? Vector2(float(size >> 15), float(size & 0x7fff)) / 100 : Vector2::one;

    auto Phase = [&](int shift) { return float(std::fmod(Share(speeds, shift, 0x7f) * 10 * Time::appTime(), 1)); };
    auto Swing = [&](int shift) { return 0.5f - 0.5f * std::cos(Phase(shift) * 2 * Pi); };
    const Vector2 slid{Phase(24), Phase(16)};
    const float swell = 1 + 0.2f * Swing(8);
    const Color tint{Share(color, 24, 0xff), Share(color, 16, 0xff), Share(color, 8, 0xff), Share(color, 0, 0xff) * (1 - Swing(0))};

    auto item = DrawList::ItemOf(batch.material);
    const bool repeats = tiled || speeds >> 16;
    if (repeats) item.tile = cut;
    List<CanvasVertex> vertices;
    for (int i = 0; i < quad.vertexCount(); ++i) {
        const Vector2 uv{flipX ? 1 - quad.uv()[i].x : quad.uv()[i].x, flipY ? 1 - quad.uv()[i].y : quad.uv()[i].y};
        const Vector3 point = Vector3::LerpUnclamped(quad.bounds().center, quad.vertices()[i], swell);
        vertices.push_back({place.MultiplyPoint3x4(point),
                            repeats ? uv * tiles - slid : Vector2(cut.x + uv.x * cut.width, cut.y + uv.y * cut.height), tint});
    }
    auto& corners = quad.GetTriangles(batch.subMesh);
    list.Add(std::move(item), vertices, List<uint32_t>(corners.begin(), corners.end()));
}

}

void DrawMesh(Ref<Mesh> mesh, const Matrix4& place, Ref<Material> material, int layer, const PropertyBlock& block) {
    ThisFrame().meshes.push_back({mesh, place, material, layer, block});
}

ShapeScope::ShapeScope(Ref<Camera> camera) : outer_(std::exchange(scoped, camera)) {}
ShapeScope::~ShapeScope() { scoped = outer_; }

void ShapeScope::Polyline(const List<Vector3>& points, bool closed, float thickness, Color color) {
    if (!scoped) throw Error("shapes are drawn inside a camera's drawing scope only");
    List<DrawList::Joint> joints;
    for (Vector3 p : points) joints.push_back({p, color, thickness});
    ThisFrame().strokes.push_back({scoped, std::move(joints), closed});
}

BatchGroup::BatchGroup(std::function<void(const Camera&)> culling) : culling_(std::move(culling)) { batchGroups.Add(this); }
BatchGroup::~BatchGroup() { batchGroups.Remove(this); }

int BatchGroup::AddBatch(Ref<Mesh> mesh, int subMesh, Ref<Material> material, int layer, Bounds bounds, int count) {
    batches_[next_] = {mesh, subMesh, material, layer, bounds, std::vector<Matrix4>(size_t(std::max(count, 0)))};
    return next_++;
}

void BatchGroup::RemoveBatch(int index) { batches_.erase(index); }

std::span<Matrix4> BatchGroup::Matrices(int index) {
    auto found = batches_.find(index);
    if (found == batches_.end()) throw Error(Format("there is no batch {}", index));
    return found->second.places;
}

void BatchGroup::Draw(DrawList& list) const {
    if (culling_) culling_(list.camera);
    for (auto& [index, b] : batches_) {
        if (!HasPart(b.mesh, b.subMesh) || !b.material || !SeesLayer(list, b.layer) || !list.camera.Sees(b.bounds)) continue;
        if (b.material->shaderName() != PackedSprites) list.AddInstances(DrawList::ItemOf(b.material), b.mesh, b.subMesh, b.places);
        else
            for (auto& place : b.places) AddPackedSprite(list, b, place);
    }
}

void AddImmediates(DrawList& list) {
    for (auto& m : ThisFrame().meshes) {
        if (!HasPart(m.mesh, 0) || !SeesLayer(list, m.layer)) continue;
        auto item = DrawList::ItemOf(m.material, "Lit");
        item.block = &m.block;
        list.Add(std::move(item), m.mesh, 0, m.place);
    }
    for (auto& s : ThisFrame().strokes)
        if (s.camera.get() == &list.camera) list.AddRibbon(DrawList::ItemOf(Ref<Material>()), s.joints, s.closed);
    for (auto* group : batchGroups) Guarded("a batch group", [&] { group->Draw(list); });
}

}
