#include "minigames/host/components/Music.h"
#include "engine/device/haptics.h"
#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"

DESCRIBE(tq::MiniGameBase::SoundItem) { FIELDS(Name, audioClip) }
DESCRIBE(tq::MiniGameBase::MusicController, engine::Component) {
    FIELDS(AutoPlayFirstOne, BGM, UI, FX)
    STATE(BGM_AS, UI_AS, FX_AS, bgm_AM, ui_AM, fx_AM)
    STATICS(Instance)
    METHODS(SetBackgroundMusic, PlayUI, GetBGMAudioMixer, GetUIAudioMixer, GetFXAudioMixer)
    OVERLOAD(PlayFX, void(const std::string&))
    OVERLOAD(PlayFX, void(const std::string&, Vector3, Callback<void(float)>))
    METHOD(PlayFX, [](Ref<Self> music, std::string key, Vector3 position) { music->PlayFX(key, position); })
}
DESCRIBE(tq::MiniGameBase::AudioPlayer, engine::Component) {
    FIELDS(audoiSource, clipList)
    METHODS(Check, GetClipByIndex, GetClipByName, SwitchByIndex, SwitchByName)
    METHODS(PlayOneShotByIndex, PlayOneShotByName, PlayByIndex, PlayByName, Stop)
}
DESCRIBE(tq::MiniGameBase::MiniVibration::PresetType) {
    VALUES(None, Selection, Success, Warning, Failure, LightImpact, MediumImpact, HeavyImpact, RigidImpact, SoftImpact)
}
DESCRIBE(tq::MiniGameBase::MiniVibration) { METHODS(PlayPreset, PlayEmphasis, PlayConstant) }

namespace tq::MiniGameBase {

// ---- MusicController -----------------------------------------------------------------------------------------------------------

Ref<MusicController> MusicController::Instance;

static const SoundItem* FindItem(const List<SoundItem>& items, const std::string& key, bool withClip = true) {
    for (auto& item : items)
        if (item.Name == key && (item.audioClip || !withClip)) return &item;
    return nullptr;
}

static void SilenceMainGame(bool on) {
    auto main = Dravo::Script::MusicController::AS;
    if (!main) return;
    main->mute = on;
    if (auto listener = main->GetComponent<AudioListener>()) listener->enabled(!on);
}

void MusicController::Awake() {
    if (Instance && Instance->dying()) Instance->relieved_ = true;
    Instance = Ref(this);
}

Ref<AudioSource> MusicController::AddSource(Ref<AudioClip> clip) {
    auto source = object->AddComponent<AudioSource>();
    source->playOnEnable = false;
    source->clip(clip);
    return source;
}

void MusicController::Start() {
    object->AddComponent<AudioListener>();
    BGM_AS = MusicSource();
    UI_AS = AddSource();
    for (auto& item : FX) FX_AS.Add(AddSource(item.audioClip));
    InitVolume();
    if (!AutoPlayFirstOne || BGM.empty()) return;
    BGM_AS->clip(BGM[0].audioClip);
    BGM_AS->loop = true;
    BGM_AS->Play();
}

void MusicController::InitVolume() {
    SilenceMainGame(true);
    auto engine = Dravo::Script::SoundEngine::Instance;
    auto group = [&](const char* path) {
        auto found = engine && engine->mixer ? engine->mixer->FindGroups(path) : List<Ref<AudioMixerGroup>>();
        return found.empty() ? Ref<AudioMixerGroup>() : found[0];
    };
    BGM_AS->group = bgm_AM = group("Master/BGM");
    UI_AS->group = ui_AM = group("Master/UI");
    fx_AM = group("Master/SFX");
    for (auto& s : FX_AS) s->group = fx_AM;
}

// The first one that goes gives the main game its sound back, even when another still lives; but not behind the next level's back.
void MusicController::OnDestroy() {
    if (!relieved_) SilenceMainGame(false);
    if (Instance == this) Instance = nullptr;
}

void MusicController::SetBackgroundMusic(const std::string& key, bool play, bool loop) {
    auto* item = FindItem(BGM, key);
    if (!item) return LogError("bgm -- " + key + " == null");
    BGM_AS->clip(item->audioClip);
    if (play) BGM_AS->Play();
    BGM_AS->loop = loop;
}
void MusicController::PlayUI(const std::string& key) {
    auto* item = FindItem(FX, key);
    if (!item) return LogError("FX -- " + key + " == null");
    UI_AS->PlayOnce(item->audioClip);
}
void MusicController::PlayFX(const std::string& key) {
    auto* item = FindItem(FX, key, false);
    if (!item) return LogError("FX -- " + key + " == null");
    for (auto& source : FX_AS)
        if (source->clip() == item->audioClip) return source->Play();
}
void MusicController::PlayFX(const std::string& key, Vector3 position, Callback<void(float length)> callback) {
    auto* item = FindItem(FX, key, false);
    if (!item) return LogError("FX -- " + key + " == null");
    auto clip = item->audioClip;
    Audio::PlayAt(clip, position, 1, fx_AM);
    callback.Try(clip ? clip->length() : 0);
}

// ---- AudioPlayer ---------------------------------------------------------------------------------------------------------------

void AudioPlayer::Check() {
    if (!audoiSource) audoiSource = GetComponent<AudioSource>();
    if (!audoiSource) {
        audoiSource = object->AddComponent<AudioSource>();
        audoiSource->playOnEnable = false;
    }
}

Ref<AudioClip> AudioPlayer::GetClipByIndex(int index) {
    Check();
    return AssetAt(clipList, index);
}

Ref<AudioClip> AudioPlayer::GetClipByName(const std::string& clipName) {
    Check();
    return AssetNamed(clipList, clipDic, clipName, "Audio");
}

void AudioPlayer::PlayOnce(Ref<AudioClip> clip) {
    if (clip) audoiSource->PlayOnce(clip);
}

void AudioPlayer::Play(Ref<AudioClip> clip) {
    if (!clip) return;
    audoiSource->clip(clip);
    audoiSource->Play();
}

void AudioPlayer::Stop() {
    if (audoiSource) audoiSource->Stop();
}

// ---- MiniVibration -------------------------------------------------------------------------------------------------------------

void MiniVibration::PlayPreset(PresetType presetType) { Haptics::PlayPreset(HapticPreset(presetType)); }
void MiniVibration::PlayEmphasis(float amplitude, float frequency) { Haptics::PlayEmphasis(amplitude, frequency); }
void MiniVibration::PlayConstant(float duration, float amplitude, float frequency) {
    Haptics::PlayConstant(amplitude, frequency, duration);
}

}
