#include "engine/ui/canvas-pass.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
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

// What is seen in front is touched first, so both go by this: overlays lie before what cameras show, later cameras before others,
// then layers and orders count. Of two alike the nearer one lies in front, and else the later one.
List<Ref<Canvas>> CanvasPass::BackToFront() {
    const auto cameras = Camera::allCameras();
    std::vector<std::pair<std::tuple<bool, int, int, int, float, int>, Canvas*>> all;
    for (auto& c : canvases) {
        auto root = c->rootCanvas();
        if (root != c && !c->overrideSorting) continue;
        const auto camera = root->eventCamera();
        const float ahead =
            camera ? Vector3::Dot(root->transform->position() - camera->transform->position(), camera->transform->forward()) : 0;
        all.emplace_back(std::tuple(!camera, cameras.IndexOf(camera), c->sortingLayer, c->sortingOrder, -ahead, c->placed_), c.get());
    }
    std::ranges::sort(all);
    List<Ref<Canvas>> sorted;
    for (auto& [place, canvas] : all) sorted.push_back(Ref(canvas));
    return sorted;
}

void CanvasPass::Place() {
    for (auto& c : canvases) {
        for (auto& g : c->graphics_)
            if (g.object()) g.get()->depth_ = -1;
        c->graphics_.clear(), c->parts_.clear();
    }
    int turn = 0;
    for (auto& c : List<Ref<Canvas>>(canvases)) {
        int depth = 0;
        if (c->isRoot()) PlaceTree(*c->transform, {nullptr, nullptr, 0}, depth, turn);
    }
}
void CanvasPass::PlaceTree(Transform& t, Above above, int& depth, int& turn) {
    if (!t.object->active()) return;
    Canvas::Part part{Ref(&t)};
    auto Holds = [](auto& member, const Ref<Component>& c) {
        using T = std::decay_t<decltype(member)>::Target;
        return c->type().Is(classOf<T>) && (member = Ref(static_cast<T*>(c.get())), true);
    };
    for (auto& c : t.object->components()) {
        if (Ref<Canvas> own; Holds(own, c)) {
            if (!own->enabled()) return;  // hides everything below
            above.nearest = own.get();
            if (!above.painter || own->overrideSorting) above.painter = own.get(), own->placed_ = ++turn;
            if (own->overrideSorting) above.masks = 0;
        } else if (!Holds(part.group, c) && !Holds(part.clip, c) && c->enabled()) Holds(part.graphic, c) || Holds(part.mask, c);
    }
    if (part.graphic)
        for (auto& c : t.object->components())
            if (Ref<Graphic> g; c->enabled() && Holds(g, c)) {
                g->depth_ = depth++;
                above.nearest->graphics_.push_back(g);
                if (int now = above.masks * 2 + bool(part.mask); std::exchange(g->masks_, now) != now) g->SetMaterialDirty();
            }
    above.masks += bool(part.mask);
    auto& parts = above.painter->parts_;
    const int at = parts.count();
    const bool counts = part.graphic || part.group || part.mask || part.clip;
    if (counts) parts.push_back(std::move(part));
    for (auto& c : t.children()) PlaceTree(*c, above, depth, turn);
    if (counts) parts[at].end = parts.count();
}

// ---- painting ------------------------------------------------------------------------------------------------------------------

static float AlphaAbove(Ref<Transform> t) {
    float alpha = 1;
    while ((t = t->parent()))
        if (auto g = t->object->GetComponent<CanvasGroup>(); g && g->enabled()) {
            alpha *= g->alpha;
            if (g->ignoreParentGroups) break;
        }
    return alpha;
}

void CanvasPass::Paint(List<CanvasBatch>& batches) {
    if (std::exchange(placeAgain, false)) Place();
    for (auto& c : BackToFront()) {
        auto root = c->rootCanvas();
        CanvasBatch b;
        b.place = root->transform->localToWorld();
        b.sortingLayer = c->sortingLayer, b.sortingOrder = c->sortingOrder;
        if (root->renderMode() == RenderMode::World) b.layer = c->object->layer;
        else b.camera = root->eventCamera();
        Paint(*c, 0, c->parts_.count(), {b, root->transform->worldToLocal(), root == c ? 1 : AlphaAbove(c->transform)});
        batches.push_back(std::move(b));
    }
    if (PaintOver) PaintOver(batches);
}

static thread_local std::vector<CanvasVertex> moved;  // one shape at a time
void CanvasPass::Shape(Graphic& g, const Brush& brush) {
    if (g.Outdated()) g.dirty_ |= Graphic::Vertices;
    if (g.dirty_) Guarded("a mesh of the UI", [&] { Rebuild(g); });
    Matrix4 m = brush.toCanvas * g.transform->localToWorld();
    Color tint = g.fade_;
    tint.a *= brush.alpha;
    moved.assign(g.shape_.begin(), g.shape_.end());
    for (auto& v : moved) {
        v.position = m.MultiplyPoint3x4(v.position);
        v.color = v.color * tint;
    }
}

void CanvasPass::Paint(const Canvas& canvas, int from, int to, const Brush& above) {
    for (int i = from; i < to; i = canvas.parts_[i].end) {
        auto& [place, graphic, group, mask, clip, end] = canvas.parts_[i];
        if (!place) continue;  // destroyed since
        Brush brush = above;
        if (group && group->enabled()) brush.alpha = (group->ignoreParentGroups ? 1 : brush.alpha) * group->alpha;
        if (brush.alpha <= 0) continue;
        const bool masks = mask && graphic, clips = clip && clip->enabled();
        if (graphic) {
            Shape(*graphic, brush);
            if (masks) brush.batch.PushMask(moved, graphic->triangles_, graphic->mainTexture(), mask->showMaskGraphic);
            else brush.batch.Add(moved, graphic->triangles_, graphic->mainTexture(), graphic->shown_);
        }
        if (clips) {
            Rect inside = clip->inside();
            Matrix4 m = brush.toCanvas * place->localToWorld();
            Vector2 a = m.MultiplyPoint3x4(inside.min()), b = m.MultiplyPoint3x4(inside.max());
            brush.batch.PushClip({std::min(a.x, b.x), std::min(a.y, b.y), std::fabs(b.x - a.x), std::fabs(b.y - a.y)});
        }
        Paint(canvas, i + 1, end, brush);
        if (clips) brush.batch.PopClip();
        if (masks) brush.batch.PopMask();
    }
}

}
