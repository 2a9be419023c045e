#include "engine/physics/2d/box2d.h"

namespace engine {

// ---- settings --------------------------------------------------------------------------------------------------------------------

static Vector2 gravity{0, -9.81f};
Physics2D::Simulation Physics2D::simulationMode = Simulation::FixedUpdate;
bool Physics2D::reuseCollisionCallbacks = false, Physics2D::continuous = true;

Vector2 Physics2D::gravity() { return engine::gravity; }
void Physics2D::gravity(Vector2 v) {
    if (!Usable("gravity", v)) return;
    if (engine::gravity == v) return;
    engine::gravity = v;
    for (auto* r : PhysicsWorld2D::the().bodies) r->WakeUp();
}

void Physics2D::IgnoreLayerCollision(int a, int b, bool ignore) { PhysicsWorld2D::Ignore(a, b, ignore); }
bool Physics2D::GetIgnoreLayerCollision(int a, int b) { return PhysicsWorld2D::Ignores(a, b); }
int Physics2D::GetLayerCollisionMask(int layer) { return int(~PhysicsWorld2D::ignoredLayers()[size_t(layer & 31)]); }
void Physics2D::SetLayerCollisionMask(int layer, int mask) {
    for (int other = 0; other < 32; ++other) IgnoreLayerCollision(layer, other, !(mask >> other & 1));
}
void Physics2D::IgnoreCollision(Ref<Collider2D> a, Ref<Collider2D> b, bool ignore) { PhysicsWorld2D::Ignore(a, b, ignore); }

static const Setting kept([] {
    return [g = gravity, layers = PhysicsWorld2D::ignoredLayers(), mode = Physics2D::simulationMode,
            reuse = Physics2D::reuseCollisionCallbacks, continuous = Physics2D::continuous] {
        Physics2D::gravity(g);
        PhysicsWorld2D::ignoredLayers(layers);
        Physics2D::simulationMode = mode;
        Physics2D::reuseCollisionCallbacks = reuse;
        Physics2D::continuous = continuous;
    };
});

// ---- queries ---------------------------------------------------------------------------------------------------------------------

static bool Asked(const Collider2D& c, int mask) { return mask >> (c.object->layer & 31) & 1; }
static RaycastHit2D HitOf(Collider2D& c, b2Vec2 point, b2Vec2 normal, float distance) {
    return {FromBox2D(point), FromBox2D(normal), distance, Ref(&c), c.object, c.transform, Ref(PhysicsWorld2D::Of(c).body)};
}
static b2Vec2 Unit(Vector2 v) { return v.lengthSquared() > 0 ? ToBox2D(v / v.length()) : b2Vec2(0, 0); }

// One hit a collider, nearest first.
static List<RaycastHit2D> Sorted(List<RaycastHit2D> hits) {
    std::sort(hits.begin(), hits.end(),
              [](auto& a, auto& b) { return std::pair(a.collider.id(), a.distance) < std::pair(b.collider.id(), b.distance); });
    hits.erase(std::unique(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.collider == b.collider; }), hits.end());
    std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
    return hits;
}
static b2AABB Way(const b2AABB& from, b2Vec2 direction, float distance) {
    b2AABB box = from, end = from;
    b2Vec2 by = std::min(distance, 1e6f) * direction;
    end.lowerBound += by;
    end.upperBound += by;
    box.Combine(end);
    return box;
}

static b2CircleShape Disc(float radius) {
    b2CircleShape s;
    s.m_radius = std::max(radius, 0.f);
    return s;
}
// What a shape touches of a collider where it stands (distance 0) or on its way.
static void Cast(const b2Shape& shape, const b2Transform& from, b2Vec2 way, float distance, b2Fixture& f, List<RaycastHit2D>& hits) {
    auto& c = PhysicsWorld2D::ColliderOf(f);
    auto& there = f.GetBody()->GetTransform();
    b2Vec2 point;
    if (Distance(*f.GetShape(), there, shape, from, &point) <= 0) return hits.push_back(HitOf(c, point, -way, 0));
    if (distance == 0 || (way.x == 0 && way.y == 0)) return;
    // far ends would cost the search its precision
    b2AABB box;
    shape.ComputeAABB(&box, from, 0);
    b2Vec2 centre = f.GetAABB(0).GetCenter() - from.p;
    float far = std::min(distance, centre.Length() + f.GetAABB(0).GetExtents().Length() + box.GetExtents().Length());
    b2ShapeCastInput in;
    in.proxyA.Set(f.GetShape(), 0);
    in.proxyB.Set(&shape, 0);
    in.transformA = there;
    in.transformB = from;
    in.translationB = far * way;
    b2ShapeCastOutput out;
    if (b2ShapeCast(&out, &in)) hits.push_back(HitOf(c, out.point, out.normal, out.lambda * far));
}

