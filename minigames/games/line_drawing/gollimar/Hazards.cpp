#include "minigames/games/line_drawing/gollimar/Hazards.h"
#include "minigames/games/line_drawing/gollimar/GameController.h"

DESCRIBE(GollimarGame::BombView, engine::Component) {
    FIELDS(_particles, _invisibleObjects, _InvolvementRadius)
    STATE(callbackHit, _IsBoom)
    VIEWS(IsBoom)
    METHODS(Boom, OnHitPlayer)
}
DESCRIBE(GollimarGame::SimpleTrapView, engine::Component) {
    FIELDS(_particles)
    STATE(callbackHit, IsHit)
    METHODS(Hit, OnHitPlayer)
}
DESCRIBE(GollimarGame::PinView, engine::Component) {
    FIELDS(_IsCutter, _NeedCheckInvolved, _needCutRope)
    VIEWS(IsCutter, NeedCheckInvolved, NeedCutRope)
    METHODS(Cutter, CheckInvolvedRope)
}

namespace GollimarGame {

constexpr float BlastForce = 400, TrapRadius = 7;

static void CallOnce(Callback<void()>& callback) { std::exchange(callback, {}).Try(); }

static void Throw(Vector3 from, float radius, void (FigureView::*how)(float, Vector3, float)) {
    for (auto& c : Physics::OverlapSphere(from, radius))
        if (auto figure = c->GetComponent<FigureView>()) (figure.get()->*how)(BlastForce, from, radius);
}

static void Explode(const List<Ref<ParticleSystem>>& effects) {
    if (!effects.empty() && !effects[0]->isPlaying()) effects[0]->Play();
    PlayCue("gollimarBoom");
}

void BombView::OnCollisionEnter(const Collision& other) {
    LogInfo("OnCollisionEnter = " + other.object->name());
    if (!other.object->GetComponent<FigureView>()) return;
    Boom();
    OnHitPlayer();
}
void BombView::Boom() {
    _IsBoom = false;
    _invisibleObjects[0]->SetActive(false);
    Throw(transform->position(), _InvolvementRadius, &FigureView::Boom);
    Explode(_particles);
}
void BombView::OnHitPlayer() { CallOnce(callbackHit); }

void SimpleTrapView::OnCollisionEnter(const Collision& other) {
    if (other.object->GetComponent<PlayerPositionView>()) OnHitPlayer();
}
void SimpleTrapView::Hit() {
    IsHit = false;
    Throw(transform->position(), TrapRadius, &FigureView::Hit);
    Explode(_particles);
}
void SimpleTrapView::OnHitPlayer() { CallOnce(callbackHit); }

}
