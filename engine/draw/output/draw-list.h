#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/output/canvas-batch.h"
#include "engine/draw/assets/mesh.h"
#include "engine/draw/renderer.h"

namespace engine {

Bounds BoundsAround(const List<Vector3>& points, float width);  // of a line through them

// What one camera sees. Renderers add to it; the back end sorts it and draws it.
class DrawList {
public:
    explicit DrawList(const Camera& camera);
    const Camera& camera;
    const Vector3 eye, right, up, forward;  // of the camera
    Vector3 ToEye(Vector3 from) const { return camera.orthographic ? -forward : eye - from; }

    // One item for each sub-mesh, with the renderer's materials in turn.
    void Add(const Renderer& by, Ref<Mesh> mesh, Matrix4 place, Color tint = {});
    // The mesh's first part at each of these places, in one draw. The places must stay until the list has been drawn.
    void AddInstances(const Renderer& by, Ref<Mesh> mesh, Ref<Material> material, std::span<const Matrix4> places);
    // Triangles in the world, with the renderer's first material. A texture given here goes before the material's.
    void Add(const Renderer& by, std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles, Ref<Texture> texture = {},
             const char* shaderWithoutMaterial = "Sprite");
    // Two triangles across the view or wherever the corners lie: lower left, lower right, upper right, upper left.
    void AddQuad(const Renderer& by, const Vector3 (&corners)[4], Rect uv, Color color, Ref<Texture> texture = {});

    void Add(const CanvasBatch& canvas);

    static constexpr int FirstBlended = 2500, UsualBlended = 3000;  // of the queues; those before are solid

    struct Rank {
        int layer = 0, order = 0;
        float distance = 0;
    };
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
        Ref<Texture> texture, lightmap;  // where the mesh lies in the second: in the last row of its place
        Rect tile;                       // the piece of the texture that repeats; none: all of it
        int queue = 0;
        Rank rank;
        struct {
            Rank rank;
            int id = 0;  // 0: it is in no sorting group
        } group;
        bool receivesShadows = false, mirrored = false;

        bool solid() const { return queue < FirstBlended; }
        bool solidAndLit() const { return mesh && solid() && material->shader()->lit(); }
    };

    // The same in two steps, also for what has no renderer: an item with its looks, then its triangles.
    static Item ItemOf(Ref<Material> material, const char* shaderWithoutMaterial = "Sprite");
    Item ItemOf(const Renderer& by, const char* shaderWithoutMaterial = "Sprite", size_t slot = 0) const;
    void Add(Item item, Ref<Mesh> mesh, int subMesh, const Matrix4& place);
    void AddInstances(Item item, Ref<Mesh> mesh, int subMesh, std::span<const Matrix4> places);
    void Add(Item item, std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles);
    struct Joint {
        Vector3 place;
        Color color;
        float width;
    };
    void AddRibbon(Item item, const List<Joint>& joints, bool loop = false);  // it shows its full width to the eye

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
    Item ItemOf(const Renderer& by, Ref<Material> material, const char* shaderWithoutMaterial) const;
    float Ahead(Vector3 place) const { return Vector3::Dot(place - eye, forward); }
};

}
