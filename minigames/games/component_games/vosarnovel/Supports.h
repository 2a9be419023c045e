#pragma once
#include "engine/draw/lines.h"
#include "minigames/games/component_games/vosarnovel/GridMgr.h"

namespace DezoroRevo::VoSarnovel {

// What one kind of piece costs, weighs and bears.
class SupportConfig : public DataAsset {
public:
    std::string placeSfx, destroySfx;
    float massPerMeter = 0;
    int moneyCostPerMeter = 0;
    float maxLength = 0;
    bool canConnectNearby = false;  // ties itself to all points within reach
    float breakForce = 0, ropePartBreakForce = 0;
    Color previewColor;
};

// A piece of the construction, laid from point to point: a road, a beam or a rope.
class Supports : public TrelmMono {
public:
    ReferObject selfPrefabRefer;  // the kind: what it was made from
    std::string supportType;      // in the names of its pools
    Ref<RigidBody2D> rb;
    Vector3 offset;
    Vector2 startPosition, endPosition;
    Ref<HingeJoint2D> startJoint, endJoint;  // to the points' bodies; too much load destroys them
    Ref<GridPoint> startPoint, endPoint;
    float maxLoadPercent = 0;
    bool isBroken = false;
    float curLength = 0;
    Ref<SupportConfig> config;
    Color previewColor;
    bool canConnectNearby = false;
    float moneyCostPerMeter = 0, maxLength = 0, breakForce = 0;
    Ref<Copy2D> copy;

    float moneyCost() const { return curLength * moneyCostPerMeter; }
    virtual void ConfigSet();  // on the template, for all that are made from it
    virtual void UpdateCreatedBar(Vector3 startPosition, Vector3 endPosition) = 0;
    void Relay();  // anew between its points
    virtual void SetPoint(Ref<GridPoint> curStartPoint, Ref<GridPoint> curEndPoint);
    virtual void SetRigidbodyDynamic(bool isDynamic);
    virtual void SetOutLine(bool) {}
    virtual void SetAsBreak();
    virtual void ReturnParts() {}  // to their pools, before it is destroyed

    void OnJointBreak2D(Ref<Joint2D> joint) override;
    void OnDestroy() override;

protected:
    virtual void SetJoint(Vector3 endPos) = 0;
    bool Parted() const;                      // a joint is gone, or a point that nothing else holds
    void ShowLoad(Renderer& on, float load);  // 0 to 1
    bool LeaveConstruction();                 // in a run
    void Tie(HingeJoint2D& joint, GridPoint& to) const;
    PropertyBlock matBlcok;  // "_Pressure" and "_IsBreak"
};

inline namespace UI {

// The line over a piece that shows its load.
class PressureBarView : public Component {
public:
    Ref<LineRenderer> lineRenderer;
    void SetPressure(Vector3 from, Vector3 to, bool isBroken, float maxLoadPercent);
    void Start() override;

private:
    PropertyBlock matBlock;
};

}

// A straight stiff piece: wood, steel or road.
class Bar : public Supports {
public:
    bool isRoad = false;
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> mat, copyMat;
    Ref<BoxCollider2D> boxCollider;
    Ref<PressureBarView> pressureBarView;
    Ref<PhysicObject3D> p3d;
    Ref<PhysicObject2D> p2d;

    void UpdateCreatedBar(Vector3 startPosition, Vector3 endPosition) override;
    void SetRigidbodyDynamic(bool isDynamic) override;
    void SetOutLine(bool isOn) override;
    void SetAsBreak() override;
    void CreateBar(bool isActive);  // its load line, where it has none
    void OnP2DDestro();

    void Awake() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    void SetJoint(Vector3 endPos) override;

private:
    void ShowPressure(bool broken);
};

class RopePart : public TrelmMono {
public:
    Ref<RigidBody2D> rb;
    Ref<DistanceJoint2D> springJoint2D;  // to the next link
    Ref<HingeJoint2D> hingeJoint2D;      // to a point, at the rope's ends
    Ref<PhysicObject3D> p3d;
    Ref<PhysicObject2D> p2d;

    bool isBreak() const { return !springJoint2D; }
    void CreateP3d(Callback<void()> act);
    void OnBreak() { object->layer = 17; }
    void ConfigSet(Ref<SupportConfig> config);
    void UpdateCreatedBar(Ref<RopePart> next);
};

// A chain of links, at most 5 units each. It breaks as a whole.
class Rope : public Supports {
public:
    Ref<LineRenderer> lineRenderer;
    Ref<Copy2D> copy2D;
    List<Ref<RopePart>> ropeParts;
    float ropePartBreakForce = 0;
    Ref<Material> copyMat;
    float maxOffsetMult = 1.6f;
    bool isBreakByDistance = false;  // stretched too far

    void ConfigSet() override;
    void UpdateCreatedBar(Vector3 startPosition, Vector3 endPosition) override;
    void SetRigidbodyDynamic(bool isDynamic) override;
    void SetAsBreak() override;
    void ReturnParts() override { Shorten(0); }
    void SetCollideOn(bool isOn);

    void Awake() override;
    void LateUpdate() override;
    void FixedUpdate() override;

protected:
    void SetJoint(Vector3 endPos) override;

private:
    void OnP2DDestro();
    void Shorten(int links);
};

}
