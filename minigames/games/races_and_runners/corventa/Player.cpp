#include "minigames/games/races_and_runners/corventa/Player.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/corventa/AIPlayer.h"
#include "minigames/games/races_and_runners/corventa/RaceCamera.h"
#include "minigames/games/races_and_runners/corventa/RunnerLooks.h"

using namespace engine;

DESCRIBE(Corventa::PlayerType) { VALUES(RealRunner, AIRunner) }
DESCRIBE(Corventa::TurnAroundType) { VALUES(Left, Right) }
DESCRIBE(Corventa::Player, Component) {
    FIELDS(moveSpeed, UISpeed, maxRotate, maxMouseDistance, rotateBackTime, runnerType, invincibleTime, pushBoxForce, nosCoefficient,
           nosTime, cameraZoomOutTime, cameraZoomInTime)
    STATE(_isInNos, _curNosTime, isUpSnow, curInvincibleTime, AISpeed, _wallTran, curSpeed, canMove, forward, playerMove, playerCollectable,
          playerEffect, vehicle, playerAnimator, playerFadeOut, playerAudio, aiPlayer)
    VIEWS(RunnerType, MAXRotate, RotateBackTime, MAXMouseDistance, MoveSpeed, RealSpeed, IsInNos, IsUpWater, IsUpSnow, CanMove, WallTran)
    METHODS(CalSpeed, UpdateSpeed, IsInInvincible, OnStartGame, OnReset, OnTriggerCollectable, OnTriggerNox, OnTriggerGate,
            OnTriggerObstacle, OnTurnAround, OnTriggerSlope, CheckCanSnow, DelWater, DelSnow, OnWaterEffect, OnSnowEffect, CheckTriggerWall,
            OnRotateAni, OnRotateTweenComplete, OnCreatePart, OnLoadPartEnd, OnPartTween)
}

