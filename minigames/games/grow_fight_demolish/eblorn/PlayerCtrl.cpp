#include "minigames/games/grow_fight_demolish/eblorn/PlayerCtrl.h"
#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "minigames/games/grow_fight_demolish/eblorn/Props.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

DESCRIBE(Eblorn::PlayerCtrl, engine::Component) {
    FIELDS(ropes, smile, normal, panic, win, fail, smileColor, normalColor, panicColor, head, changeLength, limbs)
    STATE(ctrlingLimb)
    STATIC_ALIAS(instance, Instance)
    METHODS(GameOver)
}
DESCRIBE(Eblorn::LimbsCtrl, engine::Component) {
    FIELDS(oriLimb, lockLimb, isExtendZhuanzi)
    STATE(rig, OPA, prop, oriScale, movePos, colRadius, timer, isDraging)
    VIEWS(CanDrag)
    METHODS(PutDown, RayCheckBoundary)
}
DESCRIBE(Eblorn::LimbsTrigger, engine::Component) {
    FIELDS(isExtended, isExtendZhuanzi)
    STATE(limb, player, catchBoundary, boundaryOffset)
    METHODS(CheckBoundary, CheckIK, HoldProp)
}

namespace Eblorn {

constexpr float DraggedScale = 1.3f, ReleasedRadius = 0.5f, TopSpeed = 10;
constexpr float Arrived = 0.05f, TearOff = 0.3f;  // distances to the finger: in the air, and on a surface
constexpr float RampInAir = 10, RampOnSurface = 2;
constexpr float Nearby = 0.06f;  // of the screen's width: a finger so near a limb means it

Routine IgnoreCollision(Ref<Collider> a, Ref<Collider> b, float resumeTime) {
    Physics::IgnoreCollision(a, b);
    co_await Seconds(resumeTime);
    if (a && b) Physics::IgnoreCollision(a, b, false);
}

// ---- the figure ----------------------------------------------------------------------------------------------------------------------

void PlayerCtrl::Update() {
    if (!GameManager::Instance->gaming) return;
    FollowFinger();
    float longest = 0;
    for (auto& rope : ropes) longest = std::max(longest, rope->currentLength());
    auto [calm, afraid, torn] = changeLength;
    if (longest < calm) ShowFace(smile, smileColor);
    else if (longest <= afraid) ShowFace(normal, Color::Lerp(smileColor, normalColor, InverseLerp(calm, afraid, longest)));
    else ShowFace(panic, Color::Lerp(normalColor, panicColor, InverseLerp(afraid, torn, longest)));
    if (longest <= torn) return;
    for (auto& rope : ropes) {
        rope->Tear(0);
        rope->RebuildConstraintsFromElements();
    }
    EblornEnter::Instance()->Fail();
}

Ref<LimbsCtrl> PlayerCtrl::LimbAt(Vector2 finger) const {
    const auto camera = Camera::main();
    if (auto hit = Physics::Raycast(camera->ScreenPointToRay(finger), 100, LayerMask({LayerManager::Limb})))
        return hit.collider->GetComponentInParent<LimbsCtrl>();
    Ref<LimbsCtrl> nearest;
    float least = Nearby * float(Screen::width);
    for (auto& limb : limbs)
        if (const float d = Vector2::Distance(camera->WorldToScreenPoint(limb->transform->position()), finger);
            d < least && limb->CanDrag()) {
            nearest = limb;
            least = d;
        }
    return nearest;
}

void PlayerCtrl::FollowFinger() {
    if (auto press = Input::HearPress())
        if (auto limb = LimbAt(*press)) {
            ctrlingLimb = limb;
            limb->OnPointerDown();
        }
    if (!ctrlingLimb) return;
    if (Input::ButtonHeld()) ctrlingLimb->OnDrag();
    else std::exchange(ctrlingLimb, nullptr)->OnPointerUp();
}

void PlayerCtrl::ShowFace(Ref<Material> face, Color color) {
    auto renderer = head->GetComponent<MeshRenderer>();
    if (std::exchange(face_, face) != face) renderer->material(face);
    renderer->material()->color(color);
}

void PlayerCtrl::GameOver() {
    head->GetComponent<RigidBody>()->isKinematic(true);
    for (auto& limb : limbs) limb->rig->isKinematic(true);
}

List<Ref<LimbsCtrl>> PlayerCtrl::AnchoredLimbs() const {
    auto anchored = limbs;
    std::erase_if(anchored, [](auto& limb) { return !limb->rig->isKinematic(); });
    return anchored;
}

// ---- a limb --------------------------------------------------------------------------------------------------------------------------

void LimbsCtrl::Awake() {
    rig = GetComponent<RigidBody>();
    oriScale = transform->localScale();
    colRadius = GetComponent<SphereCollider>()->radius();
    CanDrag(true);
    for (auto& a : transform->parent()->Find(name() + "Rope")->GetComponentsInChildren<RopeAttachment>())
        if (a->target == transform) OPA = a;
    OPA->attachmentType = RopeAttachmentType::Dynamic;
}

void LimbsCtrl::CanDrag(bool v) {
    canDrag_ = v;
    GetComponent<MeshRenderer>()->material(v ? oriLimb : lockLimb);
}

Ref<LimbsTrigger> LimbsCtrl::Sensor() const { return GetComponentInChildren<LimbsTrigger>(); }

void LimbsCtrl::AimAtFinger() {
    auto camera = Camera::main();
    Vector2 finger = Input::pointerPosition();
    float z = transform->position().z;
    movePos = camera->ScreenToWorldPoint({finger, z - camera->transform->position().z});
    movePos.z = z;
}

void LimbsCtrl::OnPointerDown() {
    if (!Obeys()) return;
    GetComponent<SphereCollider>()->radius(colRadius);
    transform->localScale(oriScale * DraggedScale);
    isDraging = true;
    OPA->attachmentType = RopeAttachmentType::Static;
    AimAtFinger();
}

void LimbsCtrl::OnDrag() {
    if (!Obeys() || !isDraging) return;
    rig->isKinematic(false);
    rig->useGravity(false);
    AimAtFinger();
}

void LimbsCtrl::Update() {
    if (!isDraging) return;
    Vector3 way = movePos - transform->position();
    bool holds = bool(Sensor()->catchBoundary);
    if (way.length() < Arrived) timer = 0;
    if (way.length() < Arrived || (holds && way.length() <= TearOff)) return rig->velocity({});
    timer += Time::frameTime() * (holds ? RampOnSurface : RampInAir);
    const float speed = std::min(Lerp(0, TopSpeed, timer), way.length() / Time::fixedStep());  // never past the finger: it would tremble
    rig->velocity(way.normalized() * speed);
}

// Also of a limb that was locked under the finger, which would else be dragged for ever.
void LimbsCtrl::OnPointerUp() {
    if (!GameManager::Instance->gaming || !std::exchange(isDraging, false)) return;
    transform->localScale(oriScale);
    OPA->attachmentType = RopeAttachmentType::Dynamic;
    rig->useGravity(true);
    Sensor()->catchBoundary = nullptr;
    Sensor()->CheckBoundary();
    GetComponent<SphereCollider>()->radius(ReleasedRadius);
    if (rig->isKinematic()) AudioManager::Instance->PlayEffectAC("Hold", true);
    else if (prop) PutDown();
}

void LimbsCtrl::PutDown() {
    StartRoutine(IgnoreCollision(prop->GetComponent<Collider>(), GetComponent<Collider>(), 1));
    std::exchange(prop, nullptr)->PutDown();
}

Vector3 LimbsCtrl::RayCheckBoundary(Vector3 destination) const {
    return Physics::Raycast(transform->position(), destination - transform->position(), 10, LayerMask({LayerManager::Boundary})).point;
}

// ---- its sensor ----------------------------------------------------------------------------------------------------------------------

void LimbsTrigger::Awake() {
    limb = GetComponentInParent<LimbsCtrl>();
    player = GetComponentInParent<PlayerCtrl>();
}

void LimbsTrigger::Start() {
    if (!isExtended) CheckBoundary();
}

void LimbsTrigger::Update() {
    if (catchBoundary && !limb->isDraging) limb->transform->position(catchBoundary->transform->position() - boundaryOffset);
}

void LimbsTrigger::NoteOffset() {
    if (catchBoundary) boundaryOffset = catchBoundary->transform->position() - transform->position();
}

void LimbsTrigger::CheckBoundary() {
    float radius = GetComponent<SphereCollider>()->radius() * limb->transform->localScale().x;
    auto surfaces = Physics::OverlapSphere(transform->position(), radius, LayerMask({LayerManager::Boundary}));
    limb->rig->isKinematic(!surfaces.empty());
    if (surfaces.empty()) catchBoundary = nullptr;
    else if (!catchBoundary) {
        catchBoundary = surfaces[0]->object;
        NoteOffset();
    }
    if (!isExtended) CheckIK();
}

void LimbsTrigger::CheckIK() {
    auto anchored = player->AnchoredLimbs();
    if (anchored.count() == 1) anchored[0]->CanDrag(false);
    else if (anchored.count() > 1)
        for (auto& each : player->limbs) each->CanDrag(true);
}

void LimbsTrigger::Catch(Ref<Collider> surface) {
    limb->transform->position((transform->position() + surface->ClosestPoint(limb->transform->position())) / 2);
    catchBoundary = surface->object;
}

void LimbsTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (limb->isDraging && !limb->prop && OnLayer(other, LayerManager::Prop)) HoldProp(other->GetComponent<Prop>());
    if (!OnLayer(other, LayerManager::Boundary)) return;
    if (limb->isDraging && !catchBoundary) Catch(other);
    if (!catchBoundary) return;
    Catch(other);
    CheckBoundary();
    NoteOffset();
}

void LimbsTrigger::OnTriggerStay(Ref<Collider> other) {
    if (limb->isDraging && OnLayer(other, LayerManager::Boundary)) NoteOffset();
}

void LimbsTrigger::OnTriggerExit(Ref<Collider> other) {
    if (limb->isDraging && OnLayer(other, LayerManager::Boundary)) catchBoundary = nullptr;
}

void LimbsTrigger::HoldProp(Ref<Prop> prop) {
    if (!prop || prop->inHand) return;
    limb->prop = prop;
    prop->HoldProp(transform);
}

}
