#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"

namespace Pemoski {
using namespace engine;

// Something that is "in" or "out", and goes from one to the other.
class Tweenable : public Component {
public:
    enum class StartStateType { None, In, Out };
    virtual bool State() const = 0;  // true: in
    virtual void State(bool v) = 0;
    virtual void In() = 0;
    virtual void Out() = 0;
    virtual void ForceIn() = 0;
    virtual void ForceOut() = 0;
};

// Moves its object between two positions. Each move starts from the opposite end.
class TweenPosition : public Tweenable {
public:
    Vector3 valueIn, valueOut;
    float timeIn = 0, timeOut = 0, delayIn = 0, delayOut = 0;
    Ease easeIn = Ease::OutCubic, easeOut = Ease::OutCubic;
    StartStateType startState = StartStateType::None;
    bool activeWhenIn = false, disactiveWhenOut = false, destroyWhenOut = false;
    bool x = true, y = true, z = true;  // the axes that it drives
    bool local = true, relative = false, ignoreTimeScale = true, triggerOutWhenInComplete = false;
    Event<> onInComplete, onOutComplete;
    bool state = false;
    Vector3 originValue, curValue;
    Ref<RectTransform> rectTransform;
    Tween tween;

    float TimeIn() const { return timeIn; }
    void TimeIn(float v) { timeIn = v; }
    float TimeOut() const { return timeOut; }
    void TimeOut(float v) { timeOut = v; }

    void Awake() override;
    void Start() override;
    bool State() const override { return state; }
    void State(bool v) override;
    void In() override {
        if (!state) ForceIn();
    }
    void Out() override {
        if (state) ForceOut();
    }
    void ForceIn() override { Cross(true); }
    void ForceOut() override { Cross(false); }
    void SetValue(Vector3 v);

private:
    Vector3 place() const;
    void Cross(bool in);
    void Arrived();
};

}
