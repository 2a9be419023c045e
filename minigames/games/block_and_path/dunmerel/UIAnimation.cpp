/*
 * Animates one property of a UI element over time, as a component on that element. The static
 * makers go through Create(), which sets up an animation for the element and type; it moves
 * nothing by itself. Play() finds the targets with Prepare(), reads the start value if asked to,
 * and leads to Begin(), at once or after a delay. From then on Update() turns elapsed time into an
 * eased share and Apply() writes the value. At the end it stops, removes itself or plays again, as
 * loopType and destroyOnFinish say.
 */
#include "minigames/games/block_and_path/dunmerel/UIAnimation.h"
#include "engine/animation/tween.h"

using namespace engine;

DESCRIBE(Dunmerel::UIAnimation::Type) { VALUES(PositionX, PositionY, ScaleX, ScaleY, RotationZ, Width, Height, Color, Alpha) }
DESCRIBE(Dunmerel::UIAnimation::LoopType) { VALUES(None, Repeat, Reverse) }
DESCRIBE(Dunmerel::UIAnimation::Style) { VALUES(Linear, EaseIn, EaseOut, Custom) }

#define FLOAT_MOVES(name)                                                        \
    OVERLOAD(name, Ref<Dunmerel::UIAnimation>(Ref<RectTransform>, float, float)) \
    OVERLOAD(name, Ref<Dunmerel::UIAnimation>(Ref<RectTransform>, float, float, float))
DESCRIBE(Dunmerel::UIAnimation, Component) {
    FIELDS(id, type, loopType, style, duration, startDelay, startOnFirstFrame, useCurrentFrom, playOnStart, destroyOnFinish, animationCurve,
           fromValue, toValue, fromColor, toColor, OnAnimationFinished)
    STATE(elapsedTime, isPlaying, isDestroyed, canvasGroupAdded)
    FLOAT_MOVES(PositionX)
    FLOAT_MOVES(PositionY)
    FLOAT_MOVES(ScaleX)
    FLOAT_MOVES(ScaleY)
    FLOAT_MOVES(RotationZ)
    FLOAT_MOVES(Width)
    FLOAT_MOVES(Height)
    FLOAT_MOVES(Alpha)
    OVERLOAD(Color, Ref<Dunmerel::UIAnimation>(Ref<Graphic>, engine::Color, float))
    OVERLOAD(Color, Ref<Dunmerel::UIAnimation>(Ref<Graphic>, engine::Color, engine::Color, float))
    VIEWS(IsPlaying)
    METHODS(GetAnimation, GetAnimationsById, PlayAllById, StopAllById, DestroyAllAnimations, Play, Stop)
}
#undef FLOAT_MOVES

