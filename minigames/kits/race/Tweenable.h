#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/lighting.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"

// Something of an object that is "in" or "out", and goes from one to the other. Templates set both values and wire the events.
namespace race {
using namespace engine;

class Tweenable : public Component {
public:
    enum class StartStateType { None, In, Out };
    float timeIn = 0, timeOut = 0;
    Event<> onInComplete, onOutComplete;
    bool ignoreTimeScale = true;
    bool state = false;  // true: in
    Tween tween;

    bool State() const { return state; }
    virtual void State(bool v) = 0;  // goes there
    void In() { Go(true); }
    void Out() { Go(false); }
    void ForceIn() { Replay(true); }  // from the opposite end, wherever it stands
    void ForceOut() { Replay(false); }
    void Switch() { state ? Out() : In(); }
    virtual void ForceSetState(bool v) = 0;  // at once, without events
    float TimeIn() const { return timeIn; }
    void TimeIn(float v) { timeIn = v; }
    float TimeOut() const { return timeOut; }
    void TimeOut(float v) { timeOut = v; }

private:
    virtual void Go(bool in) {
        if (in != state) Replay(in);
    }
    void Replay(bool in) {
        ForceSetState(!in);
        State(in);
    }
};

// Switches its object, after a time.
class TweenActive : public Tweenable {
public:
    float curValue = 0;

    TweenActive() { timeIn = timeOut = 1; }
    using Tweenable::State;
    void State(bool v) override;
    void ForceSetState(bool v) override;
    void Start() override { state = object->activeSelf(); }

private:
    void Go(bool in) override { State(in); }  // it stays as it is meanwhile
};

// What all that follow have in common: how they go.
class Moving : public Tweenable {
public:
    float delayIn = 0, delayOut = 0;
    int easeIn = 9, easeOut = 9;  // 0: the usual one, 1: linear, then in, out and both of each family
    bool activeWhenIn = false, disactiveWhenOut = false, destroyWhenOut = false;
    bool triggerOutWhenInComplete = false;              // a pulse
    Callback<float()> externalTimeIn, externalTimeOut;  // instead of timeIn and timeOut

    using Tweenable::State;
    void State(bool v) override;

protected:
    bool restarts = false;          // also towards the state that it has; a hidden object jumps there
    bool activatesOnIn = false;     // activeWhenIn holds for one direction only
    bool tellsLast = false;         // its end is told after the object was switched off
    bool ignoreStartState = false;  // a state was chosen before the first frame

    virtual Tween Animate(bool in, float seconds) = 0;

private:
    void Arrived(bool in);
};

// One between two values. S says how it starts: a StartStateType, or simply in or out.
template<class T, class S> class TweenOf : public Moving {
public:
    T valueIn{}, valueOut{}, curValue{};
    S startState{};

    void SetValue(T v) {
        curValue = v;
        Apply(v);
    }
    void SetValueIn() { SetValue(valueIn); }
    void SetValueOut() { SetValue(valueOut); }
    void ForceSetState(bool v) override {
        state = v;
        SetValue(v ? valueIn : valueOut);
    }
    void Start() override { TakeStartState(); }

protected:
    virtual void Apply(T v) = 0;
    void TakeStartState() {
        if constexpr (std::is_same_v<S, bool>) ForceSetState(startState);
        else if (startState != StartStateType::None) ForceSetState(startState == StartStateType::In);
    }
    Tween Animate(bool in, float seconds) override {
        Ref self(this);
        return Tweens::Value([self] { return self->curValue; }, [self](T v) { self->SetValue(v); }, in ? valueIn : valueOut, seconds, self);
    }
};

// Of a canvas group, an image or a sprite: the first that is there.
class TweenAlpha : public TweenOf<float, Tweenable::StartStateType> {
public:
    bool multiplier = false;
    float originValue = 0;
    Ref<CanvasGroup> canvasGroup;
    Ref<Image> image;
    Ref<SpriteRenderer> spriteRenderer;

    TweenAlpha() {
        valueIn = timeIn = timeOut = 1;
        restarts = activatesOnIn = tellsLast = true;
    }
    void Awake() override;

private:
    void Apply(float v) override;
};

class TweenColor : public TweenOf<Color, Tweenable::StartStateType> {
public:
    bool ignoreAlpha = false;  // the image keeps its own
    Ref<Image> image;

