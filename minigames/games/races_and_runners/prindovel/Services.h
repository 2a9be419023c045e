#pragma once
#include "engine/core/callback.h"
#include "engine/device/java.h"
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/prindovel/Singleton.h"

// What every part of a level asks for: events, timers, sounds and the phone's motor.
namespace Prindovel {

struct TagDefine {
    static constexpr const char* PLAYER_TAG = "tag1";
};
struct TimeDefine {
    static constexpr float START_GAME_DURATION = 0.333f;
};

// ---- events --------------------------------------------------------------------------------------------------------------------

struct EventDefine {
    static constexpr const char *GAME_PAUSE = "GAME_PAUSE", *GAME_RESUME = "GAME_RESUME", *GAME_FAILURE = "GAME_FAILURE",
                                *GAME_SUCCESS = "GAME_SUCCESS", *GAME_RESET = "GAME_RESET", *GAME_CLOSE = "GAME_CLOSE";
};

struct IEventArg {
    virtual ~IEventArg() = default;
};
template<class T = void> struct EventArg : IEventArg { T value; };
template<> struct EventArg<void> : IEventArg {};

// Through it the entry tells the runner what the host wants.
class EventDispatcher : public Singleton<EventDispatcher> {
public:
    using Argument = std::shared_ptr<IEventArg>;
    using Handler = Callback<void(Argument)>;
    std::map<std::string, Event<Argument>> eventDic;

    static void On(const std::string& eventId, const Handler& handler);
    static void Off(const std::string& eventId, const Handler& handler);
    static void Dispatch(const std::string& eventId, Argument arg = {});
    void Release() override { eventDic.clear(); }
};

// ---- timers --------------------------------------------------------------------------------------------------------------------

struct TimerInfo {
    float time = 0, totalTime = 0;
    Callback<void()> callBack;

    void Stop(bool executeCallBack);
};

class TimeManager : public MonoSingleton<TimeManager> {
public:
    List<SharedRef<TimerInfo>> timerList;  // in the order of their start

    void Update() override;
    void Release() override { timerList.clear(); }
    SharedRef<TimerInfo> StartTimer(float time, Callback<void()> callBack);
    void StopTimer(const TimerInfo& info, bool executeCallBack);  // nothing when it has run out
};

class CoroutinueManager : public MonoSingleton<CoroutinueManager> {};  // runs what loads the level
class ResManager : public MonoSingleton<ResManager> {
public:
    Callback<void(std::string, Callback<void(Ref<Object>)>)> resLoader;  // nothing sets it
};

// ---- sounds --------------------------------------------------------------------------------------------------------------------

enum class AudioEnum { PropDiamond = 1, PropBox, Fever, ObstacleRailing };
struct AudioInfo {
    AudioEnum audioEnum{};
    Ref<AudioClip> clip;
    float volume = 0.8f;
};

class AudioManager : public MonoSingleton<AudioManager> {
public:
    List<AudioInfo> audioInfos;
    List<Ref<AudioClip>> audioClips;      // the music, found by name
    List<Ref<AudioSource>> audioSources;  // as many as have to sound at once
    Ref<AudioSource> bgAudioSource;

    AudioInfo Info(AudioEnum which) const;  // without a clip when there is none
    Ref<AudioClip> Clip(const std::string& clipName) const;
    void Play(AudioEnum which) { PlayClip(Info(which).clip, Info(which).volume); }
    void Play(const std::string& audioName, float volume) { PlayClip(Clip(audioName), volume); }
    void PlayClip(Ref<AudioClip> clip, float volume);
    void Pause(const std::string& audioName);
    void Resume(const std::string& audioName);
    void Stop(const std::string& audioName, bool isForce);  // isForce: also one that is paused
    void Stop(AudioEnum which, bool isForce);

    void PlayBgMusic(const std::string& audioName);
    void StopBgMusic();
    void PauseBgMusic() { bgAudioSource->Pause(); }
    void ResumeBgMusic() { bgAudioSource->UnPause(); }
    static void StopRun();  // the music and the storm

private:
    Ref<AudioSource> Find(const std::string& clipName, bool playing) const;
};

// ---- the phone -----------------------------------------------------------------------------------------------------------------

class IMobile {
public:
    virtual ~IMobile() = default;
    virtual void DoVibrate(int64_t milliseconds) = 0;
    virtual void DoVibrate() = 0;
};

class MobileAndroid : public IMobile {
public:
    MobileAndroid();
    void DoVibrate(int64_t milliseconds) override;
    void DoVibrate() override;

private:
    JavaObject vibrator_;  // false for a phone without a motor
};

struct DeviceUtils {
    static inline std::shared_ptr<IMobile> mobile;

    static void Init() { mobile = std::make_shared<MobileAndroid>(); }
    static void DoVibrate(int64_t milliseconds) {
        if (mobile) mobile->DoVibrate(milliseconds);
    }
    static void DoVibrate() {
        if (mobile) mobile->DoVibrate();
    }
};

// Shows the frame rate, for developers.
class GameFps : public Component {
public:
    float updateInterval = 1;
    double lastInterval = 0;
    int frames = 0;
    float fps = 0;
    Ref<Text> lFps;

    void Start() override;
    void Update() override;
};

}
