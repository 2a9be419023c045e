#pragma once
#include "minigames/games/action/pembrovi/FishData.h"
#include "minigames/games/action/pembrovi/Toolbox.h"

namespace DezoroRevo::Pembrovi::Manager {

// Loads what all levels share, once, and finds things in it by their names.
class FishSourceManager : public Object, public tq::Singleton<FishSourceManager> {
public:
    Ref<FishFactory> _fishFactory;
    Ref<FishBgImage> _fishBgImage;
    Ref<FishAudio> _fishAudio;
    Ref<SceneObject> _fishGarade, _clickRipple, _changeEffect;  // the templates of a number, a tap's ripple, the growth effect
    std::string bgPath, fishPath, audioPath, gamePath, textPath, ripplePath, changeEffect;
    int _loadCount = 0;  // answers so far

    FishSourceManager();
    void Init(tq::Loader loader, Callback<void()> delayCall);  // delayCall: all is there
    Ref<SceneObject> GetFishSceneObject(const std::string& moduleName) const;
    Ref<Sprite> GetBgSprite(const std::string& bgImage) const;
    Ref<AudioClip> GetAudioClip(const std::string& audioName) const;
    Ref<SceneObject> GetFishTextGrade() const { return _fishGarade; }
    Ref<SceneObject> GetFishEffect() const { return _changeEffect; }
    Ref<SceneObject> getRippleSceneObject() const { return _clickRipple; }
};

struct SoundModel {
    Ref<engine::AudioSource> AudioSource;
    std::string Path;  // what it played last
};

// Plays sounds and music by name, as many at a time as it has sources.
class SoundManager : public Common::MonoSingleton<SoundManager> {
public:
    static constexpr int AudioPoolCount = 30;
    Ref<engine::AudioSource> musicAudioSource;  // music too comes from the list: nothing plays here
    List<SharedRef<SoundModel>> soundAudioSourceList;

    void Awake() override;
    void PlayAssetBundleSound(const std::string& audioName) { PlayNamed(audioName, false); }
    void PlayBackgroundMusic(const std::string& bgName) { PlayNamed(bgName, true); }
    void PlayAudio(Ref<AudioClip> clip, const std::string& path, bool isLoop);
    void Play3dSound(const std::string&, Vector3) {}
    SharedRef<SoundModel> GetAudioSource() const;  // an idle one
    bool IsPlaying(const std::string& path) const;
    void StopSound(const std::string& audioName);
    void StopAll();
    void SetVolume(float music, float sound);
    void ChangeMusicVolume(float volume) { musicAudioSource->volume = volume; }
    void ChangeSoundVolume(float volume);  // of what plays now

private:
    void PlayNamed(const std::string& name, bool loop);
};

}

namespace DezoroRevo::Pembrovi {
using Manager::FishSourceManager, Manager::SoundManager;
}

namespace DezoroRevo::Pembrovi::Utilities {

// Where things of each kind lie.
struct AssetUtility {
    static std::string GetUIPath(const std::string& moduleName, const std::string& name) { return "assets/" + moduleName + "/ui/" + name; }
    static std::string GetSoundPath(const std::string& moduleName, const std::string& name) {
        return "assets/" + moduleName + "/audio/" + name;
    }
    static std::string GetVFXPath(const std::string& moduleName, const std::string& name) {
        return "assets/" + moduleName + "/vfx/" + name;
    }
    static std::string GetTemplatePath(const std::string& name) { return "dezororevo/pembrovi/prefab/levelcomponents/" + name + ".prefab"; }
    static std::string GetFishTemplatePath(const std::string& name) { return "dezororevo/pembrovi/prefab/fish/" + name + ".prefab"; }
    static std::string GetMaterialPath(const std::string& material) { return "dezororevo/pembrovi/art/materials/" + material + ".mat"; }
    static std::string GetBgImgPath(const std::string& image) { return "assets/dezororevo/pembrovi/art/textures/bg/" + image + ".jpg"; }
    static std::string GetAudioPath(const std::string& audion) { return "assets/dezororevo/pembrovi/art/audio/" + audion + ".mp3"; }
    static std::string GetMapPath(const std::string& name) { return "assets/maps/" + name + "/" + name; }
    static std::string GetConfigPath(const std::string& name) { return "assets/config/" + name; }
    static std::string GetAtlasIconPath(const std::string& name) { return "AtlasIcon/" + name; }
};

}
