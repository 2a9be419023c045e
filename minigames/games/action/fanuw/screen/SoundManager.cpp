#include "minigames/games/action/fanuw/screen/SoundManager.h"
#include "minigames/games/action/fanuw/GameManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::SoundManager, Component) {
    STATICS(Instance)
    FIELDS(beginSoundInMainMenu, musicsGame, musicsGameVolume, soundClick, coinCollect, soundFail, soundScreams, soundPause, soundAddArcher,
           soundUpgradeArcher, soundPurchased, soundUpgrade, soundNotEnoughCoin, soundVictoryPanel, soundStar1, soundStar2, soundStar3,
           BTsoundOpen, BTsoundHide, BTsoundUseBoost)
    STATE(musicAudio, soundFx)
    VIEWS(MusicVolume, SoundVolume)
    OVERLOAD(PlaySfx, void(Ref<AudioClip>))
    OVERLOAD(PlaySfx, void(Ref<AudioClip>, float))
    OVERLOAD(PlaySfx, void(const List<Ref<AudioClip>>&))
    OVERLOAD(PlaySfx, void(const List<Ref<AudioClip>>&, float))
    OVERLOAD(PlayMusic, void(Ref<AudioClip>))
    OVERLOAD(PlayMusic, void(Ref<AudioClip>, float))
    METHODS(Click, ClickBut, PauseMusic)
    OVERLOAD(PlaySound, void(Ref<AudioClip>, Ref<AudioSource>))
    OVERLOAD(PlaySound, void(Ref<AudioClip>, Ref<AudioSource>, float))
}
DESCRIBE(tqFaNuwEnter::SoundSwitches, Component) {
    FIELDS(soundImage, musicImage, soundImageOn, soundImageOff, musicImageOn, musicImageOff)
    METHODS(TurnSound, TurnMusic)
}

namespace tqFaNuwEnter {

void SoundManager::Awake() {
    WithInstance::Awake();
    musicAudio = object->AddComponent<AudioSource>();
    musicAudio->loop = true;
    musicAudio->volume = 0.5f;
    soundFx = object->AddComponent<AudioSource>();
}

void SoundManager::PlaySfx(Ref<AudioClip> clip) {
    if (Instance) Instance->PlaySound(clip, Instance->soundFx);
}
void SoundManager::PlaySfx(Ref<AudioClip> clip, float volume) {
    if (Instance) Instance->PlaySound(clip, Instance->soundFx, volume);
}
void SoundManager::PlaySfx(const List<Ref<AudioClip>>& clips) {
    if (!clips.empty()) PlaySfx(clips[size_t(Random::Range(0, clips.count()))]);
}
void SoundManager::PlaySfx(const List<Ref<AudioClip>>& clips, float volume) {
    if (!clips.empty()) PlaySfx(clips[size_t(Random::Range(0, clips.count()))], volume);
}

void SoundManager::PlaySound(Ref<AudioClip> clip, Ref<AudioSource> audioOut) {
    if (!clip || !Instance) return;
    if (audioOut == musicAudio) {
        audioOut->clip(clip);
        audioOut->Play();
    } else audioOut->PlayOnce(clip, SoundVolume());
}
void SoundManager::PlaySound(Ref<AudioClip> clip, Ref<AudioSource> audioOut, float volume) {
    if (!clip) return;
    if (audioOut == musicAudio) {
        audioOut->volume = GlobalValue::isMusic ? volume : 0;
        PlaySound(clip, audioOut);
    } else if (GlobalValue::isSound) audioOut->PlayOnce(clip, SoundVolume() * volume);
}

void SoundSwitches::TurnSound() {
    GlobalValue::isSound = !GlobalValue::isSound;
    RefreshSwitches();
}
void SoundSwitches::TurnMusic() {
    GlobalValue::isMusic = !GlobalValue::isMusic;
    RefreshSwitches();
}
void SoundSwitches::RefreshSwitches() {
    soundImage->sprite(GlobalValue::isSound ? soundImageOn : soundImageOff);
    musicImage->sprite(GlobalValue::isMusic ? musicImageOn : musicImageOff);
    SoundManager::SoundVolume(GlobalValue::isSound ? 1 : 0);
    SoundManager::MusicVolume(GlobalValue::isMusic ? SoundManager::Instance->musicsGameVolume : 0);
}

}
