#include "minigames/games/climb_roll_run/solvanti/SolvantiControllerCar.h"
#include "engine/math/usable.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Solvanti::EControllerCarState) { VALUES(Prepare, UseCar, Change, Over) }
DESCRIBE(Solvanti::SolvantiControllerCar, Component) {
    FIELDS(lineRenderer, HandTrans, CourseTestTrans, Course05TestTrans)
    FIELDS(resolution, m_RotateOffset, LineLegthOffset, BHeightPoint, EndZClampL, EndZClampR)
    STATE(CurrentCar, IsUp, CarUpHeight, CarEndHeight, endPos, EccState, moveTime, carRotY, endZ, IsLeft)
    VIEWS(Ins)
}

namespace Solvanti {

using State = EControllerCarState;
constexpr float LeastDrag = 0.1f;   // on the ground: less is a tap
constexpr float FirstDrive = 0.5f;  // seconds after the start
constexpr float FullDrift = 40;     // degrees of yaw from which a drive takes longest and spins furthest
constexpr float ShoveSpeed = 35, SinkStep = 0.2f;

static float Within(float v, float limit) { return Clamp(v, -limit, limit); }
static bool Tutorial() { return Entry()->LevelOne() || Entry()->LevelTwo(); }
static void SetHeight(Ref<Transform> t, float y) { t->position({t->position().x, y, t->position().z}); }

void SolvantiControllerCar::Start() {
    path.resize(Bounded(resolution));
    InitParamer();
    LrGradient = lineRenderer->colorGradient;
    Course();
}

void SolvantiControllerCar::Update() {
    if (timer <= 9) timer += Time::frameTime();
    if (EccState == State::Prepare) Prepare();
    else if (EccState == State::UseCar) UseCar();
    else if (EccState == State::Change) Change();
}

void SolvantiControllerCar::SetControllerCar(Ref<Transform> carTrans, Ref<Transform> startTrans) {
    CarTrans = carTrans;
    StartTrans = startTrans;
    CarRb = carTrans->GetComponent<RigidBody>();
    CurrentCar = carTrans->GetComponent<SolvantiCar>();
    carOriginAngle = carTrans->rotation();
}

void SolvantiControllerCar::InitParamer() {
    endPos = lastPos = {};
    if (Entry()->LevelOne() && CarTrans && !CurrentCar->IsCarEnd) CarTrans->rotation(carOriginAngle);  // a parked one stays as it stands
    moveTime = carRotY = endZ = 0;
}

// ---- the curve -----------------------------------------------------------------------------------------------------------------

Vector3 SolvantiControllerCar::GetBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2) {
    return p0 * ((1 - t) * (1 - t)) + p1 * (3 * t * (1 - t)) + p2 * (1.25f * t * t);
}

const List<Vector3>& SolvantiControllerCar::CreateParabola(float reach) {
    if (std::abs(endPos.x - lastPos.x) < 0.01f && lastPos != Vector3::zero) return path;
    lastPos = endPos;
    const bool first = Entry()->LevelOne();
    const float wish = Within(reach * 2, 11), allowed = Within(wish, 5);  // beyond it the end folds back, twice as fast
    const Vector3 start = StartTrans ? StartTrans->position() : Vector3(0, 1.2f, 2.5f);
    const Vector3 middle(Within(reach * 5.5f, first ? 3 : 18), 0, BHeightPoint);
    const Vector3 end(first ? Within(reach, 2) : allowed - 2 * (wish - allowed), 0, endZ + LineLegthOffset);
    for (int i = 0; i < resolution; ++i) {
        path[i] = GetBezierPoint(float(i + 1) / float(resolution), start, middle, end);
        path[i].y = CarTrans ? CarTrans->position().y : 0.095f;
    }
    lineRenderer->positions = path;
    return path;
}

