#pragma once
#include "engine/physics/joint2d.h"
#include "minigames/games/component_games/vosarnovel/Copies.h"

namespace DezoroRevo::VoSarnovel {

class Supports;
inline namespace UI {
class GridPointView;
}

// A point between which pieces are laid: one of the level's fixed anchors, or made by the player.
class GridPoint : public TrelmMono {
public:
    bool notStatic = false;  // made by the player
    Ref<RigidBody2D> rb;
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> copyMat;
    Ref<GridPointView> gridPointView;
    Ref<Copy2D> copy;

    Vector2 posInGrid() const;
    Ref<Transform> shownAt() const { return meshRenderer ? meshRenderer->transform : transform; }  // its dot lies in front
    const List<Ref<Supports>>& connectedSupports() const;                                          // the same list at every call
    bool isOnly() const;                        // made by the player, and nothing is tied to it
    int CompareTo(Ref<GridPoint> other) const;  // by x, then by y
    static int Compare(Ref<GridPoint> first, Ref<GridPoint> second) { return first->CompareTo(second); }

    void Init();
    void Init2();
    void AddSupports(Ref<Supports>) {}
    void RemoveSupports(Ref<Supports>) {}
    void SyncName() override;

    void Awake() override;
    void Update() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend class GridMgr;
    mutable List<Ref<Supports>> _connectedSupports;
    float mass_ = 0;  // as the template gave it: a balloon's anchor gets another
};

struct SnapshotPoint {
    Vector2 pos;
    bool notStatic = false;
};

// Knows the points of the construction by their places on the grid.
class GridMgr : public TrelmMonoSingleton {
public:
    struct Registered {
        Vector2 key;  // where it was put; a run moves the point itself
        Ref<GridPoint> point;
    };
    float gridWidth = 1;
    List<Registered> allPoints;  // in the order of their coming

    static float GridWdth();
    static Vector2 Snap(Vector2 place);         // to the nearest node, halves to the even one
    Ref<GridPoint> PointAt(Vector2 key) const;  // none: the node is free

    bool GetOrCreatePoint(Vector3 worldPos, Ref<GridPoint>& point);  // true: it is new
    Ref<GridPoint> CreateEndPoint(Vector3 worldPos);                 // a loose one, unregistered
    bool AddGridPoint(Vector2 key, Ref<GridPoint> point);
    bool TryChangePointPosition(Ref<GridPoint> p, Vector2 to);
    void DeletePoint(Ref<GridPoint> point, bool isEnd, bool isRuntime);  // one in use only with isEnd; in a run it is only hidden
    void SetAsDefault();                                                 // the level's fixed anchors
    void SyncGridPointSnapShot(const List<SnapshotPoint>& list);
    bool isDefault() const;
    bool JudgePointNotSame() const;  // true: the fixed anchors are the level's
    bool CheckAll() const;

    void Awake() override { allPoints.clear(); }

private:
    Ref<GridPoint> Take(Vector3 worldPos, Ref<Transform> parent);
    void ReturnAll();
    bool Forget(Ref<GridPoint> point);
    int FixedCount() const;
};

}
