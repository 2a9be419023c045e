#pragma once
#include "minigames/kits/component/Refer.h"
#include "minigames/kits/component/shell/Enter.h"

// Roll a numbered ball down a road in the sky. A ball of the same number makes it the next power of two, spikes make it the one
// before, and at the end it sinks into the panel with its own number.
namespace DezoroRevo::Tromvikel {
using namespace trelm;

extern Copy tromvikel;
using TrelmGame = HubOf<tromvikel>;

class TromvikelEnter : public EnterOf<TromvikelEnter, tromvikel> {
public:
    bool manyFingers() const override { return true; }  // thumbs take turns
    bool winOutlivesFail() const override { return true; }
};

}
