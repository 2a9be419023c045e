#pragma once
#include "engine/animation/2d/bone-player.h"

namespace engine {

class SkeletonPlayer;

// One play of an animation.
class TrackEntry : public Object {
public:
    std::string animationName;
    int trackIndex = 0;
    bool loop = false;
    float duration = 0;  // of one run
};

// What a skeleton plays, and who hears of it. It has one track. A change tells interrupt, start, end and dispose, in this order.
class SkeletonState : public Object {
public:
    Event<Ref<TrackEntry>> onStart, onInterrupt, onEnd, onDispose;
    Event<Ref<TrackEntry>> onComplete;  // after each run
    Event<Ref<TrackEntry>, ClipEvent> onEvent;

    Ref<TrackEntry> SetAnimation(int trackIndex, const std::string& name, bool loop);  // always from its start
    Ref<TrackEntry> GetCurrent(int /*trackIndex*/) const { return current_; }
    void ClearTracks();  // the pose holds

private:
    friend class SkeletonPlayer;
    void Retire(Ref<TrackEntry> entry);

    Ref<SkeletonPlayer> player_;
    Ref<TrackEntry> current_;
};

// A flat figure that plays the animation whose name it is given. Switching its own mesh renderer off hides all slots.
class SkeletonPlayer : public BonePlayer {
public:
    std::string animationName;  // the same one again goes on
    bool loop = false;

    Ref<SkeletonState> state() const;

    void OnDestroy() override;
    void CopiedFrom(const Component& other) override;

private:
    friend class SkeletonState;
    void Advance(float seconds) override;
    void Passed(const List<ClipEvent>& events) override;
    void RunEnded(bool last) override;

    mutable Ref<SkeletonState> state_;
    bool shown_ = true;
};

}
