#include "engine/physics/navigation.h"
#include "engine/core/engine.h"
#include "engine/physics/character.h"
#include "engine/physics/physics.h"
#include "engine/physics/ways.h"

DESCRIBE(engine::Navigation) {
    STATICS(cellSize, stepHeight, radius, mask)
    METHODS(SamplePosition, FindPath)
}
DESCRIBE(engine::NavAgent, engine::Component) {
    FIELDS(speed, stoppingDistance, baseOffset, angularSpeed)
    PROPERTIES(isStopped)
    VIEWS(destination, isOnNavMesh)
    METHODS(SetDestination, HasPathTo)
}

namespace engine {

float Navigation::cellSize = 0.5f, Navigation::stepHeight = 0.5f, Navigation::radius = 0.3f;
int Navigation::mask = Physics::DefaultMask;
static const Setting kept([] {
    return [c = Navigation::cellSize, s = Navigation::stepHeight, r = Navigation::radius, m = Navigation::mask] {
        Navigation::cellSize = c, Navigation::stepHeight = s, Navigation::radius = r, Navigation::mask = m;
    };
});

// ---- the ground ----------------------------------------------------------------------------------------------------------------

// Bodies, characters and agents come and go: they are neither ground nor in the way.
static bool Stands(const Ref<Collider>& c) {
    return !c->attachedBody() && !c->GetComponentInParent<NavAgent>() && !c->GetComponentInParent<CharacterController>();
}

// The ground within reach above or under a point, when somebody can stand there: the highest up to a step above it, or else the next.
static bool Ground(Vector3 at, float reach, float& height) {
    const RaycastHit* ground = nullptr;
    auto hits = Physics::RaycastAll(at + Vector3::up * reach, Vector3::down, 2 * reach, Navigation::mask, Triggers::Ignore);
    for (auto& h : hits)
        if (Stands(h.collider) && (!ground || ground->point.y > at.y + Navigation::stepHeight)) ground = &h;
    if (!ground || ground->normal.y < 0.7f) return false;
    Vector3 chest(at.x, ground->point.y + Navigation::stepHeight + Navigation::radius, at.z);
    if (std::ranges::any_of(Physics::OverlapSphere(chest, Navigation::radius, Navigation::mask, Triggers::Ignore), Stands)) return false;
    height = ground->point.y;
    return true;
}

// The nearest ground, so far aside, though at most so many cells, and so far up or down.
static bool NearestGround(Vector3 point, float aside, float reach, Vector3& nearest) {
    constexpr float mostCells = 200;
    if (!(Navigation::cellSize > 0 && Navigation::stepHeight > 0 && aside >= 0)) return false;
    float best = Infinity;
    const int cells = CeilToInt(std::min(aside / Navigation::cellSize, mostCells));
    for (int ring = 0; ring <= cells && float(ring) * Navigation::cellSize <= best; ++ring)
        for (int x = -ring; x <= ring; ++x)
            for (int z = -ring; z <= ring; z += std::abs(x) == ring ? 1 : 2 * ring) {
                Vector3 p = point + Vector3(float(x), 0, float(z)) * Navigation::cellSize;
                if (Vector3::Distance(p, point) > std::min(best, aside) || !Ground(p, reach, p.y)) continue;
                if (float d = Vector3::Distance(p, point); d <= best) best = d, nearest = p;
            }
    return best < Infinity;
}
static constexpr float tallestPivot = 2;  // of a figure, above its feet

namespace {

// The ground in cells, numbered as a search comes to them. Each is looked at once.
struct GroundCells {
    List<Vector3> places;

