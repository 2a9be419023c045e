#pragma once
#include "engine/core/asset.h"

namespace engine {

// One timed piece of a track.
struct TimelineClip {
    double start = 0, duration = 1;  // seconds
    double timeScale = 1;
    Ref<Asset> asset;  // what it plays
};

// Names no scene object: what it drives is bound to it before each play.
class TimelineTrack : public Asset {
public:
    bool muted = false;
    List<TimelineClip> clips;  // by start

    virtual const Class* targetType() const { return nullptr; }  // what it can be bound to; none: it needs nothing
};
class AnimationTrack : public TimelineTrack {
public:
    const Class* targetType() const override;
};
class AudioTrack : public TimelineTrack {
public:
    const Class* targetType() const override;
};

struct TimelineOutput {
    Ref<TimelineTrack> sourceTrack;
    std::string streamName;
    const Class* targetType = nullptr;
};

// Tracks side by side, shared by all who use it. Nothing plays one yet. Content (".timeline") names the class of each
// track, in order, and fills its described fields:
//
//     {"AnimationTrack": {"name": "Hero", "clips": [{"start": 0, "duration": 0.5, "asset": "hero/swing.anim"}]},
//      "AudioTrack": {"name": "Voice", "muted": true}}
class TimelineAsset : public Asset {
public:
    List<Ref<TimelineTrack>> tracks;

    double duration() const;               // where the last clip ends that is not muted
    List<TimelineOutput> Outputs() const;  // one a track, in their order
};

}
