#pragma once
#include "engine/device/sound.h"
#include "minigames/games/board_and_chase/tiskera/TiskeraEnter.h"

namespace Tiskera {

enum Sound { Stretch = 0, Won = 2, Freed = 3, Twang = 4 };  // places in allClips

// The music, and effects on as many sources as sound at once.
class PlayAudios : public BaseManager<PlayAudios> {
public:
    List<Ref<AudioClip>> allClips;
    Ref<AudioClip> bgmClips;
    Ref<AudioSource> myAudioSource, bgmAs;
    List<Ref<AudioSource>> allAudioSource;

    void Start() override;
    void PlayBgm(bool isLoop);
    void PauseBgm();
    void UnPauseBgm();
    void StopBgm();
    void PlaySound(int subScript, bool isLoop);
};

// The confetti of a win.
class EffectManager : public BaseManager<EffectManager> {
public:
    Ref<SceneObject> confett;

    Ref<SceneObject> PlayLevelCompleteFire(Vector3 pos, float localScale, Ref<Transform> parent);
};

// Calls for later.
class DelayManager : public BaseManager<DelayManager> {
public:
    void Delay(float time, Callback<void()> onEvent);
};

// Events by name, each with one value.
class EventCenter : public BaseManager<EventCenter> {
public:
    std::map<std::string, Event<Value>> eventDic;

    void AddEventListener(const std::string& eventName, Callback<void(Value)> action) { eventDic[eventName].Add(action); }
    void RemoveEventListener(const std::string& eventName, Callback<void(Value)> action);
    void EventTrigger(const std::string& eventName, Value info);
    void Clear() { eventDic.clear(); }
};

}
