#include "engine/animation/spline.h"
#include "engine/core/clock.h"
#include "engine/draw/renderer.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"

namespace engine {

// ---- the path ------------------------------------------------------------------------------------------------------------------------

List<Vector3> SplinePath::positions() const {
    List<Vector3> all;
    for (auto& p : points_) all.Add(p.position);
    return all;
}
void SplinePath::positions(const List<Vector3>& v) {
    List<SplinePoint> all;
    for (auto& p : v) all.Add({p});
    points(std::move(all));
}

List<SplinePoint> SplinePath::GetPoints(SplineSpace space) const {
    auto all = points_;
    if (space == SplineSpace::World)
        for (auto& p : all) {
            p.position = transform->TransformPoint(p.position);
            p.normal = transform->TransformDirection(p.normal);
        }
    return all;
}
void SplinePath::SetPoints(List<SplinePoint> all, SplineSpace space) {
    for (auto& p : all) {
        if (!Usable("a spline's point", p.position)) return;
        if (space == SplineSpace::Local) continue;
        p.position = transform->InverseTransformPoint(p.position);
        p.normal = transform->InverseTransformDirection(p.normal);
    }
    points_ = std::move(all);
    Rebuild();
}

// The handles of the cubic curve from p[1] to p[2].
static std::array<Vector3, 4> CubicOf(SplineType type, float knots, const Vector3 (&p)[4]) {
    Vector3 third = (p[2] - p[1]) / 3;
    if (type == SplineType::Linear) return {p[1], p[1] + third, p[2] - third, p[2]};
    if (type == SplineType::BSpline) return {(p[0] + p[1] * 4 + p[2]) / 6, p[1] + third, p[2] - third, (p[1] + p[2] * 4 + p[3]) / 6};
    float t[3];
    for (int i = 0; i < 3; ++i) t[i] = std::max(std::pow(Vector3::Distance(p[i], p[i + 1]), knots), 1e-4f);
    auto handle = [&](int i) {
        return ((p[i] - p[i - 1]) / t[i - 1] - (p[i + 1] - p[i - 1]) / (t[i - 1] + t[i]) + (p[i + 1] - p[i]) / t[i]) * (t[1] / 3);
    };
    return {p[1], p[1] + handle(1), p[2] - handle(2), p[2]};
}

const SplinePath::Samples& SplinePath::Sampled() const {
    constexpr int perStretch = 24;
    auto& s = samples_;
    Vector3 scale = transform->worldScale();
    if (s.version == version_ && s.scale == scale) return s;
    s = {.scale = scale, .version = version_};
    const int count = points_.count();
    auto add = [&](Vector3 position, Vector3 forward, Vector3 up, float size) {
        s.line.Add(position);
        s.forwards.push_back(forward.normalized());
        s.ups.push_back(up);
        s.sizes.push_back(size);
    };
    if (count < 2) {
        add(count ? points_[0].position * scale : Vector3::zero, Vector3::forward, Vector3::up, 1);
        return s;
    }

    auto given = [&](int i) { return points_[(i + count) % count].position * scale; };
    auto place = [&](int i) {  // an open one goes straight on beyond its ends
        if (closed_ || (i >= 0 && i < count)) return given(i);
        return i < 0 ? given(0) * 2 - given(1) : given(count - 1) * 2 - given(count - 2);
    };
    for (int i = 0; i < Stretches(); ++i) {
        auto [a, b, c, d] = CubicOf(type_, knots_, {place(i - 1), place(i), place(i + 1), place(i + 2)});
        auto &from = points_[i], &to = points_[(i + 1) % count];
        for (int k = i ? 1 : 0; k <= perStretch; ++k) {
            float t = float(k) / perStretch, u = 1 - t;
            add(a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t),
                (b - a) * (u * u) + (c - b) * (2 * u * t) + (d - c) * (t * t), Vector3::Slerp(from.normal, to.normal, t),
                Lerp(from.size, to.size, t));
        }
    }
    if (closed_) s.forwards.back() = s.forwards.front();  // a mesh would gape there
    return s;
}

float SplinePath::PointPercent(int point) const { return Clamp01(float(point) / float(std::max(Stretches(), 1))); }

float SplinePath::Length(float from, float to) const {
    auto& line = Sampled().line;
    auto way = [&](float percent) { return Polyline::Between(line.way, percent * float(line.last())); };
    return std::fabs(way(to) - way(from));
}

float SplinePath::PercentAt(float distance) const {
    auto& line = Sampled().line;
    return line.IndexAt(distance) / float(std::max(line.last(), 1));
}

SplineSample SplinePath::Evaluate(float percent) const {
    auto& s = Sampled();
    auto at = [&](auto& values) { return Polyline::Between(values, percent * float(s.line.last())); };
    Vector3 forward = at(s.forwards), up = at(s.ups);
    if (forward == Vector3::zero) forward = Vector3::forward;
    Vector3::OrthoNormalize(forward, up);
    Quaternion turn = transform->rotation();
    return {Clamp01(percent), transform->position() + turn * at(s.line.points), turn * forward, turn * up, at(s.sizes)};
}

// ---- the follower --------------------------------------------------------------------------------------------------------------------

