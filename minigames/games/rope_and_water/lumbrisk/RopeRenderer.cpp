#include "minigames/games/rope_and_water/lumbrisk/RopeRenderer.h"
#include "engine/math/usable.h"

using namespace engine;

DESCRIBE(Lumbrisk::RopeRenderer, Component) {
    FIELDS(uvAnchor, segments, decimation, smoothing, twist, collision)
    METHODS(UpdateMesh, EnableMesh, DiableMesh, SetMaterial, AddNeedComponent)
}

namespace Lumbrisk {

constexpr float BarMass = 10;
constexpr float LeastDecimation = 0.00001f;
constexpr uint32_t MostSmoothing = 6;

void RopeRenderer::Awake() {
    GetComponent<MeshFilter>()->sharedMesh = mMesh = New<Mesh>();
    if (collision) collision->object->SetActive(false);
}

void RopeRenderer::Show(bool on) {
    GetComponent<MeshRenderer>()->enabled(on);
    mMesh->Clear();
}

Ref<RigidBody2D> RopeRenderer::AddNeedComponent() {
    auto body = object->AddComponent<RigidBody2D>();
    body->mass(BarMass);
    return body;
}

void RopeRenderer::UpdateMesh(const List<Vector3>& points) {
    mMesh->Clear();
    if (!points.empty()) Sweep(Chaikin(Decimate(Frames(points), decimation), smoothing));
}

// Each frame's normal is handed on to the next, so that the tube doesn't twist by itself.
List<PathFrame> RopeRenderer::Frames(const List<Vector3>& points) const {
    List<Vector3> places;
    for (auto& p : points) places.Add(transform->InverseTransformPoint(p));
    List<PathFrame> frames;
    PathFrame frame{{}, Vector3::forward, Vector3::up, Vector3::right, {1, 1, 1, 1}, GameMgr::Instance()->thicknessScale};
    for (int i = 0, last = places.count() - 1; i <= last; ++i) {
        const Vector3 tangent = (places[std::min(i + 1, last)] - places[std::max(i - 1, 0)]).normalized();
        if (tangent != Vector3::zero) {
            const auto turn = Quaternion::AngleAxis(twist, tangent) * Quaternion::FromToRotation(frame.tangent, tangent);
            frame.tangent = tangent;
            frame.normal = turn * frame.normal;
            frame.binormal = turn * frame.binormal;
        }
        frame.position = places[i];
        frames.Add(frame);
    }
    return frames;
}

void RopeRenderer::Sweep(const List<PathFrame>& frames) {
    const Vector2 uvScale = GameMgr::Instance()->uvScale;
    const int sides = Bounded(segments), ring = sides + 1;
    List<Vector3> vertices, normals;
    List<Vector4> tangents;
    List<Color> colors;
    List<Vector2> uv;
    List<int> triangles;
    const size_t count = frames.size() * size_t(ring);
    vertices.reserve(count);
    normals.reserve(count);
    tangents.reserve(count);
    colors.reserve(count);
    uv.reserve(count);
    triangles.reserve(6 * count);
    float v = -uvScale.y * uvAnchor;
    for (int k = 0; k < frames.count(); ++k) {
        auto& f = frames[k];
        if (k > 0) v += uvScale.y * Vector3::Distance(f.position, frames[k - 1].position);
        for (int i = 0; i <= sides; ++i) {
            const float angle = 2 * Pi * float(i) / float(sides);
            const Vector3 out = (f.normal * std::cos(angle) + f.binormal * std::sin(angle)) * f.thickness;
            const int here = vertices.count(), next = here + ring;
            if (i < sides && k + 1 < frames.count()) triangles.AddRange({here, next, here + 1, here + 1, next, next + 1});
            vertices.Add(f.position + out);
            normals.Add(out);
            tangents.Add({Vector3::Cross(out, f.tangent), -1});
            colors.Add({f.color.x, f.color.y, f.color.z, f.color.w});
            uv.Add({float(i) / float(sides) * uvScale.x, v});
        }
    }
    mMesh->vertices(std::move(vertices));
    mMesh->triangles(std::move(triangles));
    mMesh->normals(std::move(normals));
    mMesh->tangents(std::move(tangents));
    mMesh->colors(std::move(colors));
    mMesh->uv(std::move(uv));
}

// Leaves out what lies nearly on the line between those that stay.
List<PathFrame> Decimate(List<PathFrame> frames, float threshold) {
    if (threshold < LeastDecimation || frames.count() <= 2) return frames;
    const float limit = threshold * 0.1f;
    List<bool> kept(frames.size(), true);
    List<std::pair<int, int>> ranges{{0, frames.count() - 1}};
    while (!ranges.empty()) {
        const auto [from, to] = ranges.Take(ranges.count() - 1);
        const Vector3 start = frames[from].position, way = frames[to].position - start;
        int farthest = -1;
        float most = limit;
        for (int i = from + 1; i < to; ++i) {
            const Vector3 aside = frames[i].position - start;
            const float share = Clamp01(Vector3::Dot(aside, way) / std::max(way.lengthSquared(), 1e-12f));
            if (const float distance = (aside - way * share).length(); distance > most) {
                farthest = i;
                most = distance;
            }
        }
        if (farthest < 0) std::fill(kept.begin() + from + 1, kept.begin() + std::max(to, from + 1), false);
        else ranges.AddRange({{from, farthest}, {farthest, to}});
    }
    List<PathFrame> left;
    for (int i = 0; i < frames.count(); ++i)
        if (kept[i]) left.Add(frames[i]);
    return left;
}

// Corner cutting, all levels at once.
List<PathFrame> Chaikin(const List<PathFrame>& frames, uint32_t levels) {
    const int k = int(std::min(levels, MostSmoothing)), n = frames.count(), pieces = 1 << k;
    if (k == 0 || n < 3) return frames;
    const float whole = std::exp2(float(-k)), half = whole / 2, square = whole * half;  // 2^-k, 2^-(k+1), 2^-(2k+1)
    List<PathFrame> line(size_t((n - 2) * pieces + 2));
    for (int j = 1; j <= pieces; ++j) {
        const float before = float(j - 1), now = float(j);
        const float f = 0.5f - half - before * (whole - now * square);
        const float g = 0.5f + half + before * (whole - now * 2 * square);
        const float h = before * now * square;
        for (int i = 1; i <= n - 2; ++i) line[(i - 1) * pieces + j] = frames[i - 1] * f + frames[i] * g + frames[i + 1] * h;
    }
    line[0] = frames[0];
    line.Last() = frames[n - 1];
    return line;
}

}
