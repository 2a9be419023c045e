#pragma once
#include "engine/draw/assets/mesh.h"

namespace kits {
using namespace engine;

// Triangles whose corners are their own, in two sub-meshes. A cut puts its caps into the second.
struct MeshPart {
    struct Corner {
        Vector3 place, normal;
        Vector4 tangent;
        Vector2 uv;
    };
    List<Corner> corners;
    List<int> triangles[2];

    int Add(const Corner& corner);     // gives its index
    List<MeshPart> Connected() const;  // each holds what hangs together by corners at exactly the same place
    void Write(Mesh& mesh, int subMeshes = 2) const;
};

// Cuts triangles along a plane, for solids of any shape. What lies on the plane counts as above it.
class MeshCut {
public:
    using Corner = MeshPart::Corner;
    using Ring = List<Vector3>;

    MeshPart up, down;

    MeshCut(Vector3 point, Vector3 normal) : point_(point), normal_(normal.normalized()) {}
    void Add(const Corner (&triangle)[3], int subMesh = 0);
    void Add(const Mesh& mesh, const std::function<Corner(int vertex)>& corner);  // later sub-meshes count as the second
    bool parted() const { return !edges_.empty() && rises_ && !down.corners.empty(); }

    // Where the plane meets the mesh: its closed outlines, also concave ones and holes. Where the mesh is open there is none.
    List<Ring> Outlines() const;
    Ring ConvexOutline() const;  // all of it as one outline
    // Closes both sides within an outline, around its centre. `above` is the normal on the upper side; uvSpace maps places to textures.
    void Cap(const Ring& ring, Vector3 above, Vector4 tangent, const Matrix4& uvSpace);

private:
    struct Edge {
        Vector3 start, end;  // the upper side lies to the same hand of all
    };
    static constexpr float Near = 0.00001f;  // corners at a seam of the mesh may lie so far apart
    float HeightOf(Vector3 p) const;

    Vector3 point_, normal_;
    List<Edge> edges_;
    bool rises_ = false;  // above the plane, not only up to it
};

}
