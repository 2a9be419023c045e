#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/output/canvas-batch.h"
#include "engine/draw/assets/mesh.h"
#include "engine/draw/renderer.h"

namespace engine {

// What one camera sees. Renderers add to it; the back end sorts it and draws it.
class DrawList {
public:
    explicit DrawList(const Camera& camera);
    const Camera& camera;
    const Vector3 eye, right, up, forward;  // of the camera
    Vector3 ToEye(Vector3 from) const { return camera.orthographic ? -forward : eye - from; }

    // One item for each sub-mesh, with the renderer's materials in turn.
    void Add(const Renderer& by, Ref<Mesh> mesh, const Matrix4& place, Color tint = {});
    // The mesh's first part at each of these places, in one draw. The places must stay until the list has been drawn.
    void AddInstances(const Renderer& by, Ref<Mesh> mesh, Ref<Material> material, std::span<const Matrix4> places);
    // Triangles in the world, with the renderer's first material. A texture given here goes before the material's.
    void Add(const Renderer& by, std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles, Ref<Texture> texture = {},
             const char* shaderWithoutMaterial = "Sprite");
    // Two triangles across the view or wherever the corners lie: lower left, lower right, upper right, upper left.
    void AddQuad(const Renderer& by, const Vector3 (&corners)[4], Rect uv, Color color, Ref<Texture> texture = {},
                 const char* shader = "Sprite");

    void Add(const CanvasBatch& canvas);

    static constexpr int FirstBlended = 2500;  // of the queues; those before it are solid

    struct Item {
        const CanvasBatch* canvas = nullptr;  // a whole canvas that stands in the scene
        Ref<Mesh> mesh;                       // none: triangles of the list
        int subMesh = 0;
        uint32_t first = 0, count = 0;
        Matrix4 place;
        std::span<const Matrix4> instances;  // none: once
        Color tint;
        Ref<Material> material;
        const PropertyBlock* block = nullptr;
        Ref<Texture> texture;
        int queue = 0, layer = 0, order = 0;
        float distance = 0;
        bool receivesShadows = true, mirrored = false;

        bool solid() const { return queue < FirstBlended; }
        bool solidAndLit() const { return mesh && solid() && material->shader()->lit(); }
    };
    List<Item> items;
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;

    // Items that look alike and are drawn as one.
    struct Batch {
        const Item* item;               // the first of them
        std::vector<Matrix4> places;    // of its mesh
        uint32_t first = 0, count = 0;  // or their triangles
    };
    std::vector<Batch> Batches();  // solid things from the front, the others from the back. Once: it reorders the triangles

private:
    Item MakeItem(const Renderer& by, size_t slot, Vector3 center, const char* shaderWithoutMaterial) const;
};

}
