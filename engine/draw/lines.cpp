#include "engine/draw/lines.h"
#include "engine/core/engine.h"
#include "engine/draw/output/draw-list.h"

namespace engine {

DESCRIBE(LineRenderer, Renderer) {
    FIELDS(positions, startWidth, endWidth, widthMultiplier, colorGradient, useWorldSpace, loop)
    VIEWS(positionCount, startColor, endColor)
    METHODS(GetPosition, SetPosition, GetPositions, SetPositions)
}
DESCRIBE(TrailRenderer, Renderer) {
    FIELDS(time, minVertexDistance, startWidth, endWidth, widthMultiplier, colorGradient, emitting, autodestruct)
    VIEWS(positionCount, startColor, endColor)
    METHODS(GetPosition, Clear)
}

static void SetStart(Gradient& g, Color c) { g = Gradient(c, g.Evaluate(1)); }
static void SetEnd(Gradient& g, Color c) { g = Gradient(g.Evaluate(0), c); }

static Bounds Around(const List<Vector3>& points, float width) {
    Bounds b;
    if (points.empty()) return b;
    b.center = points[0];
    for (auto& p : points) b.Encapsulate(p);
    b.size += Vector3::one * width;
    return b;
}

// A ribbon through the points that shows its full width to the eye. Corners keep the width of the pieces that meet there.
static void AddRibbon(DrawList& list, const Renderer& by, const List<Vector3>& points, bool loop, float start, float end,
                      const Gradient& colors) {
    int n = points.count(), pieces = loop ? n : n - 1;
    if (n < 2) return;
    auto Side = [&](int from, int to) {
        Vector3 a = points[size_t(from)], b = points[size_t(to)];
        return Vector3::Cross(b - a, list.ToEye((a + b) / 2)).normalized();
    };
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;
    for (int i = 0; i <= pieces; ++i) {
        int k = i % n;
        Vector3 before = i > 0 || loop ? Side((k + n - 1) % n, k) : Vector3(),
                after = i < pieces || loop ? Side(k, (k + 1) % n) : Vector3();
        Vector3 side = (before + after).normalized();
        float lean = std::max(Vector3::Dot(side, after.lengthSquared() > 0 ? after : before), 0.5f);
        float t = float(i) / float(pieces);
        side *= LerpUnclamped(start, end, t) / 2 / lean;
        Color c = colors.Evaluate(t);
        vertices.push_back({points[size_t(k)] + side, {t, 1}, c}), vertices.push_back({points[size_t(k)] - side, {t, 0}, c});
        uint32_t v = uint32_t(i) * 2;
        if (i < pieces) triangles.AddRange({v, v + 2, v + 1, v + 1, v + 2, v + 3});
    }
    list.Add(by, vertices, triangles);
}

void LineRenderer::positionCount(int count) { positions.resize(size_t(std::max(count, 0))); }
void LineRenderer::startColor(Color c) { SetStart(colorGradient, c); }
void LineRenderer::endColor(Color c) { SetEnd(colorGradient, c); }

int LineRenderer::GetPositions(List<Vector3>& out) const {
    int n = std::min(out.count(), positionCount());
    std::copy_n(positions.begin(), n, out.begin());
    return n;
}
void LineRenderer::SetPositions(const List<Vector3>& p) { std::copy_n(p.begin(), std::min(p.size(), positions.size()), positions.begin()); }

Bounds LineRenderer::localBounds() const { return Around(positions, std::max(startWidth, endWidth) * widthMultiplier); }
Bounds LineRenderer::bounds() const { return useWorldSpace ? localBounds() : Renderer::bounds(); }

void LineRenderer::Draw(DrawList& list) {
    List<Vector3> points = positions;
    if (!useWorldSpace)
        for (auto& p : points) p = transform->TransformPoint(p);
    AddRibbon(list, *this, points, loop, startWidth * widthMultiplier, endWidth * widthMultiplier, colorGradient);
}

// ---- trails ----------------------------------------------------------------------------------------------------------------------

static List<Ref<TrailRenderer>> trails;
static const AtStage advanceTrails(Stage::Particles, [] {
    for (auto& t : List<Ref<TrailRenderer>>(trails)) t->Advance(Time::frameTime());
});

void TrailRenderer::OnEnable() { Renderer::OnEnable(), trails.push_back(Ref<TrailRenderer>(this)); }
void TrailRenderer::OnDisable() { Renderer::OnDisable(), trails.Remove(Ref<TrailRenderer>(this)), Clear(); }
void TrailRenderer::startColor(Color c) { SetStart(colorGradient, c); }
void TrailRenderer::endColor(Color c) { SetEnd(colorGradient, c); }

void TrailRenderer::Advance(float seconds) {
    bool had = !points_.empty();
    for (auto& p : points_) p.age += seconds;
    std::erase_if(points_, [&](auto& p) { return p.age >= time; });
    Vector3 here = transform->position();
    if (emitting && (points_.empty() || Vector3::Distance(points_.Last().place, here) >= minVertexDistance)) points_.push_back({here, 0});
    if (autodestruct && had && points_.empty()) Destroy(object);
}

Bounds TrailRenderer::bounds() const {
    List<Vector3> points{transform->position()};
    for (auto& p : points_) points.push_back(p.place);
    return Around(points, std::max(startWidth, endWidth) * widthMultiplier);
}

void TrailRenderer::Draw(DrawList& list) {  // from the object, where it starts, back to the oldest point
    List<Vector3> points;
    if (emitting) points.push_back(transform->position());
    for (size_t i = points_.size(); i--;)
        if (points.empty() || Vector3::Distance(points.Last(), points_[i].place) > 0.001f) points.push_back(points_[i].place);
    AddRibbon(list, *this, points, false, startWidth * widthMultiplier, endWidth * widthMultiplier, colorGradient);
}

}
