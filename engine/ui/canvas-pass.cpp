#include "engine/ui/canvas-pass.h"
#include "engine/core/engine.h"
#include "engine/ui/controls/layout.h"

namespace engine {

static const AtStage update(Stage::Layout, CanvasPass::Run);
static const AtStage painting(Stage::Started, [] { PaintCanvases = CanvasPass::Paint; });
static const AtStage stopped(Stage::Stopped, [] {
    CanvasPass::canvases.clear();
    CanvasPass::fading.clear();
    CanvasPass::waiting.clear();
});

void CanvasPass::Add(Graphic& g, uint8_t what) {
    if (!g.activeAndEnabled()) return;
    if (!g.dirty_) waiting.push_back(Ref(&g));
    g.dirty_ |= what;
}
void CanvasPass::Rebuild(Graphic& g) {
    uint8_t what = std::exchange(g.dirty_, 0);
    if (what & Graphic::MaterialOnly) g.shown_ = g.GetModifiedMaterial(g.material_);
    if (!(what & Graphic::Vertices)) return;
    VertexBuilder mesh = g.BuildMesh();
    for (int i : mesh.triangles)  // scripts build meshes too
        if (i < 0 || i >= mesh.VertexCount()) throw Error(Format("a triangle names vertex {} of {}", i, mesh.VertexCount()));
    g.shape_.clear();
    for (auto& v : mesh.vertices) g.shape_.push_back({v.position, {v.uv0.x, v.uv0.y}, v.color});
    g.triangles_.assign(mesh.triangles.begin(), mesh.triangles.end());
}

void CanvasPass::Run() {
    for (auto& c : List<Ref<Canvas>>(canvases))
        if (c) c->Fit();
    RebuildMarkedLayouts();
    if (std::exchange(placeAgain, false)) Place();

    std::erase_if(fading, [](auto& g) { return !g || (!g->rests() && !g->StepFade()); });
    constexpr int MostRounds = 8;  // a rebuild may make others dirty
    for (int i = 0; i < MostRounds && !waiting.empty(); ++i)
        for (auto& g : std::exchange(waiting, {}))
            if (g && g->activeAndEnabled()) Guarded(Format("the mesh of \"{}\"", g->name()), [&] { Rebuild(*g); });
            else if (g) g->dirty_ = 0;
}

// ---- the order of drawing ------------------------------------------------------------------------------------------------------

static bool Behind(const Ref<Canvas>& a, const Ref<Canvas>& b) {
    bool over = a->renderMode() == RenderMode::Overlay, otherOver = b->renderMode() == RenderMode::Overlay;
    return std::tuple(over, a->sortingLayer, a->sortingOrder) < std::tuple(otherOver, b->sortingLayer, b->sortingOrder);
}
static List<Ref<Canvas>> Roots() {  // back to front
    List<Ref<Canvas>> roots;
    for (auto& c : CanvasPass::canvases)
        if (c->isRoot()) roots.push_back(c);
    std::stable_sort(roots.begin(), roots.end(), Behind);
    return roots;
}

void CanvasPass::Place() {
    for (auto& c : canvases) {
        for (auto& g : c->graphics_)
            if (g.object()) g.get()->depth_ = -1;
        c->graphics_.clear();
    }
    auto roots = Roots();
    for (int i = 0; i < roots.count(); ++i) {
        int depth = 0;
        roots[i]->renderOrder_ = i;
        PlaceTree(*roots[i]->transform, nullptr, 0, depth);
    }
}
void CanvasPass::PlaceTree(Transform& t, Canvas* canvas, int masks, int& depth) {
    if (!t.object->active()) return;
    bool masked = false;
    for (auto& c : t.object->components())
        if (auto* own = dynamic_cast<Canvas*>(c.get())) {
            if (!own->enabled()) return;  // hides everything below
            canvas = own;
            if (own->overrideSorting) masks = 0;
        } else if (c->enabled() && dynamic_cast<Mask*>(c.get())) masked = true;
    if (canvas)
        for (auto& c : t.object->components())
            if (auto* g = dynamic_cast<Graphic*>(c.get()); g && g->enabled()) {
                g->depth_ = depth++;
                canvas->graphics_.push_back(Ref(g));
                if (int now = masks * 2 + masked; std::exchange(g->masks_, now) != now) g->SetMaterialDirty();
            }
    for (auto& c : t.children()) PlaceTree(*c, canvas, masks + masked, depth);
}

// ---- painting ------------------------------------------------------------------------------------------------------------------

struct CanvasPass::Brush {
    List<CanvasBatch>* batches;
    size_t batch;             // which of them is painted now
    const Matrix4* toCanvas;  // from the world
    float alpha;
};

void CanvasPass::Paint(List<CanvasBatch>& batches) {
    for (auto& c : Roots()) {
        Matrix4 toCanvas = c->transform->worldToLocal();
        CanvasBatch b;
        b.place = c->transform->localToWorld();
        b.camera = c->eventCamera();
        b.sortingLayer = c->sortingLayer;
        b.sortingOrder = c->sortingOrder;
        batches.push_back(std::move(b));
        PaintTree(*c->transform, {&batches, batches.size() - 1, &toCanvas, 1});
    }
    if (PaintOver) PaintOver(batches);
}

static thread_local std::vector<CanvasVertex> moved;  // one shape at a time
void CanvasPass::Shape(Graphic& g, const Matrix4& toCanvas, float alpha) {
    if (g.Outdated()) g.dirty_ |= Graphic::Vertices;
    if (g.dirty_) Guarded("a mesh of the UI", [&] { Rebuild(g); });
    Matrix4 m = toCanvas * g.transform->localToWorld();
    Color tint = g.fade_;
    tint.a *= alpha;
    moved.assign(g.shape_.begin(), g.shape_.end());
    for (auto& v : moved) {
        v.position = m.MultiplyPoint3x4(v.position);
        v.color = v.color * tint;
    }
}

void CanvasPass::PaintTree(Transform& t, const Brush& above) {
    if (!t.object->active()) return;
    Brush brush = above;
    Graphic* graphic = nullptr;
    Mask* mask = nullptr;
    RectMask* clip = nullptr;
    for (auto& k : t.object->components()) {
        Component& c = *k.get();
        if (auto* canvas = dynamic_cast<Canvas*>(&c)) {
            if (!canvas->enabled()) return;
            if (!canvas->overrideSorting || canvas->isRoot()) continue;
            CanvasBatch b;  // leaves its parent's masks, too
            auto& parent = (*brush.batches)[brush.batch];
            b.place = parent.place;
            b.camera = parent.camera;
            b.sortingLayer = canvas->sortingLayer;
            b.sortingOrder = canvas->sortingOrder;
            brush.batch = brush.batches->size();
            brush.batches->push_back(std::move(b));
        }
        if (!c.enabled()) continue;
        if (auto* g = dynamic_cast<Graphic*>(&c)) graphic = g;
        else if (auto* group = dynamic_cast<CanvasGroup*>(&c)) brush.alpha = (group->ignoreParentGroups ? 1 : brush.alpha) * group->alpha;
        else if (auto* m = dynamic_cast<Mask*>(&c)) mask = m;
        else if (auto* r = dynamic_cast<RectMask*>(&c)) clip = r;
    }
    if (brush.alpha <= 0) return;
    auto batch = [&]() -> CanvasBatch& { return (*brush.batches)[brush.batch]; };
    if (graphic) {
        Shape(*graphic, *brush.toCanvas, brush.alpha);
        if (mask) batch().PushMask(moved, graphic->triangles_, graphic->mainTexture(), mask->showMaskGraphic);
        else batch().Add(moved, graphic->triangles_, graphic->mainTexture(), graphic->shown_);
    }
    if (clip) {
        Rect inside = clip->inside();
        Matrix4 m = *brush.toCanvas * t.localToWorld();
        Vector2 a = m.MultiplyPoint3x4(inside.min()), b = m.MultiplyPoint3x4(inside.max());
        batch().PushClip({std::min(a.x, b.x), std::min(a.y, b.y), std::fabs(b.x - a.x), std::fabs(b.y - a.y)});
    }
    for (auto& c : t.children()) PaintTree(*c, brush);
    if (clip) batch().PopClip();
    if (mask && graphic) batch().PopMask();
}

}
