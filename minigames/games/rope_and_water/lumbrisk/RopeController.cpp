#include "minigames/games/rope_and_water/lumbrisk/RopeController.h"
#include "minigames/games/rope_and_water/lumbrisk/GameInputManager.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Lumbrisk::RopeType) { VALUES(kHard, kSoft) }
DESCRIBE(Lumbrisk::RopeController, Component) {
    FIELDS(ropeType, startTran, fx, m_collisionList)
    STATE(mRopeRenderer, mRopeBody, mTouchPosList, mIsTouching, mIsTrigger)
    METHODS(ConvertToWorldPoint, SetRopeCenter, AddCollision)
}

namespace Lumbrisk {

constexpr int ShortestLoop = 10;                       // points
constexpr float LeastMove = 5;                         // pixels from point to point
constexpr float BesideRing = 1;                        // who begins so near means the ring
constexpr const char* BendingZone = "NotDrawingZone";  // forbids only what runs over it

static Vector3 Flat(Vector3 place) { return {place.x, place.y, 0}; }

void RopeController::Awake() {
    if (startTran) startTran->object->SetActive(false);
    mRopeRenderer = GetComponentInChildren<RopeRenderer>();
    mRopeBody = GetComponentInChildren<RopeBody>();
}

Vector3 RopeController::ConvertToWorldPoint(Vector3 screenPos) const {
    auto camera = GameMgr::Instance()->mainCamera;
    return camera ? Flat(camera->ScreenToWorldPoint({screenPos.x, screenPos.y, -camera->transform->position().z})) : Vector3::zero;
}

void RopeController::Update() {
    if (mIsTrigger || !LevelCtrl::Instance()->isCanDraw) return;
    if (const auto press = Input::HearPress(); press && !GameInputManager::IsTouchedUI()) {
        const Vector3 point = ConvertToWorldPoint(*press);
        if (Input::ButtonDown(0) || AnchorAt(point, BesideRing)) Press(point);  // else the picture has glided away under an early finger
    } else if (Input::ButtonHeld(0) && mIsTouching) {
        Drag();
    }
    if (Input::ButtonUp(0) && mIsTouching && !mIsTrigger) Release();
}

Ref<AnchorCircleCtrl> RopeController::AnchorAt(Vector3 point, float beside) const {
    auto ring = ropeType == RopeType::kHard ? Physics2D::OverlapCircle(point, beside, LayerMask({"L14"})) : nullptr;
    return ring ? ring->GetComponent<AnchorCircleCtrl>() : nullptr;
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void RopeController::Press(Vector3 point) {
    if (mIsTouching || mRopeBody->IsBusying()) return;
    mIsTouching = true;
    mTouchPosList.clear();
    Forbidden(point) ? DrawGray(point) : Begin(point);
}

void RopeController::Begin(Vector3 point) {
    if ((m_anchorCircleCtrl = AnchorAt(point, BesideRing))) {
        m_anchorCircleCtrl->SetSelectStatus();
        point = Flat(m_anchorCircleCtrl->transform->position());
    }
    mRopeRenderer->transform->position(point);
    mRopeRenderer->EnableMesh();
    mRopeBody->ClearRope();
    if (startTran) startTran->position(point);
    AddPoint(point);
    ShowFx(true);
}

void RopeController::AddPoint(Vector3 point) {
    mTouchPosList.Add(point);
    mLastTouchPos = Input::pointerPosition();
    mRopeRenderer->UpdateMesh(mTouchPosList);
}

void RopeController::Drag() {
    const Vector3 point = ConvertToWorldPoint(Input::pointerPosition());
    bool forbidden = Forbidden(point);
    if (!m_grayRopeRenderer) {  // also what a fast finger has jumped over
        const Vector3 last = mTouchPosList.Last();
        const float step = GameMgr::Instance()->thicknessScale;
        for (float way = step; way < Vector3::Distance(last, point) - step && !forbidden; way += step)
            forbidden = Forbidden(Vector3::MoveTowards(last, point, way));
    }
    if (forbidden || m_isVoid) return DrawGray(point);
    DropGray();
    if (mTouchPosList.empty()) return Begin(point);  // it came from forbidden ground

    if (fx) fx->transform->position(point);
    if (auto anchor = AnchorAt(point); anchor && anchor != m_anchorCircleCtrl) return TieTo(anchor);
    if (Vector3::Distance(Input::pointerPosition(), mLastTouchPos) > LeastMove) {
        AddPoint(point);
        AddCollision();
    }
    if (startTran && ropeType == RopeType::kSoft && mTouchPosList.count() > 1) startTran->object->SetActive(true);
}

void RopeController::Release() {
    mIsTouching = false;
    const Vector3 point = ConvertToWorldPoint(Input::pointerPosition());
    if (Forbidden(point) || m_isVoid || !kits::Draws()) return Discard();
    if (ropeType == RopeType::kSoft) {
        if (mTouchPosList.count() >= ShortestLoop) {
            mRopeBody->UpdateRope(mTouchPosList, {this, &RopeController::HideDrawing});
            return Finish();
        }
        for (auto& follower : m_collisionList) follower->SetActive(false);
        return Discard();
    }
    if (mTouchPosList.count() < 2) return Discard();
    auto anchor = AnchorAt(point);
    if (!anchor) AddPoint(point);
    TieTo(anchor);
}

void RopeController::Discard() {
    DropGray();
    m_isVoid = false;
    mTouchPosList.clear();
    AddCollision();
    mRopeRenderer->DiableMesh();
    if (startTran) startTran->object->SetActive(false);
    if (m_anchorCircleCtrl) m_anchorCircleCtrl->SetSelectStatus();
    m_anchorCircleCtrl = nullptr;
    ShowFx(false);
}

void RopeController::ShowFx(bool on) {
    if (!fx) return;
    fx->transform->position(mTouchPosList.empty() ? fx->transform->position() : mTouchPosList.Last());
    fx->object->SetActive(on);
    if (on) fx->Play();
}

// ---- forbidden ground ----------------------------------------------------------------------------------------------------------

bool RopeController::Forbidden(Vector3 point) {
    auto zone = Physics2D::OverlapPoint(point, LayerMask({"L16"}));
    m_isVoid |= zone && zone->name() != BendingZone;
    return bool(zone);
}

void RopeController::DrawGray(Vector3 point) {
    if (m_grayRopeRenderer) {
        m_grayRopeRenderer->EnableMesh();
        return m_grayRopeRenderer->UpdateMesh({m_grayStart, point});
    }
    if (!mTouchPosList.empty()) AddPoint(point);
    m_grayStart = point;
    m_grayRopeRenderer = Instantiate(mRopeRenderer, mRopeRenderer->transform->parent());
    m_grayRopeRenderer->SetMaterial(GameMgr::Instance()->lineMat);
}

void RopeController::DropGray() {
    if (m_grayRopeRenderer) Destroy(std::exchange(m_grayRopeRenderer, nullptr)->object);
}

// ---- the finished rope ---------------------------------------------------------------------------------------------------------

void RopeController::TieTo(Ref<AnchorCircleCtrl> end) {
    if (end == m_anchorCircleCtrl) end = nullptr;
    if (end) {
        end->SetSelectStatus();
        AddPoint(Flat(end->transform->position()));
    }
    SetRopeCenter();
    mRopeRenderer->UpdateMesh(mTouchPosList);
    auto body = mRopeRenderer->AddNeedComponent();
    AddCollision();
    if (end && m_anchorCircleCtrl) body->isKinematic(true);
    else if (auto only = end ? end : m_anchorCircleCtrl) only->Hang(body);
    BallFac::Instance()->onLooseBar = !end && !m_anchorCircleCtrl;
    Finish();
}

void RopeController::SetRopeCenter() {
    for (auto& follower : m_collisionList) follower->transform->SetParent(transform);
    Vector3 middle;
    for (auto& point : mTouchPosList) middle += point / float(mTouchPosList.count());
    mRopeRenderer->transform->position(middle);
    for (auto& follower : m_collisionList) follower->transform->SetParent(mRopeRenderer->transform);
}

// A chain of circles that touch one another. Those that are there already are taken again.
void RopeController::AddCollision() {
    auto circles = mRopeRenderer->GetComponents<CircleCollider2D>();
    const float radius = GameMgr::Instance()->thicknessScale;
    int used = 0;
    for (int i = 1; i < mTouchPosList.count(); ++i) {
        const Vector3 from = mTouchPosList[i - 1], way = mTouchPosList[i] - from;
        const int count = CeilToInt(way.length() / radius * 0.5f);
        for (int j = 0; j < count; ++j) {
            const Vector2 centre = mRopeRenderer->transform->InverseTransformPoint(from + way.normalized() * (float(j) * 2 * radius));
            if (used == circles.count()) circles.Add(mRopeRenderer->object->AddComponent<CircleCollider2D>());
            auto& circle = circles[used++];
            circle->radius(radius);
            circle->offset(centre);
        }
    }
    for (; used < circles.count(); ++used) Destroy(circles[used]);
}

void RopeController::HideDrawing() {
    mRopeRenderer->object->SetActive(false);
    for (auto& follower : m_collisionList) follower->SetActive(false);
}

void RopeController::Finish() {
    ShowFx(false);
    mIsTrigger = true;
    LevelCtrl::Instance()->SetTutorDangerStatus(false);
    LevelCtrl::Instance()->PullRopeCallback();
}

}