List<RaycastHit2D> Physics2D::RaycastAll(Vector2 origin, Vector2 direction, float distance, int mask) {
    List<RaycastHit2D> hits;
    if (!(distance >= 0) || !Usable("a ray", origin, direction)) return hits;
    b2Vec2 from = ToBox2D(origin), way = Unit(direction);
    PhysicsWorld2D::the().Sync().Each(Way({from, from}, way, distance), [&](b2Fixture& f) {
        auto& c = PhysicsWorld2D::ColliderOf(f);
        if (!Asked(c, mask)) return;
        if (f.GetType() == b2Shape::e_edge && f.GetShape()->m_radius > b2_polygonRadius)  // the library's rays take it for a thin one
            return Cast(Disc(0), b2Transform(from, b2Rot(0)), way, distance, f, hits);
        if (f.TestPoint(from)) return hits.push_back(HitOf(c, from, -way, 0));
        // Rays may be endless: only the stretch through the shape's box counts, and a little more, or it might begin on a circle.
        b2AABB box = f.GetAABB(0);
        float enter = 0, leave = distance;
        for (int i = 0; i < 2; ++i) {
            if (way(i) == 0) continue;
            float a = (box.lowerBound(i) - 0.1f - from(i)) / way(i), b = (box.upperBound(i) + 0.1f - from(i)) / way(i);
            enter = std::max(enter, std::min(a, b));
            leave = std::min(leave, std::max(a, b));
        }
        if (enter >= leave || (way.x == 0 && way.y == 0)) return;
        b2RayCastInput in{from + enter * way, from + leave * way, 1};
        b2RayCastOutput out;
        if (!f.RayCast(&out, in, 0)) return;
        float d = enter + out.fraction * (leave - enter);
        hits.push_back(HitOf(c, from + d * way, out.normal, d));
    });
    return Sorted(std::move(hits));
}
RaycastHit2D Physics2D::Raycast(Vector2 origin, Vector2 direction, float distance, int mask) {
    return First(RaycastAll(origin, direction, distance, mask));
}
RaycastHit2D Physics2D::Linecast(Vector2 from, Vector2 to, int mask) { return First(LinecastAll(from, to, mask)); }
List<RaycastHit2D> Physics2D::LinecastAll(Vector2 from, Vector2 to, int mask) {
    return RaycastAll(from, to - from, Vector2::Distance(from, to), mask);
}

static List<RaycastHit2D> CastShape(const b2Shape& shape, Vector2 at, float angle, Vector2 direction, float distance, int mask) {
    List<RaycastHit2D> hits;
    if (!(distance >= 0) || !Usable("a query", at, angle, direction)) return hits;
    b2Transform from(ToBox2D(at), b2Rot(angle * DegToRad));
    b2Vec2 way = Unit(direction);
    b2AABB box;
    shape.ComputeAABB(&box, from, 0);
    if (!Usable("a query's size", FromBox2D(box.GetExtents()))) return hits;
    PhysicsWorld2D::the().Sync().Each(Way(box, way, distance), [&](b2Fixture& f) {
        auto& c = PhysicsWorld2D::ColliderOf(f);
        if (Asked(c, mask)) Cast(shape, from, way, distance, f, hits);
    });
    return Sorted(std::move(hits));
}
static b2PolygonShape Square(Vector2 size) {
    b2PolygonShape s;
    s.SetAsBox(std::max(std::fabs(size.x) / 2, 0.0001f), std::max(std::fabs(size.y) / 2, 0.0001f));
    return s;
}
List<RaycastHit2D> Physics2D::CircleCastAll(Vector2 o, float radius, Vector2 direction, float distance, int mask) {
    return CastShape(Disc(radius), o, 0, direction, distance, mask);
}
RaycastHit2D Physics2D::BoxCast(Vector2 o, Vector2 size, float angle, Vector2 direction, float distance, int mask) {
    return First(BoxCastAll(o, size, angle, direction, distance, mask));
}
List<RaycastHit2D> Physics2D::BoxCastAll(Vector2 o, Vector2 size, float angle, Vector2 direction, float distance, int mask) {
    return CastShape(Square(size), o, angle, direction, distance, mask);
}

static List<Ref<Collider2D>> Overlapping(const b2Shape& shape, Vector2 at, float angle, int mask) {
    List<Ref<Collider2D>> found;
    for (auto& hit : CastShape(shape, at, angle, {}, 0, mask)) found.push_back(hit.collider);
    std::sort(found.begin(), found.end());
    return found;
}
List<Ref<Collider2D>> Physics2D::OverlapPointAll(Vector2 p, int mask) { return Overlapping(Disc(0), p, 0, mask); }
List<Ref<Collider2D>> Physics2D::OverlapCircleAll(Vector2 c, float radius, int mask) { return Overlapping(Disc(radius), c, 0, mask); }
List<Ref<Collider2D>> Physics2D::OverlapBoxAll(Vector2 c, Vector2 size, float angle, int mask) {
    return Overlapping(Square(size), c, angle, mask);
}
Ref<Collider2D> Physics2D::OverlapPoint(Vector2 p, int mask) { return First(OverlapPointAll(p, mask)); }
Ref<Collider2D> Physics2D::OverlapCircle(Vector2 c, float radius, int mask) { return First(OverlapCircleAll(c, radius, mask)); }
Ref<Collider2D> Physics2D::OverlapBox(Vector2 c, Vector2 size, float angle, int mask) { return First(OverlapBoxAll(c, size, angle, mask)); }

void Physics2D::Simulate(float step) { PhysicsWorld2D::the().Step(step); }
void Physics2D::SyncTransforms() { PhysicsWorld2D::the().Sync(); }

}

using namespace engine;

DESCRIBE(engine::RaycastHit2D) { FIELDS(point, normal, distance, collider, object, transform, body) }
DESCRIBE(engine::ContactPoint2D) { FIELDS(point, normal, separation, thisCollider, otherCollider) }
DESCRIBE(engine::Collision2D) { FIELDS(object, transform, collider, body, contacts, relativeVelocity) }
DESCRIBE(engine::Physics2D::Simulation) { VALUES(FixedUpdate, Update, Script) }
DESCRIBE(engine::Physics2D) {
    STATICS(simulationMode, reuseCollisionCallbacks)
    PROPERTIES(gravity)
    METHODS(GetIgnoreLayerCollision, GetLayerCollisionMask, SetLayerCollisionMask, Simulate, SyncTransforms)
    METHODS(IgnoreLayerCollision, IgnoreCollision, Raycast, RaycastAll, Linecast, OverlapPoint, OverlapCircle, OverlapCircleAll,
            OverlapBoxAll)
}
