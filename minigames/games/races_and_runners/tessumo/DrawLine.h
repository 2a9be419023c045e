#pragma once
#include "engine/draw/lines.h"
#include "engine/physics/joint.h"
#include "minigames/games/races_and_runners/tessumo/GameManager.h"

// The player's strokes, and the frame that they become.
namespace Tessumo {

enum class CarType { Player, Enemy };

// One stroke: its sampled points, and where it reached axles.
class Line : public Component {
public:
    List<Vector3> posList;
    List<std::pair<Vector3, Vector3>> axisList;  // the axle, and the stroke's point
    Ref<LineRenderer> line;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The screen on which the player draws, upon a plane through the car. Each half unit of stroke costs one of ink.
class DrawLine : public Component {
public:
    static inline float CAR_ITEM_LENGTH = 0.3f;  // a longer piece is a segment of its own
    static inline float DIAMETER = 0.5f;         // between samples

    float lineWidth = 0.1f;
    Ref<Material> material;
    Ref<LineRenderer> line;  // of the stroke that is being drawn
    int count = 0;           // its points
    List<Ref<Line>> lineList;
    Vector2 curMousePos;
    Vector3 curLinePos;  // the last sample
    bool mouseDown = false, drawing = false;
    Ref<SceneObject> lineGo, item, carItem;  // the stroke's object; the segment's template
    Ref<SceneObject> carLParent, carRParent;
    bool DRAW_LOCK = true;  // for the first second
    float lockTimer = 0, lockTime = 1;
    Vector3 MinLimit, MaxLimit;  // where strokes count

    void Start() override;
    void Update() override;
    bool Done() const;  // the strokes hold all parts, or the ink is used up
    void StartRace();   // builds the frame

private:
    Vector3 PointAt(Vector2 pixel) const;
    bool Inside(Vector3 p) const { return MinLimit.y < p.y && p.y < MaxLimit.y && MinLimit.z < p.z && p.z < MaxLimit.z; }
    void Begin();
    void Extend();
    void End();
    void Append(Vector3 p, bool sample);
    bool ReachAxle(Vector3 p);
    void AddSegment(Vector3 from, Vector3 dir, float length);
};

// A segment of a frame: a capsule from its origin up.
class CarItem : public Component {
public:
    Ref<Transform> top, mid, bot;
    Ref<CapsuleCollider> collider, trigger;  // the second notices what to weld, and is larger by so much
    float triggerRadiusAdd = 0, triggerLengthAdd = 0;
    float radius = 0.1f, length = 1;

    float Radius() const { return radius; }
    void Radius(float v);
    float Length() const { return length; }
    void Length(float v);
};

// Welds its segment to all that it touches, before the race.
class BallCtrl : public Component {
public:
    Ref<RigidBody> rig;
    CarType carType = CarType::Player;
    List<Ref<RigidBody>> connectedRigs;

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnJointBreak(float force) override;
};

// An axle, or another part that a frame can hold. Its wheels drive once it is welded to a segment.
class Axis : public Component {
public:
    bool Main = false, WheelAxis = false;
    bool connected = false;  // a stroke has reached it
    CarType carType = CarType::Player;
    Ref<RigidBody> rig;
    List<Ref<RigidBody>> connectedRigs;
    List<Ref<MeshRenderer>> changeMR;  // these show that it is connected
    Ref<Material> changeMat;
    List<Ref<Material>> oriMat;

    void Awake() override { rig = GetComponent<RigidBody>(); }
    void Start() override;
    void ConnectEffect();
    void RecoverEffect();
};

}
