/*
 * Runs one level from its scenery to its outcome. Awake must find the director and bind the camera
 * before Start plays the timeline from zero. Every hit then restores normal speed, takes the input
 * handles away and checks whether the level is lost or its win is certain.
 */
#include "minigames/games/grow_fight_demolish/ulvatra/LevelController.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"

using namespace engine;

DESCRIBE(Ulvatra::LevelController, Component) {
    FIELDS(environmentPrefab, environmentRoot, director)
    METHODS(Pause, Resume)
}

namespace Ulvatra {

void LevelController::Awake() {
    if (!Require(*this, bool(environmentPrefab), "EnvironmentPrefab") || !Require(*this, bool(environmentRoot), "EnvironmentRoot")) return;
    Instantiate(environmentPrefab, environmentRoot->transform);
    if (!director) director = GetComponent<TimelineDirector>();
    if (!Require(*this, director && director->asset(), "director")) return;
    // The asset's camera track gets its camera at run time, found by this exact stream name.
    for (auto& output : director->asset()->Outputs())
        if (output.streamName == "Camera Track") director->SetBinding(output.sourceTrack, Global::sceneCamera());
}

void LevelController::Start() {
    Global::Listen(true, EventName::HitCharacter, this, &LevelController::OnCharacterHit);
    director->time(0);
    director->Play();
    Resume();
}
void LevelController::OnDestroy() { Global::Listen(false, EventName::HitCharacter, this, &LevelController::OnCharacterHit); }

void LevelController::Pause() {
    if (director) director->graphSpeed = 0;
}
void LevelController::Resume() {
    if (director) director->graphSpeed = 1;
}

void LevelController::OnCharacterHit(Ref<Character>, Ref<Character> defenser) {
    Resume();
    Global::Dispatch(EventName::HideUIInput);
    // Returning here keeps a losing hit from also counting as a sure win.
    if (defenser->camp == CharacterCamp::Player && defenser->dead) return Global::Dispatch(EventName::Failed);
    auto threatens = [](auto& fighter) { return fighter->camp == CharacterCamp::Enemy && !fighter->dead; };
    // With two enemies, the first death leaves one that threatens and nothing happens; the second
    // death reports the win.
    if (std::ranges::none_of(GetComponentsInChildren<Character>(true), threatens)) UlvatraEnter::Instance()->WinIsSure();
}

}
