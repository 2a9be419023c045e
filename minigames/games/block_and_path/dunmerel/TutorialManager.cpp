#include "minigames/games/block_and_path/dunmerel/TutorialManager.h"
#include "minigames/games/block_and_path/dunmerel/BlockController.h"

using namespace engine;

DESCRIBE(Dunmerel::TutorialManager, Component) {
    FIELDS(handObject, highLightTutorial8x10, highLightTutorial10x12, smoothSpeed, gridEffect, buttonsDisable)
    STATE(from, to, velocity, isUpdate, countTutorial, blockObj, blockObjs, positionTo)
    STATIC_ALIAS(instance, Instance)
    VIEWS(CountTutorial)
    METHODS(VisibleButton, ActiveHandMove, CancleHandMove, Reset)
}

namespace Dunmerel {

constexpr int Columns[] = {5, 3};  // where the two steps want their blocks
constexpr float Arrived = 0.5f;

void TutorialManager::Update() {
    if (!isUpdate) return;
    auto hand = handObject->transform;
    hand->position(Vector3::SmoothDamp(hand->position(), to, velocity, smoothSpeed, Time::frameTime()));
    if (Vector3::Distance(hand->position(), to) < Arrived) hand->position(from);
}

void TutorialManager::VisibleButton(bool interactable) {
    for (auto& button : buttonsDisable) button->interactable(interactable);
}

void TutorialManager::ActiveHandMove(float wait) { timerTipHandler = Timers::After(wait, {this, &TutorialManager::ShowStep}); }

void TutorialManager::ShowStep() {
    blockObj = blockObjs[countTutorial];
    from = blockObj->transform->position();
    from = {from.x + float(blockObj->blockType) * 0.5f, from.y, 0};
    to = positionTo[countTutorial];
    blockObj->ActiveOutLineTutorial(true);
    isUpdate = true;
    handObject->transform->position(from);
    handObject->SetActive(true);
    const auto& places = GameController::isBoard8x8 ? highLightTutorial8x10 : highLightTutorial10x12;
    gridEffect->ShowGridTutorial(blockObj, places[countTutorial]->transform->position());
    ++countTutorial;
}

void TutorialManager::CancleHandMove() {
    timerTipHandler.Kill();
    if (!blockObj) return;
    blockObj->ActiveOutLineTutorial(false);
    gridEffect->HideGrid(blockObj);
}

void TutorialManager::Reset() {
    handObject->SetActive(false);
    isUpdate = false;
    CancleHandMove();
}

void TutorialManager::Forget() {
    Reset();
    countTutorial = 0;
    blockObj = nullptr;
    blockObjs.clear();
    positionTo.clear();
}

bool TutorialManager::Teaches(Ref<SceneObject> block, int column) const {
    return blockObj && blockObj->object == block && column == Columns[BlockController::Instance->Tutorial_step_2];
}

}
