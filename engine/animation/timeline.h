#pragma once
#include "engine/core/asset.h"

namespace engine {

class TimelineDirector;

struct FrameInfo {
    float deltaTime = 0;
    bool playback = false;  // false: the director is stopped, paused or sent to another time
    bool jumped = false;    // the first frame of a play, at another time, or after a pause
    bool played() const { return playback && deltaTime != 0; }
};

// What runs for one clip in one play of a timeline.
class ClipBehaviour {
public:
    virtual ~ClipBehaviour() = default;

    TimelineDirector* director = nullptr;
    double time = 0, duration = 0;     // on the clip's own clock; a duration of 0 voids the clip for this play
    double blendIn = 0, blendOut = 0;  // how long it overlaps its neighbours on the track
    bool active = false;               // between ClipPlay and ClipPause

    float progress() const { return duration > 0 ? float(time / duration) : 1; }
    float weight() const;  // 0 outside the clip, rising and falling in the overlaps

    virtual void GraphStart() {}  // also for clips that are never reached
    virtual void ClipPlay(const FrameInfo&) {}
    virtual void PrepareFrame(const FrameInfo&) {}
    virtual void ProcessFrame(const FrameInfo&, const Ref<Object>& /*bound*/) {}
    virtual void ClipPause(const FrameInfo&) {}  // the clip ends, or the director stops or pauses inside it
    virtual bool Hold() { return false; }        // in each frame of a pause; true: without ClipPause
    virtual void ClipSkipped() {}                // the director is sent, or starts, behind its end, or is sent back before it
    virtual void GraphStop() {}                  // once for every play, however it ends
};

// Runs for a whole track, in each frame after its clips.
class TrackMixer : public ClipBehaviour {
public:
    List<ClipBehaviour*> inputs;
};

// The settings of a clip that runs code of its own.
class ClipAsset : public Asset {
public:
    virtual std::unique_ptr<ClipBehaviour> CreateBehaviour(TimelineDirector&) { return nullptr; }
};
// The usual kind: each play runs a copy of the behaviour that content has filled in. Describe it with DESCRIBE_CLIP.
template<class B> class ClipOf : public ClipAsset {
public:
    B template_;
    std::unique_ptr<ClipBehaviour> CreateBehaviour(TimelineDirector&) override { return std::make_unique<B>(template_); }
};
#define DESCRIBE_CLIP(T) \
    DESCRIBE(T, engine::ClipAsset) { ALIAS(template, template_) }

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
    virtual Class* clipType() const { return nullptr; }          // of the assets of clips that name none
    // At the start of each play, in this order. Either may give none.
    virtual std::unique_ptr<TrackMixer> CreateMixer(TimelineDirector&) { return nullptr; }
    virtual std::unique_ptr<ClipBehaviour> CreateBehaviour(const TimelineClip& clip, TimelineDirector& director);
};

// Poses the bound animator's object with its clips, and leaves it in their last pose.
class AnimationTrack : public TimelineTrack {
public:
    const Class* targetType() const override;
    std::unique_ptr<ClipBehaviour> CreateBehaviour(const TimelineClip& clip, TimelineDirector& director) override;
};
class AudioTrack : public TimelineTrack {
public:
    const Class* targetType() const override;
    std::unique_ptr<ClipBehaviour> CreateBehaviour(const TimelineClip& clip, TimelineDirector& director) override;
};
// Each clip shows a virtual camera, which it names among the director's references: {"camera": "Overhead"}.
class CameraShotTrack : public TimelineTrack {
public:
    const Class* targetType() const override;
    Class* clipType() const override;
};
// Bases for others; they play nothing themselves.
class ControlTrack : public TimelineTrack {};
class ControlClip : public ClipAsset {};

struct TimelineOutput {
    Ref<TimelineTrack> sourceTrack;
    std::string streamName;
    const Class* targetType = nullptr;
};

// Tracks side by side, shared by all who play it. Content (".timeline", ".playable") names the class of each track, in order,
// and fills its described fields. A clip takes its asset by path or written out, or holds the settings of the track's own kind
// of clip, or names another kind:
//
//     {"AnimationTrack": {"name": "Hero", "clips": [{"start": 0, "duration": 0.5, "asset": "hero/swing.anim"}]},
//      "EventTrack": {"clips": [{"start": 0.3, "duration": 0.1, "eventName": "OnHit"}]},
//      "TimelineTrack": {"muted": true, "clips": [{"start": 1, "Game.WaitClip": {"speed": 0}}]}}
class TimelineAsset : public Asset {
public:
    List<Ref<TimelineTrack>> tracks;

    double duration() const;               // where the last clip ends that is not muted
    List<TimelineOutput> Outputs() const;  // one a track, in their order
};

}
