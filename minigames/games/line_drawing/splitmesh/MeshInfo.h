#pragma once
#include "engine/core/scene.h"
#include "engine/draw/assets/mesh.h"

namespace SplitMesh {
using namespace engine;

// A mesh that can be edited: what the splitter reads and fills.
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
};

}

// Measures of an object's mesh at its scale in the world; -1 without a mesh.
struct MeshExtend {
    using Vector3 = engine::Vector3;
    static float GetArea(engine::Ref<engine::Transform> obj, engine::Callback<void()> callbackError = {});
    static float GetVolume(engine::Ref<engine::Transform> obj, engine::Callback<void()> callbackError = {});
    static float CalculateTriangleArea(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 lossyScale);
    static float CalculateVolumeOfTriangle(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 center, Vector3 lossyScale);
    static Vector3 GetCenter(const engine::List<Vector3>& points);
};
