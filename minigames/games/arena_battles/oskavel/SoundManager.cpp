/*
 * Plays single cues and switches the lasting sounds on and off. Calls to start and stop fire must
 * pair up, since they share one count.
 */
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "engine/math/random.h"

DESCRIBE(Oskavel::SoundManager, kits::FadingMusic) {
    STATICS(Instance)
    FIELDS(collectSolider, collectTile, dead, explosionArr, fightSource, fireSource1, fireSource2, runSource, FXVolume)
    STATE(mFireNum)
    ALIAS(bgm, mBGM)
    ALIAS(bgmSource, mBGMSource)
    ALIAS(onShotSource, mOneShotSource)
    METHODS(PlayCollectSolider, PlayCollectTile, PlayDead, PlayExplosion, PlayRun, StopRun, PlayFight, StopFight, PlayFire, StopFire)
}

namespace Oskavel {

void SoundManager::Start() {
    for (auto& source : {fightSource, fireSource1, fireSource2, runSource, mOneShotSource}) source->volume = FXVolume;
    PlayGameMusic();
}

void SoundManager::PlayExplosion() {
    if (!explosionArr.empty()) PlayCue(explosionArr[Random::Range(0, explosionArr.count())]);
}

void SoundManager::Sound(Ref<AudioSource> source, bool on) {
    // Acts only on a change, so repeated calls don't restart a sound that is playing.
    if (source->isPlaying() != on) on ? source->Play() : source->Stop();
}

void SoundManager::CountFire(int more) {
    mFireNum += more;
    // One gun sounds the first source, two or more both.
    Sound(fireSource1, mFireNum > 0);
    Sound(fireSource2, mFireNum > 1);
}

}
