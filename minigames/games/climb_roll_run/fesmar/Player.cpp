#include "minigames/games/climb_roll_run/fesmar/Player.h"
#include "engine/math/random.h"
#include "engine/ui/pointer.h"

using namespace engine;

DESCRIBE(Fesmar::AnimatorState) { VALUES(None, Down, Up, Jump, Pause, Slider) }
DESCRIBE(Fesmar::TriggerType) {
    VALUES(None, Wall, Ice, ParallelBars, Iron, Thorn, Wood, ParallelBarsEnd, ParallelBarsExit, Torus, Score, Ball)
}
DESCRIBE(Fesmar::Player, Component) {
    FIELDS(leftCollider, rightCollider, deadMat, smokeEffect, powerEffect, powerDashEffect)
    FIELDS(backAnimName, downAnimName, downEndAnimName, putAnimName, fallAnimName, shakeAnimName, parallelAnimName, jumpAnimName)
    FIELDS(addProgress, addCameraSize, normalJumpForce, parallelJumpForce, minVelocity)
    STATE(animState, currentDrapIndex, downProgress, operateFlag, overFlag, IronFlag, shuanggangFlag, isSlider)
}
DESCRIBE(Fesmar::TouchControl, Component) { FIELDS(minValue) }

namespace Fesmar {

using enum AnimatorState;
constexpr float GuideHalt = 0.6f;  // seconds after a jump at which the guide stops the figure
constexpr float RideAcceleration = 2.7f, SlideStep = 0.02f, HeightOnBars = 1.1f;
constexpr const char* Dissolve = "_DisappearOffset";
constexpr float Whole = 1.15f;  // of Dissolve; at its negative nothing is left

static void Hide(Ref<SceneObject> a, Ref<SceneObject> b) {
    for (auto& effect : {a, b})
        if (effect) effect->SetActive(false);
}

static void Replay(Ref<SceneObject> effect) {
    effect->SetActive(true);
    for (auto& particles : effect->GetComponentsInChildren<ParticleSystem>()) {
        particles->Clear();
        particles->Play();
    }
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void TouchControl::Awake() { EventMgr::RegisterEvent("Init", {this, &TouchControl::TakePlayer}); }
Value TouchControl::TakePlayer(List<Value>) {
    players = Root()->player->GetComponent<Player>();
    return {};
}

void TouchControl::OnPointerDown(PointerEvent& event) {
    startPos = event.position;
    if (players) players->PointerDown();
}
void TouchControl::OnBeginDrag(PointerEvent& event) { startPos = event.position; }
void TouchControl::OnDrag(PointerEvent& event) {
    float rise = event.position.y - startPos.y;
    if (!players || std::abs(rise) <= minValue) return;
    rise < 0 ? players->PullDown() : players->PullUp();
    startPos = event.position;
}
void TouchControl::OnPointerUp(PointerEvent&) {
    if (players) players->PointerUp();
}

// ---- small steps of the figure -------------------------------------------------------------------------------------------------

void Player::Start() {
    EventMgr::RegisterEvent("FootTrigger", {this, &Player::FootTrigger});
    EventMgr::RegisterEvent("SliderTrigger", {this, &Player::SliderTrigger});
    anim = GetComponentInChildren<Animator>();
    rigid = GetComponent<RigidBody>();
    rigid->useGravity(false);
    Catchers(false);
}

void Player::Animate(const std::string& state) {
    anim->speed = 1;
    anim->Play(state);
}
void Player::HoldPose(const std::string& state, float at) {
    anim->Play(state, 0, at);
    anim->speed = 0;
}
void Player::PlayFall() {
    currentDrapIndex = Random::Range(1, 3);
    anim->Play(Variant(fallAnimName));
}
void Player::Hang() {
    rigid->useGravity(false);
    rigid->velocity({});
}
void Player::EndDash() {
    Root()->PlaySpeedAnimation(true);
    powerDashEffect->Stop();
    powerDashEffect->Clear();
}
void Player::Catchers(bool on) {
    leftCollider->enabled(on);
    rightCollider->enabled(on);
}
void Player::Sparks(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<Template> effect) {
    if (!left) {
        left = Instantiate(effect, rightCollider->transform);
        right = Instantiate(effect, leftCollider->transform);
    }
    for (auto& sparks : {left, right}) {
        sparks->transform->localPosition({});
        sparks->SetActive(true);
    }
}

// ---- charge, jump and grab -----------------------------------------------------------------------------------------------------

// In whole steps: what rounding left over would still make a jump.
void Player::Charge(float steps) {
    downProgress = (std::round(downProgress / addProgress) + steps) * addProgress;
    if (!shuanggangFlag) Root()->ChangeCameraSize(steps * addCameraSize);
    HoldPose(downAnimName, downProgress);
}

void Player::PullDown() {
    if (!CanCharge()) return;
    animState = Down;
    if (downProgress >= 1) return Animate(downEndAnimName);
    Root()->SetGuide(true);
    if (!shuanggangFlag) Tweens::KillTarget(Root()->camera());
    Charge(1);
    if (downProgress < 1) return;
    Play(SoundType::Rope, transform, true);
    if (shuanggangFlag) Hide(smokeEffect, powerEffect);
    else {
        Replay(smokeEffect);
        Replay(powerEffect);
    }
}

void Player::PullUp() {
    if (!CanCharge()) return;
    animState = Up;
    if (downProgress <= 0) return;
    if (downProgress >= 1) SoundManager::Ins()->StopSound(transform);
    Hide(smokeEffect, powerEffect);
    Charge(-1);
}

void Player::PointerUp() {
    if (!operateFlag || downProgress <= 0 || !Charging()) return;
    Root()->CloseTip();
    if (Root()->guideFlag) {
        operateFlag = false;
        After(GuideHalt, this, [this] {
            operateFlag = true;
            Hang();
            EndDash();
            Root()->SetGuide(false);
        });
    }
    Play(SoundType::Boost, transform);
    powerDashEffect->Play();
    Hide(smokeEffect, powerEffect);
    if (parallel) SoundManager::Ins()->StopSound(parallel);
    if (shuanggang) Destroy(std::exchange(shuanggang, nullptr)->object);
    animState = Jump;
    if (!shuanggangFlag) {
        Root()->PlaySpeedAnimation(false);
        Catchers(false);  // at an iron plate's foot they are still on, and would end the jump at the next wall
    }
    if (std::exchange(isSlider, false)) transform->SetParent(Root()->levelParent);
    Animate(jumpAnimName);
    MoveUp();
    if (std::exchange(shuanggangFlag, false)) {
        Play(SoundType::ParalelExit, transform);
        Hide(leftParallelEffect, rightParallelEffect);
    }
    downProgress = 0;
}

void Player::MoveUp() {
    rigid->useGravity(true);
    LogInfo("向上移动开启物理");
    rigid->AddForce(Vector3::up * ((shuanggangFlag ? parallelJumpForce : normalJumpForce) * downProgress), ForceMode::Impulse);
}

void Player::Update() {
    Vector3 speed = rigid->velocity();
    if (speed.y < minVelocity) return rigid->velocity({speed.x, minVelocity, speed.z});
    if (speed.y >= 0 || animState != Jump || !Shows(jumpAnimName)) return;
    EndDash();
    PlayFall();
}

void Player::PointerDown() {
    if (!operateFlag || animState != Jump || overFlag) return;
    Root()->SetGuide(true);
    animState = Pause;
    EndDash();
    anim->Play(Variant(putAnimName));
    Hang();
    Tweens::FieldOfViewTo(Root()->camera(), Root()->_originOrthographic, 1);
    drapTime = currentDrapIndex == 1 ? 0.29f : 0.34f;
    After(drapTime, this, [this] {
        if (overFlag) return;  // a ring took it while it reached out
        Catchers(true);
        After(0.1f, this, [this] {
            if (animState != Pause || overFlag) return;
            LogInfo("双杠动作掉落开启物理");
            rigid->useGravity(true);
            Animate(parallelAnimName);
        });
    });
}

void Player::ContinueFall() {
    if (animState == Jump) return;
    animState = Jump;
    rigid->useGravity(true);
    Animate(backAnimName);
    After(0.15f, this, [this] {
        if (animState == Jump) PlayFall();
    });
    operateFlag = false;
    After(0.2f, this, [this] { operateFlag = true; });
}

void Player::FallEnd() {
    if (animState == None) return;
    animState = None;
    Hang();
    LogInfo("撑墙");
    if (Shows(parallelAnimName)) HoldPose(Variant(putAnimName), 1);
    else anim->Play(shakeAnimName);
}

// ---- what the pieces report ----------------------------------------------------------------------------------------------------

Value Player::SliderTrigger(List<Value> args) {
    if (!std::exchange(isSlider, true)) transform->SetParent(*args[0].If<Ref<Transform>>());
    return {};
}

Value Player::FootTrigger(List<Value> args) {
    auto Piece = [&](int i) { return *args[i].If<Ref<Transform>>(); };
    const auto kind = *args[0].If<TriggerType>();
    const bool bars = kind == TriggerType::ParallelBars || kind == TriggerType::ParallelBarsEnd || kind == TriggerType::ParallelBarsExit;
    if (Charging() && !bars) return {};
    switch (kind) {
    case TriggerType::Wall:
        FallEnd();
        Root()->InitWallEffect(rightCollider->transform->position());
        break;
    case TriggerType::Ice:
        if (IronFlag) {
            LogInfo("踩中冰块铁块退出***********");
            LeaveIron();
        }
        Play(SoundType::Ice, transform);
        ContinueFall();
        break;
    case TriggerType::Ball: ContinueFall(); break;
    case TriggerType::Wood:
        Play(SoundType::Wood, transform);
        rigid->velocity({});
        rigid->AddForce(Vector3::down * 1.5f, ForceMode::Impulse);
        ContinueFall();
        break;
    case TriggerType::Iron: Slide(Piece(1), args[2].text()); break;
    case TriggerType::Thorn:
        if (animState == Jump) break;
        Play(SoundType::Thorn, Piece(2));
        Root()->InitThornEffect(*args[1].If<Vector3>());
        ContinueFall();
        break;
    case TriggerType::ParallelBars: args.count() > 1 ? Board(*args[1].If<bool>(), Piece(2)) : Ride(); break;
    case TriggerType::ParallelBarsEnd: LeaveBars(Piece(1), float(args[2].number())); break;
    case TriggerType::ParallelBarsExit: After(0.1f, this, [this] { rigid->velocity({}); }); break;
    case TriggerType::Torus: Die(); break;
    case TriggerType::Score:
        if (animState == Jump) break;
        FallEnd();
        Root()->DelaySuccess();
        overFlag = true;
        break;
    case TriggerType::None: break;
    }
    return {};
}

void Player::Slide(Ref<Transform> plate, const std::string& phase) {
    if (phase == "Exit") LeaveIron();  // also when it has been knocked off: else it could never charge again
    if (animState == Jump) return;
    if (phase == "Exit") {
        Catchers(true);
        animState = Slider;
        return;
    }
    if (phase == "Enter") Play(SoundType::Iron, plate, true);
    IronFlag = true;
    transform->Translate(Vector3::down * SlideStep, true);
    Sparks(leftIronEffect, rightIronEffect, Root()->ironEffect);
}

void Player::LeaveIron() {
    IronFlag = false;
    Hide(leftIronEffect, rightIronEffect);
}

void Player::Board(bool moving, Ref<Transform> bars) {
    animState = None;
    Hang();
    Play(SoundType::ParalelEnter, transform);
    if (moving) {
        parallel = bars;
        transform->position({0, bars->position().y + HeightOnBars, transform->position().z});
        Play(SoundType::Paralel, bars, true);
        anim->Play(parallelAnimName);
        shuanggangFlag = true;
        return Sparks(leftParallelEffect, rightParallelEffect, Root()->parallelEffect);
    }
    Hide(leftParallelEffect, rightParallelEffect);
    if (Shows(parallelAnimName)) HoldPose(Variant(putAnimName), 1);
    else if (Shows(Variant(fallAnimName))) {
        anim->speed = 3;
        anim->Play(Variant(putAnimName), 0, 0.5f);
    }
}

void Player::Ride() {
    auto camera = Root()->camera();
    if (camera->fieldOfView != Root()->_originOrthographic && !Tweens::IsTweening(camera))
        Tweens::FieldOfViewTo(camera, Root()->_originOrthographic, 0.5f);
    shuanggangFlag = true;
    rigid->AddForce(Vector3::forward * RideAcceleration, ForceMode::Acceleration);
}

void Player::LeaveBars(Ref<Transform> bars, float endZ) {
    shuanggang = bars;
    Vector3 speed = rigid->velocity(), place = transform->position();
    if (std::abs(speed.y) < 0.2f) {
        rigid->useGravity(false);
        rigid->isKinematic(true);  // drops the push of this frame too
        rigid->isKinematic(false);
    } else rigid->velocity({speed.x, speed.y, 0});
    transform->position({place.x, place.y, endZ});
    if (parallel) SoundManager::Ins()->StopSound(std::exchange(parallel, nullptr));
    Hide(leftParallelEffect, rightParallelEffect);
    if (!Shows(parallelAnimName)) return;
    animState = None;
    LogInfo("双杠撑墙******");
    HoldPose(Variant(putAnimName), 1);
}

void Player::Die() {
    if (std::exchange(overFlag, true)) return;
    FixedFollowCamera::Ins()->SetTarget({});
    Tweens::KillTarget(Root()->camera());  // the way back of a press before it ends later
    Tweens::FieldOfViewTo(Root()->camera(), Root()->_originOrthographic - 10, 0.5f);
    auto parts = anim->GetComponentsInChildren<MeshRenderer>();
    parts[0]->sharedMaterial(deadMat);
    auto skin = parts[0]->material();
    for (auto& part : parts) part->sharedMaterial(skin);
    Hang();
    const bool upright = anim->CurrentState().name.starts_with(fallAnimName);
    if (!upright && !Shows(parallelAnimName)) return;
    skin->SetFloat(Dissolve, upright ? Whole : 0.28f);
    Tweens::LocalMoveY(transform, transform->localPosition().y - (upright ? 1.8f : 1), 0.4f).SetEase(Ease::OutCubic);
    Tweens::MaterialTo(skin, Dissolve, -Whole, 0.4f).SetEase(Ease::OutCubic).SetTarget(transform).OnUpdate([skin] {
        skin->SetFloat("_SliceAmount", InverseLerp(1, -1, skin->GetFloat(Dissolve)));  // what is drawn
    });
}

}
