#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

// What the player sees and hears of the rules: scores, compliments, guides, sounds.
namespace tqFaTormelixEnter {
using namespace engine;

// The bar that the score fills, with a star at each target.
class CProgress : public Component {
public:
    List<float> targetsPercent;
    float maxProgress = 1000;
    List<Ref<SceneObject>> stars;
    List<bool> reachTargets;
    Ref<RectTransform> rectransform;
    float maxWidth = 0;

    float current() const { return current_; }
    void current(float v);
    int GetReachedTarget() const { return int(std::count(reachTargets.begin(), reachTargets.end(), true)); }
    void Start() override { current(0); }

private:
    float current_ = 0;
};

class ScoreNumber : public kits::WithInstance<ScoreNumber> {
public:
    int _number = 0;
    Ref<CProgress> progress;

    void AddScore(int value);
};

// Praises a combo or a large burst.
class Compliment : public Component {
public:
    enum class Type { Threehit, Fourhit, GoodJob, Great, Welldone, Excellent, Awesome };

    Ref<Animator> anim;
    Ref<SpriteRenderer> sRenderer;
    List<Ref<Sprite>> sprites;

    void DoTask(Type type);  // nothing while one is shown
};

// "+500", where it was earned.
class BonusText : public Component {
public:
    List<Ref<TextMesh>> textMeshs;
    std::string text;

    void SetText(const std::string& v);
};

enum class GuideType { SwitchBalls, TipSkipBall, TipSwitchBalls };

class Guide : public Component {
public:
    GuideType type = GuideType::SwitchBalls;
    Ref<SceneObject> content;
    float autoHideAfterTime = -1;  // -1: never

    void Show();
    void Hide() { content->SetActive(false); }
};

class GuideController : public kits::WithInstance<GuideController> {
public:
    List<Ref<Guide>> guides;

    void Show(GuideType type);
    bool IsShowing(GuideType type);
    void Done(GuideType type);

private:
    List<Ref<Guide>> Of(GuideType type);
};

class DestroyAfterTime : public Component {
public:
    float time = 1;
    void Start() override { Destroy(object, time); }
};

class CRotate : public Component {
public:
    float speed = 90;  // degrees a second, also in a pause
    void Update() override { transform->Rotate({0, 0, speed * Time::unscaledFrameTime()}); }
};

class DontRotate : public Component {
public:
    void LateUpdate() override { transform->rotation(Quaternion::identity); }
};

// What flies to a counter ends there.
class OnComplete : public Component {
public:
    void OnMoveComplete() { Destroy(object); }
};
class Coin : public OnComplete {};

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

enum class SoundType { Shoot, Hit, Explosion, Match, FireBall, MoveBack, Pause, Win, Fail, ChangeColor };
constexpr float SoundVolume = 0.5f;

class Sound : public kits::WithInstance<Sound> {
public:
    Ref<AudioSource> audioSource, loopAudioSource;
    List<Ref<AudioClip>> buttonClips, otherClips;

    void Start() override { audioSource->mute = loopAudioSource->mute = !IsEnabled(); }
    void Play(SoundType type, float volume);
    void PlayButton(int type, float volume);
    bool IsEnabled() const;
    void SetEnabled(bool enabled);
};
inline void PlaySound(SoundType type) {
    if (Sound::Instance) Sound::Instance->Play(type, SoundVolume);
}
inline void PlayButtonSound() {
    if (Sound::Instance) Sound::Instance->PlayButton(0, SoundVolume);
}

enum class MusicType { None, Home, Main1, Main2, Main3 };

class Music : public kits::WithInstance<Music> {
public:
    Ref<AudioSource> audioSource;
    List<Ref<AudioClip>> musicClips;  // by type
    MusicType currentType = MusicType::None;

    void Play(MusicType type);  // after the last piece has faded
    bool IsEnabled() const;
    void SetEnabled(bool enabled, bool updateMusic);

private:
    Routine Change();
    RoutineHandle change_;
};

}
