#pragma once
#include "engine/animation/2d/bone-player.h"

namespace engine {

class Armature;

struct ArmatureEvent {
    Ref<Armature> armature;
    std::string animationName;
};

// A flat figure whose animations are played so many times: 0 loops, −1 as the clip says.
class Armature : public BonePlayer {
public:
    std::string animationName;  // plays from the start on, unless something else was asked for
    float frameRate = 24;
    Event<std::string, ArmatureEvent> onComplete;  // "complete", after the last repeat; a listener may play the next

    void Play(const std::string& name, int times = -1) { PlayFromFrame(name, 0, times); }  // always from its start
    void FadeIn(const std::string& name, float seconds, int times = -1);                   // what it replaces never completes
    void PlayFromFrame(const std::string& name, int frame, int times = -1);
    void StopAtFrame(const std::string& name, int frame);  // holds that pose
    void Stop(const std::string& name = "");               // if it is the one that plays; without a name, any
    const std::string& lastAnimationName() const { return last_; }

    void Awake() override;

private:
    void RunEnded(bool last) override;

    std::string last_;
};

}
