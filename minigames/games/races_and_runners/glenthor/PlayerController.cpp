#include "minigames/games/races_and_runners/glenthor/PlayerController.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"
#include "minigames/games/races_and_runners/glenthor/Props.h"
#include "minigames/games/races_and_runners/glenthor/Rails.h"

using namespace engine;

DESCRIBE(Glenthor::MidFowllow, Component) {
    FIELDS(splineComputer, maxSpeed)
    STATE(follower, currentSpeed, currentlength)
    METHODS(SetMoveSpeedMult, SetMoveSpeed, GetCurrentLength)
}
DESCRIBE(Glenthor::PlayerController, Component) {
    FIELDS(GlenthorMoveXSpeedMultiplier, leftStick, rightSitck, speedupEffect, deadGray, meshList, speedtime)
    STATE(currentStickLength, bottomPoint, legPoint, stickPoint, groundLayer, silderLayer, _rigidbody, midFowllow, checkTwoSlideTime)
    STATE(isCutOff, landeffect, currentGround, xrange, animator, isOnGround, isJumping, isSlide, isDead, triggerBrokenRoad, isSpeedingUp)
    STATE(isCanCtrl, colLeft, colRight, closestPointL, closestPointR, wholeStick, triggerList, skins, iSStart, timer, isCutting, hitStone)
    METHODS(InitPlayer, PlayerQuit, PlayerDead, PlayerWin, SpeedUp, SpeedDown, HitStone, OnSliderL, OnSliderR, DoJumpToUpperRoad, StickLong)
    METHODS(CheckStickAndChangeSpeedOrCamera, ContrlCam)
}
DESCRIBE(Glenthor::AnimationEvent, StateBehaviour) {
    FIELDS(localPos, stickLocalPos, followHand)
    STATE(stick, hand, player)
}

