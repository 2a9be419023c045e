/*
 * Lets the player drag a line from the player's place to the enemy, as a ribbon in the panel or as
 * a solid bar. DrawLine picks the kind of line at Start and feeds it points through LineBase. Once
 * the pointer is over the enemy, the line is finished and started: the ribbon hands its points to
 * PlayerCtrl, the bar gets a collider and joins the physics. From then on isBegin blocks further
 * drags. A drag that ends elsewhere clears the points and resumes the guide.
 */
#include "minigames/games/line_drawing/pomstevanew/DrawLine.h"
#include "engine/draw/camera.h"
#include "minigames/games/line_drawing/pomstevanew/PlayerCtrl.h"

DESCRIBE(PomstevaNew::LineBase, engine::Graphic) { METHODS(InitLine, AddPoint, ClearPoint, StartGame) }
DESCRIBE(PomstevaNew::LineByMesh, PomstevaNew::LineBase) {
    FIELDS(lineColor, lineThickness)
    STATE(points)
    METHODS(RotateVector)
}
DESCRIBE(PomstevaNew::LineByRenderer, PomstevaNew::LineBase) {
    FIELDS(lineColor, lineThickness)
    STATE(line, rig, pCollider, points)
    METHODS(CreateColliderLine, GetColliderPath)
}
DESCRIBE(PomstevaNew::DrawLine::LineType) { VALUES(Mesh, Render) }
DESCRIBE(PomstevaNew::DrawLine, engine::Component) {
    FIELDS(UI_camera, enmeyPos, playerPos, guideMng, lineType)
    STATE(curline, lastPoint, isBegin, inArea, thresholdTwoPoints)
}

