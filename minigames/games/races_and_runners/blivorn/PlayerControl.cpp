#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/races_and_runners/blivorn/GiveItem.h"
#include "minigames/games/races_and_runners/blivorn/UIManager.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Blivorn::InputMouse, Component) {
    STATE(mouseDown, direction)
    METHODS(GetDir)
}
DESCRIBE(Blivorn::PlayerControl, Blivorn::Racer) {
    FIELDS(cinemation_start)
    STATE(inputMouse, isExit, isOnGround, isStop, lastAudioUseNum, isShangPoDown, isNoThis)
    VIEWS(IsInJiGuan, IsExit)
    METHODS(BeHit, GameOverSuccess, GameOver, Attack_Start, Attack_Doing, Attack_End)
}
DESCRIBE(Blivorn::PlayerAni, Component) {
    STATE(player)
    METHODS(OnAttackStart, OnAttack, OnAttackEnd)
}
DESCRIBE(Blivorn::Player, Component) {}

namespace Blivorn {

static const auto& playerAniCon = kits::CarryClass(classOf<PlayerAni>, "Blivorn.PlayerAniCon");

void Player::Start() {
    if (auto path = GetComponent<TweenAnimation>()) path->Play();
}

void InputMouse::Update() {
    Vector3 at = Input::pointerPosition();
    if (Input::ButtonDown()) mouseDown = at;
    if (!Input::ButtonHeld()) {
        direction = {};
        return;
    }
    Vector3 d = at - mouseDown;
    if (d.length() <= Screen::width / 20) return;
    direction = Vector3(d.x, 0, d.y).normalized();
    float a = Vector3::Angle(mouseDown, at);
    mouseDown += d / float(Screen::width) / 20 * (std::cos(a) + std::sin(a));  // the anchor drifts after the finger
}

// ---- its snow and its state -----------------------------------------------------------------------------------------------------

void PlayerControl::CollectNum(float v) {
    if (v > collectNum) lastAudioUseNum = v;
    if (lastAudioUseNum - v > maxCollectNum * 0.125f) {
        AudioManager::Play(&AudioManager::audio_useSnow);
        lastAudioUseNum = v;
    }
    Racer::CollectNum(v);
}

void PlayerControl::IsInJiGuan(bool v) {
    isInJiGuan = v;
    if (v && item) item->CurrentRemainNum(0);
}
void PlayerControl::IsExit(bool v) {
    isExit = v;
    if (v && isOnGround) RunOrStand();
}

void PlayerControl::BeHit() {
    float now = GameManagerBlivorn::instance->GameTime;
    if (now - lastTime < 4) return;
    AudioManager::Play(&AudioManager::audio_hit);
    lastTime = now;
    if (state != PlayerState::idle && state != PlayerState::run) return;
    state = PlayerState::beHitDown;
    CollectNum(0);
}

void PlayerControl::GameOver() {
    isNoThis = true;
    state = PlayerState::zhongDian;
}
void PlayerControl::GameOverSuccess() {
    GameManagerBlivorn::instance->GameOverSuccess();
    state = PlayerState::zhongDian;
    playerRotate->localRotation({});
    if (auto ui = UIManager::instance) ui->CloseUI();
    Celebrate(3, {}, {});
}

void PlayerControl::Start() {
    Racer::Start();
    inputMouse = GetComponent<InputMouse>();
    lastTime = -1.5f;
}

void PlayerControl::Enter(PlayerState s) {
    using enum PlayerState;
    if (s == idle || s == stop || s == zhongDian) agent->enabled(false);
    if (s == idle && !isInHuaDao) ani->SetBool("isRun", false);
    if (s == run) {
        ani->SetBool("isRun", true);
        AudioManager::Play(&AudioManager::audio_walk);
    }
    if (s == gangGan) LogInfo("切换");
    if (s == zhongDian && item && !isNoThis) item->CurrentRemainNum(0);
    if (!item || !item->enemyToPoint) return;
    Vector3 point = item->enemyToPoint->position(), at = transform->position();
    if (s == louti || s == shangPo) transform->position(point);
    if (s == gangGan || s == huadao || s == yanJiang) transform->position({point.x, at.y, at.z});
}
void PlayerControl::Leave(PlayerState s) {
    Racer::Leave(s);
    if (s == PlayerState::run) AudioManager::Stop(&AudioManager::audio_walk);
    if (s == PlayerState::shangPo) isShangPoDown = false;
    if (s == PlayerState::stop) {
        if (isStop && state != PlayerState::zhongDian) state = PlayerState::stop;
        agent->enabled(true);
    }
}

void PlayerControl::Update() {
    Blink(GameManagerBlivorn::instance->GameTime - lastTime < 4, 70);
    ChangeState();
    if (state == PlayerState::beHitDown) ani->SetBool("BeHit", true);
    if (state == PlayerState::run && !Input::ButtonHeld()) state = PlayerState::idle;
    else if (state == PlayerState::idle) {
        if (isInJiGuan) return;
        if (Input::ButtonHeld() && dir.z != 0) state = PlayerState::run;
    }
    ani->SetFloat("SnowBallNum", collectNum);
}

// ---- moving ---------------------------------------------------------------------------------------------------------------------

void PlayerControl::FixedUpdate() {
    using enum PlayerState;
    dir = inputMouse->GetDir();
    if (!CurrentGround || state == zhongDian || isInJiGuan) return;
    if (transform->position().z <= CurrentGround->position().z - sizeGround.z * 0.5f && dir.z < 0) {  // no way back from a section
        Move({dir.x, 0, 0});
        Turn();
        state = run;
        return;
    }
    if (state == run) Run();
    if (state == louti || state == huadao || state == gangGan) AlongPiece();
    if (state == shangPo) UpSlope();
    if (state == stop && item) {
        bool beyond = transform->position().z > item->transform->position().z + item->thisItemLenth / 3;
        bool blocked = beyond ? dir.z < 0 : dir.z > 0;
        Move(blocked ? Vector3(dir.x, 0, 0) : dir);
        Turn();
    }
    if (state == yanJiang) {
        RideBall();
        bool rides = dir.z != 0 && collectNum > 0;
        ani->SetBool("isOnYanJiang", rides);
        ani->SetBool("isRun", !collectNum);
        if (dir.z != 0) Roll(90);
        AlongPiece();
    }
}

void PlayerControl::Run() {
    moveItemLenth = 0;
    if (std::fabs(transform->position().z - CurrentGround->position().z) < sizeGround.z) Move(dir);
    Turn();
    if (dir == Vector3::zero) return;
    Roll(snowRotateSpeed);
    // Near the edge there is no snow under the trail.
    Vector3 off = transform->position() - CurrentGround->position();
    float trail = particle->transform->localPosition().z;
    bool inside = std::fabs(off.z) + 0.5f + trail * std::fabs(dir.z) <= sizeGround.z * 0.5f &&
                  std::fabs(off.x) + 0.5f + trail * std::fabs(dir.x) <= sizeGround.x * 0.5f;
    Trail(inside);
    if (inside) Gather();
}

// Ahead as long as there is snow or what was built before; back at any time.
void PlayerControl::AlongPiece() {
    if (dir.z != 0) dir = {0, 0, dir.z > 0 ? 1.f : -1.f};
    if (dir.z > 0 && collectNum > 0) Build();
    else if (dir.z > 0 && moveItemLenth > Built()) dir = {};
    Advance();
}

// The same, but who turns back slides all the way down.
void PlayerControl::UpSlope() {
    bool snow = collectNum > 0, beyond = moveItemLenth > Built();
    if (dir.z < 0 && (snow || !beyond)) isShangPoDown = true;
    if (dir.z > 0 && snow) {
        dir = {0, 0, 1};
        Build();
    } else if (dir.z > 0 && beyond) dir = {};
    if (isShangPoDown) {
        dir = {0, 0, -2};
        ani->SetBool("isHuaXing", true);
    }
    Advance();
}

void PlayerControl::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != AllTarget::Ground) return;
    isOnGround = true;
    if (other->transform != CurrentGround) {
        CurrentGround = other->transform;
        sizeGround = other->GetComponent<Renderer>()->bounds().size;
        if (item) item->CurrentRemainNum(0);
    }
    if (!std::exchange(isFirstRun, false) && isExit) RunOrStand();
}
void PlayerControl::OnTriggerExit(Ref<Collider> other) {
    if (other->object->tag == AllTarget::Ground) isOnGround = false;
}

}
