#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/physics/joint2d.h"
#include "minigames/games/component_games/voremulvo/VoRemulvoEnter.h"

// What the player builds with.
namespace DezoroRevo::VoRemulvo {

class VoRemulvoLine;

// The layers of the scene: they decide what meets what, and that bars and ground bar the view.
enum Layer { PointLayer = 12, BarLayer, BoxLayer, PropLayer, GroundLayer };

enum class EPointType { Normal, Finish, Prop };

// A joint of the structure.
class VoRemulvoPoint : public TrelmMono {
public:
    Ref<RigidBody2D> rig2D;
    List<Ref<VoRemulvoLine>> listConLines;
    List<Ref<VoRemulvoPoint>> listConPoints;
    EPointType type = EPointType::Normal;
    bool isActive = true;      // new points may be joined to it
    bool isConnected = false;  // the player has joined a bar to it
    bool isFixed = false;      // frozen for good
    Ref<SceneObject> normalSprite, blackSprite;
    bool isMainPoint = false;  // it hangs together with the ground: only there can be built on

    void SetNormal() { Show(false); }
    void SetBlack() { Show(true); }
    void OnFixed();

private:
    void Show(bool black);
};

// A bar between two points. It pushes them to its own length; once there, it locks in with two spring joints.
class VoRemulvoLine : public TrelmMono {
public:
    Ref<Transform> startPos, endtPos;
    Ref<VoRemulvoPoint> m_startPoint, m_endPoint;
    float sLength = 2;  // at rest
    float force = 2000;
    bool isStatic = false;  // frozen for good
    Ref<CapsuleCollider2D> capCol2d;
    Ref<RigidBody2D> rigA, rigB;
    List<Ref<SpringJoint2D>> joint2ds;
    bool isFixed = false;  // locked in
    Ref<ShapeLine> shapesLine;
    Color blackLine{0.1764706f, 0.1764706f, 0.1764706f};

    void Join(Ref<VoRemulvoPoint> start, Ref<VoRemulvoPoint> end);
    Vector3 middle() const { return (startPos->position() + endtPos->position()) / 2; }
    void UpdateLine();
    void UpdateNode();
    void UpdateLineRenderer();
    void OnFixed();
    void Start() override;
    void FixedUpdate() override;
    void LateUpdate() override { UpdateLineRenderer(); }  // once physics has moved all three

private:
    Vector3 way() const { return endtPos->position() - startPos->position(); }
    void LockIn();
};

Quaternion Upwards(Vector3 direction);  // turns the up axis there

// The box that shows the supply as loose balls. It fades under the finger, and blinks when little is left.
class VoRemulvoPointBox : public TrelmMono {
public:
    Ref<SpriteRenderer> sp;
    bool isWarning = false;

    void SetFade() { FadeTo(0.2f); }
    void ResetFade() { FadeTo(1); }
    void Warning();
    void StopeWarning();
    void ColorChange();
    void Start() override;

private:
    void FadeTo(float alpha);
};

// A link of a rope.
class VoRemulvoHpoint : public TrelmMono {
public:
    Ref<SpriteRenderer> sp;  // shows once the rope is broken
};

enum class Direction { AB, BA };

// A rope between two objects: a chain of hinged links.
class VoRemulvoRope : public TrelmMono {
public:
    Ref<Transform> A, B;
    float precision = 0.2f;  // between two links
    Ref<SceneObject> HPoint;
    int pointNum = 0;
    List<Ref<SceneObject>> points;  // the links, and B's object last
    Ref<LineRenderer> _lineRenderer;
    int order = 0;
    bool isBreak = false;
    Direction _direction = Direction::AB;
    List<Ref<Transform>> paths;  // of the links, in that direction

    void CreatPoint();
    void UpdateLineRenderer();
    void RopeBreak(Ref<Transform> target);
    void Start() override;
    void Update() override { UpdateLineRenderer(); }
};

}
