#include "minigames/games/aim_and_shoot/ithravel3d/Props.h"
#include "engine/animation/tween.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"

using namespace engine;

DESCRIBE(Ithravel3D::Ithravel3DBoom, Component) { STATE(IsBoom) }
DESCRIBE(Ithravel3D::Ithravel3DBomb, Component) {
    FIELDS(m_particleSystem, BombObj, m_Ithravel3DBoom)
    STATE(isBomb, isFreezeNone)
    METHODS(Delay)
}
DESCRIBE(Ithravel3D::Ithravel3DSpikes, Component) {}
DESCRIBE(Ithravel3D::Ithravel3DBrick, Component) { FIELDS(m_IsHorizontallMove) }
DESCRIBE(Ithravel3D::Ithravel3DBrickCDR, Component) { FIELDS(IsNonFollow, IsMoveL12) }
DESCRIBE(Ithravel3D::Ithravel3DCSD, Component) { FIELDS(material, CSDTrs, Force, isLeft) }
DESCRIBE(Ithravel3D::Ithravel3DFan, Component) { FIELDS(m_LayerMask, UpPower, LeftPower, RightPower, IsRight) }
DESCRIBE(Ithravel3D::Ithravel3DTrampoline, Component) { FIELDS(TTransform, m_LayerMask) }
DESCRIBE(Ithravel3D::Ithravel3DCannonBall, Component) { FIELDS(m_LayerMask, m_ParticleSystem) }
DESCRIBE(Ithravel3D::Ithravel3DFort, Component) { FIELDS(m_CannonBall, m_Transforms, m_FortParticle, m_BallParticle, m_ExplodeTime) }
DESCRIBE(Ithravel3D::Ithravel3DShow, Component) {}

