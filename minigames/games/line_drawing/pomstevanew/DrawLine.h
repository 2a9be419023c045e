#pragma once
#include "engine/draw/lines.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/line_drawing/pomstevanew/GuideMng.h"

namespace PomstevaNew {

// The line that the player draws.
class LineBase : public Graphic {
public:
    virtual void InitLine() {}
    virtual void AddPoint(Vector3) {}
    virtual void ClearPoint() {}
    virtual void StartGame() {}  // the line has reached the enemy
};

// A ribbon on the canvas, along which the crowd then walks.
class LineByMesh : public LineBase {
public:
    Color lineColor;
    float lineThickness = 5;  // half the ribbon's width
    List<Vector2> points;

    void InitLine() override;
    void AddPoint(Vector3 point) override;
    void ClearPoint() override;
    void StartGame() override;
    void OnPopulateMesh(VertexBuilder& builder) override;
    static Vector2 RotateVector(Vector2 v, Vector3 axis, float angle);
};

// A line in the flat world that falls down as a solid bar. No level has one.
class LineByRenderer : public LineBase {
public:
    Color lineColor;
    float lineThickness = 1;
    Ref<LineRenderer> line;
    Ref<RigidBody2D> rig;
    Ref<PolygonCollider2D> pCollider;
    List<Vector3> points;

    void Start() override;
    void InitLine() override;
    void AddPoint(Vector3 point) override;
    void ClearPoint() override { points.clear(); }  // the old line stays in view until the next one begins
    void StartGame() override;
    void CreateColliderLine();
    List<Vector2> GetColliderPath(const List<Vector3>& points) const;  // the line's outline
};

// The panel that takes the stroke. It always begins at the crowd, and only one that ends on the enemy counts.
class DrawLine : public Component {
public:
    enum class LineType { Mesh, Render };

    Ref<Camera> UI_camera;
    Ref<LineBase> curline;
    Vector3 lastPoint;     // zero: there is none yet
    bool isBegin = false;  // a stroke has reached the enemy: the panel is done
    bool inArea = true;    // the last point was within reach of the one before
    float thresholdTwoPoints = 0.2f;
    Vector3 enmeyPos{0, 397, 0}, playerPos{0, -487, 0};  // the stroke's fixed ends
    Ref<GuideMng> guideMng;
    LineType lineType = LineType::Mesh;

    void Start() override;
    void OnBeginDrag(PointerEvent&) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
};

}
