#include "engine/ui/canvas-pass.h"
#include "engine/animation/tween-span.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "engine/ui/controls/layout.h"

namespace engine {

static const AtStage placing(Stage::Updated, RebuildMarkedLayouts);  // tweens begin where lists have placed what they move
static const AtStage update(Stage::Layout, CanvasPass::Run);
static const AtStage following(Stage::AfterSteps, CanvasPass::Fit);  // a camera that shook has been put back
static const AtStage riding(Stage::BetweenSteps, CanvasPass::Fit);   // late hooks place labels on a camera's canvas
static const AtStage painting(Stage::Started, [] { PaintCanvases = CanvasPass::Paint; });
static const BeginsAnew noCanvases(CanvasPass::canvases, CanvasPass::fading, CanvasPass::waiting);

void CanvasPass::Add(Graphic& g, uint8_t what) {
    if (!g.activeAndEnabled()) return;
    if (!g.dirty_) waiting.push_back(Ref(&g));
    g.dirty_ |= what;
}
void CanvasPass::Rebuild(Graphic& g) {
    uint8_t what = std::exchange(g.dirty_, 0);
    ++g.version_;
    if (what & Graphic::MaterialOnly) g.shown_ = g.GetModifiedMaterial(g.material_);
    if (!(what & Graphic::Vertices)) return;
    VertexBuilder mesh = g.BuildMesh();
    for (int i : mesh.triangles)  // scripts build meshes too
        if (i < 0 || i >= mesh.VertexCount()) throw Error(Format("a triangle names vertex {} of {}", i, mesh.VertexCount()));
    // Few meshes have further coordinates. There each vertex is followed by three that hold these, for shaders from content.
    const bool more =
        std::ranges::any_of(mesh.vertices, [](auto& v) { return !(v.uv1 == Vector4() && v.uv2 == Vector4() && v.uv3 == Vector4()); });
    g.shape_.clear();
    g.triangles_.clear();
    for (auto& v : mesh.vertices) {
        g.shape_.push_back({v.position, {v.uv0.x, v.uv0.y}, v.color});
        for (auto* uv : {&v.uv1, &v.uv2, &v.uv3})
            if (more) g.shape_.push_back({v.position, {uv->x, uv->y}});
    }
    for (int i : mesh.triangles) g.triangles_.push_back(uint32_t(more ? i * 4 : i));
}

void CanvasPass::Fit() {
    for (auto& c : List<Ref<Canvas>>(canvases))
        if (c) c->Fit();
}
void CanvasPass::Run() {
    Fit();
    for (auto& c : canvases) placeAgain |= c->overrideSorting != c->lifted_;
    RebuildMarkedLayouts();
    Tweens::BeginFrom();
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
        c->graphics_.clear();
        c->lifted_ = c->overrideSorting;
        if (c->picture_) {
            c->picture_->parts.clear();
            c->picture_->alpha = -1;
        }
    }
    int turn = 0;
    for (auto& c : List<Ref<Canvas>>(canvases)) {
        int depth = 0;
        if (c->isRoot()) PlaceTree(*c->transform, {}, depth, turn);
    }
}
void CanvasPass::PlaceTree(Transform& t, Above above, int& depth, int& turn) {
    if (!t.object->active()) return;
    CanvasPicture::Part part{Ref(&t)};
    auto Holds = [](auto& member, const Ref<Component>& c) {
        using T = std::decay_t<decltype(member)>::Target;
        return c->type().Is(classOf<T>) && (member = Ref(static_cast<T*>(c.get())), true);
    };
    for (auto& c : t.object->components()) {
        if (Ref<Canvas> own; Holds(own, c)) {
            if (!own->enabled()) return;  // hides everything below
            above.canvas = own.get();
            if (own->overrideSorting) above.masks = 0;
            if (above.picture && !own->overrideSorting) continue;
            if (!own->picture_) own->picture_ = std::make_shared<CanvasPicture>();
            above.picture = own->picture_.get();
            own->placed_ = ++turn;
        } else if (!Holds(part.group, c) && !Holds(part.clip, c) && c->enabled()) Holds(part.graphic, c) || Holds(part.mask, c);
    }
    for (auto& c : t.object->components())
        if (Ref<Graphic> g; part.graphic && c->enabled() && Holds(g, c)) {
            g->depth_ = depth++;
            above.canvas->graphics_.push_back(g);
            if (int now = above.masks * 2 + bool(part.mask); std::exchange(g->masks_, now) != now) g->SetMaterialDirty();
        }
    above.masks += bool(part.mask);
    auto& parts = above.picture->parts;
    const int at = parts.count();
    parts.push_back(std::move(part));
    for (auto& c : t.children()) PlaceTree(*c, above, depth, turn);
    parts[at].end = parts.count();
}

// ---- painting ------------------------------------------------------------------------------------------------------------------

