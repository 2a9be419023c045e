#include "minigames/games/rope_and_water/lumbrisk/RopeBody.h"
#include "engine/math/polygon.h"
#include "minigames/games/rope_and_water/lumbrisk/Hazards.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"

using namespace engine;

DESCRIBE(Lumbrisk::RopeBody, Component) {
    FIELDS(mSection, mPinCollider)
    VIEWS(IsBusying)
    METHODS(UpdateRope, ClearRope, StartSqueezing, CollisionObstacleCallback, TearRopeCallback)
}
DESCRIBE(Lumbrisk::RopeSolverColliderCheck, Component) {}

namespace Lumbrisk {

constexpr float Bending = 0.45f, TubeScale = 10;
constexpr float CheckDelay = 1;  // from the end of the squeeze to the first look at the balls
constexpr Color Blocked(0.25f, 0.25f, 0.25f);
constexpr float Touching = 0.01f;
constexpr Vector3 Falling(0, -9.81f, 0);

void RopeBody::Awake() {
    mRope = object->AddComponent<Rope>();
    mRope->maxBending = Bending;
    mRope->selfCollisions = true;
    object->AddComponent<RopeCursor>();
    auto tube = object->AddComponent<RopeTubeRenderer>();
    tube->section = mSection;
    tube->uvScale = GameMgr::Instance()->uvScale;
    tube->uvAnchor = 1;
    tube->thicknessScale = GameMgr::Instance()->thicknessScale * TubeScale;
    m_initColor = GetComponent<MeshRenderer>()->material()->color();
}

void RopeBody::Listen(bool on) {
    Hear(on, MainEventDefine::COLLISION_OBSTACLE_EVENT, {this, &RopeBody::CollisionObstacleCallback});
    Hear(on, MainEventDefine::TEAR_ROPE_EVENT, {this, &RopeBody::TearRopeCallback});
}

void RopeBody::ClearRope() {
    mIsDrawing = mIsSqueezing = false;
    mRope->blueprint(nullptr);
    GetComponent<MeshRenderer>()->enabled(false);
}

void RopeBody::UpdateRope(List<Vector3> points, Callback<void()> callback) {
    if (points.count() <= 2) return;
    transform->position(points[0]);
    StartRoutine(Build(std::move(points), std::move(callback)));
}

Routine RopeBody::Build(List<Vector3> points, Callback<void()> callback) {
    mIsDrawing = true;
    auto level = LevelCtrl::Instance();
    m_haveInCount = m_bigBallNum = 0;
    for (auto& obstacle : level->GetComponentsInChildren<ObstacleCtrl>())
        m_haveInCount += RoundsAbout(points, obstacle->transform->position()) != 0;
    for (auto& ball : level->GetComponentsInChildren<BigBallCtrl>()) {
        if (RoundsAbout(points, ball->transform->position()) == 0) {
            ball->SetFailTip();
            continue;
        }
        ball->isNeedExplode = true;
        ++m_bigBallNum;
    }
    co_await NextFrame();

    auto blueprint = New<RopeBlueprint>();
    blueprint->closed = true;
    for (auto& p : points) blueprint->points.Add(transform->InverseTransformPoint(p));
    blueprint->Generate();
    mRope->blueprint(blueprint);
    mRope->pins = {{0, mPinCollider, {}}, {blueprint->activeParticleCount() - 1, mPinCollider, {}}};
    GetComponent<MeshRenderer>()->enabled(true);
    co_await NextFrame();

    callback.Try();
    mIsDrawing = false;
    co_await NextFrame();

    for (auto& ball : level->GetComponentsInChildren<BigBallCtrl>()) ball->SetColliderStatus();
    StartSqueezing();
}

// Shorter than this the loop lies close round its balls. It never does round more than five.
float RopeBody::GoalLength() const {
    constexpr float lengths[] = {8, 8, 15, 18, 20, 22};
    return m_bigBallNum < int(std::size(lengths)) ? lengths[m_bigBallNum] : 0;
}

Routine RopeBody::Squeeze() {
    mIsSqueezing = true;
    co_await NextFrame();
    SoundMgr::Instance()->PlayAudio(SqueezeSound, 1, true);
    while (!m_isCollisionObstacle && mRope->restLength() >= GoalLength()) {
        GetComponent<RopeCursor>()->ChangeLength(mRope->restLength() - m_pullSpeed * Time::frameTime());
        co_await NextFrame();
    }
    auto level = LevelCtrl::Instance();
    if (!m_isCollisionObstacle) {
        m_isSuccess = true;
        MainCtxEvtManager::PubEvt(MainEventDefine::BIG_BALL_EXPLODE, {});
        level->isSoftSuccess |= std::max(m_bigBallNum, 1) == level->GetComponentsInChildren<BigBallCtrl>().count();
    }
    SoundMgr::Instance()->StopPlayAudio(SqueezeSound);
    mIsSqueezing = false;
    co_await Seconds(CheckDelay);
    level->isActionCheck = true;
    for (auto& obstacle : level->GetComponentsInChildren<ObstacleCtrl>()) obstacle->SetColliderStatus(false);
}

void RopeBody::CollisionObstacleCallback(Value) {
    if (m_haveInCount < 1 || m_isSuccess) return;
    m_isCollisionObstacle = true;
    m_flash = Flash(GetComponent<MeshRenderer>(), Blocked, m_initColor);
}

void RopeBody::TearRopeCallback(Value) {
    mRope->Tear(mRope->elementCount() / 2);
    mRope->RebuildConstraintsFromElements();
}

// ---- the solver ----------------------------------------------------------------------------------------------------------------

void RopeSolverColliderCheck::Awake() {
    auto solver = GetComponent<RopeSolver>();
    solver->gravity = Vector3::zero;
    solver->damping = 0;
}

void RopeSolverColliderCheck::OnEnable() {
    GetComponent<RopeSolver>()->onCollision.Add({this, &RopeSolverColliderCheck::OnContacts});
    Hear(true, MainEventDefine::BIG_BALL_EXPLODE, {this, &RopeSolverColliderCheck::BigBallExplode});
}

void RopeSolverColliderCheck::OnDisable() {
    GetComponent<RopeSolver>()->onCollision.Remove({this, &RopeSolverColliderCheck::OnContacts});
    Hear(false, MainEventDefine::BIG_BALL_EXPLODE, {this, &RopeSolverColliderCheck::BigBallExplode});
}

void RopeSolverColliderCheck::BigBallExplode(Value) { GetComponent<RopeSolver>()->gravity = Falling; }

void RopeSolverColliderCheck::OnContacts(Ref<RopeSolver>, const List<RopeContact>& contacts) {
    for (auto& c : contacts)
        if (auto obstacle = c.collider->GetComponent<ObstacleCtrl>(); obstacle && c.distance < Touching) obstacle->Blink();
}

}
