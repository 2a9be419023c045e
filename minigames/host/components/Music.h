#pragma once
#include "engine/device/sound.h"
#include "minigames/host/components/AssetList.h"

// Sound and haptics for mini-games.
namespace tq::MiniGameBase {

struct SoundItem {
    std::string Name;
    Ref<AudioClip> audioClip;
};

// The music, UI sounds and effects of a level, through the main game's mixer. The main game's own music is silent meanwhile.
class MusicController : public Component {
public:
    static Ref<MusicController> Instance;
    bool AutoPlayFirstOne = true;
    List<SoundItem> BGM, UI, FX;  // nothing plays what stands in UI
    Ref<AudioSource> BGM_AS, UI_AS;
    List<Ref<AudioSource>> FX_AS;  // one for each of FX
    Ref<AudioMixerGroup> bgm_AM, ui_AM, fx_AM;

    void SetBackgroundMusic(const std::string& key, bool play, bool loop);
    void PlayUI(const std::string& key);  // an effect of FX on the UI source
    void PlayFX(const std::string& key);
    void PlayFX(const std::string& key, Vector3 position, Callback<void(float length)> callback = {});  // called at once
    Ref<AudioMixerGroup> GetBGMAudioMixer() const { return bgm_AM; }
    Ref<AudioMixerGroup> GetUIAudioMixer() const { return ui_AM; }
    Ref<AudioMixerGroup> GetFXAudioMixer() const { return fx_AM; }

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

protected:
    Ref<AudioSource> AddSource(Ref<AudioClip> clip = {});
    virtual Ref<AudioSource> MusicSource() { return AddSource(); }

private:
    void InitVolume();
    bool relieved_ = false;  // by the next level's, while this one was about to go
};

// Plays the clips of its list on one source, by place or by name.
class AudioPlayer : public Component {
public:
    Ref<AudioSource> audoiSource;
    List<Ref<AudioClip>> clipList;
    AssetsByName<AudioClip> clipDic;

    void Check();  // sees to it that there is a source
    Ref<AudioClip> GetClipByIndex(int index);
    Ref<AudioClip> GetClipByName(const std::string& clipName);
    void SwitchByIndex(int index) { Switch(GetClipByIndex(index)); }
    void SwitchByName(const std::string& clipName) { Switch(GetClipByName(clipName)); }
    void PlayOneShotByIndex(int index) { PlayOnce(GetClipByIndex(index)); }
    void PlayOneShotByName(const std::string& clipName) { PlayOnce(GetClipByName(clipName)); }
    void PlayByIndex(int index) { Play(GetClipByIndex(index)); }
    void PlayByName(const std::string& clipName) { Play(GetClipByName(clipName)); }
    void Stop();

private:
    void Switch(Ref<AudioClip> clip) { audoiSource->clip(clip); }
    void PlayOnce(Ref<AudioClip> clip);
    void Play(Ref<AudioClip> clip);
};

struct MiniVibration {
    enum class PresetType {
        None = -1,
        Selection,
        Success,
        Warning,
        Failure,
        LightImpact,
        MediumImpact,
        HeavyImpact,
        RigidImpact,
        SoftImpact
    };

    static void PlayPreset(PresetType presetType);
    static void PlayEmphasis(float amplitude, float frequency);
    static void PlayConstant(float duration, float amplitude, float frequency);
};

}
