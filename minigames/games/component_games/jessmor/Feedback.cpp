/*
 * Runs the timed colour, scale and bloom changes that a FeedbackPlayer starts on its own object.
 * The player prepares each feedback once, then gives the active ones an intensity; flicker and
 * scale drive their target from a share of elapsed time. Bloom takes a longer path: the feedback
 * looks up the enabled shakers of its channel, and each copies the requested settings, runs the
 * shake and puts back what was asked. Resting values must be noted before a show changes them.
 */
#include "minigames/games/component_games/jessmor/Feedback.h"
#include "engine/draw/renderer.h"
#include "minigames/games/component_games/jessmor/CameraMgr.h"

// Both bloom classes inherit BloomShake, so its settings are described once here for the two of
// them.
#define BLOOM_SHAKE_FIELDS                                                \
    FIELDS(ShakeDuration, RelativeValues, ShakeIntensity, ShakeThreshold) \
    FIELDS(RemapIntensityZero, RemapIntensityOne, RemapThresholdZero, RemapThresholdOne)
DESCRIBE(DezoroRevo::Jessmor::Feedback, engine::Component) { FIELDS(active, timeMultiplier, channel, randomMultiplier, unscaled) }
DESCRIBE(DezoroRevo::Jessmor::FeedbackPlayer, engine::Component) {
    FIELDS(intensity, forward)
    METHODS(PlayFeedbacks, StopFeedbacks)
}
DESCRIBE(DezoroRevo::Jessmor::FlickerFeedback, DezoroRevo::Jessmor::Feedback) { FIELDS(duration, octave, color) }
DESCRIBE(DezoroRevo::Jessmor::ScaleFeedback, DezoroRevo::Jessmor::Feedback) { FIELDS(duration, axes, curve, remapZero, remapOne) }
DESCRIBE(DezoroRevo::Jessmor::FastBloomFeedback, DezoroRevo::Jessmor::Feedback) {
    BLOOM_SHAKE_FIELDS
    FIELDS(ResetShakerValuesAfterShake, ResetTargetValuesAfterShake)
    STATICS(FeedbackTypeAuthorized)
}
DESCRIBE(DezoroRevo::Jessmor::FastBloomShaker, DezoroRevo::Jessmor::Feedback) { BLOOM_SHAKE_FIELDS FIELDS(interruptible) }
#undef BLOOM_SHAKE_FIELDS

