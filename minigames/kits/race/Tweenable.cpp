#include "minigames/kits/race/Tweenable.h"
#include "engine/ui/controls/layout.h"

using namespace engine;

DESCRIBE(race::Tweenable::StartStateType) { VALUES(None, In, Out) }
DESCRIBE(race::Tweenable, Component) {
    FIELDS(timeIn, timeOut, onInComplete, onOutComplete, ignoreTimeScale)
    STATE(state)
    VIEWS(State, TimeIn, TimeOut)
    METHODS(In, Out, ForceIn, ForceOut, Switch, ForceSetState)
}
DESCRIBE(race::TweenActive, race::Tweenable) { STATE(curValue) }
DESCRIBE(race::Moving, race::Tweenable) {
    FIELDS(delayIn, delayOut, easeIn, easeOut, activeWhenIn, disactiveWhenOut, destroyWhenOut, triggerOutWhenInComplete, externalTimeIn,
           externalTimeOut)
}
#define TWEEN_VALUES                      \
    FIELDS(valueIn, valueOut, startState) \
    STATE(curValue)                       \
    METHODS(SetValue, SetValueIn, SetValueOut)
DESCRIBE(race::TweenAlpha, race::Moving) {
    TWEEN_VALUES
    FIELDS(multiplier)
    STATE(originValue, canvasGroup, image, spriteRenderer)
}
DESCRIBE(race::TweenColor, race::Moving) {
    TWEEN_VALUES
    FIELDS(ignoreAlpha)
    STATE(image)
}
DESCRIBE(race::TweenPosition, race::Moving) {
    TWEEN_VALUES
    FIELDS(x, y, z, relative, local)
    STATE(originValue, rectTransform)
}
DESCRIBE(race::TweenRotation, race::Moving) {
    TWEEN_VALUES
    FIELDS(x, y, z, relative)
    VIEWS(OriginRot)
}
DESCRIBE(race::TweenScale, race::Moving) {
    TWEEN_VALUES
    FIELDS(x, y, z, relative)
    VIEWS(OriginScale)
}
DESCRIBE(race::TweenSize, race::Moving) {
    TWEEN_VALUES
    FIELDS(x, y, relative)
    VIEWS(OriginValue)
}
DESCRIBE(race::TweenAudio, race::Moving) {
    TWEEN_VALUES
    FIELDS(relative, multiplier)
    STATE(audioSource)
    VIEWS(OriginValue)
}
DESCRIBE(race::TweenAudioPitch, race::TweenAudio) {}
DESCRIBE(race::TweenAudioVolume, race::TweenAudio) {}
DESCRIBE(race::TweenIntensity, race::Moving) {
    TWEEN_VALUES
    FIELDS(multiplier)
    STATE(light)
    VIEWS(OriginValue)
}
DESCRIBE(race::TweenMPB::ValueType) { VALUES(Float, Color, Vector) }
DESCRIBE(race::TweenMPB, race::Moving) {
    TWEEN_VALUES
    FIELDS(valueName, valueType)
    STATE(renderer)
}
DESCRIBE(race::TweenMaterial, Component) {
    FIELDS(valueIn, valueOut, startState)
    STATE(state)
    VIEWS(State)
    METHODS(In, Out, ForceIn, ForceOut, Switch, ForceSetState)
}

