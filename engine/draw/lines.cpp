#include "engine/draw/lines.h"
#include "engine/core/players.h"
#include "engine/draw/output/draw-list.h"
#include "engine/math/usable.h"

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

// Width and colour change evenly from point to point.
static void AddRibbon(DrawList& list, const Renderer& by, const List<Vector3>& points, bool loop, float start, float end,
                      const Gradient& colors) {
    List<DrawList::Joint> joints;
    for (Vector3 p : points) {
        float along = InverseLerp(0, float(points.count() - 1), float(joints.count()));
        joints.push_back({p, colors.Evaluate(along), Lerp(start, end, along)});
    }
    list.AddRibbon(list.ItemOf(by), joints, loop);
}

void LineRenderer::positionCount(int count) { positions.resize(size_t(std::max(Bounded(count), 0))); }
void LineRenderer::startColor(Color c) { SetStart(colorGradient, c); }
void LineRenderer::endColor(Color c) { SetEnd(colorGradient, c); }

int LineRenderer::GetPositions(List<Vector3>& out) const {
    int n = std::min(out.count(), positionCount());
    std::copy_n(positions.begin(), n, out.begin());
    return n;
}
void LineRenderer::SetPositions(const List<Vector3>& p) { std::copy_n(p.begin(), std::min(p.size(), positions.size()), positions.begin()); }

Bounds LineRenderer::localBounds() const { return BoundsAround(positions, std::max(startWidth, endWidth) * widthMultiplier); }
Bounds LineRenderer::bounds() const { return useWorldSpace ? localBounds() : Renderer::bounds(); }

void LineRenderer::Draw(DrawList& list) {
    List<Vector3> points = positions;
    if (!useWorldSpace)
        for (auto& p : points) p = transform->TransformPoint(p);
    AddRibbon(list, *this, points, loop, startWidth * widthMultiplier, endWidth * widthMultiplier, colorGradient);
}

// ---- trails ----------------------------------------------------------------------------------------------------------------------

static Players<TrailRenderer> trails;
static const AtStage advanceTrails(Stage::Particles, [] { trails.Each([](auto& t) { t.Advance(Time::frameTime()); }); });

void TrailRenderer::OnEnable() {
    Renderer::OnEnable();
    trails.Add(this);
}
void TrailRenderer::OnDisable() {
    Renderer::OnDisable();
    trails.Remove(this);
    Clear();
}
void TrailRenderer::startColor(Color c) { SetStart(colorGradient, c); }
void TrailRenderer::endColor(Color c) { SetEnd(colorGradient, c); }

void TrailRenderer::Advance(float seconds) {
    bool had = !points_.empty();
    for (auto& p : points_) p.age += seconds;
    std::erase_if(points_, [&](auto& p) { return p.age >= time; });
    if (autodestruct && had && points_.empty()) return Destroy(object);  // before it emits the next
    Vector3 here = transform->position();
    if (emitting && (points_.empty() || Vector3::Distance(points_.Last().place, here) >= minVertexDistance)) points_.push_back({here, 0});
}

Bounds TrailRenderer::bounds() const {
    List<Vector3> points{transform->position()};
    for (auto& p : points_) points.push_back(p.place);
    return BoundsAround(points, std::max(startWidth, endWidth) * widthMultiplier);
}

void TrailRenderer::Draw(DrawList& list) {  // from the object, where it starts, back to the oldest point
    List<Vector3> points;
    if (emitting) points.push_back(transform->position());
    for (size_t i = points_.size(); i--;)
        if (points.empty() || Vector3::Distance(points.Last(), points_[i].place) > 0.001f) points.push_back(points_[i].place);
    AddRibbon(list, *this, points, false, startWidth * widthMultiplier, endWidth * widthMultiplier, colorGradient);
}

}