namespace Corventa {

Ref<Player> RunnerOf(const Ref<Collider>& collider) {
    return collider->object->layer == LayerDefine::LAYER_PLAYER ? collider->GetComponentInParent<Player>() : nullptr;
}

void Player::Awake() {
    playerMove = GetComponent<PlayerMove>();
    playerCollectable = GetComponent<PlayerCollectable>();
    playerEffect = GetComponent<PlayerEffectController>();
    vehicle = GetComponentInChildren<VehicleController>(true);
    playerAnimator = GetComponent<PlayerAnimator>();
    playerFadeOut = GetComponent<PlayerFadeOut>();
    playerAudio = GetComponent<PlayerAudioManager>();
    aiPlayer = GetComponent<AIPlayer>();
    vehicle->MovePlayer(Ref(this));
    if (!IsReal()) AISpeed = float(GameManager::Instance->LevelStaticItem()->AiSpeed()) / 100;
    canMove = true;
    auto& events = EventManager::Instance();
    events.AddListener(EventDefine::Start, Callback<void()>(this, &Player::OnStartGame));
    events.AddListener(EventDefine::Reset, Callback<void()>(this, &Player::OnReset));
    events.AddListener(EventDefine::Win, Callback<void()>(this, &Player::OnGameEnd));
    events.AddListener(EventDefine::Defeat, Callback<void()>(this, &Player::OnGameEnd));
}
void Player::OnDestroy() {
    auto& events = EventManager::Instance();
    events.RemoveListener(EventDefine::Start, Callback<void()>(this, &Player::OnStartGame));
    events.RemoveListener(EventDefine::Reset, Callback<void()>(this, &Player::OnReset));
    events.RemoveListener(EventDefine::Win, Callback<void()>(this, &Player::OnGameEnd));
    events.RemoveListener(EventDefine::Defeat, Callback<void()>(this, &Player::OnGameEnd));
}

static bool Racing() { return GameManager::Instance->State() == GameState::Playing; }

void Player::Update() {
    if (Racing()) playerMove->OnUpdate(Ref(this));
}
void Player::FixedUpdate() {
    if (Racing() && canMove) playerMove->OnFixedUpdate(Ref(this));
}
void Player::LateUpdate() {
    if (!Racing()) return;
    if (_isInNos && (_curNosTime += Time::frameTime()) >= nosTime) {
        _isInNos = false;
        UpdateSpeed(true);
        if (IsReal()) {
            playerEffect->OnStopNosEffect();
            FollowCamera::Instance->OnZoomIn(cameraZoomInTime);
        }
    }
    if (IsInInvincible()) {
        curInvincibleTime += Time::frameTime();
        if (!IsInInvincible()) {
            LogInfo("无敌结束");
            playerFadeOut->FadeOutEnd();
        }
    }
    playerMove->OnLateUpdate();
    if (!IsReal()) return;
    GameManager::Instance->CheckProgress(transform);
    if (playerCollectable->CheckIsEmpty()) playerMove->IsColliderWall(false);
    else CheckTriggerWall();
}

void Player::OnStartGame() {
    if (IsReal()) FollowCamera::Instance->Target(transform);
    playerMove->OnMouseIn(IsReal() && Input::ButtonHeld());  // who has started the race steers on
    UpdateSpeed(false);
    playerAnimator->OnStartGame();
}
void Player::OnGameEnd() {
    playerAnimator->OnGameEnd();
    playerFadeOut->FadeOutEnd();
    if (playerEffect) playerEffect->OnStopNosEffect();
}
void Player::OnReset() {
    playerCollectable->OnReset();
    curSpeed = 0;
}

// ---- speed ---------------------------------------------------------------------------------------------------------------------

float Player::MAXMouseDistance() const { return maxMouseDistance * float(Screen::width / 720); }
float Player::RealSpeed() const {
    return (AISpeed * float(moveSpeed) + float(playerCollectable->GetActualSpeed())) * (_isInNos ? nosCoefficient : 1);
}
float Player::CalSpeed() const { return aiPlayer ? aiPlayer->Speed(RealSpeed()) : RealSpeed(); }

void Player::UpdateSpeed(bool playEffect) {
    float shown = float(UISpeed + playerCollectable->GetUISpeed()) * (_isInNos ? nosCoefficient : 1);
    bool isUp = shown > float(curSpeed);
    if (IsReal()) GameManager::Instance->OnUpdateSpeed(float(curSpeed), shown, isUp);
    LogInfo(Format("actual speed:{} ui speed:{}", CalSpeed(), shown));
    if (playEffect && playerEffect) playerEffect->OnUpdateSpeed(isUp);
    curSpeed = int(shown);
}

void Player::OnTriggerNox() {
    _isInNos = true;
    _curNosTime = 0;
    UpdateSpeed(true);
    if (IsReal()) {
        playerEffect->OnPlayNosEffect();
        FollowCamera::Instance->OnZoomOut(cameraZoomOutTime);
    }
    if (playerAudio) playerAudio->PlayNosAudio();
}

// ---- parts ---------------------------------------------------------------------------------------------------------------------

void Player::TellOfParts() {
    if (IsReal()) EventManager::Instance().Broadcast(EventDefine::TriggerCollectable, playerCollectable);
}

void Player::OnTriggerCollectable(Ref<Collectable> pickup) {
    bool isFront = playerCollectable->OnTriggerCollectable(pickup->StaticItem());
    UpdateSpeed(true);
    vehicle->OnRenderVehicle(pickup, playerCollectable->CollectableData.wheels, isFront);
    if (pickup->StaticItem()->Type() == int(CollectableType::Body)) playerAnimator->OnDriving();
    if (playerAudio) playerAudio->PlayCollectableAudio();
    playerFadeOut->GetMaterials();
    if (aiPlayer) aiPlayer->OnTriggerCollectable();
    TellOfParts();
}

void Player::OnTriggerObstacle() {
    if (aiPlayer && aiPlayer->IgnoresHits()) return;
    auto dropped = playerCollectable->OnDropParts();
    if (dropped.empty()) {
        if (IsReal()) CorventaEnter::Instance()->Fail();
        return;
    }
    playerMove->OnEndSlopeTween();
    if (aiPlayer) aiPlayer->EndTurn();
    playerMove->OnTurnForward(Ref(this), true);
    for (auto& part : dropped) {
        if (part->Type() == int(CollectableType::Body)) playerAnimator->OnRuning();
        OnCreatePart(part->Model());
    }
    OnRotateAni();
    curInvincibleTime = 0;
    playerFadeOut->FadeOut();
    canMove = false;
    if (playerAudio) playerAudio->PlayObstacleAudio();
    LogInfo("无敌开始");
    vehicle->OnDropParts(dropped);
    UpdateSpeed(true);
    TellOfParts();
}
void Player::OnRotateAni() {
    Vector3 goal = playerMove->ForwardAngle();
    goal.y = transform->eulerAngles().y + 360;  // it has just been turned to the way of the track
    Tweens::RotateTo(transform, goal, 0.35f, TurnMode::FullTurns).OnComplete({this, &Player::OnRotateTweenComplete});
}

void Player::OnCreatePart(const std::string& model) {
    forward = transform->forward();
    const std::string path = "dezororevo/corventa/prefab/elements/obstacles/collectable/" + Lower(model) + ".prefab";
    ResMgr::Instance().LoadAsync<Template>(path, [=, self = Ref(this)](Ref<Template> part) {
        if (!part) LogError("no such asset: " + path);
        else if (self) self->OnLoadPartEnd(part);
    });
}
void Player::OnLoadPartEnd(Ref<Template> part) { OnPartTween(Instantiate(part, GameManager::Instance->CurLevel()->transform)->transform); }
void Player::OnPartTween(Ref<Transform> part) {
    const Vector3 from = transform->position(), end = from + forward * float(Random::Range(10, 50));
    part->SetPlace(from + Vector3(0, 5, 0), Quaternion::Euler(playerMove->ForwardAngle()));
    Tweens::Sequence()
        .Append(Tweens::MoveX(part, end.x, 0.5f).SetEase(Ease::Linear))
        .Join(Tweens::MoveZ(part, end.z, 0.5f).SetEase(Ease::Linear))
        .Insert(0, Tweens::MoveY(part, from.y + 8, 1 / 6.f).SetEase(Ease::OutCirc))
        .Insert(0.25f, Tweens::MoveY(part, from.y, 1 / 3.f).SetEase(Ease::InCirc))
        .SetTarget(part)
        .OnComplete([=] { part->position(end); });
}

// ---- walls, boxes and ground ---------------------------------------------------------------------------------------------------

void Player::CheckTriggerWall() {
    if (playerMove->IsColliderWall()) return;
    const Vector3 at = transform->position();
    for (auto& wall : Physics::OverlapBox(at, {1.5f, 2, 3}, transform->rotation(), LayerDefine::LAYERMASK_TERRAIN)) {
        if (wall->object->tag != TagsDefine::TagWall) continue;
        if (Vector3::Dot(wall->ClosestPoint(at) - at, transform->forward()) < -0.01f) continue;  // on the way back to the middle
        playerMove->OnTurnForward(Ref(this), false);
        playerMove->InitStartMousePos();
        playerMove->IsColliderWall(true);
        _wallTran = wall->transform;
    }
}

void Player::OnControllerHit(const ControllerHit& hit) {
    if (hit.collider->object->layer == LayerDefine::LAYER_OBSTACLE && hit.collider->object->tag == TagsDefine::TagPushBox && hit.body)
        hit.body->AddForce(hit.moveDirection * CalSpeed() * pushBoxForce);
}

void Player::DelWater() {
    vehicle->OnDelWater();
    playerCollectable->OnDelWater();
    UpdateSpeed(true);
    if (IsReal()) playerEffect->OnStopWaterParticle();
}
void Player::DelSnow() {
    vehicle->OnDelSnow();
    playerCollectable->OnDelSnow();
    UpdateSpeed(true);
    if (IsReal()) playerEffect->OnStopSnowEffect();
}
void Player::OnWaterEffect() { playerEffect->OnPlayWaterParticle(IsUpWater()); }
void Player::OnSnowEffect() { playerEffect->OnPlaySnowParticle(isUpSnow); }

void Player::OnTurnAround(TurnAroundType type) {
    auto stop = [self = Ref(this)] {
        if (self->IsReal()) self->playerEffect->OnStopTurnEffect();
    };
    playerMove->OnTurnAround(Ref(this), type, stop);
    if (IsReal()) playerEffect->OnPlayTurnEffect();
}
void Player::OnTriggerSlope() { playerMove->OnTriggerSlope(); }

}
