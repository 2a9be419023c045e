#include "minigames/games/climb_roll_run/solvanti/SolvantiCar.h"
#include "engine/device/app.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiControllerCar.h"

using namespace engine;

DESCRIBE(Solvanti::SolvantiCar, Component) {
    FIELDS(CCcarTrans, CCstartTrans, TrailPS, CarModels)
    STATE(IsCarEnd, IsTweenEnd, IsCollision, IsEnterKuang)
}
DESCRIBE(Solvanti::SolvantiTruck, Component) {
    FIELDS(NeedCar, animator)
    STATE(m_CarNum)
}
DESCRIBE(Solvanti::SolvantiKuang, Component) { FIELDS(IsIn, IsKache, IsCourseFive, parkTruck, FireWorks) }
DESCRIBE(Solvanti::SolvantiTiaoban, Component) { FIELDS(TiaobanUPH) }
DESCRIBE(Solvanti::SolvantiRenderCar, Component) { FIELDS(rb) }
DESCRIBE(Solvanti::ECarType) { VALUES(Straight, Turn, Drift) }
DESCRIBE(Solvanti::SolvantiEnemyCar, Component) {
    FIELDS(CarType, levelID, DelayTime, trailPs, circleModel, changeAngle, OffsetIndex, r, RotateSpeed, angle)
    FIELDS(MoveTime, loopType, IsNONTurnRound, Direction)
}

