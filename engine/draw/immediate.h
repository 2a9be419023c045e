#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"

// Drawing without a scene object. None of it casts or receives shadows.
namespace engine {

// In this frame only, for every camera that sees the layer. The block is copied.
void DrawMesh(Ref<Mesh> mesh, const Matrix4& place, Ref<Material> material, int layer = 0, const PropertyBlock& block = {});

// While one stands, lines go into its camera's picture of this frame, before the image effects. Without one they are an error.
class ShapeScope {
public:
    explicit ShapeScope(Ref<Camera> camera);
    ShapeScope(const ShapeScope&) = delete;
    ~ShapeScope();

    static void Line(Vector3 from, Vector3 to, float thickness, Color color) { Polyline({from, to}, false, thickness, color); }
    static void Polyline(const List<Vector3>& points, bool closed, float thickness, Color color);

private:
    Ref<Camera> outer_;
};

// Meshes at many places, drawn each frame as long as the group lives.
class BatchGroup {
public:
    // With a shader of this name the mesh is a sprite's quad, and five cells of each matrix hold its cut, colour, flips, tiles
    // and four speeds as bits. So many times a second its picture slides by along x and along y, it swells, and it fades.
    static constexpr const char* PackedSprites = "Custom/SpriteInstanced";

    struct Batch {
        Ref<Mesh> mesh;
        int subMesh = 0;
        Ref<Material> material;
        int layer = 0;
        Bounds bounds;  // of all its instances
        std::vector<Matrix4> places;
    };

    explicit BatchGroup(std::function<void(const Camera&)> culling = {});  // called before a camera draws the group
    BatchGroup(const BatchGroup&) = delete;
    ~BatchGroup();

    int AddBatch(Ref<Mesh> mesh, int subMesh, Ref<Material> material, int layer, Bounds bounds, int count);
    void RemoveBatch(int index);             // the others keep theirs
    std::span<Matrix4> Matrices(int index);  // to be written; valid until the batch is removed
    int batchCount() const { return int(batches_.size()); }
    void Draw(DrawList& list) const;

private:
    std::map<int, Batch> batches_;
    int next_ = 0;
    std::function<void(const Camera&)> culling_;
};

void AddImmediates(DrawList& list);  // all of the above, for the drawing

}