void SolvantiControllerCar::ControllerCarR() {
    const float yaw = Within(endPos.x, Entry()->LevelOne() ? 0.5f : 2.5f) * m_RotateOffset;
    CarTrans->eulerAngles({0, yaw, 0});
    carRotY = Repeat(yaw, 360);
    endZ = Lerp(EndZClampL, EndZClampR, std::abs(DeltaAngle(0, yaw)) / 60);
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

bool SolvantiControllerCar::Follow(Vector2 finger) {
    auto hit = Physics::Raycast(TheCamera->ScreenPointToRay(finger));
    if (hit) endPos = hit.point;
    return bool(hit);
}

void SolvantiControllerCar::Prepare() {
    ClickPoint = {};
    lineRenderer->enabled(true);
    CreateParabola(0);
    const auto press = CurrentCar ? Input::HearPress() : std::nullopt;
    if (!press || !Hud()->IsClickObj(*press)) return;
    Hud()->HideAllUI();
    if (Tutorial()) {
        courseTween.Kill();
        Tweens::KillTarget(CourseTestTrans);
        InitParamer();
    }
    if (Follow(*press)) ClickPoint = endPos;
    EccState = State::UseCar;
}

void SolvantiControllerCar::UseCar() {
    const bool held = Input::ButtonHeld() && Hud()->IsClickObj(Input::pointerPosition());
    if (held) Follow(Input::pointerPosition());
    if (Vector3::Distance(endPos, ClickPoint) <= LeastDrag) {
        if (!Input::ButtonHeld()) EccState = State::Prepare;
        return;
    }
    if (held) {
        CreateParabola(endPos.x);
        return ControllerCarR();
    }
    if (timer <= FirstDrive) return;
    CreateParabola(endPos.x);
    IsLeft = carRotY > 180;
    const float drift = std::min((IsLeft ? 360 - carRotY : carRotY) / FullDrift, 1.f);
    ControllerCarM(0.7f, 1.2f, drift);
    CarTrans->rotation({});
    for (auto& skid : CarTrans->GetComponentsInChildren<TrailRenderer>()) skid->Clear();  // or its turn at once draws a hook
    Tweens::RotateTo(CarTrans, {0, (IsLeft ? 90 : -90) * (1 + drift), 0}, moveTime, TurnMode::FullTurns);
    EccState = State::Change;
    lineRenderer->enabled(false);
}

void SolvantiControllerCar::Change() {
    if (!CurrentCar->IsCarEnd) return;
    EccState = State::Over;
    Stages()->ControllerCar = [self = Ref(this)] { self->EccState = State::Prepare; };
    if (Stages()->IndexAdd()) InitParamer();
}

// ---- the drive -----------------------------------------------------------------------------------------------------------------

void SolvantiControllerCar::ControllerCarM(float min, float max, float value) {
    moveTime = Lerp(min, max, value);
    Sounds()->PlayDriftSE();
    RememberCar();
    IsUp = false;
    CarUpHeight = 0;  // the car before may have been caught in the air
    Tweens::PathTo(CarTrans, path, moveTime)
        .SetEase(Ease::Linear)
        .OnUpdate({this, &SolvantiControllerCar::KeepHeight})
        .OnComplete({this, &SolvantiControllerCar::Shove});
}

void SolvantiControllerCar::KeepHeight() {
    const float road = LastCarTrans->position().y;
    if (!IsUp) CarUpHeight = std::max(CarUpHeight - SinkStep, road);
    SetHeight(LastCarTrans, CarUpHeight);
}

void SolvantiControllerCar::Shove() {
    LastCarRb->AddForce(LastCarTrans->right() * (IsLeft ? -ShoveSpeed : ShoveSpeed), ForceMode::VelocityChange);
    LastCar->IsTweenEnd = true;
}

void SolvantiControllerCar::CarOnCollison(bool IsCollision) {
    if (IsCollision) return Tweens::KillTarget(CarTrans);
    RememberCar();
    DelayExtend::NewDelay(this, CurrentCar->IsTweenEnd ? 0.05f : 0.025f, {this, &SolvantiControllerCar::DelayKillCarT});
}

void SolvantiControllerCar::DelayKillCarT() {
    Tweens::KillTarget(LastCarTrans);
    LastCarRb->useGravity(false);
    LastCarRb->isKinematic(true);
    SetHeight(LastCarTrans, CarEndHeight);
    const Vector3 angles = LastCarTrans->eulerAngles();
    Tweens::Sequence()
        .Append(Tweens::RotateTo(LastCarTrans, {angles.x, angles.y, IsLeft ? 20.f : -20.f}, 0.2f))
        .Append(Tweens::RotateTo(LastCarTrans, {angles.x, angles.y, 0}, 0.15f).SetEase(Ease::OutSine))
        .SetTarget(LastCarTrans);
}

void SolvantiControllerCar::InKacheKuang(Ref<Transform> parentTrans, float height) {
    LastCarTrans->SetParent(parentTrans);
    SetCarEndH(height);
}

// ---- the tutorial --------------------------------------------------------------------------------------------------------------

void SolvantiControllerCar::Course() {
    lineRenderer->enabled(Tutorial());
    if (Entry()->LevelFive()) Pulse(Course05TestTrans);
    if (!Tutorial()) return;
    lineRenderer->colorGradient.SetKeys({{Color::white, 0}, {Color::white, 1}}, {{0.5f, 0}, {0.5f, 1}});
    const float reach = Entry()->LevelOne() ? 1 : 6, seconds = Entry()->LevelOne() ? 1 : 2;
    courseTween = Tweens::Value([reach] { return -reach; }, [self = Ref(this)](float x) { self->SweepHand(x); }, reach, seconds, Ref(this))
                      .SetEase(Ease::Linear)
                      .SetLoops(-1, LoopKind::Yoyo)
                      .OnKill([line = lineRenderer, colors = LrGradient] {
                          if (line) line->colorGradient = colors;
                      });
    Pulse(CourseTestTrans);
}

void SolvantiControllerCar::SweepHand(float x) {
    HandTrans->anchoredPosition({46 * x, 323});
    endPos = HandTrans->position();
    CreateParabola(x);
}

void SolvantiControllerCar::HideCourseFive() {
    Hud()->HideAllUI();
    Tweens::KillTarget(Course05TestTrans);
}

}
