/*
 * Turns a drag of the finger into one straight line and, when it is let go, into a cut. Update
 * keeps the start and the moving end in _paths, and the line's collider follows them so that the
 * block's Clod can note the touch. Release reads that note, asks the scene for the cut and keeps
 * the line for Restart to show again. The clod must be set before Start, and the former line
 * before the first release. DrawBones stands apart and draws a skeleton.
 */
#include "minigames/games/line_drawing/plenmark/DrawLine.h"
#include "engine/draw/immediate.h"
#include "engine/ui/hints.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/line_drawing/plenmark/BrixEnter.h"
#include "minigames/games/line_drawing/plenmark/BrixScene.h"

using namespace engine;

DESCRIBE(Plenmark::Clod, Component) {
    STATE(_triggerLine)
    METHODS(GetTriggerLine, SetTrigger)
}
DESCRIBE(Plenmark::DrawLine, Component) {
    FIELDS(MainCamera, Line, SceneMgr)
    STATE(_paths, _pathsLast, _mouseDown, _isCut, _isRestart, _levelId, _clod)
    METHODS(Restart, SetLineLast, SetLevelId, SetClod)
}
DESCRIBE(Plenmark::DrawBones, Component) {}

namespace Plenmark {

static void Show(Ref<LineRenderer> line, const List<Vector3>& points) {
    constexpr float Pattern = 6;  // the length of its texture
    line->positions = points;
    auto look = line->material();
    // The pattern keeps its size however long the line is: a line of length 9 repeats it 9 / 6 =
    // 1.5 times.
    look->mainTextureScale({Vector2::Distance(Vector2(points[0]), Vector2(points[1])) / Pattern, 1});
    line->object->SetActive(true);
}

void DrawLine::Start() { HideLine(); }

void DrawLine::HideLine() {
    Line->object->SetActive(false);
    _clod->SetTrigger(false);  // which isn't told when a collider is switched off
}

void DrawLine::SetLineLast(Ref<SceneObject> line) {
    line->transform->SetParent(transform);
    lineLast_ = line->GetComponent<LineRenderer>();
    line->SetActive(false);
}

void DrawLine::Update() {
    if (IsPointerOverUI()) {
        HideLine();
        _mouseDown = false;
        return;
    }
    if (!BrixEnter::Instance()->playing() || _isCut) return;
    Vector3 point;
    if (Input::ButtonDown()) {
        _isRestart = false;
        if (Touched(point)) {
            if (!_mouseDown) _paths[0] = point;
            _mouseDown = true;
            SceneMgr->ResetGuide();
        }
    }
    if (Input::ButtonHeld() && _mouseDown) {
        if (Touched(point)) {
            _paths[1] = point;
            ShowLine();
        }
        SceneMgr->ResetGuide();
    }
    // A finger that was down during Restart must not end a line when it lifts. If the press missed
    // the surface, Release does run, but cuts nothing, as HideLine has left the trigger off.
    if (Input::ButtonUp() && !_isRestart) Release();
}

bool DrawLine::Touched(Vector3& point) const {
    const auto hit = Physics::Raycast(MainCamera->ScreenPointToRay(Input::pointerPosition()));
    // The point is written even on a miss, so callers use it only when the result is true.
    point = hit.point;
    return hit && hit.object->name() == "DrawLine";
}

void DrawLine::ShowLine() {
    constexpr float Across = 9, High = 12;  // the scale of the line's object
    List<Vector2> edge;
    // Collider points are scaled with their object, so the scale is divided out first: (4.5, 6)
    // becomes (0.5, 0.5).
    for (Vector3 p : _paths) edge.Add({p.x / Across, p.y / High});
    Line->object->NeedComponent<EdgeCollider2D>()->points(edge);
    Show(Line, _paths);
}

void DrawLine::Release() {
    const int solid = LayerMask({"L12"});
    const bool endsOutside =
        std::none_of(_paths.begin(), _paths.end(), [&](Vector3 p) { return Physics2D::OverlapPoint(Vector2(p), solid); });
    // The trigger has to be read before HideLine below resets it.
    if (endsOutside && _clod->GetTriggerLine()) _isCut = SceneMgr->Cut(_paths);
    if (!_isCut) FadesAtTouch::ReturnAll();
    HideLine();
    _mouseDown = false;
    _pathsLast = _paths;
    lineLast_->object->SetActive(false);
}

void DrawLine::Restart() {
    _isCut = _mouseDown = false;
    _isRestart = true;
    HideLine();
    if (_levelId != 1) Show(lineLast_, _pathsLast);
}

// ---- bones ---------------------------------------------------------------------------------------------------------------------

void DrawBones::Start() {
    skin_ = GetComponentInChildren<SkinnedMeshRenderer>();
    if (skin_) return;
    LogWarning("no SkinnedMeshRenderer was found below " + name());
    Destroy(this);
}

void DrawBones::LateUpdate() {
    constexpr float Thickness = 0.01f;
    if (!skin_ || !Camera::main()) return;
    ShapeScope scope(Camera::main());
    for (auto& bone : skin_->bones)
        if (bone && bone->parent()) ShapeScope::Line(bone->position(), bone->parent()->position(), Thickness, Color::white);
}

}
