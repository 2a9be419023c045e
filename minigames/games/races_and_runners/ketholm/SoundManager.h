#pragma once
#include "minigames/games/races_and_runners/ketholm/Kit.h"
#include "minigames/kits/small/FadingMusic.h"

namespace Ketholm {

// The music, and the race's cues.
class SoundManager : public kits::WithInstance<SoundManager, kits::FadingMusic> {
public:
    Ref<AudioClip> mChange, mVictory, mFail, mWoodDestroy, mRockDestroy;

    void PlayChange() { PlayCue(mChange); }
    void PlayVictory() { PlayCue(mVictory); }
    void PlayFail() { PlayCue(mFail); }
    void PlayWoodDestroy() { PlayCue(mWoodDestroy); }
    void PlayRockDestroy() { PlayCue(mRockDestroy); }
};

}
