#include "minigames/games/races_and_runners/sentorra/Ropeway.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::Ropeway, Component) {
    FIELDS(ropeway, particle, moveSpeed, rotateSpeed, rotateAngle, height)
    STATE(startMove, isPlayerUp, targetParent, mousePos, mouseDistance, moveDistance)
    METHODS(GetTargetParent, StartMove, StopMove, StopMoveA, PlayParticle, StopParticle, SetHeight)
}
DESCRIBE(SentorraMiniGame::EnterRopeway, Component) {}

namespace SentorraMiniGame {

void Ropeway::StartMove() {
    startMove = true;
    mousePos = Input::pointerPosition();
    StartRoutine(Ride());
}
void Ropeway::StopMove() {
    startMove = false;
    targetParent->eulerAngles({});
}

void Ropeway::Climb() {
    transform->position(transform->position() + transform->parent()->up() * moveSpeed * Time::frameTime());
    ropeway->transform->position(transform->position());
}

Routine Ropeway::Ride() {
    Game()->currentRopeway = Ref(this);
    for (float left = 0.2f; left > 0; left -= Time::frameTime()) {
        Climb();
        co_await NextFrame();
    }
    for (; startMove; co_await NextFrame()) {
        Climb();
        if (Input::ButtonDown()) mousePos = Input::pointerPosition();
        if (Input::ButtonHeld() && (mouseDistance = Input::pointerPosition().x - mousePos.x) != 0) {
            moveDistance = mouseDistance;
            mousePos.x = Input::pointerPosition().x;
        }
        SetQ(moveDistance);
    }
    enabled(false);
}

void Ropeway::SetQ(float distance) {
    moveDistance = 0;
    if (distance == 0) return;
    auto car = ropeway->transform;
    car->Rotate({0, 0, distance * RadToDeg * Time::frameTime() * rotateSpeed});
    const float angle = DeltaAngle(0, car->eulerAngles().z);
    if (std::fabs(angle) > rotateAngle) car->eulerAngles({0, 0, Sign(angle) * rotateAngle});
}

void EnterRopeway::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != PlayerTag) return;
    auto player = Game()->playerInteraction;
    player->isRopeway = true;
    player->playerMove->StopMoveIE();
}

}
