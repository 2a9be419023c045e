#include "engine/draw/baked.h"
#include "engine/draw/assets/coarse-mesh.h"
#include "engine/draw/renderer.h"

namespace engine {

DESCRIBE(BakedMesh, Mesh) { FIELDS(model, clips, frames, far, farBelow) }

namespace {

// A copy of a model that never wakes, to be posed.
struct Sitter {
    Ref<SceneObject> studio = CreateObject("Baking"), figure;
    List<Ref<MeshRenderer>> parts;

    explicit Sitter(Ref<Template> model) {
        studio->SetActive(false);
        figure = Instantiate(model, studio->transform);
        parts = figure->GetComponentsInChildren<MeshRenderer>(true);
        std::erase_if(parts, [](auto& part) { return !MeshOf(part); });
    }
    ~Sitter() { DestroyNow(studio); }

    static Ref<Mesh> MeshOf(Ref<MeshRenderer> part) {
        auto filter = part->GetComponent<MeshFilter>();
        return filter ? filter->sharedMesh : nullptr;
    }
};

}

void BakedMesh::Bake() {
    constexpr int MostFrames = 2048;  // rows of a texture on any graphics card
    int total = 0;
    for (int count : frames) total += count < 2 || count > MostFrames ? MostFrames + 1 : count;
    if (!model || clips.empty() || clips.Contains(nullptr) || clips.size() != frames.size() || total > MostFrames)
        throw Error(Format("baking needs a model, and clips with two frames or more each, {} in all at most", MostFrames));

    const Sitter still(model);
    List<Ref<Mesh>> shapes;
    List<Ref<Material>> materials;
    for (auto& part : still.parts) {
        shapes.Add(Sitter::MeshOf(part));
        materials.Add(part->sharedMaterial());
    }
    Fill(shapes, materials);

    Bounds around;
    for (size_t c = 0; c < clips.size(); ++c) {
        const Sitter sitter(model);  // a clip leaves alone what it doesn't move
        for (int frame = 0; frame < frames[c]; ++frame) {
            clips[c]->Sample(sitter.figure, clips[c]->length * float(frame) / float(frames[c] - 1));
            for (auto& part : sitter.parts) {
                const Matrix4& m = part->transform->localToWorld();
                for (int row = 0; row < RowsOfPart; ++row) poses_.Add({m(row, 0), m(row, 1), m(row, 2), m(row, 3)});
                around.Encapsulate(part->bounds());
            }
        }
    }
    bounds(around);

    std::vector<CoarseMesh> coarser;
    if (far) {
        const auto farther = CoarserThan(*far);
        coarser.assign(farther.begin(), std::ranges::lower_bound(farther, farBelow, {}, &CoarseMesh::below));
        coarser.push_back({farBelow, far});
    }
    auto Thickness = [](Vector3 size) { return std::max(std::min(size.x, size.y), std::min(std::max(size.x, size.y), size.z)); };
    for (float pixels : {30.f, 60.f, 120.f, 240.f}) {
        if (pixels <= farBelow) continue;
        List<Ref<Mesh>> coarse = shapes;
        for (size_t i = 0; i < shapes.size(); ++i) {
            const float seen = pixels * Thickness(still.parts[i]->bounds().size) / Thickness(around.size);
            const auto coarser = CoarserThan(*shapes[i]);
            const auto c = std::ranges::find_if(coarser, [&](auto& each) { return seen < each.below; });
            if (c != coarser.end()) coarse[i] = c->mesh;
        }
        auto mesh = New<BakedMesh>();
        mesh->Fill(coarse, materials);
        mesh->bounds(around);
        mesh->poses_ = poses_;
        coarser.push_back({pixels, mesh});
    }
    SetCoarser(*this, std::move(coarser));
}

void BakedMesh::Fill(const List<Ref<Mesh>>& shapes, const List<Ref<Material>>& materials) {
    List<Vector3> points, ways;
    List<Color> shades;
    List<Vector2> parts;
    List<int> corners;
    for (size_t part = 0; part < shapes.size(); ++part) {
        const Mesh& mesh = *shapes[part];
        const auto& material = materials[part];
        const Color color = material ? material->color() : Color::white;
        const bool tinted = color == Color::white && (!material || material->shader()->lit());
        for (int i : mesh.triangles()) corners.Add(points.count() + i);
        points.AddRange(mesh.vertices());
        ways.AddRange(mesh.normals());
        ways.resize(points.size(), Vector3::up);
        shades.resize(points.size(), color);
        parts.resize(points.size(), Vector2(float(part), tinted));
    }
    partCount_ = shapes.count();
    vertices(points);
    triangles(std::move(corners));
    normals(std::move(ways));
    colors(std::move(shades));
    uv(std::move(parts));
}

static const Importer bakedMeshes({".baked"}, classOf<BakedMesh>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto mesh = New<BakedMesh>();
    ReadFields(*mesh, bytes, place);
    mesh->Bake();
    return mesh;
});

}
