#include "minigames/games/races_and_runners/sentorra/Destination.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/sentorra/FollowPlayer.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/SentorraEnter.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::FinishTrigger, Component) {}
DESCRIBE(SentorraMiniGame::DesitionCameraChange, SentorraMiniGame::FinishTrigger) { STATE(isStart) }
DESCRIBE(SentorraMiniGame::DestinationCheck, SentorraMiniGame::FinishTrigger) { STATE(isEnter) }
DESCRIBE(SentorraMiniGame::FinishGate, SentorraMiniGame::FinishTrigger) {
    FIELDS(successFx, hundredsSprite, decadeSprite, unitSprite, lastHeight)
    STATE(animator, textMesh, targetCount, isPlay, isLast)
    METHODS(SetTextMesh)
}
DESCRIBE(SentorraMiniGame::DestinationBefore, SentorraMiniGame::FinishGate) {
    FIELDS(glassAnim, glassCube, Mesh)
    METHODS(SetDesitionTargetCount, SetHeight, ChangeColor)
}
DESCRIBE(SentorraMiniGame::Destination, SentorraMiniGame::FinishGate) { METHODS(SetHeight) }
DESCRIBE(SentorraMiniGame::DestinationCylinder, Component) {}
DESCRIBE(SentorraMiniGame::LastPointLine, Component) { STATE(isArrive, isCool) }

namespace SentorraMiniGame {

void FinishTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == PlayerTag && !std::exchange(fired_, true)) Arrive();
}

void DesitionCameraChange::Arrive() {
    isStart = true;
    auto runner = Game()->playerInteraction->playerMove;
    runner->DesitionAddSpeed();
    runner->StopMoveIE();
    Game()->SetCameraSpeed();
    Game()->isArriveLast = true;
    Game()->CheckIsArriveLast();
}

void DestinationCheck::Arrive() {
    isEnter = true;
    auto game = Game();
    if (game->CheckCurrentIsArriveLast()) return;
    game->playerInteraction->playerMove->speed = 0;
    game->followPlayer->StopWaitArriveLastDestion();
    game->GameOver();
}

// ---- gates ---------------------------------------------------------------------------------------------------------------------

void FinishGate::Awake() {
    animator = GetComponent<Animator>();
    textMesh = GetComponentInChildren<TextMesh>(true);
    left_ = transform->Find("Left");
    right_ = transform->Find("Right");
}

void FinishGate::SetTextMesh(int content) {
    const bool tens = content > 9, hundreds = content > 99;
    auto show = [](Ref<SpriteRenderer> digit, bool shown, int value) {
        digit->object->SetActive(shown);
        if (shown) digit->sprite = Game()->GetNumSprite(value % 10);
    };
    show(hundredsSprite, tens, hundreds ? content / 100 : content / 10);
    show(decadeSprite, true, hundreds ? content / 10 : content);
    show(unitSprite, hundreds, content);
}
void FinishGate::HideDigits() {
    if (decadeSprite) decadeSprite->transform->parent()->object->SetActive(false);
}

void DestinationBefore::SetDesitionTargetCount(int count, bool last) {
    targetCount = count;
    SetHeight();
    isLast = last;
}
void DestinationBefore::SetHeight() {
    if (HasPosts()) SetTextMesh(targetCount);
}
void DestinationBefore::ChangeColor(Color color) {
    if (Mesh.empty()) LogWarning("没有将终点的横幅拖到Desition脚本的Mesh中，无法更改终点横幅颜色");
    for (auto& banner : Mesh) banner->material()->color(color);
}

void DestinationBefore::Arrive() {
    isPlay = true;
    auto game = Game();
    auto player = game->playerInteraction;
    const bool rich = player->GetCircleCount() >= targetCount;
    if (rich) {
        glassCube->SetActive(false);
        glassAnim->object->SetActive(true);
        player->ReduceCircleAtLast(targetCount);
        animator->SetBool("Open", true);
        glassAnim->SetBool("IsBreak", true);
        HideDigits();
        game->PlayGlassAudio();
    }
    if (!isLast) return;
    successFx->SetActive(rich);
    if (rich) game->PlayGlassAudio();
    game->isArriveLast = true;
    game->CheckLevelSucceed(rich, 2);
}

float Destination::SetHeight(float height) {
    if (!HasPosts()) return 0;
    const float y = lastHeight + height;
    for (auto& part : {left_, right_, decadeSprite->transform->parent()}) {
        const Vector3 at = part->localPosition();
        part->localPosition({at.x, y, at.z});
    }
    SetTextMesh(Game()->FindLevelTargetCountData(Game()->level));
    return y;
}

void Destination::Arrive() {
    isPlay = true;
    auto game = Game();
    game->isArriveLast = true;
    game->playerInteraction->playerMove->StopMoveIE();
    if (!game->CheckIsArriveLast()) return;
    SentorraEnter::Instance()->WinIsSure();
    animator->SetBool("Open", true);
    successFx->SetActive(true);
    HideDigits();
    if (!game->GetComponentInChildren<DestinationBefore>()) game->CheckLevelSucceed(true, 2);  // no wall follows
}

void DestinationCylinder::Start() {
    const Vector3 scale = transform->localScale();
    transform->localScale({scale.x, Game()->GetLastBeforePointHeight() / 40 + 0.05f, scale.z});
}

}
