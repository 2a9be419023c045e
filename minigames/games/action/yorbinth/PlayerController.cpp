#include "minigames/games/action/yorbinth/PlayerController.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/action/yorbinth/GamePanel.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/kits/small/Delays.h"
#include "minigames/kits/small/Glommet.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Yorbinth::PlayerInput, Component) {
    STATE(inputMouseDownEvent, inputMouseKeepDownEvent, inputMouseUpEvent, play)
    STATICS(Instance)
    METHODS(SetPlay, IsOnUI)
    ORDER(-10)  // the guide's steps follow its own
}
DESCRIBE(Yorbinth::PlayerIKCtrl, Component) {
    STATE(animator, activeIK, weapon, weight, mult)
    METHODS(StartIK)
}
DESCRIBE(Yorbinth::PlayerController, Component) {
    FIELDS(grayMat, trail, smoketrail, flashTemplate, hittedEffect)
    STATE(isStartGame, playerDie, isHoldWeapon, isClick, weaponCtrl, offSetY, parentRig, rootRig, ragdoll, playerIKCtrl, animator, flashIns,
          skinnedMeshRenderer)
    METHODS(InitPlayer, OnInputMouseDown, OnInputMouseKeepDown, OnInputMouseUp, ReverseForce, isEnd, PlayerDead)
}

