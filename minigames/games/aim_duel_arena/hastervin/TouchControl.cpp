#include "minigames/games/aim_duel_arena/hastervin/TouchControl.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"

DESCRIBE(Hastervin::Parabola, engine::Component) {
    FIELDS(angleText, forceText, line, lastLine, addFloat, pointCount)
    STATE(m_pos, m_time, lastStart, lastVec)
    METHODS(Show, Hide, HideLast, updatefather, ShowLast, ShowExact, UpdateLast, CalculateAngle)
}
DESCRIBE(Hastervin::TouchControl, engine::Component) {
    FIELDS(_camera, _parabola, minDistance, maxDistance, exactGravity, YThanTarget)
    STATE(_player, m_isDragging, m_StartPosition, m_EndPositioin, distance, lixiangliang, fangxiang, startPosition, exactVel)
    METHODS(Init, OnDragStart, OnDrag, OnDragEnd, ExactShoot)
}

namespace Hastervin {

constexpr int AssistedLevels = 8;
constexpr float PowerOfDraw = 15, NearlyExact = 0.7f, CameraArrived = 0.5f;
constexpr float LineHeight = 1.5f, LabelHeight = 4;
constexpr float NoShot = 1e-10f;

static bool Assisted() { return Root()->levelId <= AssistedLevels; }

// ---- the lines -----------------------------------------------------------------------------------------------------------------

void Parabola::Start() {
    for (auto& l : {line, lastLine}) l->positionCount(pointCount - 1);
    Hide();
}

void Parabola::Show() {
    const Vector3 player = Root()->player->position();
    angleText->transform->parent()->position({player.x, player.y + LabelHeight, 0});
    if (!Assisted()) ShowLast();
    line->object->SetActive(true);
    ShowLabels(true);
}

void Parabola::Hide() {
    line->object->SetActive(false);
    if (!Assisted()) HideLast();
    ShowLabels(false);
}

// The first point would lie inside the player.
void Parabola::Trace(Ref<LineRenderer> on, Vector2 start, Vector2 vec) {
    const Vector2 fall(0, -0.5f * Physics2D::gravity().length());
    m_time = addFloat;
    for (int i = 0; i < pointCount; ++i, m_time += addFloat) {
        m_pos = start + vec * m_time + fall * m_time * m_time;
        if (i > 0) on->SetPosition(i - 1, m_pos);
    }
}

void Parabola::updatefather(Vector2 start, Vector2 vec, bool exact) {
    Trace(line, start, vec);
    lastStart = start;
    line->material()->color(exact ? Color::green : Color::white);
}

void Parabola::ShowLast() {
    if (lastVec.lengthSquared() >= NoShot) ShowExact(lastStart, lastVec);
}

void Parabola::ShowExact(Vector2 start, Vector2 vec) {
    Trace(lastLine, start, vec);
    lastLine->object->SetActive(true);
}

void Parabola::CalculateAngle(float angle, Vector2 start, Vector2 end, int power) {
    const float shown = start.x > end.x ? 90 - angle : start.y > end.y ? angle + 90 : angle - 270;
    angleText->text = Format("{}°", int(Clamp(shown, -270.f, 270.f)));
    forceText->text = Format("{}%", power);
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void TouchControl::Awake() { EventMgr::RegisterEvent(EnumName(EventEnum::Init), {this, &TouchControl::Init}); }
Value TouchControl::Init(List<Value>) {
    _player = Root()->player->GetComponent<Player>();
    return {};
}

// Always as the view without power shows it: a draw widens the view, and would bend itself.
Vector2 TouchControl::InWorld(Vector2 finger) const {
    const float depth = _camera->WorldToScreenPoint(transform->position()).z;
    const float view = std::exchange(_camera->fieldOfView, FixedFollowCamera::Ins()->viewArea.x);
    const Vector2 place = _camera->ScreenToWorldPoint({finger.x, finger.y, depth});
    _camera->fieldOfView = view;
    return place;
}

void TouchControl::Update() {
    if (!_player || Root()->state != Turn::PLAYER) return;
    if (std::abs(_camera->transform->position().x - _player->transform->position().x) > CameraArrived) return;
    const bool waited = Input::ButtonHeld() && !m_isDragging;  // for the camera
    if (Input::ButtonDown() || waited) {
        m_isDragging = true;
        OnDragStart();
    }
    if (Input::ButtonUp()) {
        m_isDragging = false;
        OnDragEnd();
    }
    if (m_isDragging) OnDrag();
}

void TouchControl::OnDragStart() {
    Root()->CloseFingerTip();
    start_ = Input::pointerPosition();
    m_StartPosition = InWorld(start_);
    _parabola->Show();
    if (Assisted()) ExactShoot();
}

// Full power is just what the exact shot needs.
void TouchControl::ExactShoot() {
    const float g = std::abs(Physics2D::gravity().y * exactGravity);
    const Vector3 from = _player->transform->position(), to = Root()->enemy->position();
    const bool higher = from.y < to.y + 1;  // aim above the enemy's feet
    const float rise = higher ? to.y + 1 + YThanTarget - from.y : YThanTarget, fall = higher ? YThanTarget : from.y + YThanTarget - to.y;
    const float up = std::sqrt(2 * rise / g), whole = up + std::sqrt(2 * fall / g);
    exactVel = {(to.x - from.x) / whole, g * up, (to.z - from.z) / whole};
    maxDistance = exactVel.length() / PowerOfDraw;
    startPosition = from + Vector3(0, LineHeight, 0);
    _parabola->ShowExact(startPosition, exactVel);
}

void TouchControl::OnDrag() {
    m_StartPosition = InWorld(start_);
    m_EndPositioin = InWorld(Input::pointerPosition());
    const Vector2 drawn = m_StartPosition - m_EndPositioin;
    distance = drawn.length();
    if (distance < minDistance) {
        lixiangliang = {};
        if (!_parabola->isShown()) return;
        _parabola->Hide();
        return _player->StopRotate();
    }
    fangxiang = drawn.normalized();
    _parabola->Show();
    distance = std::min(distance, maxDistance);
    lixiangliang = fangxiang * distance * PowerOfDraw;
    const float angle = Vector2::Angle(Vector2::up, lixiangliang);
    const int power = int(Clamp01((distance - minDistance) / (maxDistance - minDistance)) * 100);
    FixedFollowCamera::Ins()->SetView(float(power));
    _player->SetRotate(angle, m_StartPosition, m_EndPositioin);
    _parabola->CalculateAngle(angle, m_StartPosition, m_EndPositioin, power);
    startPosition = _player->transform->position() + Vector3(0, LineHeight, 0);
    const bool exact = Assisted() && Vector3::Distance(lixiangliang, exactVel) < NearlyExact;
    _parabola->updatefather(startPosition, lixiangliang, exact);
}

void TouchControl::OnDragEnd() {
    _parabola->Hide();
    _parabola->HideLast();
    _player->StopRotate();
    const Vector2 shot = std::exchange(lixiangliang, {});
    if (shot.lengthSquared() < NoShot) return;
    _player->AddForce(shot);
    if (!Assisted()) _parabola->UpdateLast(startPosition, shot);
}

}
