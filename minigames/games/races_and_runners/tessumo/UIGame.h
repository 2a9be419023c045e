#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/races_and_runners/tessumo/GameManager.h"
#include "minigames/kits/race/Buttons.h"
#include "minigames/kits/race/Tweenable.h"

// The screen of a race, and its sounds.
namespace Tessumo {

// Shows and hides itself, after a while.
class UIPage : public Component {
public:
    bool triggerInOnStart = false, activeWhenIn = false, disactiveWhenOut = false;
    float delayDisactive = 1, delayIn = 0, delayOut = 0;
    Event<> onIn, onOut;
    bool state = false;

    bool State() const { return state; }
    void State(bool v);
    void In();
    void Out();
    void Start() override {
        if (triggerInOnStart) onIn();
    }

private:
    Routine Come();
    Routine Go();
    Routine Hide();
};

// What the rest of the game needs of the screen.
class UIGame : public Component {
public:
    static inline Ref<UIGame> instance;

    Ref<UIPage> pageGame;
    Ref<SceneObject> areaDrawLine, areaFingerGuide;
    Ref<Slider> areaInk;
    Ref<Text> runTimer;
    Ref<RawImage> enmeyIMG;  // the computer's car is far ahead
    Ref<race::UIButton> btnHome, btnRace;
    List<Ref<race::UIButton>> btnsRestart;

    void Awake() override { instance = Ref(this); }
    Vector2 WorldToCanvas(Vector3 worldPos) const;  // from the middle
};

// A number that jumps when it changes.
class UICounter : public Component {
public:
    Ref<Image> icon;
    Ref<Text> text;
    Ref<race::TweenScale> tweenScale_up, tweenScale_Down;
    int count = 0;

    int Count() const { return count; }
    void Count(int v);
    void Awake() override;
};

// Marks where a finger taps.
class UIClickCircle : public Component {
public:
    Ref<race::TweenScale> tweenScale;
    void Show() { tweenScale->ForceIn(); }
};
class UIClickCircleArea : public Component {
public:
    Ref<UIClickCircle> clickCircle;
    Ref<RectTransform> rectTransform;
    void Start() override { rectTransform = As<RectTransform>(transform); }
    void OnPointerDown(PointerEvent& e) override;
};

// Keeps a piece of the screen over something in the scene.
class UISceneAnchor : public Component {
public:
    Ref<Transform> target;
    Vector3 sceneOffset;
    Vector2 uiOffset, uiPos;
    Ref<RectTransform> rectTransform;
    void LateUpdate() override;
};

// A finger that shows how to draw, and then where to start the race.
class FingerGuide : public Component {
public:
    Ref<Transform> finger, leftPoint, rightPoint;
    Ref<Text> text, text1;
    bool guiding = false;
    int step = 1;
    Tween tween;

    static Ref<FingerGuide> Of() { return UIGame::instance->areaFingerGuide->GetComponent<FingerGuide>(); }
    void Step_1();
    void Step_2();
    void Step_3();
    void FinishGuiding();
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void Pulse(float from, float seconds, void (FingerGuide::*then)());
};

// Plays sounds by name. One that still plays goes on; after the race all is silent.
class AudioManager : public Component {
public:
    static inline Ref<AudioManager> instance;
    static inline Ref<AudioSource> audioSource;
    std::map<std::string, Ref<AudioSource>> acDict;
    Ref<Transform> audioSources;

    static void Play(const std::string& clip) {
        if (instance) instance->PlayEffectAC(clip);
    }
    void PlayEffectAC(const std::string& clip);
    void StopEffectAC(const std::string& clip);
    void Awake() override;
};

}
