/*
 * Lays hints and texts over the field. The first level's lesson polls the fuel bar and then
 * freezes the global time scale, which Close sets back to 1. A floating text starts in ShowText,
 * which fills an object from the spawn system; FloatingText then projects its world place onto the
 * screen again on each update. Helper_Swipe compares the camera's x with the last one it saw, and
 * stores a preference once the player has moved the camera after seeing the hint.
 */
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/fanuw/Grenade.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::Tutorial, Component) {
    STATICS(Instance)
    FIELDS(tutContainer, closeBtn)
    STATE(isWorking)
    METHODS(ShowCloseButton, Close)
}
DESCRIBE(tqFaNuwEnter::FloatingText, Component) {
    FIELDS(floatingText, defaultFontSize)
    STATE(currentPos)
    METHODS(SetText)
}
DESCRIBE(tqFaNuwEnter::FloatingTextParameter) { FIELDS(message, localTextOffset, textColor, fontSize) }
DESCRIBE(tqFaNuwEnter::FloatingTextManager, Component) {
    STATICS(Instance)
    FIELDS(FloatingText)
    OVERLOAD(ShowText, void(const std::string&, Vector2, Color, Vector2, int))
    OVERLOAD(ShowText, void(const tqFaNuwEnter::FloatingTextParameter&, Vector2))
}
DESCRIBE(tqFaNuwEnter::Helper_Swipe, Component) {
    FIELDS(showHelperIfCameraIdle, helperObj)
    STATE(cameraLastPos, lastMoveTime, cameraMain, isShown)
    METHODS(CheckCamera, DontShowAgain)
}

namespace tqFaNuwEnter {

Ref<Tutorial> Tutorial::Instance;

Routine Tutorial::Begin() {
    Instance = this;
    // Instance is set before this test, so it is there on other levels too, with isWorking still
    // false.
    if (GlobalValue::levelPlaying != 1) co_return;
    isWorking = true;
    tutContainer->SetActive(false);
    closeBtn->SetActive(false);
    auto fuel = FuelBarController::Instance;
    while (!fuel->canUseGrenade() && !fuel->canUseFlameBottle()) co_await NextFrame();
    // Time stands still from here, and this routine ends without starting it again; that is left
    // to Close.
    Time::timeScale(0);
    tutContainer->SetActive(true);
}
void Tutorial::Close() {
    Time::timeScale(1);
    tutContainer->SetActive(false);
    closeBtn->SetActive(false);
    isWorking = false;
}

void FloatingText::SetText(const std::string& text, Color color, Vector2 worldPos, int fontSize) {
    floatingText->text(text);
    floatingText->color(color);
    floatingText->fontSize(float(fontSize == -1 ? defaultFontSize : fontSize));
    currentPos = worldPos;
    // Places it now instead of at the next update, so that it doesn't first show up at an old
    // place.
    Follow();
}
void FloatingText::Follow() {
    const Vector2 there = Camera::main()->WorldToScreenPoint(currentPos);
    floatingText->transform->position(there);
}

void FloatingTextManager::ShowText(const std::string& message, Vector2 localTextOffset, Color textColor, Vector2 owner, int fontSize) {
    if (!FloatingText) return LogError("Need place FloatingText to GameManage object");
    auto text = SpawnSystemHelper::GetNextObject(FloatingText, false);
    if (!text) return;
    text->transform->SetParent(MenuManager::Instance->transform, false);
    text->transform->SetFirst();  // below all panels
    // The class needs its qualified name here, as the member FloatingText hides it. An owner at
    // (3, 2) with the offset (0, 1) gets its text at (3, 3).
    text->GetComponent<tqFaNuwEnter::FloatingText>()->SetText(message, textColor, owner + localTextOffset, fontSize);
    text->SetActive(true);
}

void Helper_Swipe::Awake() {
    if (Preferences::GetInt("DontShowAgain") == 1) DontShowAgain();
}
void Helper_Swipe::Start() {
    cameraMain = Camera::main()->transform;
    cameraLastPos = cameraMain->position().x;
    lastMoveTime = Time::gameTime();
    helperObj->SetActive(false);
    // CheckCamera is passed as a string, so a rename must change this text as well.
    CallEvery("CheckCamera", 5, 0.1f);
}
void Helper_Swipe::CheckCamera() {
    const float x = cameraMain->position().x;
    if (GameManager::Instance->State != GameState::Playing) helperObj->SetActive(false);
    else if (x != cameraLastPos) {
        cameraLastPos = x;
        lastMoveTime = Time::gameTime();
        helperObj->SetActive(false);
        // A move counts as learned only after the hint was shown; an earlier one just restarts the
        // idle time.
        if (isShown) DontShowAgain();
    } else if (Time::gameTime() - lastMoveTime > showHelperIfCameraIdle && !isShown) {
        helperObj->SetActive(true);
        isShown = true;
    }
}
void Helper_Swipe::DontShowAgain() {
    Preferences::SetInt("DontShowAgain", 1);
    helperObj->SetActive(false);
    enabled(false);
    Destroy(Ref(this));
}

}
