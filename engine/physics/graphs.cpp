#include "engine/physics/graphs.h"
#include "engine/core/engine.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"
#include "engine/physics/ways.h"

DESCRIBE(engine::PathGraph, engine::Component) {
    FIELDS(maxNearestDistance)
    METHODS(Scan)
}
DESCRIBE(engine::GridGraph, engine::PathGraph) { FIELDS(columns, rows, nodeSize) }
DESCRIBE(engine::PointGraph, engine::PathGraph) { FIELDS(root, maxDistance, mask) }
DESCRIBE(engine::PathSeeker, engine::Component) {}
DESCRIBE(engine::PathFollower, engine::Component) { FIELDS(canMove, canSearch, speed, angularSpeed, destination) }

namespace engine {

// ---- graphs --------------------------------------------------------------------------------------------------------------------

static std::vector<PathGraph*> enabledGraphs;

void PathGraph::OnEnable() { enabledGraphs.push_back(this); }
void PathGraph::OnDisable() { std::erase(enabledGraphs, this); }

Ref<PathGraph> PathGraph::Near(Vector3 point) {
    PathGraph* nearest = nullptr;
    float least = Infinity;
    for (auto* graph : enabledGraphs)
        if (auto node = graph->GetNearest(point); node && Vector3::Distance(node->position, point) < least) {
            nearest = graph;
            least = Vector3::Distance(node->position, point);
        }
    return Ref(nearest);
}

void PathGraph::Scan() {
    nodes_.clear();
    links_.clear();
    for (auto place : Places()) nodes_.Add(std::make_shared<GraphNode>(GraphNode{place, nodes_.count()}));
    for (auto& node : nodes_) links_.Add(Neighbours(node->index));
}

std::shared_ptr<GraphNode> PathGraph::GetNearest(Vector3 point, bool walkableOnly) {
    if (nodes_.empty()) Scan();
    std::shared_ptr<GraphNode> nearest;
    float least = walkableOnly ? maxNearestDistance : Infinity;
    for (auto& node : nodes_)
        if (float d = Vector3::Distance(node->position, point); d < least && (node->walkable || !walkableOnly)) {
            nearest = node;
            least = d;
        }
    return nearest;
}

std::shared_ptr<GraphNode> PathGraph::FirstNode(Vector3 start) {
    auto first = GetNearest(start);
    if (!first || InSight(start, first->position)) return first;
    float least = maxNearestDistance;
    for (auto& node : nodes_)
        if (float d = Vector3::Distance(node->position, start); d < least && node->walkable && InSight(start, node->position)) {
            first = node;
            least = d;
        }
    return first;
}

static bool OnTheWay(Vector3 p, Vector3 from, Vector3 to) {
    return Vector3::Distance(from, p) + Vector3::Distance(p, to) < Vector3::Distance(from, to) + 0.001f;
}

GraphPath PathGraph::FindPath(Vector3 start, const List<Vector3>& ends) {
    GraphPath path;
    path.ways.resize(ends.size());
    auto first = FirstNode(start);
    if (!first) return path;
    List<std::shared_ptr<GraphNode>> goals;
    for (auto end : ends) goals.Add(GetNearest(end));
    WaySearch search(first->index);
    for (int at, left = ends.count(); left > 0 && (at = search.Next()) >= 0;) {
        for (int target = 0; target < goals.count(); ++target) {
            if (goals[target] != nodes_[at]) continue;
            auto& points = path.ways[target];
            for (int node : search.WayTo(at)) points.Add(nodes_[node]->position);
            if (GetNearest(ends[target], false) == nodes_[at]) points.Add(ends[target]);  // unless it lies on a blocked node
            if (points.size() > 1 && OnTheWay(start, points[0], points[1])) points.RemoveAt(0);
            if (path.error) {
                path.error = false;
                path.target = target;
                path.points = points;
            }
            --left;
        }
        for (int next : links_[at])
            if (nodes_[next]->walkable) search.Offer(next, Vector3::Distance(nodes_[at]->position, nodes_[next]->position));
    }
    return path;
}

List<Vector3> GridGraph::Places() const {
    Bounded(int(Clamp(float(columns) * float(rows), 0.f, 1e9f)));
    List<Vector3> places;
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
            places.Add(transform->TransformPoint(Vector3(float(2 * x + 1 - columns), float(2 * y + 1 - rows)) * (nodeSize / 2)));
    return places;
}
List<int> GridGraph::Neighbours(int node) const {
    List<int> beside;
    if (node % columns > 0) beside.Add(node - 1);
    if (node % columns < columns - 1) beside.Add(node + 1);
    if (node / columns > 0) beside.Add(node - columns);
    if (node / columns < rows - 1) beside.Add(node + columns);
    return beside;
}

List<Vector3> PointGraph::Places() const {
    List<Vector3> places;
    if (root)
        for (auto& child : root->children()) places.Add(child->position());
    return places;
}
List<int> PointGraph::Neighbours(int node) const {
    List<int> seen;
    Vector3 from = nodes_[node]->position;
    for (auto& other : nodes_) {
        if (other->index == node || Vector3::Distance(from, other->position) > maxDistance) continue;
        if (InSight(from, other->position)) seen.Add(other->index);
    }
    return seen;
}
bool PointGraph::InSight(Vector3 from, Vector3 to) const {
    const Vector3 way = to - from;
    return std::ranges::all_of(Physics::RaycastAll(from, way, way.length(), mask, Triggers::Ignore),
                               [](auto& hit) { return bool(hit.body); });
}

// ---- asking and walking --------------------------------------------------------------------------------------------------------

void PathSeeker::StartMultiTargetPath(Vector3 start, const List<Vector3>& ends, Done done) {
    auto graph = PathGraph::Near(start);
    answers_.emplace_back(graph ? graph->FindPath(start, ends) : GraphPath(), std::move(done));
}

void PathSeeker::Update() {
    Ref self(this);
    for (auto& [path, done] : std::exchange(answers_, {})) {
        if (!self) return;  // an answer has closed the level
        if (auto follower = GetComponent<PathFollower>(); follower && !path.error) follower->Follow(path.points);
        if (done) Guarded("the answer to a path request", [&] { done(path); });
    }
}

void PathFollower::Update() {
    constexpr float searchInterval = 0.5f;
    if (canSearch && destination && Time::Due(nextSearch_, Time::appTime())) {
        nextSearch_ = Time::appTime() + searchInterval;
        if (auto graph = PathGraph::Near(transform->position()))
            Follow(graph->FindPath(transform->position(), {destination->position()}).points);
    }
    if (canMove) WalkAlong(*transform, way_, speed * Time::frameTime(), angularSpeed * Time::frameTime());
}

}
