#include "minigames/games/rope_and_water/lumbrisk/Hazards.h"
#include "engine/draw/particles.h"
#include "engine/physics/joint2d.h"
#include "minigames/games/rope_and_water/lumbrisk/RopeController.h"

using namespace engine;

DESCRIBE(Lumbrisk::BombCtrl, Component) {
    FIELDS(explosionRadius, punctureFx, index)
    METHODS(Explosion)
}
DESCRIBE(Lumbrisk::FanCtrl, Component) { FIELDS(blowingForce) }
DESCRIBE(Lumbrisk::FlamethrowerCtrl, Component) {}
DESCRIBE(Lumbrisk::SpikesCtrl, Component) { FIELDS(punctureFx) }
DESCRIBE(Lumbrisk::DestroyTriggerCtrl, Component) {}
DESCRIBE(Lumbrisk::ObstacleCtrl, Component) { METHODS(Blink, SetColliderStatus) }
DESCRIBE(Lumbrisk::AnchorCircleCtrl, Component) { METHODS(SetSelectStatus) }
DESCRIBE(Lumbrisk::AutoReleaseCtrl, Component) { FIELDS(delayReleaseTime) }

namespace Lumbrisk {

// Takes a ball away in a burst of its colours.
static void Pop(Ref<BallTrigger> ball, Ref<Template> punctureFx, Vector3 place, Ref<Transform> parent) {
    auto burst = PoolManager::Instance()->SpawnObject(punctureFx, place);
    burst->transform->SetParent(parent);
    auto particles = burst->GetComponentInChildren<ParticleSystem>();
    auto& colors = GameMgr::Instance()->punctureColorList;
    if (ball->selfColorIndex < colors.count()) {
        particles->startColor = colors[ball->selfColorIndex].centerColor;
        particles->startColor2 = colors[ball->selfColorIndex].outColor;
    }
    particles->Stop();
    particles->Play();
    BallFac::Instance()->ReleaseBall(ball->object);
}

// ---- the bomb ------------------------------------------------------------------------------------------------------------------

constexpr Color Lit(0.94509804f, 0, 0.078431375f);

void BombCtrl::Awake() {
    GetComponent<RigidBody2D>()->isKinematic(true);
    Hear(true, MainEventDefine::BALL_LATCH_HIDE, {this, &BombCtrl::BallLatchHide});
}

void BombCtrl::BallLatchHide(Value stage) {
    if (int(stage.number()) == index) GetComponent<RigidBody2D>()->isKinematic(false);
}

void BombCtrl::OnCollisionEnter2D(const Collision2D& hit) {
    auto ball = BallOf(hit.transform);
    if (!ball || std::exchange(m_isTrigger, true)) return;
    GetComponent<Animator>()->enabled(true);
    transform->Find("Bomb/Bomb")->GetComponent<MeshRenderer>()->material()->color(Lit);
    ball->isExplosion = true;
}

void BombCtrl::Explosion() {
    GetComponent<RigidBody2D>()->constraints(Freeze::All);
    transform->Find("Explosion")->object->SetActive(true);
    for (auto& hit : Physics2D::OverlapCircleAll(transform->position(), explosionRadius, BallLayers())) {
        auto ball = BallOf(hit);
        if (!ball) continue;
        Pop(ball, punctureFx, ball->transform->position(), transform->parent());
        MainCtxEvtManager::PubEvt(MainEventDefine::BOMB_BALL_EVENT, ball->object);
    }
}

// ---- fans and flames -----------------------------------------------------------------------------------------------------------

constexpr float BehindNozzle = 2;

List<Ref<BallTrigger>> BallWatcher::SeenBalls(float behind) const {
    const int layers = BallLayers() | LayerMask({"L15"});
    const float width = GetComponent<BoxCollider2D>()->size().x * transform->localScale().x;
    List<Ref<BallTrigger>> seen;
    for (int i = 0; i <= m_checkNum; ++i) {
        const float aside = width * (0.5f - float(i) / float(m_checkNum));
        const Vector3 from = transform->position() + transform->right() * aside - transform->up() * behind;
        for (auto& hit : Physics2D::RaycastAll(from, transform->up(), Infinity, layers)) {
            if (hit.object->GetComponent<RopeRenderer>()) break;
            if (auto ball = BallOf(hit.collider); ball && !seen.Contains(ball)) seen.Add(ball);
        }
    }
    return seen;
}

void FanCtrl::FixedUpdate() {
    for (auto& ball : SeenBalls()) ball->AddFunctionObj(object);
}

void FanCtrl::OnTriggerStay2D(Ref<Collider2D> other) {
    auto ball = BallOf(other);
    if (!ball || !ball->IsContainsFunctionObj(object)) return;
    const float angle = transform->localEulerAngles().z * DegToRad;
    other->attachedBody()->AddForce(Vector2(-std::sin(angle), std::cos(angle)) * blowingForce);
    SoundMgr::Instance()->PlayAudio(FanSound);
}

void FlamethrowerCtrl::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (auto ball = BallOf(other)) ball->AddFunctionObj(object);
}

void FlamethrowerCtrl::OnTriggerExit2D(Ref<Collider2D> other) {
    if (auto ball = BallOf(other)) ball->RemoveFunctionObj(object);
}

void FlamethrowerCtrl::Update() {
    for (auto& ball : SeenBalls(BehindNozzle)) {
        if (!ball->IsContainsFunctionObj(object)) continue;
        Instantiate(ball, BallFac::Instance()->transform)->SetBlackBall();
        BallFac::Instance()->ReleaseBall(ball->object);
        SoundMgr::Instance()->PlayAudio(BurnSound);
    }
}

// ---- pieces without a motion of their own --------------------------------------------------------------------------------------

void SpikesCtrl::OnCollisionEnter2D(const Collision2D& hit) {
    auto ball = BallOf(hit.transform);
    if (ball && Vector3::Dot(transform->up(), ball->transform->position() - transform->position()) > 0)
        Pop(ball, punctureFx, hit.contacts[0].point, transform);
}

void DestroyTriggerCtrl::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (auto ball = BallOf(other)) BallFac::Instance()->ReleaseBall(ball->object);
}

void ObstacleCtrl::Blink() {
    if (!std::exchange(m_isTrigger, true)) MainCtxEvtManager::PubEvt(MainEventDefine::COLLISION_OBSTACLE_EVENT, {});
}

void AnchorCircleCtrl::SetSelectStatus() {
    auto& looks = GetComponent<MeshRenderer>()->sharedMaterials;
    std::swap(looks[0], looks[1]);
    auto circle = GetComponent<CircleCollider2D>();
    const float thin = GameMgr::Instance()->thicknessScale / transform->localScale().x;
    const float next = m_radius.value_or(thin);
    m_radius = m_radius ? std::nullopt : std::optional(circle->radius());
    circle->radius(next);
}

void AnchorCircleCtrl::Hang(Ref<RigidBody2D> rope) {
    auto hinge = GetComponent<HingeJoint2D>();
    hinge->enabled(true);
    hinge->autoConnectedAnchor(true);
    hinge->connectedBody(rope);
}

}
