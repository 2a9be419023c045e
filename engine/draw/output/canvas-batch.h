#pragma once
#include "engine/draw/assets/material.h"

// How the UI gets on the screen. The drawing asks for all canvases once a frame, and only when a picture is really drawn.
namespace engine {

class Camera;

struct CanvasVertex {
    Vector3 position;  // in the canvas's own space
    Vector2 uv;
    Color color = Color::white;
};

// The triangles of one canvas, back to front. Draws with the same texture, material, clip and mask join into one.
class CanvasBatch {
public:
    Matrix4 place;                                         // canvas space → pixels, or → the world
    Vector3 center;                                        // in the world: of two, the nearer one is drawn later
    Ref<Camera> camera;                                    // whose picture it belongs to
    int layer = -1;                                        // of one that stands in the world: all cameras that see it show it
    bool overlay() const { return !camera && layer < 0; }  // over all cameras' pictures
    Bounds bounds() const;                                 // of what it shows, in the world
    int sortingLayer = 0, sortingOrder = 0;                // among sprites and other canvases

    // Indices count from the first of these vertices. No texture: plain colours.
    void Add(std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles, Ref<Texture> texture = {},
             Ref<Material> material = {}, bool maskable = true);
    void AddQuad(Rect box, Color color, Ref<Texture> texture = {}, Rect uv = {0, 0, 1, 1});

    // Only what lies inside all pushed rectangles (canvas space) is drawn.
    void PushClip(Rect inside);
    void PopClip();
    static constexpr Rect Everywhere{-1e9f, -1e9f, 2e9f, 2e9f};

    // Only what lies inside the shapes of all pushed masks is drawn: their triangles where the texture isn't transparent.
    void PushMask(std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles, Ref<Texture> texture = {},
                  bool visible = true);
    void PopMask();

    // A material with this "_StencilComp" shows only where the masks around it don't.
    static constexpr int OutsideMasks = 6;

    enum class Step : uint8_t { Draw, PushMask, PopMask };
    struct Draw {
        Step step = Step::Draw;
        bool visible = true;
        int mask = 0;                   // how many masks hold; -1: none does, nor a clip
        uint32_t first = 0, count = 0;  // in triangles
        Rect clip;
        Ref<Texture> texture;
        Ref<Material> material;
    };
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;
    List<Draw> draws;
    void Clear() {
        vertices.clear();
        triangles.clear();
        draws.clear();
    }

private:
    List<Rect> clips_;
    List<Draw> masks_;
    void Append(Draw draw, std::span<const CanvasVertex> vertices, std::span<const uint32_t> triangles);
};

using CanvasBatches = std::vector<std::shared_ptr<const CanvasBatch>>;  // back to front
// The UI sets this: it adds what is to be seen.
extern void (*PaintCanvases)(CanvasBatches& canvases);

}
