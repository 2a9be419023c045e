#pragma once
#include "engine/animation/clip.h"

namespace engine {

// The animations of a flat figure by their names; a file ".armature", or written out:
//
//     {"stand": "bob", "bite": "lunge 0.4", "bite_2": "bite", "wait": 0.5, "wave": {"length": 1, "curves": …}, "swim": "swim.anim"}
//
// A text is an earlier name, a clip's path, or a stock motion of the child "Body" with its seconds and "loop" or "once".
class AnimationSet : public Asset {
public:
    std::map<std::string, Ref<AnimationClip>> clips;
};

// Plays one animation at a time on the objects below it, which are its bones and slots. What an animation leaves alone
// returns to where the template had it, and is shown or hidden as before. One that is missing is a warning, and ends at once.
class BonePlayer : public Component {
public:
    Ref<AnimationSet> animations;
    float timeScale = 1;
    bool flipX = false;    // mirrors the children that are drawn or moved; this object and bare markers stay
    int sortingOrder = 0;  // added to that of each slot, or of the SortingGroup beside it

    bool HasAnimation(const std::string& name) const { return animations && animations->clips.contains(name); }
    bool isPlaying() const { return playing_; }

    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override;

protected:
    // times: 0 loops, below 0 as the clip says.
    void Begin(const std::string& name, int times, float seconds = 0, float fade = 0);
    void Halt() { playing_ = false; }  // the pose holds
    float length() const { return clip_ ? clip_->length : 0; }

    virtual void Advance(float seconds);
    virtual void Passed(const List<ClipEvent>& events) { Fire(object, events); }
    virtual void RunEnded(bool last) = 0;

private:
    friend struct BonePass;
    struct Channel {  // a bone's position, rotation or scale that some animation moves
        std::string path, member;
        Vector4 rest, faded;  // faded: where the last animation left it
    };
    void FindChannels();
    void Switch();
    void Pose();
    void Mirror(bool on);

    Ref<AnimationClip> clip_;
    Playhead head_;                         // within one run
    float fade_ = 0, faded_ = 0;            // seconds
    int times_ = 0, runs_ = 0, begun_ = 0;  // begun: tells that a listener has started something else
    bool playing_ = false, mirrored_ = false;
    int sorted_ = 0;  // what the slots have got of sortingOrder
    Ref<AnimationSet> channelsOf_;
    List<Channel> channels_;
    std::map<std::string, bool> switched_;  // by path, what the animation switches on or off: as it found it
};

}
