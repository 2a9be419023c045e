#include "minigames/kits/small/MeshShatter.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"

DESCRIBE(kits::MeshShatter, engine::Component) {
    FIELDS(cuts, generation, generationLimit, cutColor, cutArea)
    METHODS(Shatter)
}

namespace kits {

constexpr float BurstSpeed = 6;          // of the pieces, away from the blow
constexpr float SmallestVolume = 0.02f;  // of a piece's box; a smaller one is dust

void MeshShatter::Shatter(Vector3 point) {
    if (object->dying() || generation >= generationLimit) return;
    List<Piece> pieces{Whole()};
    if (pieces[0].empty()) return;
    Bounds box{point, {}};
    for (auto& part : pieces[0])
        for (Vector3 vertex : part.mesh.vertices) box.Encapsulate(vertex);

    auto cutMaterial = Material::Plain(cutColor);
    for (int i = 0; i < Bounded(cuts, 20); ++i) {
        const Vector3 inside = box.center + Random::InsideUnitSphere() * box.extents() * 0.5f, normal = Random::OnUnitSphere();
        List<Piece> next;
        for (auto& piece : pieces) {
            auto [above, below] = Cut(piece, inside, normal, cutMaterial);
            for (auto* half : {&above, &below})
                if (!half->empty()) next.Add(std::move(*half));
        }
        pieces = std::move(next);
    }
    for (auto& piece : pieces) Drop(piece, point);
    object->SetActive(false);
    Destroy(object);
}

// In the world's space.
MeshShatter::Piece MeshShatter::Whole() const {
    Piece whole;
    int solid = 0;
    for (auto& renderer : GetComponentsInChildren<MeshRenderer>()) {
        auto filter = renderer->GetComponent<MeshFilter>();
        if (!filter || !filter->sharedMesh) continue;
        const Vector3 scale = renderer->transform->worldScale(), thin(1 / scale.x, 1 / scale.y, 1 / scale.z);
        MeshInfo all(filter->sharedMesh);
        for (auto& vertex : all.vertices) vertex = renderer->transform->TransformPoint(vertex);
        for (auto& normal : all.normals) normal = renderer->transform->TransformDirection(normal * thin).normalized();
        all.center = renderer->bounds().center;
        all.size = renderer->bounds().size;
        auto& materials = renderer->sharedMaterials;
        for (int i = 0; i < filter->sharedMesh->subMeshCount() && !materials.empty(); ++i) {
            all.triangles = filter->sharedMesh->GetTriangles(i);
            whole.Add({all, materials[std::min(i, materials.count() - 1)], solid});
        }
        ++solid;
    }
    return whole;
}

std::pair<MeshShatter::Piece, MeshShatter::Piece> MeshShatter::Cut(const Piece& piece, Vector3 point, Vector3 normal,
                                                                   Ref<Material> cutMaterial) const {
    Piece above, below;
    std::map<int, std::pair<const MeshInfo*, List<Vector3>>> edges;  // of each solid that is cut
    for (auto& part : piece) {
        Part up{{}, part.material, part.solid}, down = up;
        auto& [mesh, outline] = edges[part.solid];
        mesh = &part.mesh;
        outline.AddRange(part.mesh.Cut(point, normal, up.mesh, down.mesh));
        if (!up.mesh.triangles.empty()) above.Add(std::move(up));
        if (!down.mesh.triangles.empty()) below.Add(std::move(down));
    }
    for (auto& [solid, cut] : edges) {
        if (cut.second.count() < 3) continue;
        MeshInfo cap = cut.first->CapOfPoints(cut.second, normal, cutArea);
        if (cap.triangles.empty()) continue;
        below.Add({cap, cutMaterial, solid});
        cap.Reverse();
        above.Add({cap, cutMaterial, solid});
    }
    return {std::move(above), std::move(below)};
}

void MeshShatter::Drop(const Piece& piece, Vector3 point) {
    MeshInfo all;
    List<List<int>> subMeshes;
    List<Ref<Material>> materials;
    for (auto& [mesh, material, solid] : piece) {
        int slot = materials.IndexOf(material);
        if (slot < 0) {
            slot = materials.count();
            materials.Add(material);
            subMeshes.Add({});
        }
        for (int index : mesh.triangles) subMeshes[slot].Add(all.vertices.count() + index);
        all.vertices.AddRange(mesh.vertices);
        all.uvs.AddRange(mesh.uvs);
        all.normals.AddRange(mesh.normals);
        all.tangents.AddRange(mesh.tangents);
    }
    Bounds box{all.vertices[0], {}};
    for (Vector3 vertex : all.vertices) box.Encapsulate(vertex);
    if (box.size.x * box.size.y * box.size.z < SmallestVolume) return;
    for (Vector3& vertex : all.vertices) vertex -= box.center;  // its weight lies at its origin
    auto mesh = all.GetMesh();
    mesh->subMeshes(std::move(subMeshes));

    auto fallen = CreateObject(name() + " piece");
    fallen->transform->position(box.center);
    fallen->transform->SetParent(transform->parent());
    fallen->layer = object->layer;
    fallen->AddComponent<MeshFilter>()->sharedMesh = mesh;
    fallen->AddComponent<MeshRenderer>()->sharedMaterials = materials;
    auto collider = fallen->AddComponent<MeshCollider>();
    collider->convex(true);
    collider->sharedMesh(mesh);
    fallen->AddComponent<RigidBody>()->velocity((box.center - point).normalized() * BurstSpeed);
    auto again = fallen->AddComponent<MeshShatter>();
    again->cuts = cuts;
    again->generation = generation + 1;
    again->generationLimit = generationLimit;
    again->cutColor = cutColor;
    again->cutArea = cutArea;
}

}
