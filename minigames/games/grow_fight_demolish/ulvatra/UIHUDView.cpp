/*
 * Connects the level's HUD to its events and plays one-shot sounds that remove their own object
 * afterwards.
 */
#include "minigames/games/grow_fight_demolish/ulvatra/UIHUDView.h"

using namespace engine;

DESCRIBE(Ulvatra::UIHUDView, Component) {
    FIELDS(title, tutorial)
    METHODS(OnBackClicked, OnRestartClicked, Destroy)
}
DESCRIBE(Ulvatra::AudioController, Component) { FIELDS(audioSource, delayPlaying) }
DESCRIBE(Ulvatra::ReplayController, Component) { METHODS(Disable) }

namespace Ulvatra {

void UIHUDView::Listen(bool on) {
    Global::Listen(on, EventName::LevelLoaded, this, &UIHUDView::OnLevelLoaded);
    Global::Listen(on, EventName::ShowTutorial, this, &UIHUDView::OnShowTutorial);
    // A restart also hides the tutorial, since the run that asked for it is over.
    for (auto name : {EventName::HideTutorial, EventName::Restart}) Global::Listen(on, name, this, &UIHUDView::OnHideTutorial);
}

Routine AudioController::PlayAndGo() {
    if (!audioSource) audioSource = GetComponent<AudioSource>();
    if (!Require(*this, bool(audioSource), "audio source")) co_return;
    if (delayPlaying > 0) co_await Seconds(delayPlaying);
    audioSource->Play();
    // Destroying the object earlier would cut the sound off. Without a clip the wait is zero
    // seconds.
    co_await Seconds(audioSource->clip() ? audioSource->clip()->length() : 0);
    Destroy(object);
}

}
