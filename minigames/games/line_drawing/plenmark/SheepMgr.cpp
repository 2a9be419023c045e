/*
 * Moves the sheep at a fixed speed and judges by its contacts whether it gets home or drops. The
 * collision handlers record what it touched last and where it last left something, and a new
 * contact compares heights with that place. Both outcomes go through End, which tells the
 * listeners once until Restart. Start must have run before StartMove or Restart, as it fetches the
 * animator, the body and the starting place.
 */
#include "minigames/games/line_drawing/plenmark/SheepMgr.h"

using namespace engine;

DESCRIBE(Plenmark::CompleteState) { VALUES(Default, Fail, Succ) }
DESCRIBE(Plenmark::SheepMgr, Component) {
    FIELDS(Sheep)
    STATE(_startMove, _speed, _state, _collider, _exitCollider, _colliderExitPos, _bornPos, _evtOver)
    METHODS(AddEvtOverListener, StartMove, Succ, Fail, Restart)
}
DESCRIBE(Plenmark::SheepDesMgr, Component) { FIELDS(Sheep) }

namespace Plenmark {

constexpr float DeepestStep = 0.3f;

void SheepMgr::Start() {
    animator_ = Sheep->GetComponentInChildren<Animator>();
    body_ = GetComponent<RigidBody2D>();
    _bornPos = transform->position();
}

void SheepMgr::StartMove(float speed) {
    _speed = {speed, 0};
    _startMove = true;
    animator_->SetTrigger("Run");
}

void SheepMgr::FixedUpdate() {
    // This replaces the vertical velocity with 0 too, so gravity can't build up speed while the
    // sheep runs.
    if (_startMove) body_->velocity(_speed);
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

void SheepMgr::End(CompleteState state) {
    // The first outcome stands; later contacts can't turn it round or tell the listeners twice.
    if (_state != CompleteState::Default) return;
    _state = state;
    _speed = {};
    _startMove = false;
    animator_->SetTrigger(state == CompleteState::Fail ? "TurnOver" : "Idle");
    _evtOver(state == CompleteState::Succ);
}
void SheepMgr::Succ() { End(CompleteState::Succ); }
void SheepMgr::Fail() { End(CompleteState::Fail); }

void SheepMgr::Restart() {
    _startMove = false;
    _state = CompleteState::Default;
    _speed = {};
    _exitCollider = nullptr;  // its way back is no drop
    body_->velocity({});
    transform->position(_bornPos);
    animator_->SetTrigger("Idle");
}

// ---- what it touches -----------------------------------------------------------------------------------------------------------

void SheepMgr::OnTriggerStay2D(Ref<Collider2D> other) {
    if (_collider && other->name() == "SheepDes" && _collider->name() == "ground") Succ();
    // Here the sheep only halts. The state stays open, so it can still succeed or fail afterwards.
    if (other->name() == "Brink" && _startMove) {
        _startMove = false;
        body_->velocity({});
    }
}

bool SheepMgr::OnPiece() const { return _collider && _collider->object->layer == LayerByName("L12"); }
void SheepMgr::Leave(Ref<Collider2D> collider) {
    _exitCollider = collider;
    _colliderExitPos = transform->position();
}

void SheepMgr::OnCollisionStay2D(const Collision2D& hit) {
    // On a piece the recorded place moves along with the sheep, so a drop is measured from its
    // latest contact there and not from where it stepped on.
    if (OnPiece()) Leave(hit.collider);
}
void SheepMgr::OnCollisionExit2D(const Collision2D& hit) {
    Leave(hit.collider);
    if (hit.collider != _collider) return;
    List<Ref<Collider2D>> others;  // without a new contact it goes on along what it touched before
    body_->GetContacts(others);
    for (auto& other : others)
        if (other != hit.collider) _collider = other;
}

void SheepMgr::OnCollisionEnter2D(const Collision2D& hit) {
    // The first contact after Start or Restart has nothing to compare with and can't fail. Later,
    // leaving at height 1.0 and touching at 0.8 is fine, while 0.65 is a step of 0.35 and fails; a
    // rise counts the same. Coming back to the same piece isn't judged.
    if (_exitCollider) {
        if (hit.collider->object == _exitCollider->object && OnPiece()) LogInfo("no change");
        else if (std::fabs(_colliderExitPos.y - transform->position().y) >= DeepestStep) Fail();
    }
    _collider = hit.collider;
}

}