namespace race {

// ---- going in and out -----------------------------------------------------------------------------------------------------------

void TweenActive::State(bool v) {
    if (v == state) return;
    state = v;
    tween.Kill();
    Ref self(this);
    tween =
        Tweens::Value([self] { return self->curValue; }, [self](float n) { self->curValue = n; }, v ? 1.f : 0.f, v ? timeIn : timeOut, self)
            .SetUnscaled(ignoreTimeScale)
            .OnComplete([self, v] {
                self->state = v;
                if (v) self->onInComplete();
                self->object->SetActive(v);
                if (!v) self->onOutComplete();
            });
}
void TweenActive::ForceSetState(bool v) {
    state = v;
    object->SetActive(v);
}

static Ease EaseOf(int number) {
    static constexpr Ease flashes[] = {Ease::Linear, Ease::InQuad, Ease::OutQuad, Ease::InOutQuad};  // each goes up only once
    if (number < 1 || number > 35) return DefaultEase;
    return number < 32 ? Ease(number - 1) : flashes[number - 32];
}

void Moving::State(bool v) {
    ignoreStartState = true;
    if (v == state && !restarts) return;
    if (activeWhenIn && (v || !activatesOnIn)) object->SetActive(true);
    state = v;
    tween.Kill();
    if (restarts && !object->active()) return ForceSetState(v);
    auto& external = v ? externalTimeIn : externalTimeOut;
    Ref self(this);
    tween = Animate(v, external ? external()
                       : v      ? timeIn
                                : timeOut)
                .SetEase(EaseOf(v ? easeIn : easeOut))
                .SetDelay(v ? delayIn : delayOut)
                .SetUnscaled(ignoreTimeScale)
                .OnComplete([self, v] { self->Arrived(v); });
}
void Moving::Arrived(bool in) {
    state = in;
    if (in) {
        onInComplete();
        if (triggerOutWhenInComplete) Out();
        return;
    }
    if (!tellsLast) onOutComplete();
    if (destroyWhenOut) Destroy(object);
    if (disactiveWhenOut) object->SetActive(false);
    if (tellsLast) onOutComplete();
}

// ---- what they move -------------------------------------------------------------------------------------------------------------

void TweenAlpha::Awake() {
    canvasGroup = GetComponent<CanvasGroup>();
    image = GetComponent<Image>();
    spriteRenderer = GetComponent<SpriteRenderer>();
    originValue = canvasGroup ? canvasGroup->alpha : image ? image->color().a : spriteRenderer ? spriteRenderer->color.a : 1;
}
void TweenAlpha::Apply(float v) {
    if (multiplier) v *= originValue;
    if (canvasGroup) canvasGroup->alpha = v;
    else if (image) image->alpha(v);
    else if (spriteRenderer) spriteRenderer->color.a = v;
}

void TweenColor::Apply(Color v) {
    if (!image) image = GetComponent<Image>();
    if (!image) return;
    if (ignoreAlpha) v.a = image->color().a;
    image->color(v);
}

void TweenPosition::Awake() {
    rectTransform = As<RectTransform>(transform);
    originValue = Place();
}
Vector3 TweenPosition::Place() const {
    if (rectTransform) return rectTransform->anchoredPosition();
    return local ? transform->localPosition() : transform->position();
}
void TweenPosition::Apply(Vector3 v) {
    v = Mix(v, originValue, Place());
    if (rectTransform) rectTransform->anchoredPosition(v);
    else if (local) transform->localPosition(v);
    else transform->position(v);
}

Vector3 TweenRotation::OriginRot() const {
    if (!originRot) originRot = transform->localEulerAngles();
    return *originRot;
}
void TweenRotation::Apply(Vector3 v) { transform->localEulerAngles(Mix(v, OriginRot(), transform->localEulerAngles())); }

Vector3 TweenScale::OriginScale() const {
    if (!originScale) originScale = transform->localScale();
    return *originScale;
}
void TweenScale::Apply(Vector3 v) {
    transform->localScale(Mix(v, OriginScale(), transform->localScale()));
    if (auto parent = As<RectTransform>(transform->parent()); parent && parent->GetComponent<HorizontalLayoutGroup>())
        RebuildLayoutNow(parent);
}

Vector2 TweenSize::OriginValue() const {
    auto rect = As<RectTransform>(transform);
    if (!originValue) originValue = rect ? rect->sizeDelta() : Vector2();
    return *originValue;
}
void TweenSize::Apply(Vector2 v) {
    auto rect = As<RectTransform>(transform);
    if (!rect) return;
    if (relative) v += OriginValue();
    Vector2 now = rect->sizeDelta();
    rect->sizeDelta({x ? v.x : now.x, y ? v.y : now.y});
}

float TweenAudio::OriginValue() const {
    if (!originValue) originValue = audioSource ? Driven() : 0;
    return *originValue;
}
void TweenAudio::Apply(float v) {
    if (audioSource) Driven() = relative ? OriginValue() + v : multiplier ? OriginValue() * v : v;
}

float TweenIntensity::OriginValue() const {
    if (!light) light = GetComponent<Light>();
    if (!originValue) originValue = light ? light->intensity : 0;
    return *originValue;
}
void TweenIntensity::Apply(float v) {
    float origin = OriginValue();
    if (light) light->intensity = multiplier ? v * origin : v;
}

void TweenMPB::Apply(Vector4 v) {
    if (!renderer) return;
    PropertyBlock block;
    renderer->GetPropertyBlock(block);
    if (valueType == ValueType::Float) block.SetFloat(valueName, v.x);
    else block.SetColor(valueName, {v.x, v.y, v.z, v.w});
    renderer->SetPropertyBlock(block);
}

void TweenMaterial::ForceSetState(bool v) {
    state = v;
    if (auto renderer = GetComponent<MeshRenderer>()) renderer->material(v ? valueIn : valueOut);
}

}
