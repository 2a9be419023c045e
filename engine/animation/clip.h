#pragma once
#include "engine/core/asset.h"

namespace engine {

class Json;
class AnimationClip;

// A call that a clip makes when its playhead passes: the method of that name on the components of the animator's own
// object, without an argument or with the one it takes (this record, a text, an int, a float, an object).
struct ClipEvent {
    float time = 0;
    std::string function;
    std::string text;
    int number = 0;
    float real = 0;
    Ref<Object> object;
    Ref<AnimationClip> clip;  // which one it came from
};

// Content: {"length": 0.5, "loop": true, "events": [[0.5, "OnLanded"], [0.2, "OnStep", "left"]],
//           "curves": {"Body/Arm position": {"y": [[0, 0], [0.5, 1]]}, "Lamp alpha": [[0, 1], [0.5, 0]]}}
// What a curve moves is position, rotation, scale, active, alpha, or any described member of a component.
class AnimationClip : public Asset {
public:
    float length = 1;
    bool loop = false;
    List<ClipEvent> events;  // by time

    void AddEvent(ClipEvent event);  // reaches every animator that plays the clip; added twice, fires twice
    void Sample(const Ref<SceneObject>& object, float seconds) const { Blend(object, seconds, 1); }  // poses it, without any player
    void Blend(const Ref<SceneObject>& object, float seconds, float weight) const;  // transforms go only that share of the way

    // A member's numbers over time; one without keys stays as it is, in a rotation 0.
    struct Track {
        std::string path, member;
        std::array<Curve, 4> parts;
        int line = 0;  // in its file
    };
    List<Track> tracks;

    static Ref<AnimationClip> From(const Json& json, const std::string& file);
};

// For templates as they load: throws Error for a curve that finds nothing to move, and would stay silent.
void CheckCurves(const Ref<SceneObject>& object, const AnimationClip& clip);

// Fires a clip's events in (from, to], or [to, from) backwards, once each; `whole` adds what lies at `from` itself.
void FireEvents(const Ref<SceneObject>& object, const Ref<AnimationClip>& clip, float from, float to, bool whole);
// The same between two playheads in runs of the clip; one that loops fires them in each.
void FireBetween(const Ref<SceneObject>& object, const Ref<AnimationClip>& clip, float from, float to, bool whole);

}
