#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include "engine/ui/controls/controls.h"
#include "minigames/host/language/Language.h"

// The screen of a race, and the bubbles and names over the riders.
namespace Ferrocand {
using namespace engine;

// Measures how far the riders have come, and who leads.
class UIController : public Component {
public:
    float maxDistance = 0;  // from the start to the finish
    Ref<Transform> player, ai, end;
    float SetIntrval = 0;  // since the last change of the lead that made a bubble

    void Awake() override;
    void Update() override;

private:
    void Measure();
    float Progress(Ref<Transform> body) const;
};

// The level's number, and the bar with the two riders.
class UIDistance : public Component {
public:
    Ref<Text> CurLevel, NextLevel, Level;
    Ref<Slider> slider;
    Ref<RectTransform> ai;

    void Start() override;
    void SetLevelText(int level);
    void SetSliderPlayerPos(float maxDistance, float playerDistance);
    void SetSliderAIPos(float aiDistance);
    void ReachEnd();
    void HideAi();
};

// On the first levels a hand draws a wheel on the pad, until the player does.
class UIGuide : public Component {
public:
    static const List<Vector3> LinePoints;
    Ref<RectTransform> hand;
    Ref<LineRenderer> line;
    Ref<Text> hint;
    TweenSequence seq;
    Ref<tq::MiniGameBase::LangToText> lang;

    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void Show(float alpha);
    void Trace();
    void End();
};

// Three, two, one: from the first stroke to the start. Everybody reads its flags.
class CountDown : public Component {
public:
    Ref<Text> textTimer;
    static float fSecond;   // left
    static bool canCount;   // a stroke has been drawn
    static bool firstdraw;  // not begun yet
    static bool CountOver;  // the race is on

    static void Forget();  // what the level before has left
    void Start() override;
    void Update() override;
    void Timer();

private:
    void Write();
};

// The riders' moods, shown in bubbles, and the name of the computer's rider.
class UIPlayerInfo : public Component {
public:
    Ref<UIController> uiController;
    bool isLead = false;                         // the player leads
    Ref<Animator> PlayerEmojiAnim, AiEmojiAnim;  // their parameters: "isLead", 1 or 2, and "MeMeID", the mood
    Ref<SpriteRenderer> AiIcon;
    Ref<TextMesh> AiName;
    float Showtime = 0;                  // that the player's bike has stood still
    int playerAnimId = 0, aiAnimId = 0;  // moods to avoid

    void Start() override;
    void Update() override;
    void Init();
    void Onset();
    void overtake();
    void ShowEmoji();
    void ReachEnd() { ShowEmoji(); }
    void BikeStop();

private:
    Vector3 stands_;  // the bike, within 0.1 units
};

}
