#include "engine/physics/2d/box2d.h"
#include "engine/draw/sprite.h"
#include "engine/math/usable.h"

namespace engine {

Place2D::Place2D(const Transform& t) {
    Quaternion q = t.rotation();
    Vector3 right = q * Vector3::right, up = q * Vector3::up;
    turnedAway = (q * Vector3::forward).z < -0.001f;
    // From behind or from its side, how it stands goes by its head.
    if (turnedAway || right.x * right.x + right.y * right.y < 1e-6f) right = {up.y, -up.x, 0};
    position = t.position();
    angle = std::atan2(right.y, right.x);
    upright = Quaternion::AngleAxis(-angle * RadToDeg, Vector3::forward) * q;
}

Frame2D::Frame2D(const Transform& t, const Place2D& body) {
    auto& m = t.localToWorld();
    float s = std::sin(body.angle), c = std::cos(body.angle);
    auto turn = [&](Vector2 v) { return Vector2(c * v.x + s * v.y, c * v.y - s * v.x); };
    x = turn(m.column(0));
    y = turn(m.column(1));
    origin = turn(Vector2(m.position()) - body.position);
}

// ---- making shapes -------------------------------------------------------------------------------------------------------------

static constexpr float thinnest = 0.01f;  // the solver can't take anything thinner

static float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }
static float Turn(Vector2 a, Vector2 b, Vector2 c) { return Cross(b - a, c - b); }
static float Area(const List<Vector2>& p) {
    float sum = 0;
    for (size_t i = 0, n = p.size(); i < n; ++i) sum += Cross(p[i], p[(i + 1) % n]);
    return sum / 2;
}

void Shapes2D::Circle(Vector2 centre, float radius) {
    if (!UsableShape(frame(centre), radius * frame.scale())) return;
    auto c = std::make_unique<b2CircleShape>();
    c->m_p = ToBox2D(frame(centre));
    c->m_radius = std::max(std::fabs(radius) * frame.scale(), thinnest / 2);
    made.push_back(std::move(c));
}
void Shapes2D::Edge(Vector2 a, Vector2 b, float radius) {
    a = frame(a);
    b = frame(b);
    if (!UsableShape(a, b, radius * frame.scale()) || (a - b).length() < b2_linearSlop) return;
    auto e = std::make_unique<b2EdgeShape>();
    e->SetTwoSided(ToBox2D(a), ToBox2D(b));
    e->m_radius = std::max(radius * frame.scale(), b2_polygonRadius);
    made.push_back(std::move(e));
}

// Corners already in the body's space, counter-clockwise, at most as many as the solver takes. Its search for the outline would get
// lost among those that all but touch or lie on one line.
static void AddConvex(Shapes2D& to, List<Vector2> p) {
    auto needless = [&](size_t i) {
        Vector2 before = p[(i + p.size() - 1) % p.size()], after = p[(i + 1) % p.size()];
        return (p[i] - before).length() <= b2_linearSlop || Turn(before, p[i], after) <= 1e-5f * (after - before).lengthSquared();
    };
    for (size_t i = 0; i < p.size();)
        if (needless(i)) {
            p.RemoveAt(int(i));
            i = 0;
        } else ++i;
    if (Area(p) < 1e-5f) return;
    std::vector<b2Vec2> corners;
    std::ranges::transform(p, std::back_inserter(corners), ToBox2D);
    auto s = std::make_unique<b2PolygonShape>();
    s->Set(corners.data(), int(corners.size()));
    to.made.push_back(std::move(s));
}
void Shapes2D::Convex(List<Vector2> points) {
    for (auto& p : points)
        if (p = frame(p); !UsableShape(p)) return;
    if (Area(points) < 0) std::reverse(points.begin(), points.end());
    AddConvex(*this, std::move(points));
}

static bool Same(Vector2 a, Vector2 b) { return a.x == b.x && a.y == b.y; }