namespace Yorbinth {

// ---- the finger ------------------------------------------------------------------------------------------------------------------

void PlayerInput::Start() {
    CallLater("SetPlay", 0.25f);
    Input::multiTouch(false);
}
void PlayerInput::Update() {
    if (!play) return;
    const auto press = Input::HearPress();
    inputMouseDownEvent(press && !IsOnUI(*press));
    inputMouseKeepDownEvent(Input::ButtonHeld());
    inputMouseUpEvent(Input::ButtonUp() && !kits::GivesWay() && MayThrow());
}

bool PlayerInput::IsOnUI(Vector2 point) const { return kits::GlommetScreen::IsOnUI(point); }

bool PlayerInput::MayThrow() {
    auto& game = Game();
    if (game.levelNum != 1) return true;
    auto panel = game.gamePanel;
    auto aim = panel->guidePanel->touchRotateUI;
    const bool aligned = aim->RectZ();
    if (game.QZGuid && !aligned) {
        panel->ReStratGuide();
        aim->isGuide = true;
        return false;
    }
    panel->guidePanel->ToGuidTwo();
    game.FingerTwo = true;
    game.QZGuid = false;
    if (game.QZAttack && !aligned) {
        aim->object->SetActive(false);
        return false;
    }
    return true;
}

// ---- his hands -------------------------------------------------------------------------------------------------------------------

void PlayerIKCtrl::StartIK(bool active, Ref<Transform> reachFor) {
    if (!weapon) weapon = reachFor;
    mult = active ? 3 : -5;
    if (active) {
        activeIK = true;
        weight = 0.5f;
    }
}
void PlayerIKCtrl::Update() {
    if (activeIK) weight = Clamp01(weight + Time::frameTime() * float(mult));
}
void PlayerIKCtrl::OnAnimatorIK(int) {
    if (!activeIK || !weapon) return;
    for (auto hand : {IKGoal::LeftHand, IKGoal::RightHand}) {
        animator->SetIKPositionWeight(hand, weight);
        animator->SetIKPosition(hand, weapon->position());
    }
}

// ---- the hero --------------------------------------------------------------------------------------------------------------------

void PlayerController::Awake() {
    parentRig = GetComponent<RigidBody>();
    ragdoll = GetComponentInChildren<RagdollController>();
    rootRig = ragdoll->GetComponentInChildren<RigidBody>();
    playerIKCtrl = GetComponentInChildren<PlayerIKCtrl>();
    animator = GetComponentInChildren<Animator>();
    skinnedMeshRenderer = GetComponentInChildren<SkinnedMeshRenderer>();
    Hear(MyEventType::ShootWeapon, &PlayerController::ReverseForce);
    Hear(MyEventType::GameOver, &PlayerController::isEnd);
}
void PlayerController::Start() {
    input_ = PlayerInput::Instance;
    input_->inputMouseDownEvent.Add({this, &PlayerController::OnInputMouseDown});
    input_->inputMouseKeepDownEvent.Add({this, &PlayerController::OnInputMouseKeepDown});
    input_->inputMouseUpEvent.Add({this, &PlayerController::OnInputMouseUp});
    StartRoutine(RideWeapon());
}
void PlayerController::OnDestroy() {
    Listener::OnDestroy();
    if (!input_) return;
    input_->inputMouseDownEvent.Remove({this, &PlayerController::OnInputMouseDown});
    input_->inputMouseKeepDownEvent.Remove({this, &PlayerController::OnInputMouseKeepDown});
    input_->inputMouseUpEvent.Remove({this, &PlayerController::OnInputMouseUp});
}

void PlayerController::InitPlayer(Ref<Mesh> skin) {
    parentRig->useGravity(false);
    playerDie = false;
    isStartGame = isHoldWeapon = true;
    weaponCtrl = Game().weaponCtrl;
    offSetY = Game().edition.offSetY;
    if (Game().edition.original && skinnedMeshRenderer) skinnedMeshRenderer->sharedMesh = skin;
}

void PlayerController::OnInputMouseDown(bool pressed) {
    auto& game = Game();
    if (!isStartGame || !pressed || (game.levelNum == 1 && game.QZMove)) return;
    isClick = true;
    if (Time::timeScale() == 0 && game.levelNum == 1 && !game.QZOver) {
        game.QZOver = game.QZAttack = true;
        game.gamePanel->ReStratGuide();
        game.gamePanel->ShowArrow();
    }
    Events().Broadcast(MyEventType::StartThrowWeapon);
    animator->SetBool("IsHold", true);
    if (!isHoldWeapon) Teleport();
}

void PlayerController::Teleport() {
    Game().TimeScaleChangeSlow(true);
    SetPuppetRigKinematic(true);
    trail->object->SetActive(true);
    trail->Play();
    smoketrail->object->SetActive(true);
    if (!flashIns) flashIns = Instantiate(flashTemplate, transform->parent());
    flashIns->transform->position(rootRig->transform->position());
    flashIns->Stop();  // or the last one goes on
    flashIns->Play();
    if (weaponCtrl->isGround) weaponCtrl->transform->Translate(Vector3::up, true);
    HoldOn();
    isHoldWeapon = true;
    parentRig->useGravity(false);
    parentRig->isKinematic(true);
    ChangePuppet(true);
    AudioManager::Instance->PlaySound("10xiu");
    kits::DelayExtend::NewDelay(this, 0.15f, {this, &PlayerController::WakeRagdoll});
}

void PlayerController::HoldOn() {
    const Vector3 weapon = weaponCtrl->transform->position();
    transform->position({weapon.x, weapon.y + offSetY, transform->position().z});
}

// The weapon flies in steps. He goes along in the same, or he would shake against it.
Routine PlayerController::RideWeapon() {
    for (;; co_await NextStep())
        if (isStartGame && isHoldWeapon && Input::ButtonHeld()) HoldOn();
}

void PlayerController::WakeRagdoll() {
    SetPuppetRigKinematic(false);
    auto& game = Game();
    if (game.levelNum != 2 || transform->position().y < 18 || game.QZLEVEL2Over || !isStartGame) return;
    game.StopTime();
    game.QZLEVEL2 = game.FingerTwo = true;
    game.gamePanel->ShowArrowTwo();
    game.gamePanel->ReStratGuide();
}

void PlayerController::OnInputMouseKeepDown(bool held) {
    if (!isStartGame || !held || !isHoldWeapon) return;
    isClick = true;
    Events().Broadcast(MyEventType::DuringThrowWeapon);
    const bool swings = !Game().edition.original;
    auto weapon = weaponCtrl->transform;
    if (const Vector3 p = weapon->position(); swings && p.y < 0.4f) weapon->position({p.x, 0.4f, p.z});
    HoldOn();
    if (!swings) return;
    transform->localRotation(Quaternion::identity);
    playerIKCtrl->transform->localRotation(Quaternion::identity);
}

void PlayerController::OnInputMouseUp(bool released) {
    if (released) isClick = false;  // also when he is dead: then time goes on at its pace
    if (!isStartGame || !released || !isHoldWeapon) return;
    auto& game = Game();
    if (game.QZAttack) game.gamePanel->guidePanel->HideGuid();
    isHoldWeapon = false;
    Events().Broadcast(MyEventType::FinishThrowWeapon);  // throws the weapon
    animator->SetBool("IsHold", false);
    game.TimeScaleChangeSlow(false);
    Fall();
    ChangePuppet(false);
    if (!game.edition.original) animator->Play("Attack");
    playerIKCtrl->StartIK(true, weaponCtrl->transform);
    kits::DelayExtend::NewDelay(this, 1, [hands = playerIKCtrl] { hands->StartIK(false, {}); });
}

void PlayerController::Fall() {
    parentRig->useGravity(true);
    parentRig->isKinematic(false);
}

void PlayerController::ReverseForce(Vector2 v) {
    parentRig->isKinematic(true);  // stops him
    parentRig->isKinematic(false);
    parentRig->AddForce(Vector3(v) * -0.3f, ForceMode::VelocityChange);
}

void PlayerController::SetPuppetRigKinematic(bool on) {
    ragdoll->object->SetActive(!on);
    ragdoll->mode(on ? RagdollController::Mode::Disabled : RagdollController::Mode::Active);
}

void PlayerController::ChangePuppet(bool follow) {
    pin_.Kill();
    muscle_.Kill();
    if (follow) {
        ragdoll->pinWeight = 1;
        ragdoll->muscleWeight = 0.3f;
        ragdoll->mappingWeight = 0.8f;
        return;
    }
    ragdoll->mappingWeight = 1;
    const auto loosen = [body = ragdoll](float RagdollController::*weight, float end) {
        return Tweens::Value([=] { return body.object() ? (*body.operator->()).*weight : 0.f; },
                             [=](float v) { (*body.operator->()).*weight = v; }, end, 1, body)
            .SetEase(Ease::InOutCubic);
    };
    pin_ = loosen(&RagdollController::pinWeight, 0.15f);
    muscle_ = loosen(&RagdollController::muscleWeight, 0.1f);
}

void PlayerController::isEnd() {
    isStartGame = false;
    playerDie = true;
    for (auto& t : {trail, smoketrail}) t->Stop();
    if (ragdoll->state == RagdollController::State::Dead) return;
    animator->SetBool("IsHold", false);  // the winner lands on his feet, also from his weapon
    Fall();
    ChangePuppet(true);
}

void PlayerController::PlayerDead(Vector3 direction) {
    if (std::exchange(playerDie, true)) return;
    if (hittedEffect) {
        hittedEffect->transform->SetParent(transform->parent());
        hittedEffect->Play();
    }
    TurnGray(object, grayMat);
    isStartGame = false;
    auto& game = Game();
    game.TimeScaleChangeSlow(false);
    animator->CrossFade("Dead", 0.2f);
    ragdoll->state = RagdollController::State::Dead;
    ragdoll->mappingWeight = 1;
    const Vector3 push = direction.normalized() * 50;
    if (push != Vector3::zero) rootRig->AddForce({push.x, push.y, 0}, ForceMode::VelocityChange);
    trail->object->SetActive(false);
    smoketrail->object->SetActive(false);
    AudioManager::Instance->PlaySound("04kill_01");
    game.TimeScaleChangeSlowAndCountDown(true);
    game.GameFail();
    Events().Broadcast(MyEventType::PlayerDead);
}

}
