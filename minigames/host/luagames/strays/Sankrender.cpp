/*
 * Rebuilds a tube mesh from a chain of bodies and the section's outline. Each usable body adds a
 * ring of vertices, and each ring but the first is joined to the one before it. Scripts lengthen
 * or shorten the chain at its front, and the next rebuild follows, since it reads the list afresh.
 */
#include "minigames/host/luagames/strays/Sankrender.h"

DESCRIBE(yozhiklorvessa::Sankrender, engine::Component) {
    FIELDS(section, normalizeV, uvScale, uvAnchor, allrig, thicknessScale)
    STATE(extrudedMesh)
    METHODS(ShuaXiRig, ShanChuRig, redner)
}

namespace yozhiklorvessa {

void Sankrender::ShuaXiRig(Ref<SceneObject> segment) { allrig.Insert(0, segment->GetComponent<RigidBody>()); }
void Sankrender::ShanChuRig() {
    if (!allrig.empty()) allrig.RemoveAt(0);
}

void Sankrender::redner() {
    if (!section) return;
    if (!extrudedMesh) {
        extrudedMesh = New<Mesh>();
        extrudedMesh->name("extrudedMesh");
        GetComponent<MeshFilter>()->mesh(extrudedMesh);
    }
    Mesh& mesh = *extrudedMesh;
    vertices.clear();
    tris.clear();
    List<Vector3> normals;
    List<Vector4> tangents;
    List<Vector2> uv;

    const int segments = section->segments(), ring = segments + 1;
    float length = 0, v = 0;
    Ref<Transform> before;
    for (auto& body : allrig) {
        if (!body || segments < 1) continue;  // a script may have destroyed it
        const auto at = body->transform;
        const int first = vertices.count();
        if (!before) {
            length = at->localScale().x * float(allrig.count());
            v = -uvAnchor * uvScale.y * length;
        }
        const float step = before && length != 0 ? uvScale.y * Vector3::Distance(at->position(), before->position()) / length : 0;
        for (int j = 0; j < ring; ++j) {
            const Vector2 point = section->points[j];
            // Its length is the radius as well: a point 1 from the centre, a scale of 2 and a
            // thickness of 0.8 give 1.6.
            const Vector3 normal = (point.x * at->up() - point.y * at->right()) * (at->localScale().z * thicknessScale);
            vertices.Add(at->position() + normal);
            normals.Add(normal);
            tangents.Add({Vector3::Cross(normal, at->forward()), -1});
            uv.Add({float(j) / float(segments) * uvScale.x, v += step});
            // k is the same point on the ring before. With 4 segments a ring has 5 vertices, so
            // the second ring's first point gives the triangles 0, 5, 1 and 1, 5, 6. Skipped
            // bodies add no vertices, which keeps this offset right.
            if (const int k = first - ring + j; before && j < segments)
                tris.insert(tris.end(), {k, k + ring, k + 1, k + 1, k + ring, k + ring + 1});
        }
        before = at;
    }
    mesh.triangles({});  // the old ones may name vertices that are gone
    mesh.vertices(vertices);
    mesh.triangles(tris);
    mesh.normals(std::move(normals));
    mesh.tangents(std::move(tangents));
    mesh.uv(std::move(uv));
}

}