    int Number(Vector3 p) {
        auto [known, fresh] = numbers_.try_emplace(Key(p), places.count());
        if (fresh) places.Add(Middle(p));
        return known->second;
    }
    void OfferNeighbours(WaySearch& search, int cell, Vector3 goal) {
        Vector3 at = places[cell];
        for (float x : {-1.f, 0.f, 1.f})
            for (float z : {-1.f, 0.f, 1.f}) {
                Vector3 way = Vector3(x, 0, z) * Navigation::cellSize, p = at + way;
                auto [seen, fresh] = ground_.try_emplace(Key(p), -1);
                if (fresh && Ground(p, Navigation::stepHeight, p.y)) seen->second = Number(p);
                if (seen->second >= 0) search.Offer(seen->second, way.length(), Vector3::Distance(places[seen->second], goal));
            }
    }
    // The point's own cell may have no ground in its middle.
    bool Beside(int cell, Vector3 p) const {
        Vector3 way = p - places[cell];
        return std::fabs(way.y) <= Navigation::stepHeight && std::hypot(way.x, way.z) <= Navigation::cellSize;
    }

private:
    static Vector3 Middle(Vector3 p) {
        auto snap = [](float v) { return float(RoundToInt(v / Navigation::cellSize)) * Navigation::cellSize; };
        return {snap(p.x), p.y, snap(p.z)};
    }
    static uint64_t Key(Vector3 p) {  // with the height in steps, since one may walk under a bridge and over it
        auto part = [](float v) { return uint64_t(RoundToInt(v)) & 0x1fffff; };
        return part(p.x / Navigation::cellSize) << 42 | part(p.z / Navigation::cellSize) << 21 | part(p.y / Navigation::stepHeight);
    }
    std::unordered_map<uint64_t, int> numbers_, ground_;  // ground_: the cell that a step to there lands on, or -1
};

// One can go straight from a to b.
bool Free(Vector3 a, Vector3 b) {
    int steps = CeilToInt(Vector3::Distance(a, b) / (Navigation::cellSize / 2));
    float height = a.y;
    for (int i = 1; i <= steps; ++i) {
        Vector3 p = Vector3::Lerp(a, b, float(i) / float(steps));
        if (!Ground({p.x, height, p.z}, Navigation::stepHeight, height)) return false;
    }
    return std::fabs(height - b.y) <= Navigation::stepHeight;  // and not under it or above
}

}

bool Navigation::SamplePosition(Vector3 point, float maxDistance, Vector3& nearest) {
    constexpr float highest = 1000;  // a ray from farther up would be inexact
    Vector3 found;
    if (!NearestGround(point, maxDistance, std::min(maxDistance, highest), found) || Vector3::Distance(found, point) > maxDistance)
        return false;
    nearest = found;
    return true;
}

bool Navigation::FindPath(Vector3 from, Vector3 to, List<Vector3>& points) {
    constexpr int mostCells = 40000;
    points.clear();
    Vector3 start, goal;
    if (!NearestGround(from, 1, tallestPivot, start) || !NearestGround(to, 1, tallestPivot, goal)) return false;
    if (Free(start, goal)) return points.Add(goal), true;

    // A second search comes from the goal: when that is shut in, it shows long before the first has been everywhere.
    GroundCells cells;
    WaySearch search(cells.Number(start)), back(cells.Number(goal));
    bool linked = false;
    for (int cell; (cell = search.Next()) >= 0 && cells.places.count() < mostCells;) {
        if (cells.Beside(cell, goal)) {
            List<Vector3> all;
            for (int passed : search.WayTo(cell)) all.Add(cells.places[passed]);
            all[0] = start, all.Add(goal);
            // Only the corners: from each place straight to the last one that can be reached so.
            for (int i = 0; i < all.count() - 1;) {
                int next = all.count() - 1;
                while (next > i + 1 && !Free(all[i], all[next])) --next;
                points.Add(all[i = next]);
            }
            return true;
        }
        cells.OfferNeighbours(search, cell, goal);
        if (linked) continue;
        int other = back.Next();
        if (other < 0) return false;
        linked = cells.Beside(other, start);
        cells.OfferNeighbours(back, other, start);
    }
    return false;
}

// ---- the agent -----------------------------------------------------------------------------------------------------------------

void NavAgent::SetDestination(Vector3 point) {
    if (wanted_ == point && !way_.empty()) return;
    destination_ = wanted_ = point;
    searching_ = true;
}
bool NavAgent::isOnNavMesh() const {
    Vector3 nearest;
    return NearestGround(transform->position() - Vector3::up * baseOffset, Navigation::stepHeight, tallestPivot, nearest);
}
bool NavAgent::HasPathTo(Vector3 point) const {
    List<Vector3> way;
    return Navigation::FindPath(transform->position() - Vector3::up * baseOffset, point, way);
}

void NavAgent::Update() {
    if (searching_ && Time::gameTime() >= nextSearch_) {  // many are sent anew every frame
        searching_ = false;
        nextSearch_ = Time::gameTime() + 0.2f;
        Navigation::FindPath(transform->position() - Vector3::up * baseOffset, wanted_, way_);
        for (auto& corner : way_) corner.y += baseOffset;
        if (!way_.empty()) destination_ = way_.Last();
    }
    if (!stopped_) WalkAlong(*transform, way_, speed * Time::frameTime(), angularSpeed * Time::frameTime(), stoppingDistance);
}

}