namespace Solvanti {

constexpr std::string_view CarTag = "tag1", ObstacleTag = "tag3", GroundTag = "tag4", TrafficTag = "tag5", SpringboardTag = "tag6";
constexpr int LevelsALook = 8;

static void Blast(Ref<RigidBody> body, float force, Vector3 point) { body->AddExplosionForce(force, point, 5, 5); }
static void ShowAll(const List<Ref<SceneObject>>& objects, bool on) {
    for (auto& o : objects) o->SetActive(on);
}

// ---- the player's cars ---------------------------------------------------------------------------------------------------------

void SolvantiCar::Start() {
    rb = GetComponent<RigidBody>();
    const int look = (Entry()->levelId - 1) / LevelsALook;
    CarModels[look]->SetActive(true);
    TrailPS[look]->SetActive(true);
}

void SolvantiCar::Update() {
    if (IsCarEnd || Game()->IsGameEnd || !IsTweenEnd || rb->velocity() != Vector3::zero) return;
    Game()->GameEnd();
    HideTrail();
}

void SolvantiCar::HideTrail() { ShowAll(TrailPS, false); }

void SolvantiCar::OnCollisionEnter(const Collision& hit) {
    auto& tag = hit.collider->object->tag;
    if (tag == GroundTag) return;
    if (tag == SpringboardTag) {
        TiaobanUPH = hit.collider->GetComponent<SolvantiTiaoban>()->TiaobanUPH;
        Driver()->IsUp = true;
    } else if (tag == ObstacleTag || IsCollision || IsCarEnd) {
        if (hit.body) hit.body->AddForce({5, 5, 5}, ForceMode::VelocityChange);
        if (tag == ObstacleTag) Sounds()->PlayObstacle();
    } else Crash(hit);
}
void SolvantiCar::OnCollisionStay(const Collision& hit) {
    if (hit.collider->object->tag == SpringboardTag) Driver()->CarUpHeight += TiaobanUPH;
}
void SolvantiCar::OnCollisionExit(const Collision& hit) {
    if (hit.collider && hit.collider->object->tag == SpringboardTag) Driver()->IsUp = false;
}

void SolvantiCar::Crash(const Collision& hit) {
    IsCollision = true;
    HideTrail();
    Driver()->CarOnCollison(true);
    LogInfo("碰撞到其他物体了");
    if (App::platform() != Platform::IPhone) {
        LogInfo("相机抖动");
        Driver()->CameraShake();
    }
    const Vector3 point = hit.contacts[0].point;
    Game()->HapticSelection();
    Game()->PlayHitPS(point);
    Sounds()->PlayCrash();
    Sounds()->StopDriftSE();
    Blast(Driver()->CarRb, 100, point);
    auto& tag = hit.collider->object->tag;
    if (tag == TrafficTag) hit.object->GetComponent<SolvantiEnemyCar>()->CarExplosion(point);
    if (tag == CarTag) {
        hit.body->useGravity(true);
        hit.body->isKinematic(false);
    }
    if (hit.body) Blast(hit.body, tag == CarTag ? 10 : 1000, point);
    Game()->GameEnd();
}

// ---- parking -------------------------------------------------------------------------------------------------------------------

void SolvantiKuang::OnTriggerStay(Ref<Collider> other) {
    if (Game()->IsGameEnd || other->object->tag != CarTag || !IsIn) return;
    auto car = other->GetComponentInParent<SolvantiCar>();
    if (std::exchange(car->IsEnterKuang, true)) return;
    auto driver = Driver();
    if (IsCourseFive && Entry()->LevelFive()) driver->HideCourseFive();
    IsIn = false;
    PlayFireWork();
    driver->CarTrans->SetParent(Stages()->levelTrans[Stages()->LevelIndex]);
    driver->SetCarEndH(transform->position().y);
    if (IsKache) {
        driver->InKacheKuang(transform, transform->position().y);
        if (parkTruck) parkTruck->CarNum(parkTruck->CarNum() + 1);
    }
    driver->CarOnCollison(false);
    driver->HideCurrentCarTrail();
    Game()->HapticSelection();
    Sounds()->StopDriftSE();
    Sounds()->PlayPass();
    Game()->SubCars(car);
    driver->CurrentCar->IsCarEnd = true;
}

void SolvantiKuang::PlayFireWork() {
    for (auto& firework : FireWorks) firework->Play();
}

void SolvantiTruck::CarNum(int count) {
    m_CarNum = count;
    if (count == NeedCar) TruckFinish();
}

void SolvantiTruck::TruckFinish() {
    animator->SetTrigger("Move");
    LogInfo("卡车完成");
}

// ---- traffic -------------------------------------------------------------------------------------------------------------------

void SolvantiEnemyCar::Awake() {
    if (CarType == ECarType::Straight) {
        m_Point01 = transform->child(0);
        m_Point02 = transform->child(1);
    }
    Stages()->ChangeLevel.Add({this, &SolvantiEnemyCar::Move});
}

void SolvantiEnemyCar::Start() {
    if (CarType == ECarType::Straight && name().find("Train") == std::string::npos) MoveTime = Entry()->levelId <= 8 ? 3 : 2.5f;
}

void SolvantiEnemyCar::Move() {
    if (levelID == Stages()->LevelIndex + 1) DelayExtend::NewDelay(this, DelayTime, {this, &SolvantiEnemyCar::DelayMove});
    else Stop();
}

// What still waits goes too: it would set a wreck moving, or a car whose stage is over.
void SolvantiEnemyCar::Stop() {
    StopPS();
    StopAllRoutines();
    Tweens::KillTarget(transform);
}

void SolvantiEnemyCar::DelayMove() {
    PlayPS();
    if (CarType != ECarType::Straight) return Circle();
    const Vector3 end = m_Point02->position();  // the ends move along with the car
    transform->position(m_Point01->position());
    Tweens::MoveTo(transform, end, MoveTime).SetEase(Ease::Linear).SetLoops(-1, loopType).OnStepComplete({this, &SolvantiEnemyCar::EndLeg});
}

void SolvantiEnemyCar::EndLeg() {
    if (loopType == LoopKind::Yoyo && !IsNONTurnRound) {
        Direction = !Direction;
        transform->Rotate({0, Direction ? 180.f : -180.f, 0}, true);
    }
    StopPS();
    DelayExtend::NewDelay(this, 0.1f, {this, &SolvantiEnemyCar::PlayPS});
}

void SolvantiEnemyCar::Circle() {
    const int count = changeAngle > 0 ? 360 / changeAngle : 0;
    if (count == 0) return;
    Vector3 centre = circleModel->transform->position();
    centre.y = transform->position().y;
    List<Vector3> circle, points;
    for (; circle.count() < count; angle += float(changeAngle))
        circle.Add(centre + Vector3(std::cos(angle * DegToRad), 0, std::sin(angle * DegToRad)) * r);
    // Without the circle's last point, so that the lap ends where it began.
    for (; points.count() < count; OffsetIndex = OffsetIndex + 2 < count ? OffsetIndex + 1 : 0) points.Add(circle[OffsetIndex]);
    transform->position(points[0]);
    Tweens::PathTo(transform, points, RotateSpeed).SetEase(Ease::Linear).SetLoops(-1).OnUpdate([car = transform, centre] {
        car->LookAt(centre);
    });
}

void SolvantiEnemyCar::CarExplosion(Vector3 point) {
    Stop();
    auto rb = GetComponent<RigidBody>();
    rb->constraints(Freeze::None);
    Blast(rb, 1000, point);
}

void SolvantiEnemyCar::PlayPS() { ShowAll(trailPs, true); }
void SolvantiEnemyCar::StopPS() { ShowAll(trailPs, false); }

}
