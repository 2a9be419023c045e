#pragma once
#include "engine/core/asset.h"

namespace engine {

struct BoneWeight {
    int bone0 = 0, bone1 = 0, bone2 = 0, bone3 = 0;
    float weight0 = 0, weight1 = 0, weight2 = 0, weight3 = 0;
};

struct BlendShape {
    std::string name;
    List<Vector3> offsets;  // one a vertex, at 100 per cent
};

struct CombineInstance;

struct MeshData {
    List<BoneWeight> boneWeights;  // empty, or one a vertex
    List<Matrix4> bindposes;
    List<BlendShape> blendShapes;

protected:
    List<Vector3> vertices_, normals_;
    List<Vector4> tangents_;
    List<Color> colors_;
    List<Vector2> uv_, uv2_, uv3_, uv4_;
    List<List<int>> subMeshes_{{}};
    Bounds bounds_;
};

// Triangles in local space. Their front shows them clockwise.
class Mesh : public Asset, public MeshData {
public:
    const List<Vector3>& vertices() const { return vertices_; }
    void vertices(List<Vector3> v);  // leaves the bounds as they are, unless there were none

    // Each of these is empty or has one a vertex.
    const List<Vector3>& normals() const { return normals_; }
    void normals(List<Vector3> v) {
        normals_ = std::move(v);
        Touch();
    }
    const List<Vector4>& tangents() const { return tangents_; }
    void tangents(List<Vector4> v) {
        tangents_ = std::move(v);
        Touch();
    }
    const List<Color>& colors() const { return colors_; }
    void colors(List<Color> v) {
        colors_ = std::move(v);
        Touch();
    }
    const List<Vector2>& uv() const { return uv_; }
    void uv(List<Vector2> v) {
        uv_ = std::move(v);
        Touch();
    }
    const List<Vector2>& uv2() const { return uv2_; }
    void uv2(List<Vector2> v) {
        uv2_ = std::move(v);
        Touch();
    }
    const List<Vector2>& uv3() const { return uv3_; }
    void uv3(List<Vector2> v) {
        uv3_ = std::move(v);
        Touch();
    }
    const List<Vector2>& uv4() const { return uv4_; }
    void uv4(List<Vector2> v) {
        uv4_ = std::move(v);
        Touch();
    }

    List<int> triangles() const;  // of all sub-meshes, in order
    void triangles(List<int> v) {
        subMeshCount(1);
        SetTriangles(std::move(v), 0);
    }

    const List<List<int>>& subMeshes() const { return subMeshes_; }
    void subMeshes(List<List<int>> v);
    int subMeshCount() const { return int(subMeshes_.size()); }
    void subMeshCount(int count);
    const List<int>& GetTriangles(int subMesh) const { return subMeshes_[size_t(subMesh)]; }
    void SetTriangles(List<int> triangles, int subMesh);  // recomputes the bounds
    int vertexCount() const { return int(vertices_.size()); }

    Bounds bounds() const { return bounds_; }
    void bounds(Bounds v) { bounds_ = v; }
    void RecalculateBounds();
    void RecalculateNormals();
    void RecalculateTangents();
    void Clear();
    void CombineMeshes(const List<CombineInstance>& parts, bool mergeSubMeshes = true);
    Ref<Mesh> Copy() const;
    int version() const { return version_; }  // grows with every change of what is drawn

    // Basic shapes, one unit wide: "box", "rounded", "sphere", "bead" (a coarse one), "dome" (its upper half), "rock", "gem", "torus"
    // (lying), "roof", "ramp" and "star" (as seen from −z); "capsule", "cylinder" and "cone" (2 high); "plane" (10 × 10, facing up) and
    // "quad" (facing −z). Content names them "shape:box".
    static Ref<Mesh> Shape(const std::string& name);  // none: no such shape

private:
    void Touch() { ++version_; }
    int version_ = 1;
};

struct CombineInstance {
    Ref<Mesh> mesh;
    int subMeshIndex = 0;
    Matrix4 transform;
};

class MeshFilter : public Component {
public:
    Ref<Mesh> sharedMesh;  // the asset; the object's own copy once `mesh` was read

    Ref<Mesh> mesh() const;  // the object's own copy from the first read on
    void mesh(Ref<Mesh> v);
    void CopiedFrom(const Component& other) override;

private:
    Ref<Mesh> own_;
};

}
