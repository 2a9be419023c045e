#include "minigames/games/component_games/jessmor/Ball.h"
#include "engine/draw/screen.h"
#include "minigames/games/component_games/jessmor/Feedback.h"
#include "minigames/games/component_games/jessmor/ProgressMgr.h"

DESCRIBE(DezoroRevo::Jessmor::JessmorInputMgr, trelm::FingerMgr) {}
DESCRIBE(DezoroRevo::Jessmor::BallState) { VALUES(Normal, NearHole, AlongWall, OnRamp) }
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_Ball, trelm::TrelmMono) {
    FIELDS(phyMat, phyMat2, trail, light, meshRenderer)
    STATE(state, passed, failed, fired, canUp, grounded, isInside, lifeCount, rb, feelPlayer)
    METHODS(Fire, Bounce, SetState, FailOnce, StopBall, ResetBall, ResetLife, SyncHeartUI, CloseUI, OpenUI)
}

namespace DezoroRevo::Jessmor {

constexpr float LeastPull = 0.02f;                           // in screen units
constexpr float RestSpeedSquared = 0.5f, SecondsToFail = 1;  // at rest, or outside the walls
constexpr int GroundMask = 1 << 12 | 1 << WallLayer | 1 << 15 | 1 << 16;

Ref<JessmorLevel_Ball> BallOf(Ref<SceneObject> object) {
    return object && object->tag == "Player" ? object->GetComponentInParent<JessmorLevel_Ball>() : nullptr;
}

void JessmorLevel_Ball::Start() {
    feelPlayer = GetComponent<FeedbackPlayer>();
    lineRenderer = GetComponentInChildren<LineRenderer>(true);
    rb = GetComponent<RigidBody>();
    hearts = HeartGroup()->GetComponentsInChildren<Image>(true);
    if (lineRenderer) lineRenderer->enabled(false);
    WhenGameInited([this] {
        screenSqrt = std::sqrt(float(Screen::width) * float(Screen::height));
        input_ = GetMgr<JessmorInputMgr>();
        input_->onPointerDown.Add({this, &JessmorLevel_Ball::BeginToAim});
        input_->onPointerUp.Add({this, &JessmorLevel_Ball::OnRelease});
        input_->onDrag.Add({this, &JessmorLevel_Ball::OnPull});
        fireForce = GetMgr<ConfigMgr>()->ballFireForce;
        bounceForce = GetMgr<ConfigMgr>()->ballBounceForce;
        ResetBall();
        ResetLife();
    });
}

void JessmorLevel_Ball::OnDestroy() {
    TrelmMono::OnDestroy();
    if (!input_) return;
    input_->onPointerDown.Remove({this, &JessmorLevel_Ball::BeginToAim});
    input_->onPointerUp.Remove({this, &JessmorLevel_Ball::OnRelease});
    input_->onDrag.Remove({this, &JessmorLevel_Ball::OnPull});
}

// ---- aiming ----------------------------------------------------------------------------------------------------------------------

Vector2 JessmorLevel_Ball::Pointer() const { return input_->ped->position / screenSqrt; }

// Who presses too early aims from where the finger is as soon as the ball is ready.
void JessmorLevel_Ball::BeginToAim() {
    if (fired || held || !Input::HearPress()) return;
    aiming_ = true;
    donwPos = Pointer();
    if (lineRenderer) lineRenderer->enabled(true);
    UpdateLineRenderer();
}

void JessmorLevel_Ball::OnPull(Vector2) {
    BeginToAim();
    if (aiming_) UpdateLineRenderer();
}

void JessmorLevel_Ball::UpdateLineRenderer() {
    if (!input_->ped || !lineRenderer) return LogInfo("Jessmor UpdateLineRenderer ped or lineRenderer is null");
    const Vector2 pull = Vector2::ClampLength(Pointer() - donwPos, GetMgr<ConfigMgr>()->balMaxFire);
    const Vector3 aim(-pull.x, 0, -pull.y);
    lineRenderer->positions = {aim.normalized() * 0.3f, aim.normalized() * 0.2f + aim * 7};
    lineRenderer->transform->rotation({});
    lineRenderer->startWidth = pull.length() * 0.5f + 0.2f;
    lineRenderer->endWidth = 0;
}

void JessmorLevel_Ball::OnRelease() {
    if (!std::exchange(aiming_, false)) return;
    if (!input_->ped || !lineRenderer) return LogInfo("Jessmor OnPointerUp ped or lineRenderer is null");
    PlaySound("ball_shoot");
    lineRenderer->enabled(false);
    const Vector2 pull = Pointer() - donwPos;
    if (pull.length() <= LeastPull) return;
    LogInfo("fire!  " + Value(pull).text());
    Fire(pull);
    fired = true;
}

void JessmorLevel_Ball::Fire(Vector2 input) {
    input = Vector2::ClampLength(input, GetMgr<ConfigMgr>()->balMaxFire);
    const Vector3 impulse = Vector3(input.x, 0, input.y) * -fireForce;
    if (state != BallState::AlongWall) return rb->AddForce(impulse, ForceMode::Impulse);
    rb->velocity(impulse / rb->mass());
    v = rb->velocity().length();
}

// ---- rolling ---------------------------------------------------------------------------------------------------------------------

void JessmorLevel_Ball::SetState(BallState next) {
    const auto config = GetMgr<ConfigMgr>();
    const bool nearHole = next == BallState::NearHole;
    state = next;
    GetComponentInChildren<SphereCollider>(true)->material(next == BallState::Normal ? phyMat : phyMat2);
    rb->constraints(nearHole ? Freeze::RotationX | Freeze::RotationZ : Freeze::None);
    rb->drag(nearHole ? config->ballDrag2 : config->ballDrag1);
    if (next != BallState::OnRamp) v = next == BallState::AlongWall ? Vector3::ProjectOnPlane(rb->velocity(), Vector3::up).length() : 0;
}

void JessmorLevel_Ball::Bounce(Vector3 forceDir) {
    if (bounceTimer > 0) return;
    bounceTimer = 0.1f;
    const Vector3 before = rb->velocity();
    if (state == BallState::AlongWall) v += bounceForce / rb->mass();
    else rb->AddForce(forceDir * bounceForce, ForceMode::Impulse);
    LogInfo(Format("{} : {}  -- {} : {}", Value(rb->velocity()).text(), Value(before).text(), Value(forceDir * bounceForce).text(),
                   Lerp(0.05f * bounceForce, bounceForce, (before.length() - 3) / 23)));
}

bool JessmorLevel_Ball::JudgeInsideOrOutside() const {
    constexpr int Rays = 90, Apart = 4;
    const int first = Random::Range(-Apart, Apart);
    const Vector3 from = rb->position();
    for (int i = 0; i < Rays; ++i) {
        const float angle = float(first + i * Apart) * DegToRad;
        if (!Physics::Raycast(from, {std::cos(angle), 0, -std::sin(angle)}, 100, 1 << WallLayer)) return false;
    }
    return true;
}

void JessmorLevel_Ball::CheckGround() {
    const bool hit = bool(Physics::SphereCast(transform->position() + Vector3::up * 0.3f, 0.2f, Vector3::down, 0.45f, GroundMask));
    const bool was = std::exchange(grounded, hit);
    if (!grounded) flyTimer += Time::fixedStep();
    if (!grounded || was) return;
    if (std::exchange(flyTimer, 0) <= 0.3f || !canUp) return;
    LogInfo("Land");
    canUp = false;
    SetState(BallState::Normal);
}

void JessmorLevel_Ball::FixedUpdate() {
    if (Vector3 now = rb->velocity(); !canUp && now.y > 0) rb->velocity({now.x, 0, now.z});
    rb->AddForce(Vector3::down * GetMgr<ConfigMgr>()->ballGravity);
    CheckGround();
    isInside = !grounded || JudgeInsideOrOutside();  // in flight it doesn't matter
    if (fired && rb->velocity().lengthSquared() < RestSpeedSquared) firedTimer = grounded ? firedTimer + Time::fixedStep() : 0;
    if (fired && firedTimer > SecondsToFail && grounded && !passed) {
        rb->velocity({});
        FailOnce();
    }
    if (fired && state == BallState::AlongWall) {
        v /= 1 + rb->drag() * Time::fixedStep();
        const Vector3 now = rb->velocity();
        rb->velocity(Vector3(now.x, 0, now.z).normalized() * v + Vector3::up * now.y);
    }
    lastFrameVelocity = rb->velocity();
}

void JessmorLevel_Ball::Update() {
    if (bounceTimer > 0) bounceTimer -= Time::frameTime();
    outTimer = !isInside && grounded ? outTimer + Time::frameTime() : 0;
    if (outTimer > SecondsToFail && lifeCount > 0 && !failed) FailOnce();
}

void JessmorLevel_Ball::LateUpdate() {
    light->transform->SetPlace(transform->position() + Vector3::up * 0.5f, {});
    meshRenderer->transform->eulerAngles({90, -90, 90});
}

// ---- hearts ----------------------------------------------------------------------------------------------------------------------

void JessmorLevel_Ball::FailOnce() {
    if (passed) return;
    if (!std::exchange(failed, true)) {
        const auto progress = GetMgr<ProgressMgr>();
        if (!progress->isTesting) --lifeCount;
        LogInfo(Format("failed : {}", lifeCount));
        if (lifeCount < 1) {
            StopBall();
            progress->FireFailRun();
        } else ResetBall();
    }
    SyncHeartUI();
}

void JessmorLevel_Ball::StopBall() {
    light->enabled(false);
    meshRenderer->enabled(false);
    rb->velocity({});
    rb->constraints(Freeze::All);
}

void JessmorLevel_Ball::ResetBall() {
    if (trail) trail->object->SetActive(false);
    outTimer = firedTimer = 0;
    passed = failed = fired = canUp = false;
    transform->SetPlace(GetComponentInParent<JessmorTrelmLevel>()->curPart()->tee(), {});
    rb->velocity({});
    rb->angularVelocity({});
    SetState(BallState::Normal);
    StartRoutine(ShowTrailLater());
}

Routine JessmorLevel_Ball::ShowTrailLater() {
    co_await Seconds(0.25f);
    PlayPreset(*this, HapticType::LightImpact);
    if (trail) trail->object->SetActive(true);
}

void JessmorLevel_Ball::ResetLife() {
    lifeCount = GetMgr<ConfigMgr>()->heartSize;
    SyncHeartUI();
}

void JessmorLevel_Ball::SyncHeartUI() {
    for (int i = 0; i < hearts.count(); ++i) hearts[i]->object->SetActive(i < lifeCount);
}

}