namespace Ithravel3D {

constexpr float FortInterval = 2.5f, BrickTime = 5;

static bool InMask(int mask, Ref<SceneObject> o) { return mask >> o->layer & 1; }
static bool IsCharacter(Ref<SceneObject> o) { return o->tag == EnemyTag || o->tag == HostageTag; }

static void Kill(Ref<Collider2D> victim, Ref<Transform> prop, bool sinks) {
    if (IsCharacter(victim->object)) victim->GetComponent<Character>()->Dead(victim->bounds().ClosestPoint(prop->position()), sinks);
}
static void Shove(Ref<Collider2D> collider, Vector2 force) {
    if (auto body = collider->attachedBody()) body->AddForce(force);
}
static void PlayAt(Ref<ParticleSystem> effect, Vector3 place) {
    effect->transform->position(place);
    effect->Play();
}

// ---- what kills ----------------------------------------------------------------------------------------------------------------

void Ithravel3DBoom::OnTriggerStay2D(Ref<Collider2D> other) {
    if (IsBoom && !Manager()->IsGameEnd) Kill(other, transform, false);
}

void Ithravel3DBomb::Start() {
    Tweens::ScaleTo(BombObj->transform, 0.9f, 0.2f).SetLoops(-1, LoopKind::Yoyo);
    rb = GetComponent<RigidBody2D>();
    rb->constraints(Freeze::PositionX | Freeze::PositionY | Freeze::RotationZ);
    Manager()->AddEventListener("RBFreezeNone", {this, &Ithravel3DBomb::RBFreezeNone});
}

void Ithravel3DBomb::RBFreezeNone() {
    if (!std::exchange(isFreezeNone, true) && !isBomb) rb->constraints(Freeze::None);
}

void Ithravel3DBomb::OnCollisionEnter2D(const Collision2D& hit) {
    if (!IsCharacter(hit.object) || std::exchange(isBomb, true)) return;
    Tweens::KillTarget(transform);
    BombObj->SetActive(false);
    rb->velocity({});
    rb->isKinematic(true);
    rb->constraints(Freeze::RotationZ);
    m_particleSystem->transform->eulerAngles({-90, 0, 0});
    m_particleSystem->Play();
    m_Ithravel3DBoom->IsBoom = true;
    CallLater("Delay", 0.3f);
}

void Ithravel3DBomb::Delay() {
    m_particleSystem->transform->SetParent(transform->parent());  // it burns on, and ends itself
    Destroy(object);
}

void Ithravel3DSpikes::OnTriggerEnter2D(Ref<Collider2D> other) { Kill(other, transform, true); }

void Ithravel3DCannonBall::OnCollisionEnter2D(const Collision2D& hit) {
    if (!InMask(m_LayerMask, hit.object)) return;
    if (m_ParticleSystem) PlayAt(m_ParticleSystem, hit.collider->bounds().ClosestPoint(transform->position()));
    object->SetActive(false);
}

void Ithravel3DFort::Start() { Manager()->IsMeltFail = true; }

void Ithravel3DFort::Update() {
    if ((m_Time += Time::frameTime()) < FortInterval) return;
    m_Time = 0;
    if (!CloneBall) {
        CloneBall = Instantiate(m_CannonBall, transform);
        CloneBall->GetComponent<Ithravel3DCannonBall>()->GetParticleSystem(m_BallParticle);
    }
    Tweens::KillTarget(CloneBall->transform);  // the end of the flight before would burst it
    CloneBall->transform->position(m_CannonBall->transform->position());
    CloneBall->SetActive(true);
    m_FortParticle->Play();
    List<Vector3> path;
    for (auto& point : m_Transforms) path.Add(point->position());
    Tweens::PathTo(CloneBall->transform, path, m_ExplodeTime).OnComplete({this, &Ithravel3DFort::Land});
}

void Ithravel3DFort::Land() {
    if (!CloneBall->activeSelf()) return;
    CloneBall->SetActive(false);
    PlayAt(m_BallParticle, m_Transforms.Last()->position());
}

// ---- what moves things ---------------------------------------------------------------------------------------------------------

void Ithravel3DBrick::Start() {
    m_Point01 = transform->child(0);
    m_Point02 = transform->child(1);
    if (m_IsHorizontallMove) DoMoveLate();
}

void Ithravel3DBrick::DoMoveLate() {
    Vector3 end = m_Point02->position();
    transform->position(m_Point01->position());
    Tweens::MoveTo(transform, end, BrickTime).SetLoops(-1, LoopKind::Yoyo);
}

bool Ithravel3DBrickCDR::Carries(const Collision2D& hit) const {
    return !IsNonFollow && hit.object && (hit.object->layer == PieceLayer || (IsMoveL12 && hit.object->layer == CharacterLayer));
}
void Ithravel3DBrickCDR::OnCollisionStay2D(const Collision2D& hit) {
    if (Carries(hit) && hit.transform->parent() != transform) hit.transform->SetParent(transform);
}
void Ithravel3DBrickCDR::OnCollisionExit2D(const Collision2D& hit) {
    if (Carries(hit) && Manager()) hit.transform->SetParent(Manager()->transform);
}

void Ithravel3DCSD::Start() {
    material->mainTextureOffset({});
    if (!isLeft) CSDTrs->Rotate({0, 0, 180});
}
void Ithravel3DCSD::Update() { material->mainTextureOffset(material->mainTextureOffset() - Vector2::one * (Time::frameTime() * 0.1f)); }
void Ithravel3DCSD::OnTriggerStay2D(Ref<Collider2D> other) { Shove(other, {isLeft ? -Force : Force, 0}); }

void Ithravel3DFan::OnTriggerStay2D(Ref<Collider2D> other) {
    if (InMask(m_LayerMask, other->object)) Shove(other, {float(IsRight ? RightPower : -LeftPower), float(UpPower)});
}

void Ithravel3DTrampoline::OnCollisionExit2D(const Collision2D& hit) {
    if (!hit.body || !InMask(m_LayerMask, hit.object) || hit.body->velocity().length() < 1) return;
    Tweens::KillTarget(TTransform);
    Tweens::ScaleTo(TTransform, {1.1f, 1.2f, 1}, 0.1f).SetEase(Ease::OutBounce).OnComplete([pad = TTransform] {
        Tweens::ScaleTo(pad, 1, 0.1f);
    });
}

void Ithravel3DShow::Start() { Manager()->AddEventListener("HideHelpObj", {this, &Ithravel3DShow::HideTheObj}); }
void Ithravel3DShow::HideTheObj() {
    object->SetActive(false);
    Manager()->TipText->object->SetActive(false);
}

}
