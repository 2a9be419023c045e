#include "engine/draw/output/canvas-batch.h"
#include "engine/draw/camera.h"

namespace engine {

void (*PaintCanvases)(CanvasBatches& canvases) = nullptr;

Bounds CanvasBatch::bounds() const {
    Bounds all;
    if (!vertices.empty()) all.center = place.MultiplyPoint3x4(vertices[0].position);
    for (auto& v : vertices) all.Encapsulate(place.MultiplyPoint3x4(v.position));
    return all;
}

void CanvasBatch::Append(Draw draw, std::span<const CanvasVertex> v, std::span<const uint32_t> t) {
    draw.clip = clips_.empty() || draw.mask < 0 ? Everywhere : clips_.Last();
    draw.first = uint32_t(triangles.size());
    draw.count = uint32_t(t.size());
    uint32_t base = uint32_t(vertices.size());
    for (uint32_t i : t) {
        if (i >= v.size()) throw Error(Format("a canvas triangle names vertex {} of {}", i, v.size()));
        triangles.push_back(base + i);
    }
    vertices.insert(vertices.end(), v.begin(), v.end());
    if (!draws.empty()) {
        Draw& last = draws.Last();
        if (draw.step == Step::Draw && last.step == Step::Draw && last.texture == draw.texture && last.material == draw.material &&
            last.mask == draw.mask && last.clip == draw.clip) {
            last.count += draw.count;
            return;
        }
    }
    draws.push_back(std::move(draw));
}

void CanvasBatch::Add(std::span<const CanvasVertex> v, std::span<const uint32_t> t, Ref<Texture> texture, Ref<Material> material,
                      bool maskable) {
    if (t.empty()) return;
    Draw draw;
    draw.mask = maskable ? masks_.count() : -1;
    draw.texture = std::move(texture);
    draw.material = std::move(material);
    Append(std::move(draw), v, t);
}

static constexpr uint32_t quad[] = {0, 1, 2, 2, 3, 0};

void CanvasBatch::AddQuad(Rect box, Color color, Ref<Texture> texture, Rect uv) {
    const CanvasVertex v[] = {{{box.x, box.y}, {uv.x, uv.y}, color},
                              {{box.x, box.yMax()}, {uv.x, uv.yMax()}, color},
                              {{box.xMax(), box.yMax()}, {uv.xMax(), uv.yMax()}, color},
                              {{box.xMax(), box.y}, {uv.xMax(), uv.y}, color}};
    Add(v, quad, std::move(texture));
}

void CanvasBatch::PushClip(Rect inside) {
    if (!clips_.empty()) {
        Rect o = clips_.Last();
        float x = std::max(inside.x, o.x), y = std::max(inside.y, o.y);
        inside = {x, y, std::max(0.f, std::min(inside.xMax(), o.xMax()) - x), std::max(0.f, std::min(inside.yMax(), o.yMax()) - y)};
    }
    clips_.push_back(inside);
}
void CanvasBatch::PopClip() {
    if (!clips_.empty()) clips_.pop_back();
}

// A mask's shape is drawn twice: once to open the pixels below it, and again to close them.
void CanvasBatch::PushMask(std::span<const CanvasVertex> v, std::span<const uint32_t> t, Ref<Texture> texture, bool visible) {
    Draw draw;
    draw.step = Step::PushMask;
    draw.visible = visible;
    draw.mask = masks_.count();
    draw.texture = std::move(texture);
    Append(std::move(draw), v, t);
    masks_.push_back(draws.Last());
}

void CanvasBatch::PopMask() {
    if (masks_.empty()) return;
    Draw draw = masks_.Take(masks_.count() - 1);  // with the clip that held when it was pushed
    draw.step = Step::PopMask;
    draw.visible = false;
    draws.push_back(std::move(draw));
}

}