namespace DezoroRevo::Jessmor {

// Share runs from 0 to 1, or from 1 to 0 when not forward. The closing call gives the exact end
// value, which frame steps would miss, and with zero seconds it is the only call, so nothing is
// divided by zero.
Routine Feedback::Over(float seconds, bool forward, std::function<void(float)> show) {
    for (float passed = 0; passed < seconds; passed += unscaled ? Time::unscaledFrameTime() : Time::frameTime()) {
        show(forward ? passed / seconds : 1 - passed / seconds);
        co_await NextFrame();
    }
    show(forward ? 1 : 0);
}

void FeedbackPlayer::Initialization() {
    initialized_ = true;
    // Inactive feedbacks are prepared too, so one switched on later already knows its resting
    // value.
    for (auto& feedback : GetComponents<Feedback>()) feedback->Initialization();
}

void FeedbackPlayer::PlayFeedbacks() {
    if (!initialized_) Initialization();
    for (auto& feedback : GetComponents<Feedback>())
        if (feedback->active)
            feedback->Play(intensity * Random::Range(feedback->randomMultiplier.x, feedback->randomMultiplier.y), forward);
}

void FeedbackPlayer::StopFeedbacks() {
    for (auto& feedback : GetComponents<Feedback>())
        if (feedback->active) feedback->Stop();
}

void FlickerFeedback::Initialization() { initialColor = GetComponent<Renderer>()->material()->color(); }

void FlickerFeedback::Play(float, bool) {
    Stop();
    StartRoutine(Over(duration * timeMultiplier, true, [this](float share) {
        // With 0.2 in all and 0.04 per colour the cycle is 0.08, so the colour is lit from 0 to
        // 0.04 and again from 0.08. The test for share below 1 makes the last call restore the
        // resting colour wherever the cycle stands.
        const bool lit = share < 1 && Repeat(share * duration, 2 * octave) < octave;
        GetComponent<Renderer>()->material()->color(lit ? color : initialColor);
    }));
}

void ScaleFeedback::Play(float intensity, bool forward) {
    Stop();
    StartRoutine(Over(duration * timeMultiplier, forward, [this, intensity](float share) {
        // Adding to the noted rest, not to the present scale, keeps repeated plays from piling up.
        // With the default curve and range, intensity 2 adds 1 on each axis at half time.
        transform->localScale(rest_ + axes * (LerpUnclamped(remapZero, remapOne, curve.Evaluate(share)) * intensity));
    }));
}

// ---- the bloom -------------------------------------------------------------------------------------------------------------------

static List<Ref<FastBloomShaker>> ShakersOn(int channel) {
    auto all = FindAllComponents<FastBloomShaker>();
    std::erase_if(
        all, [&](auto& shaker) { return !FastBloomFeedback::FeedbackTypeAuthorized || !shaker->enabled() || shaker->channel != channel; });
    return all;
}

void FastBloomFeedback::Play(float intensity, bool forward) {
    for (auto& shaker : ShakersOn(channel)) shaker->Answer(*this, intensity, forward);
}

void FastBloomFeedback::Stop() {
    for (auto& shaker : ShakersOn(0))
        if (shaker->interruptible) shaker->Stop();
}

void FastBloomShaker::Answer(const FastBloomFeedback& asked, float intensity, bool forward) {
    if (Running(shake_) && !interruptible) return;
    Stop();  // or it would take a shaken value for the resting one
    resetsTarget_ = asked.ResetTargetValuesAfterShake;
    if (asked.ResetShakerValuesAfterShake) original_ = static_cast<BloomShake&>(*this);
    // The plain copy overwrites the scaled values of an earlier shake, so the factors below never
    // compound: a duration of 0.2 with a multiplier of 2 gives 0.4.
    static_cast<BloomShake&>(*this) = asked;
    ShakeDuration *= asked.timeMultiplier;
    RemapIntensityZero *= intensity;
    RemapIntensityOne *= intensity;
    unscaled = asked.unscaled;
    Play(intensity, forward);
}

Routine FastBloomShaker::Shake(bool forward) {
    _volume = GetComponent<FastBloom>();
    _initialIntensity = _volume->BloomAmount;
    _initialThreshold = _volume->BloomThreshold;
    auto show = [this](float share) {
        auto shaken = [&](const Curve& curve, float zero, float one, float initial) {
            // Relative shakes ride on the value read at the start: a resting 0.3 with a curve
            // value of 1 mapped onto 0 to 1 gives 1.3.
            return LerpUnclamped(zero, one, curve.Evaluate(share)) + (RelativeValues ? initial : 0);
        };
        _volume->BloomAmount = shaken(ShakeIntensity, RemapIntensityZero, RemapIntensityOne, _initialIntensity);
        _volume->BloomThreshold = shaken(ShakeThreshold, RemapThresholdZero, RemapThresholdOne, _initialThreshold);
    };
    co_await Over(ShakeDuration, forward, show);
    PutBack();
}

void FastBloomShaker::Stop() {
    if (!Running(shake_)) return;
    StopRoutine(shake_);
    PutBack();
}

void FastBloomShaker::PutBack() {
    if (resetsTarget_) {
        _volume->BloomAmount = _initialIntensity;
        _volume->BloomThreshold = _initialThreshold;
    }
    // Emptying original_ here means a saved set is restored only once.
    if (auto own = std::exchange(original_, std::nullopt)) static_cast<BloomShake&>(*this) = *own;
}

}
