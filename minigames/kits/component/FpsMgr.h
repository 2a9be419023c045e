#pragma once
#include "minigames/kits/component/TrelmGame.h"

namespace trelm {

// Sets the frame rate and measures it once a second. With `publishesFrameRate`, every sixth time it tells the bus, as a typed int event.
class FpsMgr : public TrelmMonoSingleton {
public:
    int tarFps = 0;  // holds from 30 on
    bool showFps = false;
    int oldFps = 0, fps = 0;
    List<int> fpsList;  // oldest first

    int lastFps(int count, int defaultV = 40) const;  // the mean; needs one sample more
    int averageFpsSinceStart() const;                 // -1 with too few samples

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
    void OnApplicationQuit() override;

private:
    Routine UpdateCounter();
};

}
