#pragma once
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"

namespace Ulvatra {

// The level's title, the tutorial and the two corner buttons.
class UIHUDView : public Component {
public:
    Ref<Text> title, tutorial;

    void Awake() override { Listen(true); }
    void Start() override { tutorial->text(UlvatraEnter::lang_tut); }
    void Destroy() { Listen(false); }
    void OnLevelLoaded(std::string text) { title->text(text); }
    void OnShowTutorial() { tutorial->object->SetActive(true); }
    void OnHideTutorial() { tutorial->object->SetActive(false); }
    void OnBackClicked() { UlvatraEnter::Instance()->GiveUp(); }
    void OnRestartClicked() {
        if (!UlvatraEnter::Instance()->TellSureWin()) Global::Dispatch(EventName::Restart);
    }

private:
    void Listen(bool on);
};

// Plays a sound once, and goes with its end.
class AudioController : public Component {
public:
    Ref<AudioSource> audioSource;
    float delayPlaying = 0;

    void Start() override { StartRoutine(PlayAndGo()); }

private:
    Routine PlayAndGo();
};

// Hears a wait without its argument, and so keeps it from every later listener.
class ReplayController : public Component {
public:
    void OnEnable() override { Global::Listen(true, EventName::WaitForInput, this, &ReplayController::OnWaitForInput); }
    void Disable() { Global::Listen(false, EventName::WaitForInput, this, &ReplayController::OnWaitForInput); }
    void OnWaitForInput() {}
};

}
