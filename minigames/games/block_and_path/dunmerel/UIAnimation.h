/*
 * Gives an element on screen one timed change of position, scale, rotation, size, alpha or colour.
 * Code calls a static maker, sets further fields such as style or loopType on the result, then
 * calls Play(); an instance with playOnStart set does that itself in Start(). The public fields up
 * to the callback hold the settings, while elapsedTime, isPlaying and the three targets at the end
 * belong to the run.
 */
#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"

namespace Dunmerel {
using namespace engine;

// Moves one value of an element of the screen. An element has at most one for each kind of value.
class UIAnimation : public Component {
public:
    enum class Type { PositionX, PositionY, ScaleX, ScaleY, RotationZ, Width, Height, Color, Alpha };
    // With either loop destroyOnFinish and OnAnimationFinished have no effect, since the run
    // doesn't come to an end by itself.
    enum class LoopType { None, Repeat, Reverse };
    enum class Style { Linear, EaseIn, EaseOut, Custom };

    std::string id;
    Type type = Type::PositionX;
    LoopType loopType = LoopType::None;
    Style style = Style::Linear;
    // In seconds. With a duration of 0 the first Update() after the delay goes straight to the
    // end.
    float duration = 0, startDelay = 0;
    bool startOnFirstFrame = false;  // already during the delay
    // destroyOnFinish is false here, but the makers below set it, so what they make goes after one
    // run unless it loops.
    bool useCurrentFrom = false, playOnStart = false, destroyOnFinish = false;
    // Read only with Style::Custom. It is asked with the share of time, from 0 to 1, and may
    // answer beyond that range.
    Curve animationCurve;
    float fromValue = 0, toValue = 0;
    engine::Color fromColor = engine::Color::white, toColor = engine::Color::white;
    Callback<void(Ref<SceneObject>)> OnAnimationFinished;

    float elapsedTime = 0;
    bool isPlaying = false, isDestroyed = false, canvasGroupAdded = false;

    // From where it is, or from a given value. Play() starts it.
    using Element = Ref<RectTransform>;
    // With two numbers the move starts from the value found at Play(), with three from the first
    // of them: PositionX(e, 0, 100, 0.5f) goes from 0 to 100 in half a second.
    static Ref<UIAnimation> PositionX(Element e, float to, float seconds) { return Create(e, Type::PositionX, {}, to, seconds); }
    static Ref<UIAnimation> PositionX(Element e, float from, float to, float seconds) {
        return Create(e, Type::PositionX, from, to, seconds);
    }
    static Ref<UIAnimation> PositionY(Element e, float to, float seconds) { return Create(e, Type::PositionY, {}, to, seconds); }
    static Ref<UIAnimation> PositionY(Element e, float from, float to, float seconds) {
        return Create(e, Type::PositionY, from, to, seconds);
    }
    static Ref<UIAnimation> ScaleX(Element e, float to, float seconds) { return Create(e, Type::ScaleX, {}, to, seconds); }
    static Ref<UIAnimation> ScaleX(Element e, float from, float to, float seconds) { return Create(e, Type::ScaleX, from, to, seconds); }
    static Ref<UIAnimation> ScaleY(Element e, float to, float seconds) { return Create(e, Type::ScaleY, {}, to, seconds); }
    static Ref<UIAnimation> ScaleY(Element e, float from, float to, float seconds) { return Create(e, Type::ScaleY, from, to, seconds); }
    static Ref<UIAnimation> RotationZ(Element e, float to, float seconds) { return Create(e, Type::RotationZ, {}, to, seconds); }
    static Ref<UIAnimation> RotationZ(Element e, float from, float to, float seconds) {
        return Create(e, Type::RotationZ, from, to, seconds);
    }
    static Ref<UIAnimation> Width(Element e, float to, float seconds) { return Create(e, Type::Width, {}, to, seconds); }
    static Ref<UIAnimation> Width(Element e, float from, float to, float seconds) { return Create(e, Type::Width, from, to, seconds); }
    static Ref<UIAnimation> Height(Element e, float to, float seconds) { return Create(e, Type::Height, {}, to, seconds); }
    static Ref<UIAnimation> Height(Element e, float from, float to, float seconds) { return Create(e, Type::Height, from, to, seconds); }
    static Ref<UIAnimation> Alpha(Element e, float to, float seconds) { return Create(e, Type::Alpha, {}, to, seconds); }
    static Ref<UIAnimation> Alpha(Element e, float from, float to, float seconds) { return Create(e, Type::Alpha, from, to, seconds); }
    static Ref<UIAnimation> Color(Ref<Graphic> e, engine::Color to, float seconds);
    static Ref<UIAnimation> Color(Ref<Graphic> e, engine::Color from, engine::Color to, float seconds);

    static Ref<UIAnimation> GetAnimation(Ref<SceneObject> element, std::string id);
    static List<Ref<UIAnimation>> GetAnimationsById(Ref<SceneObject> element, std::string id);
    static void PlayAllById(Ref<SceneObject> element, std::string id);
    static void StopAllById(Ref<SceneObject> element, std::string id);
    static void DestroyAllAnimations(Ref<SceneObject> element);

    void Start() override;
    void Update() override;
    void Play();
    void Stop();
    // False during startDelay as well, because only Begin() sets it.
    bool IsPlaying() const { return isPlaying; }

private:
    static Ref<UIAnimation> Create(Element element, Type type, std::optional<float> from, float to, float seconds);
    bool Prepare();
    float Value() const;
    // A share of 0 writes the start value, 1 the end value.
    void Apply(float share);
    void Begin();
    void Remove();

    // Filled by Prepare(), so Value() and Apply() may run only after it has returned true.
    Ref<RectTransform> rect_;
    Ref<Graphic> graphic_;
    Ref<CanvasGroup> group_;
};

}
