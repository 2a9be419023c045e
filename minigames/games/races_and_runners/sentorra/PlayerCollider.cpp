#include "minigames/games/races_and_runners/sentorra/PlayerCollider.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/Props.h"
#include "minigames/games/races_and_runners/sentorra/RingPicUp.h"
#include "minigames/games/races_and_runners/sentorra/Ropeway.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::PlayerCollider, Component) {
    FIELDS(toRopewayHeight, toRopewayTime, drowingTime, downWaterAcceleratedSpeed, addSpeedParticleSystem)
    STATE(toRopewayTimer, playerInteraction, playerMove, ropeway, isToRopeway, water, isEnterWater, playerPreHeight, enterWaterPlayerHeight,
          prePosY, currentPrePosY, currentAddSpeedPropSpeed)
    METHODS(ResetPlayerCollider, GetRopeway)
}

namespace SentorraMiniGame {

void PlayerCollider::Awake() {
    playerInteraction = GetComponent<PlayerInteraction>();
    playerMove = GetComponent<PlayerMove>();
    prePosY = currentPrePosY = transform->position().y;
}

void PlayerCollider::ResetPlayerCollider() {
    StopAllRoutines();
    playerMove->isStart = isToRopeway = isEnterWater = playerInteraction->isAddSpeed = false;
    currentPrePosY = prePosY;
    addSpeedParticleSystem->object->SetActive(false);
}

void PlayerCollider::OnTriggerEnter(Ref<Collider> other) {
    const std::string& tag = other->object->tag;
    if (tag == "tag4") {
        if (auto ring = other->GetComponent<RingPicUp>()) TakeRing(ring);
    } else if (tag == "tag2") {
        if (auto way = other->GetComponentInParent<Ropeway>(); way && !isToRopeway) {
            StartRoutine(MoveToTarget(way));
            playerMove->StartResumeAtRopeway();
        }
    } else if (tag == "tag3") {
        if (ropeway && isToRopeway) LeaveRopeway();
    } else if (tag == "tag5") {
        if (auto pool = other->GetComponentInParent<Water>()) {
            water = pool;
            StartRoutine(isEnterWater ? WadeOut() : WadeIn());
        }
    } else if (tag == "tag6") {
        if (auto spring = other->GetComponent<SpringJump>(); spring && !playerMove->isJump) {
            playerMove->StartSpringJump(spring->width, spring->height);
            spring->PlayAnim();
        }
    } else if (tag == "tag7") {
        if (!playerMove->isJump) playerMove->NoJump();
    } else if (tag == "tag8") SpeedUp(other->object);
}

void PlayerCollider::TakeRing(Ref<RingPicUp> ring) {
    if (ring->dying()) return;
    Destroy(ring->object);
    const int rings = ring->ringCount;
    if (ring->isMove || ring->colorEnum == playerInteraction->colorEnum) {
        playerInteraction->SetTextMesh(rings);
        playerInteraction->AddCircleCount(rings);
    } else {
        playerInteraction->ReduceCircleCount(rings, false);
        if (!dying()) playerInteraction->SetTextMesh(-rings);
    }
}

// ---- ropeways ------------------------------------------------------------------------------------------------------------------

Routine PlayerCollider::MoveToTarget(Ref<Ropeway> way) {
    ropeway = way;
    if (way->isPlayerUp) co_return;
    auto game = Game();
    game->playerState(PlayerState::Fly);
    playerMove->SetAnimator("isFlying", true);
    playerInteraction->SetHeadParent();
    isToRopeway = true;
    playerMove->speed = 0;

    auto pivot = playerInteraction->headParent;
    const Vector3 start = pivot->position(), far = transform->position() - way->targetParent->position();
    const float swing = far.length() == 0 ? 0 : far.x * RadToDeg / far.length();
    const auto turn = [pivot, this](float degrees) { pivot->Rotate({0, 0, degrees * Time::fixedStep() / toRopewayTime}); };
    for (toRopewayTimer = toRopewayTime; toRopewayTimer > 0;) {
        if (toRopewayTimer > toRopewayTime / 2) turn(swing);
        const Vector3 target = way->targetParent->position();
        pivot->position(Vector3::Lerp(target, start, toRopewayTimer / toRopewayTime));
        toRopewayTimer -= Time::fixedStep();
        co_await NextStep();
    }

    playerInteraction->ChangeFlyMovel(true);
    pivot->position(way->targetParent->position());
    pivot->SetParent(way->targetParent);
    way->StartMove();
    way->PlayParticle();
    way->isPlayerUp = true;
    playerMove->isStart = false;
    game->StartFollowRopeway();
    for (toRopewayTimer = toRopewayTime / 2; toRopewayTimer > 0; toRopewayTimer -= Time::fixedStep()) {
        turn(-swing);
        co_await NextStep();
    }
}

void PlayerCollider::LeaveRopeway() {
    auto game = Game();
    ropeway->StopMove();
    ropeway->StopParticle();
    transform->SetParent(game->gameParent);
    playerInteraction->headParent->SetParent(transform);
    currentPrePosY += ropeway->height;
    transform->localPosition({0, currentPrePosY, transform->localPosition().z});
    transform->localRotation({});
    playerMove->isStart = true;
    playerMove->mousePos = Input::pointerPosition();  // what a held finger has drawn was for the car
    playerMove->SetAnimator("isFlying", false);
    if (game->playerState() == PlayerState::Fly) game->playerState(PlayerState::Walk);
    game->StartFollowPlayer();
    playerInteraction->ChangeFlyMovel(false);
    playerMove->ResetPlayerMoveSpeed();
    isToRopeway = false;
}

// ---- water ---------------------------------------------------------------------------------------------------------------------

Routine PlayerCollider::WadeIn() {
    auto height = [this] { return transform->position().y; };
    playerPreHeight = height();
    enterWaterPlayerHeight = playerPreHeight + water->waterHeight;
    for (float t = 1; height() > enterWaterPlayerHeight; t += Time::frameTime()) {
        transform->Translate({0, downWaterAcceleratedSpeed * t * t * Time::frameTime(), 0}, true);
        co_await NextFrame();
    }
    const Vector3 at = transform->position();
    transform->position({at.x, enterWaterPlayerHeight, at.z});
    isEnterWater = true;
    co_await Seconds(drowingTime);
    if (playerInteraction->GetCircleCount() > water->needCircleCount) co_return;
    isEnterWater = false;
    Game()->playerState(PlayerState::Drowning);
    playerMove->SetAnimator("isDrowing", true);
    Game()->CheckLevelSucceed();
}

// Up the stairs, as high as the runner has come along them.
Routine PlayerCollider::WadeOut() {
    const float width = water->stairsWidth, depth = water->waterHeight, end = transform->position().z + width;
    for (float left = width; left > 0; left = end - transform->position().z) {
        const Vector3 at = transform->position();
        transform->position({at.x, playerPreHeight + depth * left / width, at.z});
        co_await NextFrame();
    }
    isEnterWater = false;
    const Vector3 at = transform->position();
    transform->position({at.x, playerPreHeight, at.z});
}

// ---- speed pads ----------------------------------------------------------------------------------------------------------------

void PlayerCollider::SpeedUp(Ref<SceneObject> pad) {
    auto prop = pad->GetComponent<AddSpeed>();
    if (!prop) return LogWarning("游戏对象" + pad->name() + "没有挂载AddSpeed加速道具脚本,却使用了tag8标签");
    if (playerInteraction->isAddSpeed) {
        StopRoutine(addSpeedCoroutine);
        StopAddSpeed(currentAddSpeedPropSpeed);
    }
    currentAddSpeedPropSpeed = prop->addSpeed;
    addSpeedCoroutine = StartRoutine(Boost(prop->addSpeed));
}
Routine PlayerCollider::Boost(float addSpeed) {
    addSpeedParticleSystem->object->SetActive(true);
    addSpeedParticleSystem->Play();
    playerInteraction->isAddSpeed = true;
    playerMove->speed += addSpeed;
    co_await Seconds(5);
    StopAddSpeed(addSpeed);
}
void PlayerCollider::StopAddSpeed(float addSpeed) {
    const float speed = playerMove->speed;
    if (speed != 0 && !playerMove->isJump && speed >= playerMove->orinSpeed + currentAddSpeedPropSpeed) playerMove->speed -= addSpeed;
    playerInteraction->isAddSpeed = false;
    addSpeedParticleSystem->Stop();
    addSpeedParticleSystem->object->SetActive(false);
}

}
