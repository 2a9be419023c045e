#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/small/Instances.h"

// What every part of a level asks for: sounds, effects, and a wait.
namespace Keltavo3D {
using namespace engine;

template<class T> using MonoSingleton = kits::StrictInstance<T>;

// The base of what does something later, unless its object is gone by then.
class Waiting : public Component {
public:
    void Delay(float time, Callback<void()> onEvent) { StartRoutine(DelayCortinue(time, std::move(onEvent))); }

private:
    static Routine DelayCortinue(float time, Callback<void()> onEvent);
};

// Where each sound stands in the template's list.
enum Cue { Taken = 1, Thrown = 3, Cut = 4, Blast = 7, Lost = 8, Arrived = 9 };

// Plays each sound on an idle source, and keeps as many sources as have to sound at once.
class AudioManager : public MonoSingleton<AudioManager> {
public:
    List<Ref<AudioClip>> allClips;
    Ref<AudioSource> myAudioSource;  // the last one made at the start
    List<Ref<AudioSource>> allAudioSource;

    void Start() override;
    void PlaySound(int subScript, bool isLoop);

private:
    Ref<AudioSource> AddSource();
};
inline void Play(Cue cue) { AudioManager::Instance()->PlaySound(cue, false); }

// Shows effects for two seconds each. They travel with their parent; without one there is none.
class EffectManager : public MonoSingleton<EffectManager> {
public:
    Ref<Template> blueRopeBrokeParticle, yellowRopeBrokeParticle, levelUpParticle, explosionFireParticle;

    void PlayBlueRopeBroke(Vector3 position, float scale, Ref<SceneObject> parent);
    void PlayYellowRopeBroke(Vector3 position, float scale, Ref<SceneObject> parent);
    void PlayLevelUp(Vector3 position, Ref<SceneObject> parent) { Show(levelUpParticle, position, parent); }
    void PlayExplosionFire(Vector3 position, Ref<SceneObject> parent) { Show(explosionFireParticle, position, parent); }

private:
    void Show(Ref<Template> effect, Vector3 position, Ref<SceneObject> parent, std::optional<float> scale = {});
};
inline Ref<EffectManager> Effects() { return EffectManager::Instance(); }
Ref<SceneObject> TrackOf(const Component& part);  // the steering object above it, which effects travel with

// Marks the levels' template.
class CheckLevelNum : public MonoSingleton<CheckLevelNum> {
public:
    static int GetLevelChildNum(int levelId) { return levelId < 1 || levelId > 48 ? 1 : (levelId + 11) / 12 * 12; }
};

}
