#include "minigames/host/luagames/kerrafin/Kerrafin.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"

DESCRIBE(tq::Kerrafin::PlayerAniCtrl, engine::Component) {
    FIELDS(rightHandObj, leftHandObj, ikActive_RightHand, ikActive_LeftHand)
    STATE(m_Animator)
    METHODS(PlayCtrl, PlaySlip, PlayRightHand, PlayLeftHand, PlayRightHandEnd, PlayLeftHandEnd, PlayHansEnd)
}
DESCRIBE(tq::Kerrafin::BossCtrl, engine::Component) { METHODS(AddForceToBoss, findInitialVelocity) }
DESCRIBE(tq::Kerrafin::BladeRoadMove, engine::Component) { FIELDS(EndPosiotn, frequency) }
DESCRIBE(tq::Kerrafin::LoadPrefab, engine::Component) { FIELDS(m_ObjPre) }
DESCRIBE(tq::Kerrafin::PersonType) { VALUES(Man, Woman, PoliceMan, PoliceWoMan, White, Player, Other) }
DESCRIBE(tq::Kerrafin::PersonAction) { VALUES(stand, walking, run, other) }
DESCRIBE(tq::Kerrafin::PersonTypeData, engine::Component) { FIELDS(personType, personAction) }

namespace tq::Kerrafin {

void PlayerAniCtrl::PlayCtrl(bool sprint, Ref<Transform> target) {
    isSprint = sprint;
    if (transform->position().x < target->position().x) {
        isHitRight = true;
        m_Animator->Play(sprint ? "SprintSlapright" : "RunSlapright", 1);
    } else {
        isHitLeft = true;
        m_Animator->Play(sprint ? "SprintSlapleft" : "RunSlapleft", 1);
    }
}

void PlayerAniCtrl::PlayRightHandEnd() {
    hitRightTime = 0;
    isHitRight = false;
}
void PlayerAniCtrl::PlayLeftHandEnd() {
    hitLeftTime = 0;
    isHitLeft = false;
}
void PlayerAniCtrl::PlayHansEnd() {
    PlayRightHandEnd();
    PlayLeftHandEnd();
    isPlayTwoHand = false;
}

void PlayerAniCtrl::FixedUpdate() {
    hitLeftTime = isHitLeft ? hitLeftTime + Time::fixedStep() : 0;
    hitRightTime = isHitRight ? hitRightTime + Time::fixedStep() : 0;
    if (!isHitRight || !isHitLeft || isPlayTwoHand || std::abs(hitLeftTime - hitRightTime) >= 0.06f) return;
    isPlayTwoHand = true;
    if (!isSprint) LogInfo("双手击打");
    m_Animator->Play(isSprint ? "SprintSlaphands" : "RunSlaphands", 1);
}

void PlayerAniCtrl::PlaySlip(Ref<Transform> target) {
    LogError("击打的名称" + target->name());
    auto away = [&](const Ref<Transform>& hand) { return std::abs(hand->position().x - target->position().x); };
    if (away(rightHandObj) < away(leftHandObj)) PlayRightHand(target);
    else PlayLeftHand(target);
}
void PlayerAniCtrl::PlayRightHand(Ref<Transform> target) {
    LogInfo("右手击打");
    Reach(rightHandObj, target, &PlayerAniCtrl::ikActive_RightHand);
}
void PlayerAniCtrl::PlayLeftHand(Ref<Transform> target) {
    LogInfo("左击打");
    Reach(leftHandObj, target, &PlayerAniCtrl::ikActive_LeftHand);
}
void PlayerAniCtrl::Reach(Ref<Transform> hand, Ref<Transform> target, bool PlayerAniCtrl::*active) {
    this->*active = true;
    Tweens::MoveTo(hand, target->position(), 0.2f).OnComplete([self = Ref(this), hand, active] {
        self.get()->*active = false;
        hand->localPosition({});
    });
}

void BossCtrl::AddForceToBoss() {
    Vector3 p = transform->position(), v = findInitialVelocity(p, p + Vector3(0, 0, 50), 5, 0);
    LogError(Format("({:.1f}, {:.1f}, {:.1f})", v.x, v.y, v.z));
    for (auto& body : GetComponentsInChildren<RigidBody>()) {
        body->isKinematic(false);
        body->AddForce(v, ForceMode::VelocityChange);
    }
}
Vector3 BossCtrl::findInitialVelocity(Vector3 start, Vector3 end, float maxHeightOffset, float rangeOffset) const {
    float g = Physics::gravity().y, peak = std::max(end.y + maxHeightOffset, start.y);
    Vector3 way(end.x - start.x, 0, end.z - start.z);
    float rise = std::sqrt(-2 * (peak - start.y) / g), fall = std::sqrt(-2 * (peak - end.y) / g);
    Vector3 velocity = way.normalized() * ((way.length() + rangeOffset) / (rise + fall));
    velocity.y = std::sqrt(-2 * g * (peak - start.y));
    return velocity;
}

void BladeRoadMove::Start() {
    Tweens::LocalMoveX(transform, EndPosiotn, frequency).OnComplete([self = Ref(this)] {
        Tweens::LocalMoveX(self->transform, -self->EndPosiotn, self->frequency).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
    });
}

void LoadPrefab::Start() {
    auto t = Instantiate(m_ObjPre, transform)->transform;
    t->localPosition({});
    t->localScale(Vector3::one);
    t->localEulerAngles({});
}

}