// Cuts ears off a counter-clockwise outline until nothing is left, and gives each to a piece that stays convex with it.
static void AddOutline(Shapes2D& shapes, List<Vector2> p) {
    List<List<Vector2>> pieces;
    auto give = [&](Vector2 a, Vector2 b, Vector2 c) {
        for (auto& piece : pieces) {
            size_t n = piece.size();
            if (n == b2_maxPolygonVertices) continue;
            for (size_t i = 0; i < n; ++i) {
                // the piece has this edge the other way round: the third corner comes between
                Vector2 from = piece[i], to = piece[(i + 1) % n], corner;
                if (Same(from, b) && Same(to, a)) corner = c;
                else if (Same(from, c) && Same(to, b)) corner = a;
                else if (Same(from, a) && Same(to, c)) corner = b;
                else continue;
                if (Turn(piece[(i + n - 1) % n], from, corner) < 0 || Turn(corner, to, piece[(i + 2) % n]) < 0) continue;
                piece.insert(piece.begin() + long(i) + 1, corner);
                return;
            }
        }
        pieces.push_back({a, b, c});
    };
    while (p.size() >= 3) {
        size_t n = p.size(), ear = 0;
        float best = -Infinity;
        for (size_t i = 0; i < n; ++i) {  // the roundest ear that holds no other corner
            Vector2 a = p[(i + n - 1) % n], b = p[i], c = p[(i + 1) % n];
            float turn = Turn(a, b, c), round = turn / ((b - a).lengthSquared() + (c - b).lengthSquared() + (a - c).lengthSquared());
            if (turn <= 0 || round <= best) continue;
            bool empty = true;
            for (size_t k = 0; k < n && empty; ++k) {
                Vector2 q = p[k];
                if (Same(q, a) || Same(q, b) || Same(q, c)) continue;  // the ends of a bridge are there twice
                empty = Turn(a, b, q) < 0 || Turn(b, c, q) < 0 || Turn(c, a, q) < 0;
            }
            if (empty) {
                ear = i;
                best = round;
            }
        }
        if (best == -Infinity) {  // a line without width, or an outline that crosses itself
            p.RemoveAt(0);
            continue;
        }
        give(p[(ear + n - 1) % n], p[ear], p[(ear + 1) % n]);
        p.RemoveAt(int(ear));
    }
    for (auto& piece : pieces) AddConvex(shapes, std::move(piece));
}

static bool Encloses(const List<Vector2>& outer, const List<Vector2>& inner) {
    return &outer != &inner && std::all_of(inner.begin(), inner.end(), [&](Vector2 p) {
        bool inside = false;
        for (size_t i = 0, n = outer.size(); i < n; ++i) {
            Vector2 a = outer[i], b = outer[(i + 1) % n];
            if ((a.y > p.y) != (b.y > p.y) && (Turn(a, b, p) > 0) == (b.y > a.y)) inside = !inside;
        }
        return inside;
    });
}

// Makes a hole part of the outline, by a cut without width from its first corner to the nearest one in sight.
static void Bridge(List<Vector2>& outline, const List<Vector2>& hole) {
    Vector2 from = hole[0];
    size_t n = outline.size(), best = n;
    auto blocked = [&](Vector2 to) {
        for (size_t i = 0; i < n; ++i) {
            Vector2 a = outline[i], b = outline[(i + 1) % n];
            if (Turn(from, to, a) * Turn(from, to, b) < 0 && Turn(a, b, from) * Turn(a, b, to) < 0) return true;
        }
        return false;
    };
    for (size_t i = 0; i < n; ++i) {
        Vector2 before = outline[(i + n - 1) % n], to = outline[i], after = outline[(i + 1) % n];
        if (to.x < from.x || (best < n && (to - from).lengthSquared() >= (outline[best] - from).lengthSquared())) continue;
        int facing = (Turn(before, to, from) > 0) + (Turn(to, after, from) > 0);  // of the corner's two edges
        if (facing >= (Turn(before, to, after) > 0 ? 2 : 1) && !blocked(to)) best = i;
    }
    if (best == n) return;
    List<Vector2> detour = hole;
    detour.AddRange({from, outline[best]});
    outline.insert(outline.begin() + long(best) + 1, detour.begin(), detour.end());
}

void Shapes2D::Outlines(List<List<Vector2>> paths) {
    for (auto& path : paths) {
        List<Vector2> p;
        for (auto v : path) {
            if (v = frame(v); !UsableShape(v)) return;
            if (p.empty() || (v - p.Last()).length() > b2_linearSlop) p.push_back(v);
        }
        while (p.size() > 1 && (p.Last() - p[0]).length() <= b2_linearSlop) p.pop_back();
        if (Area(p) < 0) std::reverse(p.begin(), p.end());
        path = std::move(p);
    }
    std::erase_if(paths, [](auto& p) { return p.size() < 3; });
    List<long> depth;  // odd: a hole
    for (auto& p : paths) depth.push_back(std::count_if(paths.begin(), paths.end(), [&](auto& outer) { return Encloses(outer, p); }));
    for (size_t i = 0; i < paths.size(); ++i) {
        if (depth[i] % 2) continue;
        List<List<Vector2>> holes;  // clockwise, from their rightmost corners
        for (size_t k = 0; k < paths.size(); ++k) {
            if (depth[k] != depth[i] + 1 || !Encloses(paths[i], paths[k])) continue;
            auto& h = holes.emplace_back(paths[k]);
            std::reverse(h.begin(), h.end());
            std::rotate(h.begin(), std::max_element(h.begin(), h.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; }), h.end());
        }
        // Bridges lead to the right, so from right to left no hole is in the way that isn't part of the outline yet.
        std::sort(holes.begin(), holes.end(), [](auto& a, auto& b) { return a[0].x > b[0].x; });
        List<Vector2> outline = paths[i];
        for (auto& hole : holes) Bridge(outline, hole);
        AddOutline(*this, std::move(outline));
    }
}

