#include "engine/physics/3d/bullet.h"
#include "engine/draw/assets/mesh.h"
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <LinearMath/btConvexHullComputer.h>

namespace engine {

// ---- making them -----------------------------------------------------------------------------------------------------------------

static constexpr float smallest = 0.001f;  // flat and empty things have at least this thickness

static Vector3 Abs(Vector3 v) { return {std::fabs(v.x), std::fabs(v.y), std::fabs(v.z)}; }
static float Largest(Vector3 v) { return std::max({v.x, v.y, v.z}); }

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(Vector3 scale, bool) const {
    if (!UsableShape(size() * scale)) return nullptr;
    Vector3 half = Vector3::Max(Abs(size() * scale) / 2, Vector3(smallest, smallest, smallest));
    auto box = std::make_unique<btBoxShape>(ToBullet(half));
    box->setMargin(std::min(0.02f, 0.1f * std::min({half.x, half.y, half.z})));
    return box;
}

float SphereCollider::radius() const { return radius_ ? *radius_ : Largest(MeshBounds().size) / 2; }
std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(Vector3 scale, bool) const {
    if (!UsableShape(scale * radius())) return nullptr;
    return std::make_unique<btSphereShape>(std::max(smallest, std::fabs(radius()) * Largest(Abs(scale))));
}

float CapsuleCollider::radius() const {
    if (radius_) return *radius_;
    Vector3 s = MeshBounds().size;
    s[direction_] = 0;
    return Largest(s) / 2;
}
float CapsuleCollider::height() const { return height_ ? *height_ : MeshBounds().size[direction_]; }
std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(Vector3 scale, bool) const {
    if (!UsableShape(scale * radius(), scale * height())) return nullptr;
    Vector3 s = Abs(scale);
    float along = s[direction_];
    s[direction_] = 0;
    float r = std::max(smallest, std::fabs(radius()) * Largest(s)), middle = std::max(0.f, std::fabs(height()) * along - 2 * r);
    if (direction_ == 0) return std::make_unique<btCapsuleShapeX>(r, middle);
    if (direction_ == 2) return std::make_unique<btCapsuleShapeZ>(r, middle);
    return std::make_unique<btCapsuleShape>(r, middle);
}

struct TriangleData {
    std::vector<btVector3> points;
    std::vector<int> indices;
    btTriangleIndexVertexArray array;
    btTriangleInfoMap edges;  // which are seams, where nothing may catch