void SplineFollower::SetDistance(float distance) {
    if (!Usable("a follower's distance", distance)) return;
    distance_ = distance;
    if (!spline || spline->points().empty()) return;
    float length = spline->Length();
    distance_ = spline->isClosed() && length > 0 ? Repeat(distance, length) : Clamp(distance, 0.f, length);
    result_ = spline->Evaluate(spline->PercentAt(distance_));

    Quaternion frame = result_.rotation(), turn = frame * Quaternion::Euler(motion.rotationOffset);
    if (!motion.applyRotationX || !motion.applyRotationY || !motion.applyRotationZ) {
        Vector3 own = transform->eulerAngles(), wanted = turn.eulerAngles();
        turn = Quaternion::Euler(motion.applyRotationX ? wanted.x : own.x, motion.applyRotationY ? wanted.y : own.y,
                                 motion.applyRotationZ ? wanted.z : own.z);
    }
    transform->SetPlace(result_.position + frame * Vector3(motion.offset * result_.size), turn);
}

void SplineFollower::Update() {
    if (!spline || spline->points().empty()) return;  // it sets out when there is a way
    float before = distance_, length = spline->Length();
    SetDistance(distance_ + followSpeed * Time::frameTime());
    if (!spline->isClosed() && before < length && distance_ >= length) onEndReached();
}

// ---- the mesh ------------------------------------------------------------------------------------------------------------------------

void SplineMesh::Awake() {
    spline_ = object->NeedComponent<SplinePath>();
    object->NeedComponent<MeshFilter>();
    object->NeedComponent<MeshRenderer>();
}

void SplineMesh::LateUpdate() {
    if (spline_->autoUpdate && builtFrom_ != spline_->version()) Rebuild();
}

void SplineMesh::Rebuild() {
    constexpr float mostRepeats = 4000, thin = 1e-4f;
    Awake();
    builtFrom_ = spline_->version();
    auto piece = mesh ? mesh : Mesh::Shape("box");
    auto& corners = piece->vertices();
    const auto faces = piece->triangles();
    const float length = spline_->Length(), start = piece->bounds().min().z, depth = std::max(piece->bounds().size.z, thin);
    const float wanted = autoCount ? length / std::max(depth * std::fabs(scale.z), thin) : float(count);
    const int repeats = CeilToInt(std::min(wanted, mostRepeats));
    const Matrix4 toLocal = transform->worldToLocal();
    const Quaternion turnToLocal = transform->rotation().inverse();

    // Corners of the same depth share their place on the curve.
    std::vector<float> depths;
    for (auto& corner : corners) depths.push_back(corner.z);
    std::ranges::sort(depths);
    depths.erase(std::ranges::unique(depths).begin(), depths.end());
    std::vector<size_t> depthOf;
    for (auto& corner : corners) depthOf.push_back(size_t(std::ranges::lower_bound(depths, corner.z) - depths.begin()));
    std::vector<std::pair<SplineSample, Quaternion>> places(depths.size());

    auto made = New<Mesh>();
    List<Vector3> vertices, normals;
    List<Vector2> uv;
    List<int> triangles;
    auto share = [&](int corner) { return (corners[corner].z - start) / depth; };
    for (int r = 0; r < repeats; ++r) {
        // Lids between two pieces would catch what rolls along.
        auto hidden = [&](int corner, int end) {
            return std::fabs(share(corner) - float(end)) < thin && (spline_->isClosed() || r != end * (repeats - 1));
        };
        for (int i = 0; i + 2 < faces.count(); i += 3) {
            auto lid = [&](int end) { return hidden(faces[i], end) && hidden(faces[i + 1], end) && hidden(faces[i + 2], end); };
            if (lid(0) || lid(1)) continue;
            for (int k = 0; k < 3; ++k) triangles.Add(vertices.count() + faces[i + k]);
        }
        for (size_t i = 0; i < depths.size(); ++i) {
            places[i].first = spline_->Evaluate(spline_->PercentAt((float(r) + (depths[i] - start) / depth) / float(repeats) * length));
            places[i].second = places[i].first.rotation();
        }
        for (int i = 0; i < corners.count(); ++i) {
            auto& [at, turn] = places[depthOf[size_t(i)]];
            Vector3 across(corners[i].x * scale.x, corners[i].y * scale.y);
            vertices.Add(toLocal.MultiplyPoint3x4(at.position + turn * ((across + offset) * at.size)));
            if (i < piece->normals().count()) normals.Add(turnToLocal * (turn * piece->normals()[i]));
        }
        uv.AddRange(piece->uv());
    }
    made->vertices(std::move(vertices));
    made->triangles(std::move(triangles));
    made->normals(std::move(normals));
    made->uv(std::move(uv));
    GetComponent<MeshFilter>()->sharedMesh = made;
    if (auto collider = GetComponent<MeshCollider>()) collider->sharedMesh(made);
}

}

DESCRIBE(engine::SplineType) { VALUES(CatmullRom, BSpline, Bezier, Linear) }
DESCRIBE(engine::SplineSampleMode) { VALUES(Default, Uniform, Optimized) }
DESCRIBE(engine::SplinePoint) { FIELDS(position, normal, size, color) }
DESCRIBE(engine::SplineMotion) { FIELDS(offset, rotationOffset, applyRotationX, applyRotationY, applyRotationZ) }
DESCRIBE(engine::SplinePath, engine::Component) {
    FIELDS(sampleMode, autoUpdate)
    PROPERTIES(splineType, isClosed, knotParametrization, points)
    VIEWS(positions)
}
DESCRIBE(engine::SplineFollower, engine::Component) {
    FIELDS(spline, followSpeed, motion, onEndReached)
    METHODS(SetDistance)
}
DESCRIBE(engine::SplineMesh, engine::Component) {
    FIELDS(mesh, offset, scale, autoCount, count)
    METHODS(Rebuild)
}
