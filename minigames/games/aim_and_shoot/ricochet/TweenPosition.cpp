#include "minigames/games/aim_and_shoot/ricochet/TweenPosition.h"

using namespace engine;

DESCRIBE(Pemoski::Tweenable::StartStateType) { VALUES(None, In, Out) }
DESCRIBE(Pemoski::Tweenable, Component) {
    METHODS(In, Out, ForceIn, ForceOut)
    VIEWS(State)
}
DESCRIBE(Pemoski::TweenPosition, Pemoski::Tweenable) {
    FIELDS(valueIn, valueOut, timeIn, timeOut, delayIn, delayOut, easeIn, easeOut, startState, activeWhenIn, disactiveWhenOut,
           destroyWhenOut, x, y, z, local, relative, ignoreTimeScale, triggerOutWhenInComplete, onInComplete, onOutComplete)
    STATE(state, originValue, curValue, rectTransform)
    VIEWS(TimeIn, TimeOut)
    METHODS(SetValue)
}

namespace Pemoski {

void TweenPosition::Awake() {
    rectTransform = As<RectTransform>(transform);
    originValue = place();
}
void TweenPosition::Start() {
    if (startState == StartStateType::None) return;
    state = startState == StartStateType::In;
    SetValue(state ? valueIn : valueOut);
}

Vector3 TweenPosition::place() const {
    if (rectTransform) return rectTransform->anchoredPosition();
    return local ? transform->localPosition() : transform->position();
}
void TweenPosition::SetValue(Vector3 v) {
    curValue = v;
    if (relative) v += originValue;
    Vector3 at = place();
    at = {x ? v.x : at.x, y ? v.y : at.y, z ? v.z : at.z};
    if (rectTransform) rectTransform->anchoredPosition(at);
    else if (local) transform->localPosition(at);
    else transform->position(at);
}

void TweenPosition::Cross(bool in) {
    state = !in;
    SetValue(in ? valueOut : valueIn);
    State(in);
}
void TweenPosition::State(bool v) {
    if (v == state) return;
    if (activeWhenIn) object->SetActive(true);
    tween.Kill();
    state = v;
    Ref self(this);
    auto get = [self] { return self->curValue; };
    auto set = [self](Vector3 p) { self->SetValue(p); };
    tween = Tweens::Value(get, set, v ? valueIn : valueOut, v ? timeIn : timeOut, self)
                .SetEase(v ? easeIn : easeOut)
                .SetDelay(v ? delayIn : delayOut)
                .SetUnscaled(ignoreTimeScale)
                .OnComplete({self, &TweenPosition::Arrived});
}
void TweenPosition::Arrived() {
    if (state) {
        onInComplete();
        if (triggerOutWhenInComplete) Out();
    } else {
        onOutComplete();
        if (destroyWhenOut) Destroy(object);
        if (disactiveWhenOut) object->SetActive(false);
    }
}

}