    btTriangleIndexVertexArray* Array() {
        array = {int(indices.size() / 3), indices.data(), 3 * sizeof(int), int(points.size()), points[0].m_floats, sizeof(btVector3)};
        return &array;
    }
};
struct TriangleShape final : private TriangleData, btBvhTriangleMeshShape {
    explicit TriangleShape(TriangleData&& d) : TriangleData(std::move(d)), btBvhTriangleMeshShape(Array(), true) {
        setMargin(0.01f);
        btGenerateInternalEdgeInfo(this, &edges);
    }
};

// As many of the points, far apart from each other.
static std::vector<btVector3> Spread(const std::vector<btVector3>& points, size_t count) {
    std::vector<btVector3> chosen{points[0]};
    std::vector<float> apart(points.size(), Infinity);
    while (chosen.size() < count) {
        for (size_t i = 0; i < points.size(); ++i) apart[i] = std::min(apart[i], points[i].distance2(chosen.back()));
        chosen.push_back(points[size_t(std::max_element(apart.begin(), apart.end()) - apart.begin())]);
    }
    return chosen;
}

// The middle of its volume, or of its corners when it is flat.
static btVector3 MiddleOf(const btConvexHullComputer& hull) {
    btVector3 mean(0, 0, 0), moment(0, 0, 0);
    for (int i = 0; i < hull.vertices.size(); ++i) mean += hull.vertices[i] / float(hull.vertices.size());
    float volume = 0;  // six times
    for (int i = 0; i < hull.faces.size(); ++i) {
        auto* first = &hull.edges[hull.faces[i]];
        btVector3 a = hull.vertices[first->getSourceVertex()] - mean;
        for (auto* e = first->getNextEdgeOfFace(); e != first; e = e->getNextEdgeOfFace()) {
            btVector3 b = hull.vertices[e->getSourceVertex()] - mean, c = hull.vertices[e->getTargetVertex()] - mean;
            float part = std::fabs(a.triple(b, c));
            volume += part;
            moment += (a + b + c) * (part / 4);
        }
    }
    return volume > 1e-9f ? mean + moment / volume : mean;
}

Hull::Hull(const std::vector<btVector3>& points) {
    btConvexHullComputer hull;
    auto compute = [&](float shrink) { return hull.compute(points[0].m_floats, sizeof(btVector3), int(points.size()), shrink, 0.1f); };
    margin = compute(0.02f);
    if (margin < 0) margin = compute(0);  // some can't be shrunk, and were left without a corner
    middle = MiddleOf(hull);
    for (int i = 0; i < hull.vertices.size(); ++i) corners.push_back(hull.vertices[i] - middle);
    constexpr size_t most = 64;  // each costs time in every step
    if (corners.size() > most) corners = Spread(corners, most);
}

// All colliders of a mesh and a scale share one.
static std::shared_ptr<const Hull> HullOf(const Mesh& mesh, Vector3 scale, const std::vector<btVector3>& points) {
    static std::map<std::tuple<int, int, float, float, float>, std::weak_ptr<const Hull>> known;
    std::tuple key(mesh.instanceId(), mesh.version(), scale.x, scale.y, scale.z);
    auto hull = known[key].lock();
    if (hull) return hull;
    hull = std::make_shared<Hull>(points);
    std::erase_if(known, [](auto& k) { return k.second.expired(); });
    known[key] = hull;
    return hull;
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(Vector3 scale, bool moving) const {
    auto mesh = sharedMesh();
    if (!mesh || mesh->vertices().empty() || mesh->triangles().empty()) return nullptr;
    TriangleData d;
    for (auto& v : mesh->vertices()) {
        if (!UsableShape(v * scale)) return nullptr;
        d.points.push_back(ToBullet(v * scale));
    }
    if (convex_ || moving) {
        auto shape = std::make_unique<HullShape>();
        shape->hull = HullOf(*mesh, scale, d.points);
        for (auto& corner : shape->hull->corners) shape->addPoint(corner, false);
        shape->recalcLocalAabb();
        shape->setMargin(std::max(shape->hull->margin, smallest));
        return shape;
    }
    const auto corners = mesh->triangles();
    for (auto t = corners.begin(); corners.end() - t >= 3; t += 3)  // the vertices may be newer, and fewer
        if (std::max({t[0], t[1], t[2]}) < mesh->vertexCount()) d.indices.insert(d.indices.end(), t, t + 3);
    if (d.indices.empty()) return nullptr;
    if (scale.x * scale.y * scale.z < 0)
        for (size_t i = 0; i + 2 < d.indices.size(); i += 3) std::swap(d.indices[i], d.indices[i + 1]);
    return std::make_unique<TriangleShape>(std::move(d));
}

// ---- asking them -----------------------------------------------------------------------------------------------------------------

static Nearest Towards(const btVector3& point, const btVector3& to) {
    btVector3 way = to - point;
    btScalar length = way.length();
    return {point, length > 0 ? way / length : btVector3(0, 1, 0), length};
}
static btVector3 OnTriangle(const btVector3* t, const btVector3& p) {
    btVector3 ab = t[1] - t[0], ac = t[2] - t[0], ap = p - t[0];
    btScalar d1 = ab.dot(ap), d2 = ac.dot(ap);
    if (d1 <= 0 && d2 <= 0) return t[0];
    btVector3 bp = p - t[1], cp = p - t[2];
    btScalar d3 = ab.dot(bp), d4 = ac.dot(bp), d5 = ab.dot(cp), d6 = ac.dot(cp);
    if (d3 >= 0 && d4 <= d3) return t[1];
    if (d6 >= 0 && d5 <= d6) return t[2];
    btScalar va = d3 * d6 - d5 * d4, vb = d5 * d2 - d1 * d6, vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return t[0] + ab * (d1 / (d1 - d3));
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return t[0] + ac * (d2 / (d2 - d6));
    if (va <= 0 && d4 >= d3 && d5 >= d6) return t[1] + (t[2] - t[1]) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));
    btScalar sum = va + vb + vc;
    return sum == 0 ? t[0] : t[0] + ab * (vb / sum) + ac * (vc / sum);
}

