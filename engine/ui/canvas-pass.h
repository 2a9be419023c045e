#pragma once
#include "engine/ui/graphic.h"

// What happens to all canvases once a frame, after the late hooks: scaling, layout, order, meshes. And painting, when a
// picture is wanted.
namespace engine {

struct CanvasPass {
    static inline List<Ref<Canvas>> canvases;  // switched on, oldest first
    static inline bool placeAgain = true;      // the order of drawing must be found again
    static inline List<Ref<Graphic>> waiting, fading;

    static void Run();
    static void Add(Graphic& graphic, uint8_t what);  // to what the next run rebuilds
    static void Paint(List<CanvasBatch>& batches);
    static List<Ref<Canvas>> BackToFront();                                 // those that sort by themselves
    static inline void (*PaintOver)(List<CanvasBatch>& batches) = nullptr;  // what lies over all canvases

private:
    static void Place();
    struct Above {
        Canvas *nearest, *painter;  // the second one sorts by itself
        int masks;
    };
    static void PlaceTree(Transform& t, Above above, int& depth, int& turn);
    struct Brush {
        CanvasBatch& batch;
        Matrix4 toCanvas;  // from the world
        float alpha;
    };
    static void Paint(const Canvas& canvas, int from, int to, const Brush& above);
    static void Rebuild(Graphic& g);
    static void Shape(Graphic& g, const Brush& brush);
};

}
