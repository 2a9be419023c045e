#pragma once
#include "minigames/games/line_drawing/cressaly/WorldManager.h"
#include "minigames/kits/small/FadingMusic.h"

namespace Cressaly {

// The game's cues, beside music that plays by itself.
class SoundManager : public kits::WithInstance<SoundManager, kits::FadingMusic> {
public:
    Ref<AudioClip> mVictory;
    Ref<AudioClip> mDamage, mDamageMale, mDead, mDeadMale;
    Ref<AudioClip> mRide;

    SoundManager() { playsOnAwake = false; }
    void PlayVictory() { PlayCue(mVictory); }
    void PlayDamage(ERoleType roleType);  // after a while again
    void PlayDead(ERoleType roleType) { PlayCue(roleType < ERoleType::Male ? mDead : mDeadMale); }
    void PlayRide() { PlayCue(mRide); }

private:
    double mLastDamageTime = -Infinity;
};

}
