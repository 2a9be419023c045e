#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "minigames/kits/starter/Singletons.h"

namespace kits {
using namespace engine;

// Plays clips by their number, many at a time, each on an object from a pool; the same one not again too soon.
class PooledSound : public Component {
public:
    Ref<Template> soundEffectPrefab;  // with an audio source; none: a bare one
    List<Ref<AudioClip>> audioClipList;
    List<float> audioTimeList;                 // the least seconds between two starts of each; 0 where the list ends
    List<Ref<SceneObject>> m_soundEffectList;  // the idle ones, the oldest first

    // The object that plays it; none when it came too soon or loops already. `ended` is for sounds that don't loop.
    Ref<SceneObject> PlayAudio(int index, float volume = 1, bool isLoop = false, Callback<void()> ended = {});
    void StopPlayAudio(int index);  // one that loops
    void StopAllAudio();
    void Reset();  // the same, and every sound may start again at once
    void OnDestroy() override;

protected:
    bool limitsLoops = true;  // the least time holds for them too
    bool unscaled = true;     // a sound's end is waited for in real time

    virtual float Volume(float asked) const { return asked; }

private:
    bool TooSoon(int index);
    Ref<SceneObject> Take();
    void GiveBack(Ref<SceneObject> sound);

    std::map<int, float> m_audioTimeDic;           // each one's last start
    std::map<Ref<SceneObject>, Tween> m_tweenDic;  // the returns to come
    std::map<int, Ref<SceneObject>> m_soundDic;    // those that loop
};

template<class Self> using SoundMgr = starter::SingletonMonoBehavior<Self, PooledSound>;

}
