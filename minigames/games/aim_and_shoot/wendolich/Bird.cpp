#include "minigames/games/aim_and_shoot/wendolich/Bird.h"
#include "engine/animation/animator.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"
#include "minigames/host/components/Music.h"

using namespace engine;

DESCRIBE(Wendolich::Stick, Component) {
    FIELDS(lr_l, lr_r, lr_tipL, lr_tipR, tipObj, ropeNode, ropeTipNode, leftPos, rightPos, connectPos, startPos)
}
DESCRIBE(Wendolich::Struck, Component) {
    STATE(isCollision)
    METHODS(CancelCollision)
}
DESCRIBE(Wendolich::Bird, Wendolich::Struck) {
    FIELDS(MaxDist, smooth, dragAudio, FlyAudio, blockBottomHitAudio, dieObj)
    STATE(CanMove, IsClick, isFly, flying, isSkill, isCamFollow)
    METHODS(ShowSkill, Fly, Die)
}
DESCRIBE(Wendolich::Bomb, Wendolich::Bird) { FIELDS(bombForce, range, boomAudio, explodeObj) }

namespace Wendolich {

using tq::MiniGameBase::MiniVibration;

constexpr int TapHintLevel = 33;

void Stick::Start() {
    for (auto band : {lr_l, lr_r, lr_tipL, lr_tipR}) band->widthMultiplier = 0.05f * transform->localScale().x;
}

void Stick::ResetLine() {
    ropeNode->SetPlace(startPos->position(), Quaternion::identity);
    DrawBands(ropeNode, lr_l, lr_r);
}

void Stick::Pull(Ref<Transform> pouch, Ref<LineRenderer> left, Ref<LineRenderer> right, Vector3 target) {
    pouch->eulerAngles({0, 0, Vector2::SignedAngle(Vector2::up, rightPos->position() - target)});
    pouch->position(target - pouch->up() * (0.4f * left->transform->localScale().x));
    DrawBands(pouch, left, right);
}

void Stick::DrawBands(Ref<Transform> pouch, Ref<LineRenderer> left, Ref<LineRenderer> right) {
    left->positions = {leftPos->position(), pouch->position()};
    right->positions = {rightPos->position(), pouch->position()};
}

bool Struck::Feels(const Collision2D& hit, float aboveSpeed) {
    if (isCollision || hit.relativeVelocity.length() <= aboveSpeed) return false;
    CallLater("CancelCollision", 1);
    return isCollision = true;
}

void Struck::Freeze(Ref<RigidBody2D> body) {
    body->velocity({});
    body->isKinematic(true);
    body->freezeRotation(true);
}

// ---- in the sling --------------------------------------------------------------------------------------------------------------

void Bird::Awake() {
    sp = GetComponent<SpringJoint2D>();
    rg = GetComponent<RigidBody2D>();
    coll = GetComponent<CircleCollider2D>();
    sr = GetComponentInChildren<SpriteRenderer>();
}

void Bird::OnEnable() {
    Level()->pause.Add({this, &Bird::OnPause});
    Level()->cancelCamFollow.Add({this, &Bird::OnCancelCamFollow});
}
void Bird::OnDisable() {
    if (!Level()) return;
    Level()->pause.Remove({this, &Bird::OnPause});
    Level()->cancelCamFollow.Remove({this, &Bird::OnCancelCamFollow});
}

void Bird::Start() {
    collSize = coll->radius();
    coll->radius(1);
    stick = Level()->stick;
    rg->velocity({});
    rg->freezeRotation(true);
    rg->isKinematic(false);
    sp->connectedAnchor(stick->connectPos->position());
}

bool Bird::Movable() const { return CanMove && object->tag == TagConfig::bulletTag; }

void Bird::OnMouseDown() {
    if (!Movable()) return;
    IsClick = true;
    rg->isKinematic(true);
    auto level = Level();
    level->HideGuideAnimation();
    level->ShowGuildFinger();
    MainPanel::Instance->dragTip->object->SetActive(false);
    level->StopCamera();
    level->Zoom(2.5f);
    level->MoveCamera(0, 0.5f);
}

void Bird::OnMouseDrag() {
    if (!Movable()) return;
    if (!IsClick) OnMouseDown();  // it was pressed while the camera drove
    if (transform->position().x - stick->startPos->position().x > 1) Level()->ShowBanLeftShoot();
    else Level()->HideBanLeftShoot();
    if (!std::exchange(isDrag, true)) Play(dragAudio);
}

void Bird::OnMouseUp() {
    if (!Movable() || !IsClick) return;
    IsClick = CanMove = isDrag = false;
    rg->isKinematic(false);
    coll->radius(collSize);
    CallLater("Fly", 0.1f);
    auto level = Level();
    level->SetLastTrail(transform->position());
    level->HideGuildFinger();
    level->StopCamera();
    MiniVibration::PlayConstant(0.1f, 0.3f, 0.3f);
    level->Zoom(1);
}

void Bird::Update() {
    if (IsClick) {
        Vector3 anchor = stick->connectPos->position();
        transform->position(anchor + Vector3::ClampLength(Level()->PointerSeenBy(Level()->m_camera) - anchor, MaxDist));
    }
    if (isFly && !isSkill && Input::ButtonDown() && !IsPointerOverUI()) ShowSkill();
}
void Bird::LateUpdate() {
    if (!isFly) stick->Line(transform->position());
    else if (isCamFollow) LeadCamera();
}

// ---- in flight -----------------------------------------------------------------------------------------------------------------

void Bird::Fly() {
    Play(FlyAudio);
    isFly = flying = true;
    sp->enabled(false);
    rg->freezeRotation(false);
    rg->AddTorque(100);
    Level()->BirdFly();
    stick->ResetLine();
}

void Bird::LeadCamera() {
    auto level = Level();
    auto camera = level->m_camera->transform;
    Vector3 eye = camera->position();
    float posX = transform->position().x;
    if (level->isCamFollowLevel) eye.x = Lerp(eye.x, Clamp(posX, 0.f, level->camLimitX), smooth * Time::frameTime());
    else if (posX < level->camCancelFollowX) eye.x = Clamp(posX, eye.x, level->camLimitX);
    else {
        isCamFollow = false;
        level->MoveCamera(level->camLimitX, 2);
    }
    camera->position(eye);
}

void Bird::OnCollisionEnter2D(const Collision2D& hit) {
    if (std::exchange(flying, false)) {
        OnFirstHit();
        StartRoutine(WendolichBehaviour::GetLevelNum() == TapHintLevel ? WaitToHint() : WaitToDie());
    }
    if (!Feels(hit, 1)) return;
    MiniVibration::PlayConstant(0.2f, 0.3f, 0.3f);
    if (hit.object->tag == TagConfig::blockBottom) Play(blockBottomHitAudio);
}

void Bird::OnTriggerEnter2D(Ref<Collider2D> zone) {
    if (zone->object->tag != TagConfig::dieTag && zone->object->tag != TagConfig::neeldleTag) return;
    GetNextBird();
    Die();
}

Routine Bird::WaitToDie() {
    co_await Seconds(3);
    GetNextBird();
    for (float t = 0; rg->velocity().length() > 0.5f && t <= 10; t += 0.5f) co_await Seconds(0.5f);
    co_await Seconds(0.5f);
    Die();
}

Routine Bird::WaitToHint() {
    while (rg->velocity().length() > 0.1f) co_await Seconds(0.5f);
    Level()->ShowGuildClickAnimation();
}

void Bird::GetNextBird() {
    if (std::exchange(isGetNextBird, true)) return;
    Level()->Zoom(0);
    Level()->NextBird();
}

void Bird::Vanish(Ref<Template> effect, Ref<Transform> parent) {
    if (object->dying()) return;
    Instantiate(effect, transform->position(), Quaternion::identity, parent);
    Destroy(object);
    Level()->CheckFinish(false);
}

void Bird::ShowSkill() {
    LogInfo("ShowSkill");
    if (Level()->isUsingClickTip) Level()->HideGuildClickAnimation();
    isSkill = true;
}

void Bird::OnPause() {
    Freeze(rg);
    IsClick = CanMove = false;
    isSkill = true;  // a bomb that went off now would put a new bird into the sling
    coll->enabled(false);
    CancelCalls();
    StopAllRoutines();
}

void Bomb::OnFirstHit() { GetComponentInChildren<Animator>()->SetTrigger("Fire"); }

void Bomb::ShowSkill() {
    Bird::ShowSkill();
    Blast(transform->position(), range, bombForce);
    GetNextBird();
    Play(boomAudio);
    Explode();
}

void Bomb::Explode() { Vanish(explodeObj, Level()->toolTransform); }

}