namespace Dunmerel {

// ---- making them ---------------------------------------------------------------------------------------------------------------

Ref<UIAnimation> UIAnimation::Create(Element element, Type type, std::optional<float> from, float to, float seconds) {
    Ref<UIAnimation> animation;
    // An animation of the same type is used again, so that no second one is added to write the
    // same property. One marked isDestroyed is passed over, as it is going away. Fields not set
    // below, such as style or startDelay, keep what they had.
    for (auto& one : element->object->GetComponents<UIAnimation>())
        if (one->type == type && !one->isDestroyed) animation = one;
    if (!animation) animation = element->object->AddComponent<UIAnimation>();
    animation->type = type;
    animation->duration = seconds;
    animation->useCurrentFrom = !from;
    animation->fromValue = from.value_or(0);
    animation->toValue = to;
    animation->destroyOnFinish = true;
    return animation;
}

// Create() carries only floats, so the colours are set here and the numeric target stays an unused
// 0.
Ref<UIAnimation> UIAnimation::Color(Ref<Graphic> e, engine::Color to, float seconds) {
    auto animation = Create(e->rectTransform(), Type::Color, {}, 0, seconds);
    animation->toColor = to;
    return animation;
}
Ref<UIAnimation> UIAnimation::Color(Ref<Graphic> e, engine::Color from, engine::Color to, float seconds) {
    auto animation = Color(e, to, seconds);
    animation->useCurrentFrom = false;
    animation->fromColor = from;
    return animation;
}

// Animations of different types may share an id, which lets PlayAllById() and StopAllById() drive
// them as a group.
List<Ref<UIAnimation>> UIAnimation::GetAnimationsById(Ref<SceneObject> element, std::string id) {
    auto all = element->GetComponents<UIAnimation>();
    std::erase_if(all, [&](auto& one) { return one->id != id; });
    return all;
}
Ref<UIAnimation> UIAnimation::GetAnimation(Ref<SceneObject> element, std::string id) {
    auto all = GetAnimationsById(element, id);
    return all.empty() ? nullptr : all[0];
}
void UIAnimation::PlayAllById(Ref<SceneObject> element, std::string id) {
    for (auto& one : GetAnimationsById(element, id)) one->Play();
}
void UIAnimation::StopAllById(Ref<SceneObject> element, std::string id) {
    for (auto& one : GetAnimationsById(element, id)) one->Stop();
}
void UIAnimation::DestroyAllAnimations(Ref<SceneObject> element) {
    for (auto& one : element->GetComponents<UIAnimation>()) one->Remove();
}

// ---- playing -------------------------------------------------------------------------------------------------------------------

void UIAnimation::Start() {
    if (playOnStart) Play();
}

// Looks the targets up again at every Play(). Color needs a Graphic and the moves need a
// RectTransform; Alpha always passes, as a missing CanvasGroup is added first.
bool UIAnimation::Prepare() {
    rect_ = As<RectTransform>(transform);
    graphic_ = GetComponent<Graphic>();
    group_ = GetComponent<CanvasGroup>();
    if (type == Type::Alpha && !group_) {
        group_ = object->AddComponent<CanvasGroup>();
        group_->blocksRaycasts = false;
        // Remembered so that Remove() destroys only a group made here, not one the element already
        // had.
        canvasGroupAdded = true;
    }
    if (type == Type::Color ? bool(graphic_) : type == Type::Alpha || rect_) return true;
    LogError(Format("{} of \"{}\" can't be animated", EnumName(type), name()));
    return false;
}

void UIAnimation::Play() {
    if (!Prepare()) return;
    // The current value must be read before Apply(0), which writes the start value to the element.
    if (useCurrentFrom) {
        if (type == Type::Color) fromColor = graphic_->color();
        else fromValue = Value();
    }
    if (startOnFirstFrame) Apply(0);
    // Ends an earlier run and drops a delayed Begin() still pending, so that two calls of Play()
    // don't start it twice.
    Stop();
    if (startDelay > 0) Tweens::DelayedCall(startDelay, {this, &UIAnimation::Begin}).SetTarget(this);
    else Begin();
}
void UIAnimation::Stop() {
    isPlaying = false;
    Tweens::KillTarget(this);  // it may still wait to begin
}
void UIAnimation::Begin() {
    isPlaying = true;
    elapsedTime = 0;
}

float UIAnimation::Value() const {
    switch (type) {
    case Type::PositionX: return rect_->anchoredPosition().x;
    case Type::PositionY: return rect_->anchoredPosition().y;
    case Type::ScaleX: return rect_->localScale().x;
    case Type::ScaleY: return rect_->localScale().y;
    case Type::RotationZ: return rect_->localEulerAngles().z;
    case Type::Width: return rect_->sizeDelta().x;
    case Type::Height: return rect_->sizeDelta().y;
    default: return group_->alpha;
    }
}

void UIAnimation::Apply(float share) {
    // Unclamped, so that a custom curve may overshoot: from 0 to 200, a share of 1.1 gives 220.
    const float value = LerpUnclamped(fromValue, toValue, share);
    // Whole vectors are read and one axis changed, so that PositionX and PositionY can run side by
    // side.
    Vector2 place = rect_ ? rect_->anchoredPosition() : Vector2(), size = rect_ ? rect_->sizeDelta() : Vector2();
    Vector3 scale = transform->localScale(), turn = transform->localEulerAngles();
    switch (type) {
    case Type::PositionX:
        place.x = value;
        rect_->anchoredPosition(place);
        break;
    case Type::PositionY:
        place.y = value;
        rect_->anchoredPosition(place);
        break;
    case Type::ScaleX:
        scale.x = value;
        rect_->localScale(scale);
        break;
    case Type::ScaleY:
        scale.y = value;
        rect_->localScale(scale);
        break;
    case Type::RotationZ:
        turn.z = value;
        rect_->localEulerAngles(turn);
        break;
    case Type::Width:
        size.x = value;
        rect_->sizeDelta(size);
        break;
    case Type::Height:
        size.y = value;
        rect_->sizeDelta(size);
        break;
    case Type::Alpha: group_->alpha = value; break;
    case Type::Color: {
        const auto &a = fromColor, &b = toColor;
        graphic_->color({LerpUnclamped(a.r, b.r, share), LerpUnclamped(a.g, b.g, share), LerpUnclamped(a.b, b.b, share),
                         LerpUnclamped(a.a, b.a, share)});
    }
    }
}

void UIAnimation::Update() {
    if (!isPlaying) return;
    elapsedTime += Time::frameTime();
    // The time is capped so that t ends at exactly 1. A duration of 0 gives 1 at once and finishes
    // in the first update.
    const float t = duration > 0 ? std::min(elapsedTime, duration) / duration : 1;
    switch (style) {
    case Style::Linear: Apply(t); break;
    // At t = 0.5 EaseIn gives 0.125 and EaseOut 0.875; from 0 to 200 that is 25 and 175.
    case Style::EaseIn: Apply(t * t * t); break;
    case Style::EaseOut: Apply(1 - (1 - t) * (1 - t) * (1 - t)); break;
    case Style::Custom: Apply(animationCurve.Evaluate(t)); break;
    }
    if (elapsedTime < duration) return;

    isPlaying = false;
    // Only a run without a loop reports its end.
    if (loopType == LoopType::None) {
        if (destroyOnFinish) Remove();
        return OnAnimationFinished.Try(object);
    }
    if (loopType == LoopType::Reverse) {
        // The ends change places, so 0 to 100 is followed by 100 to 0. useCurrentFrom is cleared,
        // or Play() would read the start anew over the swapped one.
        std::swap(fromValue, toValue);
        std::swap(fromColor, toColor);
        useCurrentFrom = false;
    }
    // Each round goes through Play(), so startDelay also applies between rounds.
    Play();
}

void UIAnimation::Remove() {
    isPlaying = false;
    isDestroyed = true;
    if (canvasGroupAdded) Destroy(group_);
    Destroy(Ref(this));
}

}
