#include "minigames/games/line_drawing/hollivard/Animals.h"
#include "engine/draw/renderer.h"

using namespace engine;

DESCRIBE(Hollivard::BaseAnimal, Component) {
    FIELDS(Speed)
    STATE(StartPos, mRig, isDead, mSpine)
    METHODS(ReSet, Dead, checkBeContain)
}
DESCRIBE(Hollivard::DefenseAnimal, Hollivard::BaseAnimal) { STATE(hasbeChoose) }
DESCRIBE(Hollivard::AttackAnimal, Hollivard::BaseAnimal) {
    STATE(canAtttack, mDefense)
    METHODS(CanAttack, IsAttacking)
}

namespace Hollivard {

// ---- all animals -------------------------------------------------------------------------------------------------------------------

void BaseAnimal::Start() {
    Resettable::Start();
    StartPos = transform->position();
    mRig = GetComponent<RigidBody2D>();
    mRig->velocity({});
    if (auto spine = transform->Find("Spine")) mSpine = spine->GetComponent<SkeletonPlayer>();
}

void BaseAnimal::OnUpdate() {
    constexpr float Still = 0.2f;  // of the speed's square
    if (isDead || !mSpine) return;
    mSpine->enabled(true);
    mSpine->loop = true;
    mSpine->animationName = mRig->velocity().lengthSquared() <= Still ? "idle" : "walk";
}

void BaseAnimal::Appear(bool on) {
    isDead = !on;
    if (mSpine) mSpine->GetComponent<MeshRenderer>()->enabled(on);
    GetComponent<Collider2D>()->enabled(on);
    mRig->simulated(on);
}

void BaseAnimal::Dead() {
    if (!isDead) Appear(false);
}

void BaseAnimal::ReSet() {
    Appear(true);
    mRig->velocity({});
    transform->position(StartPos);
}

bool BaseAnimal::checkBeContain() const {
    const float reach = GetComponent<CircleCollider2D>()->radius() + 0.05f;
    const int rope = LayerMask({GameLayer::Line});
    for (Vector2 way : {Vector2(0, 1), {1, 0}, {-1, 0}, {0, -1}, {1, 1}, {1, -1}, {-1, -1}, {-1, 1}})
        if (!Physics2D::BoxCast(transform->position(), {0.1f, 0.1f}, 0, way, reach, rope)) return false;
    return true;
}

void DefenseAnimal::ReSet() {
    BaseAnimal::ReSet();
    hasbeChoose = false;
}

// ---- hunters -----------------------------------------------------------------------------------------------------------------------

void AttackAnimal::OnUpdate() {
    BaseAnimal::OnUpdate();
    if (!canAtttack) return;
    if (mDefense && !mDefense->isDead)
        mRig->velocity(Vector2(mDefense->transform->position() - transform->position()).normalized() * Speed);
    else if (HollivardEnter::Instance()->curLevelEnter()->mState != GameState::Over) FindDefense();
}

void AttackAnimal::FindDefense() {
    constexpr float Sight = 5;
    const int seen = LayerMask({GameLayer::Defense, GameLayer::Line});
    const Vector2 here = transform->position();
    Ref<DefenseAnimal> nearest;
    float least = Infinity;
    for (auto& defense : HollivardEnter::Instance()->gameObj->GetComponentsInChildren<DefenseAnimal>()) {
        auto hit = Physics2D::BoxCast(here, {0.4f, 0.4f}, 0, Vector2(defense->transform->position()) - here, Sight, seen);
        auto candidate = hit ? hit.object->GetComponent<DefenseAnimal>() : nullptr;
        if (!candidate || candidate->hasbeChoose) continue;
        const float distance = Vector2::Distance(here, candidate->transform->position());
        if (distance < least) {
            nearest = candidate;
            least = distance;
        }
    }
    if (!nearest) return;
    mDefense = nearest;
    mDefense->hasbeChoose = true;
}

void AttackAnimal::OnCollisionStay2D(const Collision2D& c) {
    auto victim = c.object->GetComponent<DefenseAnimal>();
    if (!canAtttack || !victim || victim->isDead) return;
    if (victim != mDefense) {
        LogInfo("吃了其他的");
        if (mDefense) mDefense->hasbeChoose = false;
    }
    const Vector2 between = (transform->position() + victim->transform->position()) / 2;
    HollivardEnter::Instance()->curLevelEnter()->createSmoke(between);
    victim->Dead();
    Dead();
}

void AttackAnimal::Dead() {
    BaseAnimal::Dead();
    Calm();
}
void AttackAnimal::ReSet() {
    BaseAnimal::ReSet();
    Calm();
}
void AttackAnimal::Calm() {
    mDefense = nullptr;
    canAtttack = false;
}

}
