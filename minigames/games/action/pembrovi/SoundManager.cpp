#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::Manager::FishSourceManager, Object) {
    VIEWS(Instance)
    STATE(_fishFactory, _fishBgImage, _fishAudio, _fishGarade, _clickRipple, _changeEffect, bgPath, fishPath, audioPath, gamePath, textPath,
          ripplePath, changeEffect, _loadCount)
    METHODS(Init, GetFishSceneObject, GetBgSprite, GetAudioClip, GetFishTextGrade, GetFishEffect, getRippleSceneObject)
}
DESCRIBE(DezoroRevo::Pembrovi::Manager::SoundModel) { FIELDS(AudioSource, Path) }
DESCRIBE(DezoroRevo::Pembrovi::Manager::SoundManager, Component) {
    VIEWS(Instance)
    CONSTANTS(AudioPoolCount)
    STATE(musicAudioSource, soundAudioSourceList)
    METHODS(PlayAssetBundleSound, PlayBackgroundMusic, PlayAudio, Play3dSound, GetAudioSource, IsPlaying, StopSound, StopAll, SetVolume,
            ChangeMusicVolume, ChangeSoundVolume)
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::AssetUtility) {
    METHODS(GetUIPath, GetSoundPath, GetVFXPath, GetTemplatePath, GetFishTemplatePath, GetMaterialPath, GetBgImgPath, GetAudioPath,
            GetMapPath, GetConfigPath, GetAtlasIconPath)
}

namespace DezoroRevo::Pembrovi::Manager {

// ---- assets ----------------------------------------------------------------------------------------------------------------------

constexpr int SharedAssets = 7;

FishSourceManager::FishSourceManager() {
    using Utilities::AssetUtility;
    bgPath = AssetUtility::GetTemplatePath("fishbgimage");
    fishPath = AssetUtility::GetTemplatePath("fishfactory");
    audioPath = AssetUtility::GetTemplatePath("fishaudio");
    gamePath = AssetUtility::GetTemplatePath("fishgame");
    textPath = AssetUtility::GetTemplatePath("fishtextview");
    ripplePath = AssetUtility::GetTemplatePath("ripple");
    changeEffect = AssetUtility::GetTemplatePath("changeeffect");
}

void FishSourceManager::Init(tq::Loader loader, Callback<void()> delayCall) {
    if (_fishBgImage && _loadCount >= SharedAssets) return delayCall();
    _loadCount = 0;
    auto ask = [&](const std::string& path, bool needed, std::function<void(Ref<Object>)> take) {
        loader(path, [=, self = Ref(this)](Ref<Object> asset) {
            if (!asset) LogError("no such asset: " + path);
            const bool taken = asset && Guarded(path, [&] { take(asset); });
            if (!taken && needed) return;  // no level without it
            if (++self->_loadCount >= SharedAssets) delayCall();
        });
    };
    ask("dezororevo/pembrovi/csv/csv.json", true, [](auto asset) { DataManager::Instance()->Init(As<TextAsset>(asset)->text); });
    ask(bgPath, true, [this](auto asset) { _fishBgImage = As<Template>(asset)->template GetComponent<FishBgImage>(); });
    ask(fishPath, true, [this](auto asset) { _fishFactory = As<Template>(asset)->template GetComponent<FishFactory>(); });
    ask(audioPath, true, [this](auto asset) { _fishAudio = As<Template>(asset)->template GetComponent<FishAudio>(); });
    ask(textPath, false, [this](auto asset) { _fishGarade = As<Template>(asset); });
    ask(ripplePath, false, [this](auto asset) { _clickRipple = As<Template>(asset); });
    ask(changeEffect, false, [this](auto asset) { _changeEffect = As<Template>(asset); });
}

template<class T> static Ref<T> FindNamed(const List<Ref<T>>& all, const std::string& name) {
    for (auto& one : all)
        if (one && one->name() == name) return one;
    return {};
}
Ref<SceneObject> FishSourceManager::GetFishSceneObject(const std::string& moduleName) const {
    auto fish = FindNamed(_fishFactory->fishLists, moduleName);
    if (fish) fish->SetActive(true);
    return fish;
}
Ref<Sprite> FishSourceManager::GetBgSprite(const std::string& bgImage) const { return FindNamed(_fishBgImage->fishBg, bgImage); }
Ref<AudioClip> FishSourceManager::GetAudioClip(const std::string& audioName) const { return FindNamed(_fishAudio->fishAuido, audioName); }

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void SoundManager::Awake() {
    musicAudioSource = object->AddComponent<AudioSource>();
    for (int i = 0; i < AudioPoolCount; ++i) {
        auto model = std::make_shared<SoundModel>();
        model->AudioSource = CreateObject(Format("audioClipSource{}", i), transform)->NeedComponent<AudioSource>();
        model->AudioSource->playOnEnable = false;
        soundAudioSourceList.Add(model);
    }
}

void SoundManager::PlayNamed(const std::string& name, bool loop) {
    if (auto clip = FishSourceManager::Instance()->GetAudioClip(name)) PlayAudio(clip, name, loop);
    else LogError("play : " + name);
}

void SoundManager::PlayAudio(Ref<AudioClip> clip, const std::string& path, bool isLoop) {
    auto model = GetAudioSource();
    if (!model || !clip) return LogError("play : " + path);
    model->Path = path;
    auto source = model->AudioSource;
    source->clip(clip);
    source->volume = 1;
    source->loop = isLoop;
    source->Play();
}

SharedRef<SoundModel> SoundManager::GetAudioSource() const {
    for (auto& model : soundAudioSourceList)
        if (!model->AudioSource->isPlaying()) return model;
    return nullptr;
}

bool SoundManager::IsPlaying(const std::string& path) const {
    if (Trim(path).empty()) {
        LogInfo("无效的音效路径" + path);
        return false;
    }
    return std::ranges::any_of(soundAudioSourceList, [&](auto& model) { return model->Path == path && model->AudioSource->isPlaying(); });
}

void SoundManager::StopSound(const std::string& audioName) {
    for (auto& model : soundAudioSourceList)
        if (!Trim(audioName).empty() && model->Path == audioName) model->AudioSource->Stop();
}
void SoundManager::StopAll() {
    for (auto& model : soundAudioSourceList) model->AudioSource->Stop();
}

void SoundManager::SetVolume(float music, float sound) {
    ChangeMusicVolume(music);
    ChangeSoundVolume(sound);
}
void SoundManager::ChangeSoundVolume(float volume) {
    for (auto& model : soundAudioSourceList) model->AudioSource->volume = volume;
}

}