// Calls f with the corners of each triangle near a box, in the shape's own space.
template<class F> static void EachTriangle(const btCollisionShape& shape, const btVector3& min, const btVector3& max, F f) {
    struct Visit : btTriangleCallback {
        F& f;
        explicit Visit(F& f) : f(f) {}
        void processTriangle(btVector3* t, int, int) override { f(t); }
    } visit(f);
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&visit, min, max);
}

Nearest NearestPoint(const btCollisionShape& shape, const btTransform& at, const btVector3& to) {
    btVector3 p = at.invXform(to);
    if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE) {
        btVector3 half = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), q = p;
        q.setMax(-half);
        q.setMin(half);
        return Towards(at * q, q == p ? at * q : to);
    }
    if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE || shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        btVector3 middle(0, 0, 0);
        btScalar r;
        if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) r = static_cast<const btSphereShape&>(shape).getRadius();
        else {
            auto& c = static_cast<const btCapsuleShape&>(shape);
            int axis = c.getUpAxis();
            r = c.getRadius();
            middle[axis] = btClamped(p[axis], -c.getHalfHeight(), c.getHalfHeight());
        }
        Nearest n = Towards(at * middle, to);
        if (n.distance <= r) return {to, n.away, 0};
        return {n.point + n.away * r, n.away, n.distance - r};
    }
    if (shape.isConcave()) {
        btVector3 best(0, 0, 0), far(1e9f, 1e9f, 1e9f);
        btScalar least = SIMD_INFINITY;
        EachTriangle(shape, -far, far, [&](btVector3* t) {
            btVector3 q = OnTriangle(t, p);
            if (btScalar d = q.distance2(p); d < least) {
                least = d;
                best = q;
            }
        });
        return Towards(at * best, to);
    }
    btGjkEpaSolver2::sResults r;
    btScalar d = btGjkEpaSolver2::SignedDistance(to, 0, static_cast<const btConvexShape*>(&shape), at, r);
    if (d <= 0 || d == SIMD_INFINITY) return {to, btVector3(0, 1, 0), 0};
    return {r.witnesses[0], r.normal, d};
}

// Steps on by the free distance, which ends at the surface. `near` gives the nearest point of something convex. What is
// touched at the start is passed through, unless it blocks.
template<class F>
static bool March(const btVector3& from, const btVector3& direction, btScalar radius, Cast& c, F near, bool blocks = false) {
    btVector3 normal;
    btScalar t = 0;
    for (int i = 0; i < 64; ++i) {
        Nearest n = near(from + direction * t);
        btScalar gap = n.distance - radius;
        if (i == 0 && gap <= 0) {
            if (!blocks || n.distance < 0 || direction.dot(n.away) >= -1e-4f) return false;
            c = {0, n.point, n.away};
            return true;
        }
        if (gap > 1e-5f * (1 + t) || i == 0) normal = n.away;
        if (gap < 1e-4f && i) {
            c = {t, n.point, normal};
            return true;
        }
        btScalar closing = -direction.dot(n.away);
        if (closing <= 1e-6f) return false;  // past it
        t += gap / closing;
        if (t > c.distance) return false;
    }
    return false;
}

