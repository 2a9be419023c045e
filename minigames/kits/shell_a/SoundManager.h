#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

enum class SoundType { SoundMusic, SoundEffect };

// A row of a game's table of sounds.
template<class SoundId> struct SoundInfo {
    SoundId id{};
    SoundType type = SoundType::SoundEffect;
    Ref<AudioClip> clip;
};

// Plays what the player's switches allow: one piece of music, and any number of effects, each on a source that is free.
class SoundManager : public Component {
public:
    float volume() const { return switches().volume; }
    void volume(float v);
    bool isMusicOn() const { return switches().isMusicOn; }
    void isMusicOn(bool on);
    bool isEffectOn() const { return switches().isEffectOn; }
    void isEffectOn(bool on) { switches().isEffectOn = on; }
    bool isVibrationOn() const { return switches().isVibration; }
    void isVibrationOn(bool on) { switches().isVibration = on; }

    Routine AudioCallback(float time, Callback<void()> callback);
    void PauseMusic() { musicAudio->Pause(); }
    void UnPauseMusic();
    virtual void PlayButton() = 0;  // the sound of a pressed button

    void Awake() override;

protected:
    Switches& switches() const { return Copy::Of(*this).switches(); }
    void PlayRow(SoundType type, Ref<AudioClip> clip, bool isLoop, Callback<void()> callback, float from);
    Ref<AudioSource> NewSource(Ref<SceneObject> on, bool loop) const;

    Ref<SceneObject> musicRoot, effectRoot;
    Ref<AudioSource> musicAudio;
    List<Ref<AudioSource>> effectAudios;
};

// A game's own: class SoundManager : public shella::SoundManagerOf<SoundManager, SoundId> {};
template<class Self, class SoundId> class SoundManagerOf : public MonoSingleton<Self, SoundManager> {
public:
    List<SoundInfo<SoundId>> soundInfos;  // of two rows with one id the first counts

    // callback: after the clip's length, when it has been played at all
    void Play(SoundId id, bool isLoop = false, Callback<void()> callback = {}, float _time = 0) {
        if (auto* row = Row(id)) this->PlayRow(row->type, row->clip, isLoop, callback, _time);
    }
    void PlayButton() override { Play(SoundId::UIBtn); }

protected:
    const SoundInfo<SoundId>* Row(SoundId id) const {
        for (auto& row : soundInfos)
            if (row.id == id) return &row;
        return nullptr;
    }
};

// With a channel for footsteps, which go on until they are paused, and a pause for everything.
template<class Self, class SoundId> class SoundManagerWithSteps : public SoundManagerOf<Self, SoundId> {
public:
    void PlayFoot(SoundId id) {
        auto* row = this->Row(id);
        if (!this->isEffectOn() || !row || row->type != SoundType::SoundEffect) return;
        footAudio->clip(row->clip);
        footAudio->Play();
    }
    void PauseFoot() { footAudio->Pause(); }
    void UnPauseFoot() {
        if (this->isEffectOn()) footAudio->UnPause();
    }
    void PauseMusicAudio() { Each(&AudioSource::Pause); }
    void UnPause() { Each(&AudioSource::UnPause); }

    void Awake() override {
        SoundManagerOf<Self, SoundId>::Awake();
        footAudio = this->NewSource(this->effectRoot, true);
    }

private:
    void Each(void (AudioSource::*change)()) {
        if (this->isMusicOn()) (this->musicAudio.operator->()->*change)();
        if (!this->isEffectOn()) return;
        (footAudio.operator->()->*change)();
        for (auto& source : this->effectAudios) (source.operator->()->*change)();
    }
    Ref<AudioSource> footAudio;
};

}
