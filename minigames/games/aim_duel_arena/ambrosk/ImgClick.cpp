/*
 * Turns a pull of finger or mouse into an aim and a throw. Begin notes where the pull starts,
 * Stretch measures it from there and sets mPower, and Release throws if that is enough. ImgClick
 * is driven by pointer events and also steers the thrower's angle and preview line;
 * ClickController polls the mouse in Update. ImgClick takes the player from GameMgr in Start, so
 * he must be registered by then.
 */
#include "minigames/games/aim_duel_arena/ambrosk/ImgClick.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_duel_arena/ambrosk/SoundMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/UIPanel.h"

DESCRIBE(Ambrosk::Pull, engine::Component) {
    FIELDS(lineRenderer, _curThrower, mCamera)
    STATE(_isMouseDown, _lastMousePos, mPower, mAngle, points)
}
DESCRIBE(Ambrosk::ImgClick, Ambrosk::Pull) { STATE(mCurDistance, mLastDistance) }
DESCRIBE(Ambrosk::ClickController, Ambrosk::Pull) {}

namespace Ambrosk {

constexpr float AngleFactor = 1.2f, HeardChange = 0.05f;

// x comes first in atan2, so 0 is up and the angle grows to the right: (1, 1) gives 45 and (1, 0)
// gives 90.
static float AngleFromUp(Vector3 way) { return std::atan2(way.x, way.y) * RadToDeg; }

void Pull::Begin(Vector3 finger) {
    _isMouseDown = true;
    _lastMousePos = finger;
    _curThrower->StartAiming();
    _curThrower->ShowPreviewLine();
}

float Pull::Stretch(Vector3 finger) {
    auto world = [this](Vector3 screen) {
        const Vector3 p = mCamera->ScreenToWorldPoint(screen);
        return Vector3(p.x, p.y, Const::LINE_Z);
    };
    points = {world(finger), world(_lastMousePos)};
    // points[1] is the start and points[0] the finger, drawn in to MAX_LINE_DISTANCE at most; so
    // mPower can't pass MAX_POWER_VAL, and half the length gives half of it.
    points[0] = points[1] + Vector3::ClampLength(points[0] - points[1], Const::MAX_LINE_DISTANCE);
    lineRenderer->positions = points;
    const float distance = Vector3::Distance(points[0], points[1]);
    mPower = distance / Const::MAX_LINE_DISTANCE * Const::MAX_POWER_VAL;
    return distance;
}

void Pull::Release() {
    _curThrower->FinishAiming();
    _curThrower->HidePreviewLine();
    SoundMgr::Instance->StopSoundDrag();
    if (!std::exchange(_isMouseDown, false)) return;
    ClearLine();
    if (mPower <= Const::MIN_POWER_VAL) return;
    _curThrower->Throw();
    // Otherwise a tap without a drag would throw again at the old power.
    mPower = 0;
}

// ---- by finger -------------------------------------------------------------------------------------------------------------------

static bool Over() { return GameMgr::Instance()->CurGameState == EGameState::Over; }

void ImgClick::Start() {
    _curThrower = GameMgr::Instance()->mPlayer;
    mCamera = UIPanel::Instance->mUICamera;
    ClearLine();
}
void ImgClick::Update() {
    // A match that ends during a pull is tidied up here without a throw, as OnPointerUp returns
    // early then.
    if (!Over() || !std::exchange(_isMouseDown, false)) return;
    ClearLine();
    _curThrower->FinishAiming();
    _curThrower->HidePreviewLine();
    SoundMgr::Instance->StopSoundDrag();
}

void ImgClick::OnPointerDown(PointerEvent& event) {
    if (Over()) return;
    UIPanel::Instance->HideGuide();  // which may decide the match, and the host then opens another
    if (!_curThrower || Over()) return;
    Begin(KitExtension::ToVector3(event.position));
}

void ImgClick::OnDrag(PointerEvent& event) {
    if (Over() || !_isMouseDown) return;
    mCurDistance = Stretch(KitExtension::ToVector3(event.position));
    if (std::abs(mCurDistance - mLastDistance) > HeardChange && _curThrower->JavelinToThrow() && _curThrower->ReadyToThrow())
        SoundMgr::Instance->PlaySoundDrag(mCurDistance > mLastDistance);
    mLastDistance = mCurDistance;
    const bool isFan = points[0].x < points[1].x;
    // Subtracted so that x isn't negative: a finger 1 left and 1 below the start gives (1, 1), 45
    // degrees, times 1.2 is 54; 1 right and 1 below gives (1, -1), 135, and so 162.
    mAngle = AngleFactor * AngleFromUp(isFan ? points[1] - points[0] : points[0] - points[1]);
    // The same limit as in Release, so no preview shows for a pull that wouldn't throw.
    if (mPower <= Const::MIN_POWER_VAL) return _curThrower->HidePreviewLine();
    _curThrower->SetViewAngle2(mAngle, mPower, isFan);
    _curThrower->UpdatePreviewLine(isFan, mAngle);  // of this aim, not of the one before
}

void ImgClick::OnPointerUp(PointerEvent&) {
    if (Over()) return;
    UIPanel::Instance->UpdateGuide();
    Release();
}

// ---- by mouse --------------------------------------------------------------------------------------------------------------------

void ClickController::Start() {
    mCamera = ResBehaviour::Instance->camera;
    ClearLine();
}

void ClickController::Update() {
    if (Over()) return;
    const Vector3 mouse = Input::pointerPosition();
    if (Input::ButtonDown() && !_isMouseDown) Begin(mouse);
    else if (Input::ButtonUp()) {
        LogInfo("GetMouseButtonUp");
        Release();
    } else if (_isMouseDown) {
        Stretch(mouse);
        mAngle = AngleFromUp(points[1] - points[0]);
        LogOrdinaryError(Format("mAngle:{}", mAngle));
        // For a pull to the upper right the difference points to the lower left: (-1, -1) would
        // give -135, so the largest angle is taken instead.
        if (points[0].x > points[1].x && points[0].y > points[1].y) mAngle = Const::MAX_ANGLE_VAL;
        if (mPower <= Const::MIN_POWER_VAL) _curThrower->HidePreviewLine();
    } else _curThrower->FinishAiming();
}

}
