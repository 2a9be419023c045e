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
    // Transforms go only that share of the way. The rest is left to the clip that follows in the same frame, where that moves it too.
    void Blend(const Ref<SceneObject>& object, float seconds, float weight, const Ref<AnimationClip>& next = {}) const;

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

// Where somebody is in a clip. Each pass over the time of an event gives it once, also in a long frame and on the way back.
struct Playhead {
    double runs = 0;    // 2.25 is a quarter into the third
    bool fresh = true;  // what lies right here is still to be given

    List<ClipEvent> Move(const Ref<AnimationClip>& clip, double seconds);  // standing gives nothing; no clip counts as a second
    List<ClipEvent> MoveTo(const Ref<AnimationClip>& clip, double to);
    float Seconds(const AnimationClip& clip) const;  // of the pose
};
void Fire(const Ref<SceneObject>& object, const List<ClipEvent>& events);

}
