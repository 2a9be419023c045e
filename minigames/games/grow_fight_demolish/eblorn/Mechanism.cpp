#include "minigames/games/grow_fight_demolish/eblorn/Mechanism.h"
#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "minigames/games/grow_fight_demolish/eblorn/Props.h"

DESCRIBE(Eblorn::MoveWay) { VALUES(Move, Rotate) }
DESCRIBE(Eblorn::PutWay) { VALUES(Trigger, Press) }
DESCRIBE(Eblorn::Mechanism, engine::Component) {
    FIELDS(mbts, moveGo, moveWay, moveTime)
    STATE(point1, point2, oriPoint, moved, rotating, angle)
    METHODS(PutDownCheck, Move, VectorAngle)
}
DESCRIBE(Eblorn::Lock, Eblorn::Mechanism) {
    FIELDS(closeLock, openLock)
    STATE(lockPos)
}
DESCRIBE(Eblorn::MButton, engine::Component) {
    FIELDS(btn, oriMat, triggerMat, putWay)
    STATE(mechanism)
    VIEWS(PutDown)
}
DESCRIBE(Eblorn::MButtonExtend, Eblorn::MButton) { FIELDS(extendLimb) }
DESCRIBE(Eblorn::Reel::MoveAxis) { VALUES(X, Y) }
DESCRIBE(Eblorn::Reel, engine::Component) {
    FIELDS(moveWay, moveAxis, moveGo)
    STATE(center, LULimit, RDLimit, limb)
}
DESCRIBE(Eblorn::SliderWay, engine::Component) {
    FIELDS(moveGo, moveTime)
    STATE(moveCount, points)
    METHODS(AutoMove)
}
DESCRIBE(Eblorn::DamageMechanism, engine::Component) {}