CanvasPicture::Part::Looks CanvasPass::LooksOf(const CanvasPicture::Part& part) {
    CanvasPicture::Part::Looks now;
    const Vector3 p = part.at->localPosition(), s = part.at->localScale();
    const Quaternion q = part.at->localRotation();
    now.place = {p.x, p.y, p.z, s.x, s.y, s.z, q.x, q.y, q.z, q.w};
    if (auto* g = part.graphic.get()) {
        if (g->Outdated()) g->dirty_ |= Graphic::Vertices;
        if (g->dirty_) Guarded("a mesh of the UI", [&] { Rebuild(*g); });
        now.shape = g->version_;
        now.fade = g->fade_;
        now.texture = g->mainTexture().get();
        now.showsMask = part.mask && part.mask->showMaskGraphic;
    }
    if (part.group && part.group->enabled()) {
        now.alpha = part.group->alpha;
        now.ignoresGroups = part.group->ignoreParentGroups;
    }
    if (part.clip && part.clip->enabled()) {
        now.clips = true;
        now.inside = part.clip->inside();
    }
    return now;
}

// Also keeps how it looks now. What is invisible doesn't count.
bool CanvasPass::Changed(CanvasPicture& picture) {
    bool changed = false;
    for (int i = 0; i < picture.parts.count();) {
        auto& part = picture.parts[i];
        if (part.at) {
            auto now = LooksOf(part);
            if (i == 0) now.place = {};  // all places count from the canvas
            if (!(now == part.looks)) {
                part.looks = now;
                changed = true;
            }
        }
        i = part.at && part.looks.alpha > 0 ? i + 1 : part.end;
    }
    return changed;
}

static float AlphaAbove(Ref<Transform> t) {
    float alpha = 1;
    while ((t = t->parent()))
        if (auto g = t->object->GetComponent<CanvasGroup>(); g && g->enabled()) {
            alpha *= g->alpha;
            if (g->ignoreParentGroups) break;
        }
    return alpha;
}

void CanvasPass::Paint(CanvasBatches& batches) {
    if (std::exchange(placeAgain, false)) Place();
    for (auto& c : BackToFront()) {
        if (!c->picture_ || c->picture_->parts.empty()) continue;  // below a canvas that is switched off
        auto root = c->rootCanvas();
        auto& picture = *c->picture_;
        auto& b = picture.batch;
        const float alpha = root == c ? 1 : AlphaAbove(c->transform);
        const bool same = std::exchange(picture.alpha, alpha) == alpha;
        if (Changed(picture) || !same) {
            b.Clear();
            Paint(picture, 0, picture.parts.count(), {}, alpha);
        }
        b.place = c->transform->localToWorld();
        b.center = root->transform->position();
        b.sortingLayer = c->sortingLayer;
        b.sortingOrder = c->sortingOrder;
        const bool inWorld = root->renderMode() == RenderMode::World;
        b.layer = inWorld ? c->object->layer : -1;
        b.camera = inWorld ? Ref<Camera>() : root->eventCamera();
        batches.emplace_back(c->picture_, &b);
    }
    if (PaintOver) PaintOver(batches);
}

static thread_local std::vector<CanvasVertex> moved;  // one shape at a time

void CanvasPass::Paint(CanvasPicture& picture, int from, int to, const Matrix4& above, float alphaAbove) {
    CanvasBatch& batch = picture.batch;
    for (int i = from; i < to; i = picture.parts[i].end) {
        auto& part = picture.parts[i];
        auto& looks = part.looks;
        const float alpha = (looks.ignoresGroups ? 1 : alphaAbove) * looks.alpha;
        if (!part.at || alpha <= 0) continue;
        const Matrix4 toCanvas =
            i == 0 ? above : above * Matrix4::TRS(part.at->localPosition(), part.at->localRotation(), part.at->localScale());
        const bool masks = part.mask && part.graphic;
        if (part.graphic) {
            Graphic& g = *part.graphic;
            Color tint = g.fade_;
            tint.a *= alpha;
            moved.assign(g.shape_.begin(), g.shape_.end());
            for (auto& v : moved) {
                v.position = toCanvas.MultiplyPoint3x4(v.position);
                v.color = masks && !looks.showsMask ? Color::white : v.color * tint;  // a hidden mask's picture alone is its shape
            }
            if (masks) batch.PushMask(moved, g.triangles_, g.mainTexture(), looks.showsMask);
            else batch.Add(moved, g.triangles_, g.mainTexture(), g.shown_, g.maskable);
        }
        if (looks.clips) {
            Vector2 a = toCanvas.MultiplyPoint3x4(looks.inside.min()), b = toCanvas.MultiplyPoint3x4(looks.inside.max());
            batch.PushClip({std::min(a.x, b.x), std::min(a.y, b.y), std::fabs(b.x - a.x), std::fabs(b.y - a.y)});
        }
        Paint(picture, i + 1, part.end, toCanvas, alpha);
        if (looks.clips) batch.PopClip();
        if (masks) batch.PopMask();
    }
}

}
