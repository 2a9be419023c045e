#pragma once
#include "engine/core/scene.h"

// Ways over nodes that a level lays out, and the components that ask for them and walk them.
namespace engine {

struct GraphNode {
    Vector3 position;
    int index = 0;
    bool walkable = true;  // counts for every later request
};

// The answer to a request: above all the way to the nearest of its ends that can be reached.
struct GraphPath {
    bool error = true;  // none can
    int target = -1;    // which one
    List<Vector3> points;
    List<List<Vector3>> ways;  // to each end; empty: it can't be reached
};

// Nodes and the links between them; made when first needed.
class PathGraph : public Component {
public:
    float maxNearestDistance = 100;  // a walkable node farther away is near nothing

    void Scan();  // anew, with all nodes walkable
    std::shared_ptr<GraphNode> GetNearest(Vector3 point, bool walkableOnly = true);
    GraphPath FindPath(Vector3 start, const List<Vector3>& ends);
    static Ref<PathGraph> Near(Vector3 point);  // the one with the nearest walkable node

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual List<Vector3> Places() const = 0;
    virtual List<int> Neighbours(int node) const = 0;
    virtual bool InSight(Vector3, Vector3) const { return true; }
    List<std::shared_ptr<GraphNode>> nodes_;

private:
    std::shared_ptr<GraphNode> FirstNode(Vector3 start);  // the nearest one in sight, if there is any
    List<List<int>> links_;
};

// Rows along the object's x, one above the other along its y, with the object in their middle. Turn it to lay it on a floor.
class GridGraph : public PathGraph {
public:
    int columns = 16, rows = 16;
    float nodeSize = 1;

private:
    List<Vector3> Places() const override;
    List<int> Neighbours(int node) const override;  // the four beside it
};

// A node at each child of the root, linked to those in sight.
class PointGraph : public PathGraph {
public:
    Ref<Transform> root;
    float maxDistance = Infinity;  // of a link
    int mask = -1;                 // the layers whose solid colliders without a body block the sight

private:
    List<Vector3> Places() const override;
    List<int> Neighbours(int node) const override;
    bool InSight(Vector3 from, Vector3 to) const override;
};

// Asks for ways. Each request is answered once, in a later update; a PathFollower on the same object takes the way first.
class PathSeeker : public Component {
public:
    using Done = Callback<void(const GraphPath&)>;
    void StartMultiTargetPath(Vector3 start, const List<Vector3>& ends, Done done = {});

    void Update() override;

private:
    std::vector<std::pair<GraphPath, Done>> answers_;
};

// Walks the way that its seeker has found. With a destination it searches by itself, twice a second.
class PathFollower : public Component {
public:
    bool canMove = true, canSearch = true;
    float speed = 3;
    float angularSpeed = 0;  // degrees a second, about y, to face its way
    Ref<Transform> destination;

    void Follow(List<Vector3> points) { way_ = std::move(points); }

    void OnEnable() override {
        way_.clear();
        nextSearch_ = 0;
    }
    void Update() override;

private:
    List<Vector3> way_;
    double nextSearch_ = 0;
};

}