namespace Glenthor {

constexpr float StartOnPath = 12.5f, HeavyStick = 13, LongStick = 9;

void MidFowllow::Start() {
    follower->spline = splineComputer;
    SetMoveSpeedMult(0);
    follower->SetDistance(StartOnPath);
}
void MidFowllow::SetMoveSpeedMult(float mult) {
    if (!GlenthorManager::Instance()->isQuit) SetMoveSpeed(maxSpeed * mult);
}

// ---- the runner ----------------------------------------------------------------------------------------------------------------

void PlayerController::Awake() {
    const auto figure = transform->child(0);
    bottomPoint = figure->Find("BottomPoint");
    legPoint = figure->Find("LegPoint");
    landeffect = figure->Find("Land")->GetComponent<ParticleSystem>();
    stickPoint = transform->Find("StickPoint");
    groundLayer = LayerMask({"L12"});
    silderLayer = LayerMask({"L15"});
    _rigidbody = GetComponent<RigidBody>();
    midFowllow = GetComponentInParent<MidFowllow>();
    animator = GetComponentInChildren<Animator>();
    skins = GetComponentInChildren<SkinnedMeshRenderer>();
    wholeStick = leftStick->pivot()->parent();
}

void PlayerController::InitPlayer(int level) {
    MeasureStick();
    isCanCtrl = isOnGround = true;
    speedupEffect->SetActive(false);
    iSStart = false;
    skins->sharedMesh = OfSkin(meshList, level);
}

void PlayerController::FixedUpdate() {
    if (isDead || GlenthorManager::Instance()->gameState == GameState::Ready) return;
    animator->SetBool("run", CheckGround());
    if (!_rigidbody->isKinematic()) _rigidbody->velocity({0, _rigidbody->velocity().y, 0});
    _rigidbody->angularVelocity({});
    transform->localRotation({});
    CheckAir();
    Steer();
    if (isSlide) {
        const Vector3 at = transform->localPosition();
        transform->localPosition({BetweenRails(at.x), at.y, at.z});
        if (connectSliderTimer > checkTwoSlideTime) CheckRails();
    }
    Burn();
    if (isSpeedingUp && speedUpTimer >= speedtime) SpeedUp(false);
    if (isCutOff && cutOffTimer >= 0.5f) {
        isCutOff = false;
        CentreStick();
    }
}

bool PlayerController::CheckGround() {
    if (isJumping) return isOnGround = false;
    const Vector3 down = -bottomPoint->up(), aside = transform->right() * 0.25f;
    RaycastHit hit;
    for (const Vector3 off : {Vector3(), aside, -aside})
        if (!hit) hit = Physics::Raycast(bottomPoint->position() + off, down, 0.8f, groundLayer, Triggers::Ignore);
    const auto game = GlenthorManager::Instance();
    if (!hit) {
        if (std::exchange(isOnGround, false)) {
            game->PlayWind(true);
            CheckStickAndChangeSpeedOrCamera();
        }
        return false;
    }
    currentGround = hit.collider->GetComponentInParent<Road>();
    if (currentGround) {
        xrange = currentGround->xRange;
        ContrlCam();
    }
    if (!std::exchange(isOnGround, true)) {
        landeffect->Play();
        PlaySound("land");
        game->PlayWind(false);
        triggerBrokenRoad = false;
        CheckStickAndChangeSpeedOrCamera();
    }
    return true;
}

void PlayerController::ContrlCam() {
    const std::string road = currentGround->name();
    for (auto& [kind, way] : {std::pair("Half", "Z"), {"Height", "Z"}, {"Normal", "Z"}, {"End", "Z"}, {"BendL", "L"}, {"BendR", "R"}})
        if (road.starts_with(kind)) GlenthorManager::Instance()->CamDoRotate(way);
}

// Who falls beside a road or a rail is lost.
void PlayerController::CheckAir() {
    if (isOnGround || isJumping || isDead || !iSStart) return;
    if (Physics::Raycast(bottomPoint->position(), -bottomPoint->up(), 1, groundLayer, Triggers::Ignore)) return;
    const Vector3 right = transform->right();
    const struct {
        Ref<Transform> from;
        Vector3 way;
        float length;
        int mask;
        const char* log;
    } feelers[] = {{legPoint, -right, 6, groundLayer, "左"},
                   {legPoint, right, 6, groundLayer, "右"},
                   {legPoint, transform->forward(), 5, groundLayer, "前"},
                   {stickPoint, -right, 20, silderLayer, "手左"},
                   {stickPoint, right, 20, silderLayer, "手右"}};
    for (auto& feeler : feelers) {
        const auto hit = Physics::Raycast(feeler.from->position(), feeler.way, feeler.length, feeler.mask, Triggers::Ignore);
        if (!hit) continue;
        LogInfo(feeler.log + hit.object->name());
        PlayerDead();
    }
}

// All that the finger has moved since the step before counts, however many frames that were.
void PlayerController::Steer() {
    const float finger = Input::ButtonHeld() ? Input::pointerPosition().x : NAN, before = std::exchange(finger_, finger);
    if (std::isnan(finger) || !isCanCtrl) return;
    const float way = std::isnan(before) || Input::ButtonDown() ? 0 : finger - before;
    const Vector3 at = transform->localPosition();
    float x = at.x + way * 0.04f * GlenthorMoveXSpeedMultiplier * Time::fixedStep();
    x = isOnGround ? Clamp(x, xrange.x, xrange.y) : Clamp(x, -6.f, 6.f);
    if (isSlide) x = BetweenRails(x);
    if (isJumping) x = Clamp(x, xrange.x, xrange.y);
    transform->localPosition({Lerp(at.x, x, 0.8f), at.y, at.z});
}

void PlayerController::OnCollisionEnter(const Collision& collision) {
    const auto thing = collision.collider->object;
    if (thing->tag == "tag3") {
        const auto& contact = collision.contacts[0];
        if (const auto half = contact.thisCollider->GetComponent<Stick>()) {
            half->StickShort(collision);
            MeasureStick();
            CheckStickAndChangeSpeedOrCamera();
            PlaySound("cut");
            isCutOff = true;
            cutOffTimer.Reset();
            if (const auto saw = thing->GetComponentInParent<ChiLun>()) saw->StopTween();
        }
        const float touched = transform->parent()->InverseTransformPoint(contact.point).x;
        if (std::fabs(touched - transform->localPosition().x) <= 0.5f) {
            DieBackwards("碰到齿轮");
            StopSound("airdie");
            _rigidbody->isKinematic(true);
        }
    }
    if (LayerMask({"L12"}) >> thing->layer & 1) {
        isOnGround = true;
        isJumping = false;
    }
}

void PlayerController::DoJumpToUpperRoad(Vector3 pos) {
    _rigidbody->useGravity(false);
    _rigidbody->isKinematic(true);
    Run(1.2f);
    isJumping = true;
    const float height = pos.y + 2;
    const Ref self(this);
    Tweens::MoveY(transform, height, (height - transform->position().y) * 0.05f)
        .SetEase(Ease::Linear)
        .OnUpdate([self] { self->isJumping = true; })
        .OnComplete([self] {
            self->_rigidbody->useGravity(true);
            self->_rigidbody->isKinematic(false);
            self->Run(1);
        });
}

// ---- how fast ------------------------------------------------------------------------------------------------------------------

// Who is dead or held by a wall stays where he is, whatever else happens to him.
void PlayerController::Run(float mult) {
    if (!isDead && !hitStone) midFowllow->SetMoveSpeedMult(mult);
}

void PlayerController::CheckStickAndChangeSpeedOrCamera() {
    if (isSpeedingUp) return;
    GlenthorManager::Instance()->GameCameraViewChange(currentStickLength >= LongStick ? 70 : 60);
    SpeedDown(currentStickLength > HeavyStick);
}

void PlayerController::SpeedDown(bool trigger) {
    if (std::exchange(triggerBrokenRoad, trigger) == trigger) return;
    BreakRoads(trigger ? -3 : 5, trigger ? 4 : 5);
    Run(trigger ? 0.5f : 1);
    ShowState(trigger ? "slow" : "run");
}

void PlayerController::SpeedUp(bool trigger) {
    if (trigger) {
        EventCenter::SpeedUp(speedtime);
        speedUpTimer.Reset();
        if (std::exchange(isSpeedingUp, true)) return;
        Run(1.4f);
        BreakRoads(10, 2);
        ShowState("fast");
        speedupEffect->SetActive(true);
    } else if (std::exchange(isSpeedingUp, false)) {
        if (!hitStone) {
            Run(1);
            BreakRoads(5, 4);
            triggerBrokenRoad = false;  // the boost has outrun the weight, which counts again
        }
        ShowState("run");
        CheckStickAndChangeSpeedOrCamera();
        speedupEffect->SetActive(false);
    }
}

void PlayerController::HitStone(bool hit) {
    LogInfo(hit ? "True::HitStone" : "False::HitStone");
    hitStone = false;  // Run heeds it
    Run(hit ? 0 : 1);
    hitStone = hit;
    BreakRoads(hit ? -3 : 5, hit ? 3 : 4);
}

// ---- rails ---------------------------------------------------------------------------------------------------------------------

float PlayerController::Beside(Ref<Transform> place) const { return transform->parent()->InverseTransformPoint(place->position()).x; }

// Of two rails on one side the nearer one carries.
bool PlayerController::OnSlider(Ref<Collider>& held, Ref<Collider> rail, bool slide) {
    isSlide = slide;
    Run(slide ? 1.5f : 1);
    if (slide) {
        connectSliderTimer.Reset();
        BreakRoads(5, 0.1f);
        const auto off = [&](const Ref<Collider>& one) {
            return std::fabs(Beside(one->transform->parent()) - transform->localPosition().x);
        };
        if (held && off(held) < off(rail)) return false;
    }
    if (held) held->GetComponentInChildren<SlideInTrigger>()->startTriggerDetection = false;
    held = rail;
    return slide;
}

// He stays half a unit inside the rails that carry him. All is measured beside the path, as a pair of rails may have swayed.
float PlayerController::BetweenRails(float x) {
    const auto nearest = [&](const Ref<Collider>& rail) {
        return transform->parent()->InverseTransformPoint(rail->ClosestPoint(transform->position()));
    };
    if (colLeft) closestPointL = nearest(colLeft);
    if (colRight) closestPointR = nearest(colRight);
    return Clamp(x, colLeft ? closestPointL.x + 0.5f : -Infinity, colRight ? closestPointR.x - 0.5f : Infinity);
}

void PlayerController::CheckRails() {
    const auto die = [&](const char* why) {
        LogInfo(why);
        PlayerDead();
    };
    const int touched = triggerList.count();
    if (touched < 2) die("少于两个");
    if (touched > 2) LogOrdinaryError("滑杆触发器超过2个");
    if (touched == 2) {
        const float x = transform->localPosition().x, a = Beside(triggerList[0]->transform), b = Beside(triggerList[1]->transform);
        if (std::max(a, b) < x - 0.2f) die("滑杆左");
        if (std::min(a, b) > x + 0.2f) die("滑杆右");
    }
    const bool left = RailBelow(-1), right = RailBelow(1);
    if (!left) die("左边射线没有检测到滑杆");
    if (!right) die("右边射线没有检测到滑杆");
}

bool PlayerController::RailBelow(float side) const {
    const float half = currentStickLength / 2;
    const auto finds = [&](float way) {
        const Vector3 from = stickPoint->position() + stickPoint->right() * (side * way);
        return bool(Physics::Raycast(from, -stickPoint->up(), 5, silderLayer, Triggers::Ignore));
    };
    for (int i = 2; float(i) * 0.05f < half; ++i)
        if (finds(float(i) * 0.05f)) return true;
    return finds(half);
}

// ---- the pole ------------------------------------------------------------------------------------------------------------------

void PlayerController::MeasureStick() {
    currentStickLength = leftStick->length() + rightSitck->length();
    EventCenter::CurrentLengthBroadcastAction(currentStickLength);
}

void PlayerController::CentreStick() {
    const float half = (leftStick->length() + rightSitck->length()) / 2;
    for (auto& stick : {leftStick, rightSitck}) stick->StickDoScale(half);
}

void PlayerController::StickLong(int num) {
    currentStickLength += float(num);
    for (auto& stick : {leftStick, rightSitck}) stick->StickLong(float(num) * 0.5f);
    EventCenter::CurrentLengthBroadcastAction(currentStickLength);
    CheckStickAndChangeSpeedOrCamera();
}

// Lava takes a bit off both ends, ten times a second.
void PlayerController::Burn() {
    timer += Time::fixedStep();
    if (!isCutting) return MyMusicController::Instance->PlaySound("yanjiang", false, true);
    if (timer <= 0.1f) return;
    if (leftStick->length() <= 0 || rightSitck->length() <= 0) return DieBackwards("岩浆死2");
    for (auto& stick : {leftStick, rightSitck}) {
        stick->StickShort(stick->length() - 0.15f);
        const float end = stick == leftStick ? stick->length() : -stick->length();
        stick->CreateStickBeCut(wholeStick->TransformPoint({end, 0, 0}), 0.2f);
    }
    CentreStick();
    timer = 0;
    MeasureStick();
    if (currentStickLength < 0.01f) DieBackwards("岩浆死1");
    else CheckStickAndChangeSpeedOrCamera();
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

void PlayerController::DieBackwards(const char* why) {
    isCutting = false;
    LogInfo(why);
    PlayerDead();
    animator->Play("deadback");
}

void PlayerController::PlayerDead() {
    if (std::exchange(isDead, true)) return;
    LogInfo("PlayerDead");
    for (auto& stick : {leftStick, rightSitck}) Tweens::KillTarget(stick->pivot());
    wholeStick->SetParent(transform->parent());
    wholeStick->object->NeedComponent<RigidBody>()->AddForce(Vector3::forward * 5, ForceMode::VelocityChange);
    ShowState("dead");
    speedupEffect->SetActive(false);
    GlenthorManager::Instance()->GameState(GameState::Fail);
    PlaySound("airdie");
    midFowllow->SetMoveSpeedMult(0);
    M_Kit::NewDelay(this, 0.6f, [self = Ref(this)] { self->skins->material(self->deadGray); });
}

void PlayerController::PlayerWin(Ref<Road>) {
    GlenthorEnter::Instance()->WinIsSure();
    isCanCtrl = false;
    Tweens::LocalMoveX(transform, 0, 0.5f);
    GlenthorManager::Instance()->GameState(GameState::Win);
    M_Kit::NewDelay(this, 5, [self = Ref(this)] {
        self->midFowllow->SetMoveSpeedMult(0);
        self->ShowState("wait");
    });
}

// ---- figure and pole -----------------------------------------------------------------------------------------------------------

void AnimationEvent::Enter(Ref<Animator> animator, const AnimatorState&, int) {
    const auto figure = animator->transform;
    if (!followHand) Tweens::LocalMoveTo(figure, localPos, 0.1f);
    player = figure->GetComponentInParent<PlayerController>();
    stick = figure->parent()->child(1);
    hand = player->stickPoint;
}
void AnimationEvent::Update(Ref<Animator>, const AnimatorState&, int) {
    if (!followHand || player->isDead) return;
    const Vector3 at = hand->position();
    stick->position({stick->position().x, at.y, at.z});
}
void AnimationEvent::Exit(Ref<Animator>, const AnimatorState&, int) {
    if (followHand && !player->isDead) Tweens::LocalMoveTo(stick, stickLocalPos, 0.1f).SetEase(Ease::Linear);
}

}
