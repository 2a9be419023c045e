#pragma once
#include "engine/draw/assets/mesh.h"

namespace kits {
using namespace engine;

// A mesh that can be edited and cut.
struct MeshInfo {
    List<Vector3> vertices;
    List<int> triangles;
    List<Vector2> uvs;  // these three have one entry a vertex
    List<Vector3> normals;
    List<Vector4> tangents;
    Vector3 size, center;  // the box that textures are mapped from; all pieces share that of the uncut mesh

    MeshInfo() = default;
    explicit MeshInfo(Ref<Mesh> mesh);

    int Add(Vector3 vert, Vector2 uv, Vector3 normal, Vector4 tangent);  // gives its index
    void Add(Ref<Mesh> mesh);
    void AddTriangle(int a, int b, int c) { triangles.insert(triangles.end(), {a, b, c}); }
    Ref<Mesh> GetMesh() const;
    void MapperCube(Rect range);        // maps each face from the side of the box that it looks to, into that part of the texture
    void CombineVertices(float range);  // welds those alike in place, texture and normal
    void Reverse();                     // inside out
    static Vector4 CalculateTangent(Vector3 normal);

    // Cuts along a plane: `above` gets the side to which the normal points. Gives the cut as segments, pairs of points that all run in
    // one sense around the normal.
    List<Vector3> Cut(Vector3 point, Vector3 normal, MeshInfo& above, MeshInfo& below) const;
    // Caps for it, which look along the normal: from segments, and, for a convex outline, from points in any order. Both throw Error for
    // fewer than three points.
    MeshInfo CapOfSegments(List<Vector3> edges, Vector3 normal, Rect uvRange) const;
    MeshInfo CapOfPoints(List<Vector3> edges, Vector3 normal, Rect uvRange) const;

private:
    MeshInfo Fan(const List<Vector3>& outline, Vector3 normal, Rect uvRange) const;
};

}