namespace Eblorn {

constexpr float SwingSpeed = 30;  // degrees a second
constexpr float ButtonTime = 0.2f, ButtonTravel = -0.15f, LeverAngle = 30;
constexpr float CrankPlay = 0.5f, CrankRatio = 0.1f;  // a frame's turn that moves nothing, in degrees; what is passed on

void Mechanism::Awake() {
    point1 = transform->Find("point1")->position();
    point2 = transform->Find("point2")->position();
    oriPoint = moveGo->position();
    for (auto& button : mbts) button->mechanism = this;
}

void Mechanism::Start() { angle = Sign(VectorAngle(moveGo->position() - point1, point2 - point1)); }

void Mechanism::PutDownCheck() {
    Move(std::ranges::all_of(mbts, [](auto& button) { return button->PutDown(); }));
}

void Mechanism::Move(bool putDown) {
    moved = !putDown;
    tween.Kill();
    if (moveWay == MoveWay::Move) tween = Tweens::MoveTo(moveGo, putDown ? point2 : oriPoint, moveTime);
    else rotating = true;
}

// It never steps past its goal, from where it would go a whole turn.
void Mechanism::Update() {
    if (!rotating) return;
    float left = std::fabs(VectorAngle(moveGo->position() - point1, (moved ? oriPoint : point2) - point1));
    rotating = left >= 1;
    if (rotating) moveGo->RotateAround(point1, Vector3::forward, (moved ? angle : -angle) * std::min(SwingSpeed * Time::frameTime(), left));
}

void Lock::Awake() {
    Mechanism::Awake();
    lockPos = transform->position();
    closeLock->SetActive(true);
    openLock->SetActive(false);
}

void Lock::TryKey(Ref<SceneObject> key) {
    if (key->tag != TagManager::Key) return;
    Destroy(closeLock);
    Destroy(key);
    openLock->SetActive(true);
    AudioManager::Instance->PlayEffectAC("OpenLock", false);
    GetComponent<RopeCollider>()->enabled(false);
    GetComponent<Collider>()->enabled(false);
    Move(true);
}

// ---- buttons -------------------------------------------------------------------------------------------------------------------------

void MButton::PutDown(bool v) {
    down_ = v;
    tween_.Kill();
    if (putWay == PutWay::Press) tween_ = Tweens::LocalMoveY(btn->transform, v ? ButtonTravel : 0, ButtonTime);
    else if (v) tween_ = Tweens::LocalRotateTo(btn->transform, Quaternion::AngleAxis(LeverAngle, Vector3::forward), ButtonTime);
    for (auto& mesh : transform->parent()->GetComponentsInChildren<MeshRenderer>()) mesh->material(v ? triggerMat : oriMat);
    if (mechanism) mechanism->PutDownCheck();
}

static bool Presses(const Ref<Collider>& c) { return OnLayer(c, LayerManager::Limb) || OnLayer(c, LayerManager::Prop); }

void MButton::OnTriggerEnter(Ref<Collider> other) {
    if (!down_ && Presses(other)) PutDown(true);
}
void MButton::OnTriggerStay(Ref<Collider> other) {
    if (putWay == PutWay::Press) OnTriggerEnter(other);
}
void MButton::OnTriggerExit(Ref<Collider> other) {
    if (putWay == PutWay::Press && Presses(other)) PutDown(false);
}

// ---- cranks, sliders, hazards --------------------------------------------------------------------------------------------------------

void Reel::Awake() {
    center = transform->parent();
    LULimit = center->Find("LULimit")->position();
    RDLimit = center->Find("RDLimit")->position();
}

void Reel::OnTriggerStay(Ref<Collider> other) {
    auto sensor = other->GetComponent<LimbsTrigger>();
    if (!limb && sensor && sensor->limb->isDraging) limb = sensor;
}
void Reel::OnTriggerExit(Ref<Collider> other) {
    if (OnLayer(other, LayerManager::Limb)) limb = nullptr;
}

void Reel::Update() {
    if (!limb) return;
    Vector3 middle = center->position();
    float angle = Vector2::SignedAngle(transform->position() - middle, limb->transform->position() - middle);
    center->eulerAngles(center->eulerAngles() + Vector3::forward * angle);
    if (std::fabs(angle) <= CrankPlay) return;
    if (moveWay == MoveWay::Rotate) return moveGo->eulerAngles(moveGo->eulerAngles() + Vector3::forward * (CrankRatio * angle));
    Vector3 at = moveGo->position();
    float step = -Sign(angle) * Time::frameTime();
    if (moveAxis == MoveAxis::X) at.x = Clamp(at.x + step, LULimit.x, RDLimit.x);
    else at.y = Clamp(at.y + step, RDLimit.y, LULimit.y);
    moveGo->position(at);
}

void SliderWay::Update() {
    if (!moveGo) return;
    if (Vector3::Distance(moveGo->position(), points[moveCount]->position()) < 0.1f) moveCount = (moveCount + 1) % points.count();
    moveGo->position(Vector3::MoveTowards(moveGo->position(), points[moveCount]->position(), moveTime * Time::frameTime()));
}

void SliderWay::AutoMove(int point) {
    moveCount = point < points.count() ? point : 0;
    tween.Kill();
    tween = Tweens::MoveTo(moveGo, points[moveCount]->position(), moveTime).SetSpeedBased().SetEase(Ease::Linear);
    tween.OnComplete([self = Ref(this), next = moveCount + 1] {
        LogInfo("完成");
        if (self) self->AutoMove(next);
    });
}

void DamageMechanism::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == TagManager::Enemy) Destroy(other->object);
    if (!OnLayer(other, LayerManager::Limb) && !OnLayer(other, LayerManager::HeadAndBody)) return;
    auto sensor = other->GetComponent<LimbsTrigger>();
    auto limb = other->GetComponent<LimbsCtrl>();
    if (sensor ? !sensor->isExtendZhuanzi : limb && !limb->isExtendZhuanzi) EblornEnter::Instance()->Fail();
}
void DamageMechanism::OnCollisionEnter(const Collision& c) { DestroyEnemyOrBubble(c.object); }

}
