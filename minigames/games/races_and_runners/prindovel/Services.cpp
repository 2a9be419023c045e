#include "minigames/games/races_and_runners/prindovel/Services.h"
#include "minigames/games/races_and_runners/prindovel/PrindovelEnter.h"

using namespace engine;

DESCRIBE(Prindovel::EventDispatcher) { METHODS(On, Off, Dispatch) }
DESCRIBE(Prindovel::TimerInfo) {
    FIELDS(time, totalTime, callBack)
    METHODS(Stop)
}
DESCRIBE(Prindovel::TimeManager, Component) {
    STATE(timerList)
    VIEWS(Instance)
    METHODS(StartTimer, StopTimer)
}
DESCRIBE(Prindovel::CoroutinueManager, Component) { VIEWS(Instance) }
DESCRIBE(Prindovel::ResManager, Component) {
    STATE(resLoader)
    VIEWS(Instance)
}
DESCRIBE(Prindovel::AudioEnum) { VALUES(PropDiamond, PropBox, Fever, ObstacleRailing) }
DESCRIBE(Prindovel::AudioInfo) { FIELDS(audioEnum, clip, volume) }
DESCRIBE(Prindovel::AudioManager, Component) {
    FIELDS(audioInfos, audioClips, audioSources, bgAudioSource)
    VIEWS(Instance)
    METHODS(Pause, Resume, PlayBgMusic, StopBgMusic, PauseBgMusic, ResumeBgMusic)
    OVERLOAD(Play, void(Prindovel::AudioEnum))
    OVERLOAD(Play, void(const std::string&, float))
    METHOD(Play, [](Ref<Self> self, Ref<engine::AudioClip> clip, float volume) { self->PlayClip(clip, volume); })
    OVERLOAD(Stop, void(const std::string&, bool))
    OVERLOAD(Stop, void(Prindovel::AudioEnum, bool))
}
DESCRIBE(Prindovel::DeviceUtils) {
    METHODS(Init)
    OVERLOAD(DoVibrate, void(int64_t))
    OVERLOAD(DoVibrate, void())
}
DESCRIBE(Prindovel::GameFps, Component) {
    FIELDS(updateInterval, lFps)
    STATE(lastInterval, frames, fps)
}

namespace Prindovel {

// ---- events and timers -----------------------------------------------------------------------------------------------------------

void EventDispatcher::On(const std::string& eventId, const Handler& handler) {
    if (eventId.empty()) return LogError("eventId 为 NULL");
    Instance().eventDic[eventId].Add(handler);
}
void EventDispatcher::Off(const std::string& eventId, const Handler& handler) {
    auto& events = Instance().eventDic;
    const auto i = events.find(eventId);
    if (i == events.end()) return;
    i->second.Remove(handler);
    if (!i->second) events.erase(i);
}
void EventDispatcher::Dispatch(const std::string& eventId, Argument arg) {
    const auto& events = Instance().eventDic;
    if (const auto i = events.find(eventId); i != events.end()) Event<Argument>(i->second)(arg);  // a copy: a handler may end the level
}

void TimerInfo::Stop(bool executeCallBack) { TimeManager::Instance()->StopTimer(*this, executeCallBack); }

void TimeManager::Update() {
    for (int i = timerList.count() - 1; i >= 0; --i) {
        if (i >= timerList.count()) continue;  // a callback has stopped others
        auto& timer = *timerList[i];
        timer.time += Time::frameTime();
        if (timer.time > timer.totalTime) timerList.Take(i)->callBack.Try();
    }
}
SharedRef<TimerInfo> TimeManager::StartTimer(float time, Callback<void()> callBack) {
    timerList.Add(std::make_shared<TimerInfo>(TimerInfo{0, time, std::move(callBack)}));
    return timerList.Last();
}
void TimeManager::StopTimer(const TimerInfo& info, bool executeCallBack) {
    for (int i = 0; i < timerList.count(); ++i)
        if (timerList[i].get() == &info) {
            const auto stopped = timerList.Take(i);
            if (executeCallBack) stopped->callBack.Try();
            return;
        }
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

AudioInfo AudioManager::Info(AudioEnum which) const {
    for (auto& info : audioInfos)
        if (info.audioEnum == which) return info;
    return {};
}
Ref<AudioClip> AudioManager::Clip(const std::string& clipName) const {
    for (auto& clip : audioClips)
        if (clip->name() == clipName) return clip;
    return {};
}
Ref<AudioSource> AudioManager::Find(const std::string& clipName, bool playing) const {
    for (auto& source : audioSources)
        if (source->isPlaying() == playing && source->clip() && source->clip()->name() == clipName) return source;
    return {};
}

void AudioManager::PlayClip(Ref<AudioClip> clip, float volume) {
    if (!clip) return;
    const auto idle = std::ranges::find_if(audioSources, [](auto& source) { return !source->isPlaying(); });
    const auto source = idle != audioSources.end() ? *idle : object->AddComponent<AudioSource>();
    if (idle == audioSources.end()) audioSources.Add(source);
    source->clip(clip);
    source->volume = volume;
    source->Play();
}
void AudioManager::Pause(const std::string& audioName) {
    if (auto source = Find(audioName, true)) source->Pause();
}
void AudioManager::Resume(const std::string& audioName) {
    if (auto source = Find(audioName, false)) source->UnPause();
}
void AudioManager::Stop(const std::string& audioName, bool isForce) {
    auto source = Find(audioName, true);
    if (!source && isForce) source = Find(audioName, false);
    if (!source) return;
    source->clip({});
    source->Stop();
}
void AudioManager::Stop(AudioEnum which, bool isForce) {
    if (auto clip = Info(which).clip) Stop(clip->name(), isForce);
}

void AudioManager::PlayBgMusic(const std::string& audioName) {
    const auto music = Clip(audioName);
    if (!music) return;
    bgAudioSource->clip(music);
    bgAudioSource->volume = PrindovelEnter::bgmVolume;
    bgAudioSource->Play();
}
void AudioManager::StopBgMusic() {
    bgAudioSource->clip({});
    bgAudioSource->Stop();
}
void AudioManager::StopRun() {
    if (!IsInit()) return;
    sInstance->StopBgMusic();
    sInstance->Stop(AudioEnum::Fever, true);
}

// ---- the phone -----------------------------------------------------------------------------------------------------------------

MobileAndroid::MobileAndroid() : vibrator_(Java::Activity().Call<JavaObject>("getSystemService", "vibrator")) {}
void MobileAndroid::DoVibrate(int64_t milliseconds) {
    if (vibrator_) vibrator_.Call("vibrate", milliseconds);
}
void MobileAndroid::DoVibrate() {
    if (vibrator_) vibrator_.Call("vibrate");
}

void GameFps::Start() {
    lastInterval = Time::realTime();
    frames = 0;
}
void GameFps::Update() {
    if (Time::framesToPicture()) return;
    ++frames;
    const double now = Time::realTime();
    if (now < lastInterval + double(updateInterval)) return;
    fps = float(frames / std::max(now - lastInterval, 1e-6));
    lastInterval = now;
    frames = 0;
    lFps->text(Format("fps:{}", FloorToInt(fps)));
}

}