bool CastInto(const btCollisionShape& shape, const btTransform& at, const btVector3& from, const btVector3& direction, btScalar radius,
              Cast& c) {
    // only the stretch inside the shape's box counts: rays may be endless
    btVector3 min, max;
    shape.getAabb(at, min, max);
    btScalar enter = 0, leave = c.distance;
    for (int i = 0; i < 3; ++i) {
        btScalar low = min[i] - radius - boxSkin - from[i], high = max[i] + radius + boxSkin - from[i];
        if (direction[i] == 0) {
            if (low > 0 || high < 0) return false;
            continue;
        }
        low /= direction[i];
        high /= direction[i];
        enter = std::max(enter, std::min(low, high));
        leave = std::min(leave, std::max(low, high));
    }
    if (enter > leave) return false;
    btVector3 start = from + direction * enter;
    Cast part{leave - enter, {}, {}};
    bool hit = false;
    if (!shape.isConcave()) {
        hit = March(start, direction, radius, part, [&](const btVector3& p) { return NearestPoint(shape, at, p); });
    } else if (radius == 0) {
        struct Closest final : btTriangleRaycastCallback {
            btVector3 normal;
            using btTriangleRaycastCallback::btTriangleRaycastCallback;
            btScalar reportHit(const btVector3& n, btScalar fraction, int, int) override {
                normal = n;
                return fraction;
            }
        } closest(at.invXform(start), at.invXform(start + direction * part.distance), btTriangleRaycastCallback::kF_FilterBackfaces);
        const_cast<btBvhTriangleMeshShape&>(static_cast<const btBvhTriangleMeshShape&>(shape))
            .performRaycast(&closest, closest.m_from, closest.m_to);
        hit = closest.m_hitFraction < 1;
        btScalar d = closest.m_hitFraction * part.distance;
        if (hit) part = {d, start + direction * d, at.getBasis() * closest.normal};
    } else {
        btVector3 a = at.invXform(start), b = at.invXform(start + direction * part.distance), low = a, high = a, r(radius, radius, radius);
        btVector3 way = at.getBasis().transpose() * direction;
        low.setMin(b);
        high.setMax(b);
        EachTriangle(shape, low - r, high + r, [&](btVector3* t) {
            hit |= March(a, way, radius, part, [&](const btVector3& p) { return Towards(OnTriangle(t, p), p); });
        });
        if (hit) {
            part.point = at * part.point;
            part.normal = at.getBasis() * part.normal;
        }
    }
    if (!hit) return false;
    c = {enter + part.distance, part.point, part.normal};
    return true;
}

static Nearest Between(const btCollisionShape& mover, const btTransform& from, const btCollisionShape& shape, const btTransform& at) {
    auto &x = static_cast<const btConvexShape&>(shape), &y = static_cast<const btConvexShape&>(mover);
    btGjkEpaSolver2::sResults r;
    if (!btGjkEpaSolver2::Distance(&x, at, &y, from, from.getOrigin() - at.getOrigin(), r))
        return {from.getOrigin(), {0, 1, 0}, -1};  // deep inside
    btVector3 away = (r.witnesses[1] - r.witnesses[0]).normalized();
    return {r.witnesses[0] + away * x.getMargin(), away, std::max(0.f, r.distance - x.getMargin() - y.getMargin())};
}
bool SweepInto(const btCollisionShape& mover, btTransform from, const btVector3& direction, const btCollisionShape& shape,
               const btTransform& at, Cast& c) {
    auto step = [&](const btCollisionShape& s) {
        return March(
            from.getOrigin(), direction, 0, c,
            [&](const btVector3& p) { return Between(mover, btTransform(from.getRotation(), p), s, at); }, true);
    };
    if (!shape.isConcave()) return step(shape);
    btVector3 min, max, way = at.getBasis().transpose() * direction * c.distance, low, high;
    mover.getAabb(at.inverseTimes(from), min, max);
    low = min;
    high = max;
    min.setMin(low + way);
    max.setMax(high + way);
    bool hit = false;
    EachTriangle(shape, min, max, [&](btVector3* t) {
        btTriangleShape one(t[0], t[1], t[2]);
        one.setMargin(0);
        hit |= step(one);
    });
    return hit;
}

bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b, const btTransform& atB) {
    if (b.isConcave()) {  // triangle by triangle
        btVector3 min, max;
        bool meet = false;
        a.getAabb(atB.inverseTimes(atA), min, max);
        EachTriangle(b, min, max, [&](btVector3* t) {
            btTriangleShape one(t[0], t[1], t[2]);
            one.setMargin(0);
            meet = meet || Overlap(one, atB, a, atA);
        });
        return meet;
    }
    if (a.isConcave()) return Overlap(b, atB, a, atA);
    auto touches = [](auto& ball, auto& at, auto& other, auto& atOther) {
        return NearestPoint(other, atOther, at.getOrigin()).distance <= static_cast<const btSphereShape&>(ball).getRadius();
    };
    if (a.getShapeType() == SPHERE_SHAPE_PROXYTYPE) return touches(a, atA, b, atB);
    if (b.getShapeType() == SPHERE_SHAPE_PROXYTYPE) return touches(b, atB, a, atA);
    auto &x = static_cast<const btConvexShape&>(a), &y = static_cast<const btConvexShape&>(b);
    btGjkEpaSolver2::sResults r;
    return !btGjkEpaSolver2::Distance(&x, atA, &y, atB, atB.getOrigin() - atA.getOrigin(), r) ||
           r.distance <= x.getMargin() + y.getMargin();
}

}
