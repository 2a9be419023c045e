// The kinds of clip and track that a level's timeline is made of. Only content names them.
#include "minigames/games/grow_fight_demolish/ulvatra/LevelController.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"

using namespace engine;

namespace Ulvatra {

static bool FightGoesOn() { return UlvatraRoot::instance() && !UlvatraRoot::instance()->failed; }

// Slows the timeline to a standstill before the clip's end, until somebody is hit.
struct WaitForInputBehaviour : ClipBehaviour {
    std::string target;    // the fighter to strike, among the director's references
    float speed = 0.001f;  // at the start of the wait

    void ClipPlay(const FrameInfo&) override {
        if (!FightGoesOn()) return;
        if (auto fighter = director->Resolve<Character>(target)) Global::Dispatch(EventName::WaitForInput, fighter);
        else LogError("Character is null on WaitForInputBehaviour.");
    }
    void ProcessFrame(const FrameInfo&, const Ref<Object>&) override {
        if (time > 0 && FightGoesOn()) director->graphSpeed = UlvatraRoot::instance()->waitForInput ? speed * (1 - Clamp01(progress())) : 1;
    }
};
class WaitForInputClip : public ClipOf<WaitForInputBehaviour> {};

// Wins the level.
struct CheckCompletedBehaviour : ClipBehaviour {
    void ClipPlay(const FrameInfo&) override {
        if (FightGoesOn()) Global::Dispatch(EventName::Completed);
    }
};
class CheckCompletedClip : public ClipOf<CheckCompletedBehaviour> {};

struct DispatchEventBehaviour : ClipBehaviour {
    EventName evtName = EventName::MainMenu;

    void ClipPlay(const FrameInfo&) override {
        if (FightGoesOn()) Global::Dispatch(evtName);
    }
};
class DispatchEventClip : public ClipOf<DispatchEventBehaviour> {};

// Gives the dragged limbs of the track's fighter back to the animation.
struct IKRecoverBehaviour : ClipBehaviour {
    Ref<IKController> mIKCtrl;

    void ProcessFrame(const FrameInfo&, const Ref<Object>& bound) override {
        if (auto fighter = As<Character>(bound); fighter && !mIKCtrl) mIKCtrl = fighter->ikCtrl();
        if (mIKCtrl && time > 0) mIKCtrl->Recover(SmoothStep(0, 1, progress()));
    }
};
class IKRecoverClip : public ClipOf<IKRecoverBehaviour> {};

class CharacterTrack : public TimelineTrack {
public:
    const Class* targetType() const override { return &classOf<Character>; }
};

// ---- the camera ----------------------------------------------------------------------------------------------------------------

// The pose that a clip asks for.
struct CameraBehaviour : ClipBehaviour {
    Vector3 position, lookAt;
};

struct CameraFollowBehaviour : CameraBehaviour {
    std::string target;  // among the director's references
    Vector3 positionOffset, lookAtOffset;

    void ProcessFrame(const FrameInfo&, const Ref<Object>&) override {
        auto followed = director->Resolve<Transform>(target);
        if (!followed) return;
        position = followed->position() + positionOffset;
        lookAt = followed->position() + lookAtOffset;
    }
};
class CameraFollowClip : public ClipOf<CameraFollowBehaviour> {};

// Sums the clips' poses by their weights, as they are: a gap between clips puts the camera at the origin.
struct CameraMixerBehaviour : TrackMixer {
    void ProcessFrame(const FrameInfo&, const Ref<Object>& bound) override {
        auto camera = As<Camera>(bound);
        if (!camera || !FightGoesOn()) return;
        Vector3 position, lookAt;
        for (auto* input : inputs)
            if (auto* shot = dynamic_cast<CameraBehaviour*>(input)) {
                position += shot->position * shot->weight();
                lookAt += shot->lookAt * shot->weight();
            }
        camera->transform->position(position);
        camera->transform->LookAt(lookAt);
    }
};

class CameraTrack : public TimelineTrack {
public:
    const Class* targetType() const override { return &classOf<Camera>; }
    Class* clipType() const override { return &classOf<CameraFollowClip>; }
    std::unique_ptr<TrackMixer> CreateMixer(TimelineDirector&) override { return std::make_unique<CameraMixerBehaviour>(); }
};

}

DESCRIBE(Ulvatra::WaitForInputBehaviour) { FIELDS(target, speed) }
DESCRIBE(Ulvatra::CheckCompletedBehaviour) {}
DESCRIBE(Ulvatra::DispatchEventBehaviour) { FIELDS(evtName) }
DESCRIBE(Ulvatra::IKRecoverBehaviour) {}
DESCRIBE(Ulvatra::CameraFollowBehaviour) { FIELDS(target, positionOffset, lookAtOffset) }
DESCRIBE_CLIP(Ulvatra::WaitForInputClip)
DESCRIBE_CLIP(Ulvatra::CheckCompletedClip)
DESCRIBE_CLIP(Ulvatra::DispatchEventClip)
DESCRIBE_CLIP(Ulvatra::IKRecoverClip)
DESCRIBE_CLIP(Ulvatra::CameraFollowClip)
DESCRIBE(Ulvatra::CharacterTrack, TimelineTrack) {}
DESCRIBE(Ulvatra::CameraTrack, TimelineTrack) {}