    TweenColor() {
        valueOut = {0.5f, 0.5f, 0.5f, 1};
        timeIn = timeOut = 1;
        restarts = activatesOnIn = tellsLast = true;
    }

private:
    void Apply(Color v) override;
};

// A value for each axis; one that is off stays as the object has it.
template<class S> class TweenAxes : public TweenOf<Vector3, S> {
public:
    bool x = true, y = true, z = true, relative = false;

protected:
    Vector3 Mix(Vector3 v, Vector3 origin, Vector3 now) const {
        if (relative) v += origin;
        return {x ? v.x : now.x, y ? v.y : now.y, z ? v.z : now.z};
    }
};

class TweenPosition : public TweenAxes<Tweenable::StartStateType> {
public:
    bool local = true;
    Vector3 originValue;
    Ref<RectTransform> rectTransform;

    void Awake() override;

private:
    Vector3 Place() const;
    void Apply(Vector3 v) override;
};

class TweenRotation : public TweenAxes<bool> {
public:
    mutable std::optional<Vector3> originRot;  // as it was when first asked for

    TweenRotation() { startState = true; }
    Vector3 OriginRot() const;

private:
    void Apply(Vector3 v) override;
};

class TweenScale : public TweenAxes<bool> {
public:
    mutable std::optional<Vector3> originScale;  // as it was when first asked for

    TweenScale() {
        valueIn = {1, 1, 0};
        activatesOnIn = true;
    }
    Vector3 OriginScale() const;
    void Awake() override { TakeStartState(); }
    void Start() override {}

private:
    void Apply(Vector3 v) override;
};

// These keep a state that was chosen before their first frame.
template<class T> class TweenLater : public TweenOf<T, bool> {
public:
    void Start() override {
        if (!this->ignoreStartState) this->TakeStartState();
    }
};

class TweenSize : public TweenLater<Vector2> {
public:
    bool x = true, y = true, relative = false;
    mutable std::optional<Vector2> originValue;  // as it was when first asked for

    TweenSize() {
        valueIn = {100, 100};
        valueOut = {50, 50};
    }
    Vector2 OriginValue() const;

private:
    void Apply(Vector2 v) override;
};

class TweenAudio : public TweenLater<float> {
public:
    bool relative = false, multiplier = false;
    mutable std::optional<float> originValue;  // as it was when first asked for
    Ref<AudioSource> audioSource;

    TweenAudio() {
        valueIn = 2;
        valueOut = 1;
    }
    void Awake() override { audioSource = GetComponent<AudioSource>(); }
    float OriginValue() const;

protected:
    virtual float& Driven() const = 0;

private:
    void Apply(float v) override;
};
class TweenAudioPitch : public TweenAudio {
    float& Driven() const override { return audioSource->pitch; }
};
class TweenAudioVolume : public TweenAudio {
    float& Driven() const override { return audioSource->volume; }
};

class TweenIntensity : public TweenOf<float, bool> {
public:
    bool multiplier = false;
    mutable std::optional<float> originValue;  // as it was when first asked for
    mutable Ref<Light> light;

    TweenIntensity() {
        valueIn = timeIn = timeOut = 1;
        startState = tellsLast = true;
    }
    float OriginValue() const;

private:
    void Apply(float v) override;
};

// A value of the shader, for this renderer alone.
class TweenMPB : public TweenLater<Vector4> {
public:
    enum class ValueType { Float, Color, Vector };
    std::string valueName;
    ValueType valueType = ValueType::Float;
    Ref<Renderer> renderer;

    void Awake() override { renderer = GetComponent<Renderer>(); }

private:
    void Apply(Vector4 v) override;
};

// Has one of two materials.
class TweenMaterial : public Component {
public:
    Ref<Material> valueIn, valueOut;
    bool startState = true, state = false;

    bool State() const { return state; }
    void State(bool v) {
        if (v != state) ForceSetState(v);
    }
    void In() { State(true); }
    void Out() { State(false); }
    void ForceIn() { ForceSetState(true); }
    void ForceOut() { ForceSetState(false); }
    void Switch() { State(!state); }
    void ForceSetState(bool v);
    void Start() override { ForceSetState(startState); }
};

}
