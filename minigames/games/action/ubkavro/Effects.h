#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

// What is seen and heard of a hit, a death, a shot.
namespace DezoroRevo::UbKavro {
using namespace engine;

// Something to do once an animator has played a state to its end.
struct ListenAnim {
    Ref<Animator> anim;
    Callback<void()> action;
    std::string animName;
    bool ReturnAnimType() const;  // true: it has, and the action has run
};

// Waits for the ends of animations, and makes the sparks of a hit and the cloud of a death.
class TalAnimManager : public kits::WithInstance<TalAnimManager> {
public:
    List<ListenAnim> m_listenAnim;
    Ref<SceneObject> HurtStartPrefb, DieaAnimPrefb;

    void Awake() override;
    void Update() override;
    void AddListenAnim(Ref<Animator> anim, Callback<void()> action, const std::string& animName);  // in the place of one for the same end
    Ref<SceneObject> AddListenStartAnim(Callback<void()> action, Vector3 pos);  // both end by themselves, after the action
    Ref<SceneObject> AddListenDieAnim(Callback<void()> action, Vector3 pos);

private:
    Ref<SceneObject> Show(Ref<SceneObject> original, Vector3 pos, const std::string& state, Callback<void()> action);
};

// The number of a hit, which rises over its victim and fades.
struct HurtText {
    Ref<SceneObject> HurtObj;
    float Life = 1.5f;
    void InitHurtText(Ref<Transform> canvas, Ref<SceneObject> target, Ref<SceneObject> original, int n);
    void DestoryHurtObj() { Destroy(std::exchange(HurtObj, nullptr)); }
};

// An effect that lasts as long as the clip of its name.
struct Effects {
    std::string Name;
    Ref<SceneObject> EffectObj;
    float Life = 0;
    void InitEffect(const std::string& effectName, Vector3 pos);
    void Destory() { Destroy(std::exchange(EffectObj, nullptr)); }
};

// The flashes of bullets that have hit, by name.
class TalEffectManager : public kits::WithInstance<TalEffectManager> {
public:
    List<Ref<SceneObject>> effectsPrbList;
    List<Effects> effectsList;

    void Awake() override;
    void Update() override;
    void CrestEffect(const std::string& EffectName, Vector3 pos);
};

struct UIMusic {
    Ref<AudioClip> audioClip;
    std::string name;
    void InitName();
    const std::string& GetName() const { return name; }
};
struct ShotMusic : UIMusic {};

// Music and sounds. A new sound cuts the one before on its source.
class TalMusicManager : public kits::WithInstance<TalMusicManager> {
public:
    List<Ref<AudioClip>> SceneMusic;  // a track for each scene
    List<UbKavro::ShotMusic> ShotMusic;
    bool musicType = true, musicEffectType = true;  // music, sounds: on

    void Awake() override;
    void SwitchSceneMusic(int muiscId);
    void SetShotMusic(const std::string& musicName) { PlayOn("ShotMusic", musicName); }
    void SetPropMusic(const std::string& musicName) { PlayOn("PorpMusic", musicName); }
    void CloseOrOpenMusic(bool type);
    void StopeMusic();
    void CloseOrOpenMusicEffect(bool type) { musicEffectType = type; }

private:
    Ref<AudioSource> Source(const char* name) const;
    void PlayOn(const char* source, const std::string& sound);
};

}
