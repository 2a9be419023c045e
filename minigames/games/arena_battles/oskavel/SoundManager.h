#pragma once
#include "minigames/kits/small/FadingMusic.h"

namespace Oskavel {
using namespace engine;

// The music, the game's cues, and what sounds on while somebody rows, fights or fires.
class SoundManager : public kits::WithInstance<SoundManager, kits::FadingMusic> {
public:
    Ref<AudioClip> collectSolider, collectTile, dead;
    List<Ref<AudioClip>> explosionArr;
    Ref<AudioSource> fightSource, fireSource1, fireSource2, runSource;
    float FXVolume = 1;
    int mFireNum = 0;  // guns that fire now; two or more sound fuller

    SoundManager() { playsOnAwake = false; }
    void Start() override;

    void PlayCollectSolider() { PlayCue(collectSolider); }
    void PlayCollectTile() { PlayCue(collectTile); }
    void PlayDead() { PlayCue(dead); }
    void PlayExplosion();
    void PlayRun() { Sound(runSource, true); }
    void StopRun() { Sound(runSource, false); }
    void PlayFight() { Sound(fightSource, true); }
    void StopFight() { Sound(fightSource, false); }
    void PlayFire() { CountFire(1); }
    void StopFire() { CountFire(-1); }

private:
    static void Sound(Ref<AudioSource> source, bool on);
    void CountFire(int more);
};

}
