#include "engine/animation/state-view.h"

DESCRIBE(engine::AnimationStateView, engine::Object) {
    FIELDS(animator, state, layer, parameters)
    VIEWS(isActive, isPlaying, isStopped, speed, normalizedTime, time, duration, parameter)
    METHODS(Of)
}
DESCRIBE(engine::ClipTransition) { FIELDS(clip, fadeDuration, speed) }

namespace engine {

Ref<AnimationStateView> AnimationStateView::Of(Ref<Animator> animator, const std::string& state, int layer) {
    auto view = New<AnimationStateView>();
    view->animator = animator;
    view->state = state;
    view->layer = layer;
    return view;
}

AnimatorState AnimationStateView::Now() const {
    if (animator)
        for (auto& one : {animator->NextState(layer), animator->CurrentState(layer)})
            if (one.name == state) return one;
    return {};
}

bool AnimationStateView::isActive() const { return !Now().name.empty(); }
bool AnimationStateView::isPlaying() const { return isActive() && animator->activeAndEnabled(); }
float AnimationStateView::speed() const { return animator ? animator->StateSpeed(state) : 0; }
void AnimationStateView::speed(float v) {
    if (animator) animator->SetStateSpeed(state, v);
}
void AnimationStateView::normalizedTime(float v) {
    if (animator && animator->CurrentState(layer).name == state) animator->SetNormalizedTime(layer, v);
}

Vector2 AnimationStateView::parameter() const {
    auto part = [&](int i) { return animator && i < parameters.count() ? animator->GetFloat(parameters[i]) : 0; };
    return {part(0), part(1)};
}
void AnimationStateView::parameter(Vector2 v) {
    for (int i = 0; animator && i < std::min(parameters.count(), 2); ++i) animator->SetFloat(parameters[i], i ? v.y : v.x);
}

}