namespace PomstevaNew {

constexpr float CanvasDistance = 10;                       // from the camera
constexpr float ReachInWorld = 0.2f, ReachOnPanel = 1000;  // between two points

static bool OverEnemy(const PointerEvent& event) {
    // The pointer may be over nothing, so the object is checked first. Any object whose name
    // contains this text counts.
    return event.current.object && event.current.object->name().find("enmey") != std::string::npos;
}

// ---- the panel -----------------------------------------------------------------------------------------------------------------

void DrawLine::Start() {
    const bool mesh = lineType == LineType::Mesh;
    if (mesh) curline = FindComponent<LineByMesh>();
    else curline = FindComponent<LineByRenderer>();
    // Ribbon points are in the panel's own measure and bar points in the world's, so each needs
    // its own limit.
    thresholdTwoPoints = mesh ? ReachOnPanel : ReachInWorld;
}

void DrawLine::OnBeginDrag(PointerEvent&) {
    if (isBegin || !curline) return;
    curline->InitLine();
    // Zero stands for "no point yet". The first OnDrag replaces it with the pointer's place, whose
    // distance is then 0, so that point is accepted however far it is from playerPos.
    lastPoint = Vector3::zero;
    curline->AddPoint(playerPos);
    if (guideMng) guideMng->isPlayAni = false;
}

void DrawLine::OnDrag(PointerEvent& event) {
    if (isBegin) return;
    Vector3 p = UI_camera->ScreenToWorldPoint(Vector3(event.position, CanvasDistance));
    if (lineType == LineType::Mesh) p = transform->InverseTransformPoint(p);
    if (lastPoint == Vector3::zero) lastPoint = p;
    if (OverEnemy(event)) {
        isBegin = true;
        for (int i = 0; i < 2; ++i) curline->AddPoint(enmeyPos);  // the last point of a line is neither drawn nor walked to
        lastPoint = enmeyPos;
        return curline->StartGame();
    }
    // A jump beyond the reach is dropped and lastPoint stays. With a bar at x = 1.15, a pointer at
    // 1.4 is 0.25 away and ignored; drawing goes on only once it is back within 0.2 of the last
    // point.
    inArea = Vector3::Distance(lastPoint, p) <= thresholdTwoPoints;
    if (!inArea) return;
    curline->AddPoint(p);
    lastPoint = p;
}

void DrawLine::OnEndDrag(PointerEvent& event) {
    // The line was already started in OnDrag, and clearing it now would take its points away.
    if (isBegin) return;
    if (OverEnemy(event)) {
        isBegin = true;
        curline->AddPoint(enmeyPos);
        return curline->StartGame();
    }
    curline->ClearPoint();
    if (!guideMng) return;
    guideMng->isPlayAni = true;
    guideMng->PlayGuideAni();
}

// ---- a ribbon ------------------------------------------------------------------------------------------------------------------

void LineByMesh::InitLine() {
    ClearPoint();
    transform->localPosition(Vector3::zero);
    transform->localRotation(Quaternion::identity);
    LogInfo("网格画线组件初始化");
}
void LineByMesh::AddPoint(Vector3 point) {
    points.Add(point);
    // Marking the vertices as dirty makes the graphic call OnPopulateMesh again with the new
    // points.
    SetVerticesDirty();
}
void LineByMesh::ClearPoint() {
    points.clear();
    SetVerticesDirty();
}
void LineByMesh::StartGame() {
    LogInfo("开始!!!!!!!!!!!!!!!!!");
    transform->parent()->GetComponentInChildren<PlayerCtrl>()->PlayerMove(points);
}

Vector2 LineByMesh::RotateVector(Vector2 v, Vector3 axis, float angle) { return Quaternion::AngleAxis(angle, axis) * Vector3(v); }

// One strip of triangles, which also fills the joints. The segment between the last two points is left out.
void LineByMesh::OnPopulateMesh(VertexBuilder& builder) {
    builder.Clear();
    // Four points give two segments, so 8 vertices and 6 triangles; two points or fewer draw
    // nothing. The thickness goes to each side of the line, so a value of 3 makes a ribbon 6 wide.
    for (int i = 0; i < points.count() - 2; ++i) {
        const Vector2 side = RotateVector(points[i + 1] - points[i], Vector3::forward, 90).normalized() * lineThickness;
        for (Vector2 corner : {points[i] + side, points[i] - side, points[i + 1] + side, points[i + 1] - side})
            builder.AddVertex(corner, lineColor, {});
    }
    for (int k = 0; k + 2 < builder.VertexCount(); ++k) builder.AddTriangle(k, k + 1, k + 2);
}

// ---- a solid bar ---------------------------------------------------------------------------------------------------------------

void LineByRenderer::Start() {
    pCollider = GetComponent<PolygonCollider2D>();
    rig = GetComponent<RigidBody2D>();
    line = GetComponent<LineRenderer>();
    // InitLine uses the line and the body, so they must be fetched before it.
    InitLine();
}
void LineByRenderer::InitLine() {
    points.clear();
    line->positions.clear();
    // The body rests while the line is drawn. Putting the object back at the origin undoes earlier
    // movement, so that the world points also hold as the collider's local ones.
    rig->simulated(false);
    transform->SetPlace(Vector3::zero, Quaternion::identity);
    rig->velocity(Vector2::zero);
    line->startColor(lineColor);
    line->endColor(lineColor);
    line->startWidth = line->endWidth = lineThickness;
}
void LineByRenderer::AddPoint(Vector3 point) {
    points.Add(point);
    line->positions = points;
}
void LineByRenderer::StartGame() {
    // The shape is set before the simulation starts, so the bar never moves with an old outline.
    CreateColliderLine();
    rig->collisionDetectionMode(CollisionDetectionMode::Continuous);
    rig->simulated(true);
}
void LineByRenderer::CreateColliderLine() { pCollider->SetPath(0, GetColliderPath(points)); }

// Back along one side, and forth along the other.
List<Vector2> LineByRenderer::GetColliderPath(const List<Vector3>& along) const {
    List<Vector2> back, forth;
    for (int i = 0; i + 1 < along.count(); ++i) {
        // From (0, 0) to (4, 0) with width 0.2, side is (0, 0.1). Back holds (0, -0.1), (4, -0.1)
        // and forth (0, 0.1), (4, 0.1).
        const Vector2 side = Vector3::Cross(Vector2(along[i] - along[i + 1]), Vector3::forward).normalized() * (line->startWidth / 2);
        auto add = [&](Vector2 p) {
            back.Add(p - side);
            forth.Add(p + side);
        };
        add(along[i]);
        // Each point takes its side from the segment that starts there. The last point starts none
        // and borrows the one before it.
        if (i + 2 == along.count()) add(along[i + 1]);
    }
    // Reversing one side makes the outline run round without crossing itself: (4, -0.1), (0,
    // -0.1), (0, 0.1), (4, 0.1) in the example above.
    std::ranges::reverse(back);
    back.AddRange(forth);
    return back;
}

}
