#pragma once
#include "engine/animation/animator.h"

namespace engine {

// One state of an animator, for scripts that follow and steer it. With one or two parameters it counts as a mixer.
class AnimationStateView : public Object {
public:
    Ref<Animator> animator;
    std::string state;
    int layer = 0;
    List<std::string> parameters;  // floats of the animator

    static Ref<AnimationStateView> Of(Ref<Animator> animator, const std::string& state, int layer = 0);

    bool isActive() const;   // current, or fading in
    bool isPlaying() const;  // and the animator runs
    bool isStopped() const { return !isActive(); }
    float speed() const;
    void speed(float v);
    float normalizedTime() const { return Now().normalizedTime; }
    void normalizedTime(float v);  // only of the current one
    float time() const { return Now().normalizedTime * Now().length; }
    float duration() const { return Now().length; }  // 0 unless it is active
    Vector2 parameter() const;
    void parameter(Vector2 v);

private:
    AnimatorState Now() const;
};

// A clip and how to go over to it, as data.
struct ClipTransition {
    Ref<AnimationClip> clip;
    float fadeDuration = 0.25f, speed = 1;
};

}
