#pragma once
#include "minigames/kits/small/FadingMusic.h"

namespace Zuvalle {
using namespace engine;

// Music, and the sounds of a match.
class SoundManager : public kits::WithInstance<SoundManager, kits::FadingMusic> {
public:
    Ref<AudioClip> mVictory, mFail, mAttract;
    double mLastAttractTime = -1;

    void PlayVictory() { PlayCue(mVictory); }
    void PlayFail() { PlayCue(mFail); }
    void PlayAttract();  // not twice at once
};

}