void CircleCollider2D::MakeShapes(Shapes2D& s) const { s.Circle(offset(), radius()); }
void BoxCollider2D::MakeShapes(Shapes2D& s) const {
    auto thick = [](float size, float scale) { return std::max(std::fabs(size), thinnest / std::max(scale, 1e-6f)) / 2; };
    float w = thick(size().x, s.frame.x.length()), h = thick(size().y, s.frame.y.length());
    Vector2 o = offset();
    s.Convex({o + Vector2(-w, -h), o + Vector2(w, -h), o + Vector2(w, h), o + Vector2(-w, h)});
}
void CapsuleCollider2D::MakeShapes(Shapes2D& s) const {
    Vector2 half = size() / 2, o = offset();
    if (horizontal_) std::swap(half.x, half.y);  // as if upright
    float r = std::fabs(half.x), middle = std::max(0.f, std::fabs(half.y) - r);
    auto at = [&](float x, float y) { return o + (horizontal_ ? Vector2(y, x) : Vector2(x, y)); };
    s.Circle(at(0, middle), r);
    if (middle * s.frame.scale() < thinnest) return;
    s.Circle(at(0, -middle), r);
    s.Convex({at(-r, -middle), at(r, -middle), at(r, middle), at(-r, middle)});
}
void PolygonCollider2D::pathCount(int v) {
    paths_.resize(size_t(std::max(Bounded(v), 0)));
    Reshape();
}
void PolygonCollider2D::SetPath(int i, List<Vector2> points) {
    if (i == pathCount()) paths_.emplace_back();
    paths_[size_t(i)] = std::move(points);
    Reshape();
}
void PolygonCollider2D::MakeShapes(Shapes2D& s) const {
    auto paths = paths_;
    if (auto r = GetComponent<SpriteRenderer>(); r && r->sprite && pathCount() == 1 && points().empty()) {
        const Vector2 low = r->localBounds().min(), high = r->localBounds().max();
        paths[0] = {low, {high.x, low.y}, high, {low.x, high.y}};
    }
    for (auto& path : paths)
        for (auto& p : path) p += offset();
    s.Outlines(std::move(paths));
}
void EdgeCollider2D::MakeShapes(Shapes2D& s) const {
    for (size_t i = 1; i < points_.size(); ++i) s.Edge(points_[i - 1] + offset(), points_[i] + offset(), edgeRadius_);
}

// ---- asking them ---------------------------------------------------------------------------------------------------------------

static float Radius(const b2Shape& s) {
    return s.GetType() == b2Shape::e_circle || (s.GetType() == b2Shape::e_edge && s.m_radius > b2_polygonRadius) ? s.m_radius : 0;
}
float Distance(const b2Shape& a, const b2Transform& atA, const b2Shape& b, const b2Transform& atB, b2Vec2* onA, b2Vec2* onB) {
    b2DistanceInput in;
    in.proxyA.Set(&a, 0);
    in.proxyB.Set(&b, 0);
    in.transformA = atA;
    in.transformB = atB;
    in.useRadii = false;
    b2SimplexCache cache{};
    b2DistanceOutput out;
    b2Distance(&out, &cache, &in);
    float ra = Radius(a), rb = Radius(b);
    b2Vec2 way = out.pointB - out.pointA;
    way.Normalize();
    if (onA) *onA = out.pointA + std::min(ra, out.distance) * way;
    if (onB) *onB = out.pointB - std::min(rb, out.distance) * way;
    const float apart = out.distance - ra - rb;
    const float rounding = 1e-6f * (1 + out.pointA.Length());  // a point on a box's diagonal seems just off it
    return apart > rounding ? apart : 0;
}

}
