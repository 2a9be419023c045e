#include "minigames/games/races_and_runners/ketholm/SoundManager.h"

DESCRIBE(Ketholm::SoundManager, kits::FadingMusic) {
    STATICS(Instance)
    FIELDS(mChange, mVictory, mFail, mWoodDestroy, mRockDestroy)
    METHODS(PlayChange, PlayVictory, PlayFail, PlayWoodDestroy, PlayRockDestroy)
}
