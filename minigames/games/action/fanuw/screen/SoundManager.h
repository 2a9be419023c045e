#pragma once
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

namespace tqFaNuwEnter {
using namespace engine;

// Plays the music on one source and everything else on another. It also holds the sounds of all screens.
class SoundManager : public kits::WithInstance<SoundManager> {
public:
    Ref<AudioClip> beginSoundInMainMenu, musicsGame;
    float musicsGameVolume = 0.5f;
    Ref<AudioClip> soundClick, coinCollect, soundFail;
    List<Ref<AudioClip>> soundScreams;
    Ref<AudioClip> soundPause, soundAddArcher, soundUpgradeArcher, soundPurchased, soundUpgrade, soundNotEnoughCoin;
    Ref<AudioClip> soundVictoryPanel, soundStar1, soundStar2, soundStar3;
    Ref<AudioSource> musicAudio, soundFx;
    Ref<AudioClip> BTsoundOpen, BTsoundHide, BTsoundUseBoost;  // of the boosts

    void Awake() override;
    void Start() override { PlayMusic(musicsGame, musicsGameVolume); }

    static void PlaySfx(Ref<AudioClip> clip);
    static void PlaySfx(Ref<AudioClip> clip, float volume);
    static void PlaySfx(const List<Ref<AudioClip>>& clips);  // one of them
    static void PlaySfx(const List<Ref<AudioClip>>& clips, float volume);
    static void PlayMusic(Ref<AudioClip> clip) { Instance->PlaySound(clip, Instance->musicAudio); }
    static void PlayMusic(Ref<AudioClip> clip, float volume) { Instance->PlaySound(clip, Instance->musicAudio, volume); }
    static void Click() { PlaySfx(Instance->soundClick); }
    void ClickBut() { PlaySfx(soundClick); }
    static void PauseMusic(bool isPause) { Instance->musicAudio->mute = isPause; }  // it goes on unheard
    static float MusicVolume() { return Instance->musicAudio->volume; }
    static void MusicVolume(float v) { Instance->musicAudio->volume = v; }
    static float SoundVolume() { return Instance->soundFx->volume; }
    static void SoundVolume(float v) { Instance->soundFx->volume = v; }

    void PlaySound(Ref<AudioClip> clip, Ref<AudioSource> audioOut);
    void PlaySound(Ref<AudioClip> clip, Ref<AudioSource> audioOut, float volume);
};

// The two buttons that switch sound and music. The choice holds until the app ends.
class SoundSwitches : public Component {
public:
    Ref<Image> soundImage, musicImage;
    Ref<Sprite> soundImageOn, soundImageOff, musicImageOn, musicImageOff;

    void TurnSound();
    void TurnMusic();

protected:
    void RefreshSwitches();
};

}
