#pragma once
#include "engine/core/scene.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/LevelData.h"

namespace NibbowenEnter {

// Shows the windows that a status brings.
class MenuManager : public Component {
public:
    static inline Ref<MenuManager> Instance;
    static inline Event<> OnMenuLeadboard;
    Ref<SceneObject> MenuPause, PrePlayBanner;

    void Awake() override;
    void OnDestroy() override;
    void OnStatusChanged(GameState status);
    void Reset();
};

// A window, and what its buttons do.
class AnimationManager : public Component {
public:
    void OnEnable() override;  // grows into view
    void CloseMenu();
    void Pause();
    void PlaySoundButton();
    void SoundOff(Ref<SceneObject> button);
    void MusicOff(Ref<SceneObject> button);
    void LoseLifeAndGoMap();
    void GoToMap() {}  // this and the others: the host chooses levels, and has the rest
    void ShowSettings() {}
    void Info() {}
    void Quit() {}
    void Share() {}

private:
    friend class BackButton;
    void BeforeClosing();
};

// The phone's back key closes the open window, or else the level. The pause has buttons for the ways out, too.
class BackButton : public Component {
public:
    void Leave();
    void Again();
    Ref<AnimationManager> OpenWindow() const;  // the one in front
    void Update() override;

private:
    bool isOpen_ = false;  // a window, in the last frame
};

// Shows on its two buttons what is on.
class AudioSettingsUI : public Component {
public:
    Ref<SceneObject> SoundOn, MusicOn;
    void OnEnable() override { Show(); }
    void Show();
};

// The hint before a level; some levels have none.
class Tutorial : public Component {
public:
    Ref<Text> label;
    Ref<Image> picture;
    List<std::string> labels;
    List<Ref<Sprite>> pictures;

    void OnEnable() override;
};

// While it is open, nothing can be shot.
class PreTutorial : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;
    void Close();
};

// A text that shows what its object is named after.
class Counter : public Component {
public:
    Ref<Text> label;

    void Awake() override;
    void Update() override;

private:
    std::string (*text_)() = nullptr;
    bool countsMoves_ = false;
};

// What is to be rescued: an icon for each kind of target.
class TargetIcon : public Component {
public:
    List<Ref<SceneObject>> targets;
    void OnEnable() override { SetIcon(); }
    void SetIcon();
};

}
