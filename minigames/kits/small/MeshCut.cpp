#include "minigames/kits/small/MeshCut.h"
#include <numeric>

namespace kits {

// ---- parts ---------------------------------------------------------------------------------------------------------------------

int MeshPart::Add(const Corner& corner) {
    corners.Add(corner);
    return corners.count() - 1;
}

List<MeshPart> MeshPart::Connected() const {
    using Place = std::array<float, 3>;
    struct Hash {
        size_t operator()(const Place& p) const {
            std::hash<float> hash;
            return (hash(p[0]) * 31 + hash(p[1])) * 31 + hash(p[2]);
        }
    };
    List<int> joined(size_t(corners.count()));  // each corner leads to an earlier one of its part, the first to itself
    auto first = [&](int i) {
        while (joined[i] != i) i = joined[i] = joined[joined[i]];
        return i;
    };
    auto join = [&](int a, int b) {
        a = first(a);
        b = first(b);
        joined[std::max(a, b)] = std::min(a, b);
    };
    std::unordered_map<Place, int, Hash> there;
    for (int i = 0; i < corners.count(); ++i) {
        joined[i] = i;
        const Vector3 p = corners[i].place;
        join(i, there.try_emplace({p.x, p.y, p.z}, i).first->second);
    }
    for (auto& list : triangles)
        for (int i = 0; i < list.count(); i += 3) {
            join(list[i], list[i + 1]);
            join(list[i], list[i + 2]);
        }

    List<MeshPart> parts;
    List<int> part(joined), index(joined);
    for (int i = 0; i < corners.count(); ++i) {
        if (first(i) == i) {
            part[i] = parts.count();
            parts.Add({});
        } else part[i] = part[first(i)];
        index[i] = parts[part[i]].Add(corners[i]);
    }
    for (int kind : {0, 1})
        for (int i : triangles[kind]) parts[part[i]].triangles[kind].Add(index[i]);
    return parts;
}

void MeshPart::Write(Mesh& mesh, int subMeshes) const {
    mesh.Clear();
    List<Vector3> places, normals;
    List<Vector4> tangents;
    List<Vector2> uv;
    for (auto& c : corners) {
        places.Add(c.place);
        normals.Add(c.normal);
        tangents.Add(c.tangent);
        uv.Add(c.uv);
    }
    mesh.vertices(std::move(places));
    mesh.normals(std::move(normals));
    mesh.tangents(std::move(tangents));
    mesh.uv(std::move(uv));
    List<List<int>> lists{triangles[0], triangles[1]};
    if (subMeshes == 1) lists[0].AddRange(lists.Take(1));
    mesh.subMeshes(std::move(lists));
    mesh.RecalculateBounds();
}

// ---- cutting -------------------------------------------------------------------------------------------------------------------

float MeshCut::HeightOf(Vector3 p) const {
    const float height = Vector3::Dot(normal_, p - point_);
    return std::fabs(height) < Near ? 0 : height;
}

static bool Same(Vector3 a, Vector3 b) { return a.x == b.x && a.y == b.y && a.z == b.z; }  // exactly

void MeshCut::Add(const Corner (&triangle)[3], int subMesh) {
    List<Corner> above, below;  // the triangle's two faces, in its own sense
    Edge cut;
    for (int i = 0; i < 3; ++i) {
        const Corner &from = triangle[i], &to = triangle[(i + 1) % 3];
        const float a = HeightOf(from.place), b = HeightOf(to.place);
        (a >= 0 ? above : below).Add(from);
        rises_ |= a > 0;
        if ((a >= 0) == (b >= 0)) continue;
        // From the upper corner, so that both triangles at an edge get exactly the same point.
        const Corner &high = a >= 0 ? from : to, &low = a >= 0 ? to : from;
        const float t = std::max(a, b) / std::fabs(a - b);
        auto between = [&](auto member) { return high.*member + (low.*member - high.*member) * t; };
        const Corner x{between(&Corner::place), between(&Corner::normal), between(&Corner::tangent), between(&Corner::uv)};
        above.Add(x);
        below.Add(x);
        (a >= 0 ? cut.end : cut.start) = x.place;
    }
    // A triangle that only touches the plane has a face without size there, which would become a piece of its own.
    for (auto [face, side] : {std::pair(&below, &down), {&above, &up}})
        for (int i = 2; i < face->count(); ++i) {
            const Corner *a = &(*face)[0], *b = &(*face)[i - 1], *c = &(*face)[i];
            if (Same(a->place, b->place) || Same(b->place, c->place) || Same(c->place, a->place)) continue;
            for (auto* corner : {a, b, c}) side->triangles[subMesh].Add(side->Add(*corner));
        }
    if (!Same(cut.start, cut.end)) edges_.Add(cut);
}

void MeshCut::Add(const Mesh& mesh, const std::function<Corner(int)>& corner) {
    for (int s = 0; s < mesh.subMeshCount(); ++s) {
        auto& t = mesh.GetTriangles(s);
        for (int i = 0; i + 2 < t.count(); i += 3) Add({corner(t[i]), corner(t[i + 1]), corner(t[i + 2])}, std::min(s, 1));
    }
}

// ---- caps ----------------------------------------------------------------------------------------------------------------------

List<MeshCut::Ring> MeshCut::Outlines() const {
    auto key = [](Vector3 p) { return Vector3::Dot(p, {0.61f, 0.53f, 0.59f}); };  // near points have near keys
    std::multimap<float, const Edge*> open;
    for (auto& edge : edges_) open.emplace(key(edge.start), &edge);

    List<Ring> outlines;
    while (!open.empty()) {
        const Edge* edge = open.extract(open.begin()).mapped();
        Ring ring{edge->start};
        for (;;) {  // on to the nearest start, as a plane beside a corner leaves edges that are shorter than Near
            const Vector3 end = edge->end;
            float nearest = Vector3::Distance(end, ring[0]);
            auto next = open.end();
            for (auto i = open.lower_bound(key(end) - 10 * Near); i != open.end() && i->first <= key(end) + 10 * Near; ++i)
                if (const float d = Vector3::Distance(end, i->second->start); d < std::min(nearest, Near)) {
                    nearest = d;
                    next = i;
                }
            if (next == open.end()) {
                if (nearest < Near && ring.count() > 2) outlines.Add(ring);
                break;
            }
            edge = open.extract(next).mapped();
            ring.Add(edge->start);
        }
    }
    return outlines;
}

static Vector3 CentreOf(const MeshCut::Ring& ring) {
    return std::accumulate(ring.begin(), ring.end(), Vector3()) / float(std::max(ring.count(), 1));
}

MeshCut::Ring MeshCut::ConvexOutline() const {
    Ring ring;
    for (auto& edge : edges_) ring.Add(edge.start);
    if (ring.empty()) return ring;
    const Vector3 centre = CentreOf(ring), u = ring[0] - centre, v = Vector3::Cross(u, normal_);
    auto angle = [&](Vector3 p) { return std::atan2(Vector3::Dot(p - centre, v), Vector3::Dot(p - centre, u)); };
    std::stable_sort(ring.begin(), ring.end(), [&](Vector3 a, Vector3 b) { return angle(a) < angle(b); });
    return ring;
}

void MeshCut::Cap(const Ring& ring, Vector3 above, Vector4 tangent, const Matrix4& uvSpace) {
    for (auto* side : {&up, &down}) {
        auto add = [&](Vector3 p) {
            const Vector3 uv = uvSpace.MultiplyPoint3x4(p);
            return side->Add({p, side == &up ? above : -above, tangent, {uv.x, uv.y}});
        };
        const int first = side->corners.count(), n = ring.count();
        for (Vector3 p : ring) add(p);
        const int centre = add(CentreOf(ring));
        for (int i = 0; i < n; ++i) {
            int a = first + i, b = first + (i + 1) % n;
            if (side == &down) std::swap(a, b);
            side->triangles[1].AddRange({a, b, centre});
        }
    }
}

}
