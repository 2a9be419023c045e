#include "minigames/kits/shell_a/SoundManager.h"

DESCRIBE(shella::SoundType) { VALUES(SoundMusic, SoundEffect) }
DESCRIBE(shella::SoundManager, engine::Component) {
    VIEWS(volume, isMusicOn, isEffectOn, isVibrationOn)
    METHODS(PauseMusic, UnPauseMusic, PlayButton)
}

namespace shella {

void SoundManager::Awake() {
    Copy::Of(*this).sounds = this;
    musicRoot = CreateObject("MusicRoot", transform);
    musicAudio = NewSource(musicRoot, true);
    effectRoot = CreateObject("EffectRoot", transform);
}

Ref<AudioSource> SoundManager::NewSource(Ref<SceneObject> on, bool loop) const {
    auto source = on->AddComponent<AudioSource>();
    source->loop = loop;
    source->volume = volume();
    return source;
}

void SoundManager::volume(float v) {
    switches().volume = v;
    for (auto& source : GetComponentsInChildren<AudioSource>(true)) source->volume = v;
}

void SoundManager::isMusicOn(bool on) {
    switches().isMusicOn = on;
    if (on) musicAudio->Play();
    else musicAudio->Stop();
}

void SoundManager::UnPauseMusic() {
    if (musicAudio->isPlaying()) musicAudio->UnPause();
    else musicAudio->Play();
}

Routine SoundManager::AudioCallback(float time, Callback<void()> callback) {
    LogInfo(Format("AudioCallback:{}", time));
    co_await Seconds(time);
    callback.Try();
}

void SoundManager::PlayRow(SoundType type, Ref<AudioClip> clip, bool isLoop, Callback<void()> callback, float from) {
    if (!clip) return;
    if (type == SoundType::SoundEffect) {
        if (!isEffectOn()) return;
        auto free = std::ranges::find_if(effectAudios, [](auto& source) { return !source->isPlaying(); });
        if (free == effectAudios.end()) {
            effectAudios.Add(NewSource(effectRoot, false));
            free = effectAudios.end() - 1;
        }
        const auto source = *free;
        source->clip(clip);
        source->loop = isLoop;
        source->time(from);
        source->Play();
    } else {
        auto& copy = Copy::Of(*this);
        if (!copy.playsMusic || musicAudio->clip() == clip) return;
        musicAudio->clip(clip);
        if (!isMusicOn()) return;
        if (copy.musicIsLoud) musicAudio->volume = 1;
        musicAudio->Play();
    }
    if (callback) StartRoutine(AudioCallback(clip->length(), callback));
}

}
