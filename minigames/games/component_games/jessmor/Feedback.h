#pragma once
#include "minigames/games/component_games/jessmor/JessmorEnter.h"

namespace trelm {
class FastBloom;
}

// Short shows that answer a hit.
namespace DezoroRevo::Jessmor {

// One show. Its object's player starts it.
class Feedback : public Component {
public:
    bool active = true;
    float timeMultiplier = 1;
    int channel = 0;                 // that shakers listen on
    Vector2 randomMultiplier{1, 1};  // of the intensity: from, to
    bool unscaled = false;

    virtual void Initialization() {}
    virtual void Play(float intensity, bool forward) = 0;
    virtual void Stop() { StopAllRoutines(); }

protected:
    Routine Over(float seconds, bool forward, std::function<void(float share)> show);  // ends with the last share
};

// Plays all feedbacks of its object.
class FeedbackPlayer : public Component {
public:
    float intensity = 1;
    bool forward = true;

    void Initialization();  // they note how their targets rest; the first play does it too
    void PlayFeedbacks();
    void StopFeedbacks();

private:
    bool initialized_ = false;
};

// Switches the colour of its object's mesh to and fro.
class FlickerFeedback : public Feedback {
public:
    float duration = 0.2f, octave = 0.04f;  // in all; of each colour
    Color color, initialColor;

    void Initialization() override;
    void Play(float, bool) override;
};

// Adds a curve to its object's scale.
class ScaleFeedback : public Feedback {
public:
    float duration = 0.2f;
    Vector3 axes = Vector3::one;
    Curve curve = Curve::Linear(0, 0, 1, 1);
    float remapZero = 0, remapOne = 1;

    void Initialization() override { rest_ = transform->localScale(); }
    void Play(float intensity, bool forward) override;

private:
    Vector3 rest_;
};

// How the bloom's strength and threshold are shaken: each curve is mapped onto its two values.
struct BloomShake {
    float ShakeDuration = 0.2f;
    bool RelativeValues = true;
    Curve ShakeIntensity{{{0, 0}, {0.5f, 1}, {1, 0}}}, ShakeThreshold = ShakeIntensity;
    float RemapIntensityZero = 0, RemapIntensityOne = 1, RemapThresholdZero = 0, RemapThresholdOne = 0;
};

// Asks the shakers of its channel for a shake of the bloom.
class FastBloomFeedback : public Feedback, public BloomShake {
public:
    static inline bool FeedbackTypeAuthorized = true;
    bool ResetShakerValuesAfterShake = true, ResetTargetValuesAfterShake = true;

    void Play(float intensity, bool forward) override;
    void Stop() override;
};

// Shakes the bloom on its object.
class FastBloomShaker : public Feedback, public BloomShake {
public:
    bool interruptible = true;

    FastBloomShaker() { RemapIntensityOne = 10; }
    void Answer(const FastBloomFeedback& asked, float intensity, bool forward);
    void Play(float, bool forward) override { shake_ = StartRoutine(Shake(forward)); }
    void Stop() override;

private:
    Routine Shake(bool forward);
    void PutBack();

    RoutineHandle shake_;
    Ref<FastBloom> _volume;
    float _initialIntensity = 0, _initialThreshold = 0;
    bool resetsTarget_ = true;
    std::optional<BloomShake> original_;  // its own settings, to come back after the shake
};

}
