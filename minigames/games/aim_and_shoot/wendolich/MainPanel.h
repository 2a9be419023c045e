#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/aim_and_shoot/wendolich/WendolichEnter.h"

// The screen, the guiding finger, sound and small effects.
namespace Wendolich {

// Shows the level's number, the birds that are left, two hints and the camera's slider.
class MainPanel : public kits::WithInstance<MainPanel> {
public:
    Ref<Text> levelTitle, dragTip, bombClickTip;
    List<Ref<Image>> healthImg;
    List<Ref<Sprite>> healthSprite, usedSprite;  // by the bird's type
    Ref<Slider> slider;
    Callback<void(float)> OnSliderValueChange;

    void Awake() override;
    void Start() override { RefreshLevelTitleNum(WendolichEnter::Instance()->currentLevelId()); }
    Ref<Camera> uiCam() const { return Canvas::Of(transform)->worldCamera(); }
    void Init();
    void RefreshHealthImg(int health, int bulletId);
    void SetSliderValue(float value) { slider->SetWithoutNotify(value); }
    void SetCamStartLepEndUI() { slider->interactable(true); }
    void RefreshLevelTitle() { RefreshLevelTitleNum(LevelController::Instance->CurrentLevelNum); }
    void RefreshLevelTitleNum(int levelId) { levelTitle->text(std::to_string(levelId)); }
    Vector2 GetUICamScreenPos(Ref<SceneObject> obj) const;
};

// A finger that follows the player's, or shows a drag or a tap.
class DragFinger : public Component {
public:
    Ref<SpriteRenderer> finger;
    Ref<Transform> circle;
    Tween quence;  // what it is showing

    void ShowGuildFinger();
    void HideGuildFinger() { object->SetActive(false); }
    void ShowGuidAnimation(Vector3 startPos, Vector3 endPos);
    void HideGuideAnimation();
    void ShowGuildClickAnimation(Vector3 startPos);
    void HideGuildClickAnimation();

private:
    TweenSequence BeginShow(Vector3 place, float size);
};

// Three channels: music, effects and ambience. A clip may also be named, among the app's own.
class AudioManager : public MonoSingleton<AudioManager> {
public:
    Ref<AudioSource> Player, sePlayer, envPlayer;

    void PlaySeSound(Ref<AudioClip> clip, float volume) { sePlayer->PlayOnce(clip, volume); }
    void PlayMusic(Ref<AudioClip> clip, float volume) { Restart(Player, clip, volume); }
    void PlayEnvMusic(Ref<AudioClip> clip, float volume) { Restart(envPlayer, clip, volume); }
    void PlaySeSoundOnObject(Ref<AudioClip> clip, Ref<SceneObject> go, float volume);
    void PlaySeSound(const std::string& name, float volume) { PlaySeSound(Named(name), volume); }
    void PlayMusic(const std::string& name, float volume) { PlayMusic(Named(name), volume); }
    void PlayEnvMusic(const std::string& name, float volume) { PlayEnvMusic(Named(name), volume); }
    void PlaySeSoundOnObject(const std::string& name, Ref<SceneObject> go, float volume) { PlaySeSoundOnObject(Named(name), go, volume); }
    void StopMusic() { Player->Stop(); }
    void StopEnvMusic() { envPlayer->Stop(); }
    void ChangeMusicVolume(float volume) { Player->volume = volume; }

private:
    void OnAwake() override;
    static Ref<AudioClip> Named(const std::string& name);
    static void Restart(Ref<AudioSource> source, Ref<AudioClip> clip, float volume);
};
inline void Play(Ref<AudioClip> clip) { AudioManager::Instance->PlaySeSound(clip, 1); }

// Pops each time that it is shown.
class BanTextEffect : public Component {
public:
    void OnEnable() override;
};

// An effect that may remove itself.
class Smoke : public Component {
public:
    bool autoDestory = false;
    float destoryTime = 2;

    void Start() override;
    void DestorySelf() { Destroy(object); }
};

}
