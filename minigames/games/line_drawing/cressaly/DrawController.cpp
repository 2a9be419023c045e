#include "minigames/games/line_drawing/cressaly/DrawController.h"
#include "engine/ui/pointer.h"
#include "minigames/kits/small/SmoothLine.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Cressaly::DrawController, Component) {
    FIELDS(mValidLine, mInvalidLine, mInvalidCircleObj, mCamera)
    METHODS(SetDrawInfo, AddTouchPos)
}
DESCRIBE(Cressaly::LineSmoother, Component) {}

namespace Cressaly {

constexpr float SegmentSize = 0.15f;
constexpr float BeforeZone = 0.01f;  // from a point on its surface the line could go on inside

static int DisableZones() { return LayerMask({"L14"}); }

void DrawController::SetDrawInfo(Vector3 startPos) {
    mValidLine->positions = {startPos};
    mDrawPlane = Plane(-mCamera->transform->forward(), startPos);
    ShowInvalid(false);
}

void DrawController::ShowInvalid(bool on) {
    mInvalidCircleObj->SetActive(on);
    mInvalidLine->object->SetActive(on);
}

void DrawController::Update() {
    if (!mIsEnable) return;
    const Vector2 finger = Input::pointerPosition();
    if (const auto press = mIsTouching ? std::nullopt : Input::HearPress()) mIsTouching = IsTouchEnable(*press);
    if (!mIsTouching) return;
    if (Input::ButtonHeld()) return AddTouchPos(finger);
    mIsTouching = false;
    ShowInvalid(false);
    if (kits::GivesWay()) return mValidLine->positions.resize(1);
    mIsEnable = false;
    WorldManager::Instance->OnDrawComplete(mValidLine->positions);
}

bool DrawController::IsTouchEnable(Vector2 screenPos) const { return !IsPointerOverUI() && !IsOverDisableZone(screenPos); }
bool DrawController::IsOverDisableZone(Vector2 screenPos) const {
    return bool(Physics::Raycast(mCamera->ScreenPointToRay(screenPos), Infinity, DisableZones()));
}

void DrawController::AddTouchPos(Vector2 screenPos) {
    const Ray ray = mCamera->ScreenPointToRay(screenPos);
    float distance = 0;
    if (!mDrawPlane.Raycast(ray, distance)) return;
    const Vector3 p = ray.GetPoint(distance);

    if (mInvalidCircleObj->activeSelf()) {
        const auto mark = mInvalidCircleObj->transform;
        if (Vector3::Distance(p, mark->position()) < mark->localScale().x && !IsOverDisableZone(screenPos)) ShowInvalid(false);
        else mInvalidLine->SetPosition(1, p);
        return;
    }

    auto path = mValidLine->positions;
    const Vector3 last = path.Last(), way = p - last;
    if (p == last) return;
    if (auto hit = Physics::Raycast(last, way, way.length(), DisableZones())) {
        ShowInvalid(true);
        mInvalidCircleObj->transform->position(hit.point);
        mInvalidLine->positions = {hit.point, hit.point};
        if (path.count() > 1) return;
        path.Add(hit.point - way.normalized() * BeforeZone);
    } else path.Add(p);
    mValidLine->positions = kits::SmoothLine(path, SegmentSize);
}

void DrawController::OnResetBattle(float) {
    mIsEnable = mIsTouching = false;
    mValidLine->positions.clear();
    ShowInvalid(false);
}

}
