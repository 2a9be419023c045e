#pragma once
#include "engine/core/scene.h"

namespace engine {

// Where one can walk: on static colliders, no steeper than a slope and no higher than a step. The ground is looked at when a way
// is searched, in cells, so that a level needs no preparation.
class Collider;
struct Navigation {
    static float cellSize, stepHeight, radius;
    static int mask;  // the layers that count

    static bool SamplePosition(Vector3 point, float maxDistance, Vector3& nearest);
    static bool FindPath(Vector3 from, Vector3 to, List<Vector3>& points);  // the corners of the way; false: none leads there
    static void Forget(const Collider& c, const Bounds& where);             // it has come, changed or gone there
    class Search;
};

// Looks at the ground round an object ahead of the searches, a little in each frame, so that none has to look at much.
class NavMeshBuilder : public Component {
public:
    Ref<Transform> tracked;  // none: its own object
    Vector3 size{80, 20, 80};

    void Update() override;

private:
    std::vector<int> reached_;           // cells of the ground, the nearest first
    size_t next_ = 0;                    // of them to look round
    std::vector<bool> seen_;             // by their numbers
    int changes_ = -1, clearings_ = -1;  // of the ground, when it began
    Vector3 middle_;
};

// Walks to where it is sent, or as near as it can come, facing its way. Switched off, its object is free.
class NavAgent : public Component {
public:
    float speed = 2, stoppingDistance = 0;
    float baseOffset = 0;      // of its pivot above the ground
    float angularSpeed = 120;  // degrees a second

    void SetDestination(Vector3 point);
    // Once a way is found, where that ends; on no way its own place.
    Vector3 destination() const { return way_.empty() && !searching_ && !search_ ? transform->position() : destination_; }
    bool isStopped() const { return stopped_; }
    void isStopped(bool v) { stopped_ = v; }  // goes on from there
    bool isOnNavMesh() const;
    bool HasPathTo(Vector3 point) const;

    void OnEnable() override {
        way_.clear();
        searching_ = false;
        search_ = nullptr;
        inVain_.reset();
    }
    void Update() override;

private:
    struct Question {
        Vector3 from, to;
        int changes;  // of the ground, until then
    };
    bool Search(int most);  // so much effort at a time; true: the search is over
    bool FreeAhead() const;
    static void SearchInTurn();
    Vector3 destination_, wanted_;
    Vector3 left_;  // where its last frame ended
    List<Vector3> way_;
    std::shared_ptr<Navigation::Search> search_;
    std::optional<Question> inVain_;                            // no way led there
    bool stopped_ = false, searching_ = false, waits_ = false;  // is to search; for its turn
    double nextSearch_ = 0;
};

}
