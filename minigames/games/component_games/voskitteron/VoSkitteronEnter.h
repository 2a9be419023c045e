#pragma once
#include "minigames/kits/component/shell/Enter.h"
#include "minigames/kits/component/shell/Managers.h"

// Steer a worm through a grid with four buttons: it eats and grows, pushes boxes, falls, dies on spikes, and wins by the portal.
// A fifth button takes any number of moves back.
namespace DezoroRevo::VoSkitteron {
using namespace trelm;

extern Copy voskitteron;
using TrelmGame = HubOf<voskitteron>;

class VoSkitteronEnter : public EnterOf<VoSkitteronEnter, voskitteron> {
public:
    bool manyFingers() const override { return true; }  // thumbs take turns
};

class TrelmSfxMgr : public SfxMgr {
public:
    static inline float effectVolume = 1;  // the host may set it

private:
    Ref<AudioSource> TakeSource() override;
};

void PlaySound(const std::string& name);
void PlayOneOf(const std::string& name, int first, int last);  // "Body Drop 3"

}
