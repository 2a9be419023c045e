#pragma once
#include "engine/core/asset.h"
#include "engine/core/scene.h"

namespace engine {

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
    Ref<AnimationClip> clip;                       // which one it came from
};

// Content: {"length": 0.5, "loop": true, "events": [[0.5, "OnLanded"], [0.2, "OnStep", "left"]],
//           "curves": {"Body/Arm position": {"y": [[0, 0], [0.5, 1]]}}}
class AnimationClip : public Asset {
public:
    float length = 1;
    bool loop = false;
    List<ClipEvent> events;                        // by time

    void AddEvent(ClipEvent event);                // reaches every animator that plays the clip; added twice, fires twice
    void Sample(const Ref<SceneObject>& object, float seconds) const;      // poses the object, without any player

    // One number of a transform, or the alpha or a colour part of what is drawn, over time.
    struct Track { std::string path, member; int part = 0; Curve curve; };
    List<Track> tracks;
};

// Passes a clip's events in (from, to], in both directions, once each; `whole` adds what lies at `from` itself.
void FireEvents(const Ref<SceneObject>& object, const Ref<AnimationClip>& clip, float from, float to, bool whole);

}
