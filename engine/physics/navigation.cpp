#include "engine/physics/navigation.h"
#include "engine/core/engine.h"
#include "engine/physics/physics.h"
#include <queue>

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

// The ground under a point within a step's height, when somebody can stand there. Bodies come and go: they are no ground.
static bool Ground(Vector3 at, float reach, float& height) {
    const RaycastHit* ground = nullptr;
    auto hits = Physics::RaycastAll(at + Vector3::up * reach, Vector3::down, 2 * reach, Navigation::mask, Triggers::Ignore);
    for (auto& h : hits)
        if (!h.body && (!ground || h.point.y > ground->point.y)) ground = &h;
    if (!ground || ground->normal.y < 0.7f) return false;
    height = ground->point.y;
    Vector3 chest(at.x, height + Navigation::stepHeight + Navigation::radius, at.z);
    auto near = Physics::OverlapSphere(chest, Navigation::radius, Navigation::mask, Triggers::Ignore);
    return std::all_of(near.begin(), near.end(), [](auto& c) { return bool(c->attachedBody()); });
}

namespace {

struct Cell {
    int x, z, level;  // level: its height in steps, since one may walk under a bridge and over it
    auto operator<=>(const Cell&) const = default;
};
struct Node {
    float height = 0, cost = Infinity;
    Cell from{};
    bool done = false;
};

Vector3 PlaceOf(Cell c, float height) { return {float(c.x) * Navigation::cellSize, height, float(c.z) * Navigation::cellSize}; }
Cell CellAt(Vector3 p) {
    return {RoundToInt(p.x / Navigation::cellSize), RoundToInt(p.z / Navigation::cellSize),
            FloorToInt(p.y / Navigation::stepHeight + 0.5f)};
}

// One can go straight from a to b.
bool Free(Vector3 a, Vector3 b) {
    int steps = CeilToInt(Vector3::Distance(a, b) / (Navigation::cellSize / 2));
    float height = a.y;
    for (int i = 1; i <= steps; ++i) {
        Vector3 p = Vector3::Lerp(a, b, float(i) / float(steps));
        if (!Ground({p.x, height, p.z}, Navigation::stepHeight, height)) return false;
    }
    return true;
}

}

bool Navigation::SamplePosition(Vector3 point, float maxDistance, Vector3& nearest) {
    float best = maxDistance * maxDistance;
    bool found = false;
    int reach = CeilToInt(maxDistance / cellSize);
    for (int x = -reach; x <= reach; ++x)
        for (int z = -reach; z <= reach; ++z) {
            Vector3 p = point + Vector3(float(x), 0, float(z)) * cellSize;
            if ((Vector3(p.x, 0, p.z) - Vector3(point.x, 0, point.z)).lengthSquared() > best || !Ground(p, maxDistance, p.y)) continue;
            if (float d = (p - point).lengthSquared(); d <= best) best = d, nearest = p, found = true;
        }
    return found;
}

bool Navigation::FindPath(Vector3 from, Vector3 to, List<Vector3>& points) {
    points.clear();
    Vector3 start, goal;
    if (!SamplePosition(from, 1, start) || !SamplePosition(to, 1, goal)) return false;
    if (Free(start, goal)) return points.Add(goal), true;

    std::map<Cell, Node> nodes;
    using Entry = std::pair<float, Cell>;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
    Cell first = CellAt(start), last = CellAt(goal);
    nodes[first] = {start.y, 0, first, false};
    open.push({0, first});
    while (!open.empty() && nodes.size() < 40000) {
        Cell cell = open.top().second;
        open.pop();
        Node& node = nodes[cell];
        if (std::exchange(node.done, true)) continue;
        if (cell.x == last.x && cell.z == last.z && std::abs(node.height - goal.y) <= stepHeight) {
            List<Vector3> all{goal};
            for (; cell != first; cell = nodes[cell].from) all.Add(PlaceOf(cell, nodes[cell].height));
            all.Add(start);
            // Only the corners: from each place straight to the last one that can be reached so.
            for (int i = all.count() - 1; i > 0;) {
                int next = 0;
                while (next < i - 1 && !Free(all[i], all[next])) ++next;
                points.Add(all[i = next]);
            }
            return true;
        }
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) {
                Vector3 p = PlaceOf({cell.x + x, cell.z + z, 0}, node.height);
                if ((!x && !z) || !Ground(p, stepHeight, p.y)) continue;
                Cell neighbour = CellAt(p);
                Node& n = nodes[neighbour];
                float cost = node.cost + cellSize * (x && z ? 1.41421356f : 1);
                if (cost >= n.cost) continue;
                n.height = p.y, n.cost = cost, n.from = cell;
                open.push({cost + Vector3::Distance(p, goal), neighbour});
            }
    }
    return false;
}

// ---- the agent -----------------------------------------------------------------------------------------------------------------

void NavAgent::SetDestination(Vector3 point) {
    if (destination_ == point) return;
    destination_ = point;
    searching_ = true;
}
bool NavAgent::isOnNavMesh() const {
    Vector3 nearest;
    return Navigation::SamplePosition(transform->position(), Navigation::stepHeight, nearest);
}
bool NavAgent::HasPathTo(Vector3 point) const {
    List<Vector3> way;
    return Navigation::FindPath(transform->position(), point, way);
}

void NavAgent::Update() {
    if (searching_ && Time::gameTime() >= nextSearch_) {  // many are sent anew every frame
        searching_ = false;
        nextSearch_ = Time::gameTime() + 0.2f;
        Navigation::FindPath(transform->position(), destination_, way_);
    }
    float step = stopped_ ? 0 : speed * Time::frameTime();
    while (step > 0 && !way_.empty()) {
        Vector3 at = transform->position(), next = way_[0];
        float distance = Vector3::Distance(at, next), left = distance - (way_.count() == 1 ? stoppingDistance : 0);
        if (Vector3 ahead(next.x - at.x, 0, next.z - at.z); ahead.lengthSquared() > 1e-8f)
            transform->rotation(Quaternion::LookRotation(ahead));
        if (left > 0) transform->position(Vector3::MoveTowards(at, next, std::min(step, left)));
        if (left > step) return;
        step -= std::max(left, 0.f);
        way_.RemoveAt(0);
    }
}

}
