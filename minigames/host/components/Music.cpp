#include "minigames/host/components/Music.h"
#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"

DESCRIBE(tq::MiniGameBase::SoundItem) { FIELDS(Name, audioClip) }
DESCRIBE(tq::MiniGameBase::MusicController, engine::Component) {
    FIELDS(AutoPlayFirstOne, BGM, UI, FX)
    STATE(BGM_AS, UI_AS, FX_AS, bgm_AM, ui_AM, fx_AM)
    STATICS(Instance)
    METHODS(SetBackgroundMusic, PlayUI, GetBGMAudioMixer, GetUIAudioMixer, GetFXAudioMixer)
    OVERLOAD(PlayFX, void(const std::string&))
    OVERLOAD(PlayFX, void(const std::string&, engine::Vector3, engine::Callback<void(float)>))
}
DESCRIBE(tq::MiniGameBase::AudioPlayer, engine::Component) {
    FIELDS(audoiSource, clipList)
    METHODS(GetClipByIndex, GetClipByName, SwitchByIndex, SwitchByName, PlayOneShotByIndex, PlayOneShotByName, PlayByIndex, PlayByName, Stop)
}
DESCRIBE(tq::MiniGameBase::MiniVibration) { METHODS(PlayPreset, PlayEmphasis, PlayConstant) }

namespace tq::MiniGameBase {

// ---- MusicController -----------------------------------------------------------------------------------------------------------

Ref<MusicController> MusicController::Instance;

static const SoundItem* FindItem(const List<SoundItem>& items, const std::string& key, bool withClip = true) {
    for (auto& i : items) if (i.Name == key && (i.audioClip || !withClip)) return &i;
    return nullptr;
}

void MusicController::Awake() { Instance = Ref(this); }

void MusicController::Start() {
    object->AddComponent<AudioListener>();
    auto source = [&](Ref<AudioClip> clip) {
        auto s = object->AddComponent<AudioSource>();
        s->playOnEnable = false;
        s->clip(clip);
        return s;
    };
    BGM_AS = source({}), UI_AS = source({});
    for (auto& item : FX) FX_AS.Add(source(item.audioClip));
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

void MusicController::SilenceMainGame(bool on) {
    auto main = Dravo::Script::MusicController::AS;
    if (!main) return;
    main->mute = on;
    if (auto listener = main->GetComponent<AudioListener>()) listener->enabled(!on);
}

// The first one that goes gives the main game its sound back, even when another still lives.
void MusicController::OnDestroy() {
    SilenceMainGame(false);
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
    for (auto& s : FX_AS) if (s->clip() == item->audioClip) return s->Play();
}
void MusicController::PlayFX(const std::string& key, Vector3 position, Callback<void(float length)> callback) {
    auto* item = FindItem(FX, key, false);
    if (!item) return LogError("FX -- " + key + " == null");
    auto clip = item->audioClip;
    Audio::PlayAt(clip, position);
    callback.Try(clip ? clip->length() : 0);
}

// ---- AudioPlayer ---------------------------------------------------------------------------------------------------------------

void AudioPlayer::Check() {
    if (!audoiSource) audoiSource = GetComponent<AudioSource>();
    if (!audoiSource) {
        audoiSource = object->AddComponent<AudioSource>();
        audoiSource->playOnEnable = false;
    }
    if (clipDic.empty()) for (auto& c : clipList) if (c) clipDic.emplace(c->name(), c);
}
Ref<AudioClip> AudioPlayer::GetClipByIndex(int index) {
    Check();
    if (index >= 0 && index < clipList.count()) return clipList[index];
    LogError(Format("索引值不正确: {}", index));
    return {};
}
Ref<AudioClip> AudioPlayer::GetClipByName(const std::string& clipName) {
    Check();
    if (auto i = clipDic.find(clipName); i != clipDic.end()) return i->second;
    LogError("找不到对应名字的Audio: " + clipName);
    return {};
}
void AudioPlayer::Stop() { if (audoiSource) audoiSource->Stop(); }

}
