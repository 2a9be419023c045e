#pragma once
#include "engine/ui/graphic.h"

// What happens to all canvases once a frame, after the late hooks: scaling, layout, order, meshes. And painting, when a
// picture is wanted.
namespace engine {

// What a canvas that sorts by itself shows. It is painted again only when something in it has changed.
struct CanvasPicture {
    struct Part {  // an object below the canvas, with what it shows or says about all below itself
        Ref<Transform> at;
        Ref<Graphic> graphic;
        Ref<CanvasGroup> group;
        Ref<Mask> mask;
        Ref<RectMask> clip;
        int end = 0;  // the first part that doesn't lie below it
        struct Looks {
            std::array<float, 10> place{};
            uint32_t shape = 0;
            const Texture* texture = nullptr;
            Color fade;
            float alpha = 1;
            bool ignoresGroups = false, showsMask = false, clips = false;
            Rect inside;
            bool operator==(const Looks&) const = default;
        } looks;  // when last painted
    };
    List<Part> parts;  // back to front, the canvas's own first
    float alpha = -1;  // that the groups above give it
    CanvasBatch batch;
};

struct CanvasPass {
    static inline List<Ref<Canvas>> canvases;  // switched on, oldest first
    static inline bool placeAgain = true;      // the order of drawing must be found again
    static inline List<Ref<Graphic>> waiting, fading;

    static void Fit();
    static void Run();
    static void Add(Graphic& graphic, uint8_t what);  // to what the next run rebuilds
    static void Paint(CanvasBatches& batches);
    static List<Ref<Canvas>> BackToFront();                             // those that sort by themselves
    static inline void (*PaintOver)(CanvasBatches& batches) = nullptr;  // what lies over all canvases

private:
    static void Place();
    struct Above {
        Canvas* canvas;          // the nearest one
        CanvasPicture* picture;  // that it belongs to
        int masks;
    };
    static void PlaceTree(Transform& t, Above above, int& depth, int& turn);
    static CanvasPicture::Part::Looks LooksOf(const CanvasPicture::Part& part);
    static bool Changed(CanvasPicture& picture);
    static void Paint(CanvasPicture& picture, int from, int to, const Matrix4& toCanvas, float alpha);
    static void Rebuild(Graphic& g);
};

}
