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
    static inline void (*PaintOver)(List<CanvasBatch>& batches) = nullptr;  // what lies over all canvases

private:
    struct Brush;
    static void Place();
    static void PlaceTree(Transform& t, Canvas* canvas, int masks, int& depth);
    static void PaintTree(Transform& t, const Brush& brush);
    static void Rebuild(Graphic& g);
    static void Shape(Graphic& g, const Matrix4& toCanvas, float alpha);
};

}
