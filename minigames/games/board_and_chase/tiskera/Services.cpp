/*
 * Plays the music and the sound effects, throws the confetti of a win, delays calls and passes on
 * events by name. The music has a source to itself, made at the first PlayBgm; until then,
 * pausing, resuming and stopping it do nothing. The effects share a list of sources that grows
 * when all are busy and is trimmed when more than two are idle. Removing a listener from an
 * unknown event, or triggering one, leaves the table as it is.
 */
#include "minigames/games/board_and_chase/tiskera/Services.h"
#include "engine/draw/particles.h"
#include "minigames/kits/small/Delays.h"

DESCRIBE(Tiskera::PlayAudios, engine::Component) {
    FIELDS(allClips, bgmClips, myAudioSource)
    STATE(bgmAs, allAudioSource)
    VIEWS(Instance)
}
DESCRIBE(Tiskera::EffectManager, engine::Component) {
    FIELDS(confett)
    VIEWS(Instance)
}
DESCRIBE(Tiskera::DelayManager, engine::Component) {
    METHODS(Delay)
    VIEWS(Instance)
}
DESCRIBE(Tiskera::EventCenter, engine::Component) {
    METHODS(AddEventListener, RemoveEventListener, EventTrigger, Clear)
    VIEWS(Instance)
}

namespace Tiskera {

static void PlayOn(Ref<AudioSource> source, Ref<AudioClip> clip, bool loop, float volume) {
    source->clip(clip);
    source->loop = loop;
    source->volume = volume;
    source->Play();
}

void PlayAudios::Start() {
    if (!myAudioSource) myAudioSource = object->AddComponent<AudioSource>();
    allAudioSource.Add(myAudioSource);
}

void PlayAudios::PlayBgm(bool isLoop) {
    if (!bgmAs) bgmAs = object->AddComponent<AudioSource>();
    if (!bgmAs->isPlaying()) PlayOn(bgmAs, bgmClips, isLoop, TiskeraEnter::bgmVolume);
}
void PlayAudios::PauseBgm() {
    if (bgmAs && bgmAs->isPlaying()) bgmAs->Pause();
}
void PlayAudios::UnPauseBgm() {
    if (bgmAs && !bgmAs->isPlaying()) bgmAs->UnPause();
}
void PlayAudios::StopBgm() {
    if (bgmAs && bgmAs->isPlaying()) bgmAs->Stop();
}

// The idle sources are picked from a copy of the list. With three idle, the first is kept and the
// other two are removed and destroyed; with none, a new source is added and played as the last of
// the list. subScript must be a place in allClips.
void PlayAudios::PlaySound(int subScript, bool isLoop) {
    auto idle = allAudioSource;
    std::erase_if(idle, [](auto& source) { return source->isPlaying(); });
    if (idle.count() > 2)
        for (int i = 1; i < idle.count(); ++i) {
            allAudioSource.Remove(idle[i]);
            Destroy(idle[i]);
        }
    if (idle.empty()) allAudioSource.Add(object->AddComponent<AudioSource>());
    PlayOn(idle.empty() ? allAudioSource.Last() : idle[0], allClips[subScript], isLoop, TiskeraEnter::effectVolume);
}

// The confetti is destroyed after two seconds, so a caller must not count on the returned object
// for longer.
Ref<SceneObject> EffectManager::PlayLevelCompleteFire(Vector3 pos, float localScale, Ref<Transform> parent) {
    auto fire = Instantiate(confett, pos, Quaternion::identity, parent);
    fire->SetActive(true);
    fire->transform->localScale(Vector3::one * localScale);
    fire->GetComponent<ParticleSystem>()->Play();
    Destroy(fire, 2);
    return fire;
}

void DelayManager::Delay(float time, Callback<void()> onEvent) { kits::DelayExtend::NewDelay(this, time, onEvent); }

void EventCenter::RemoveEventListener(const std::string& eventName, Callback<void(Value)> action) {
    if (eventDic.contains(eventName)) eventDic[eventName].Remove(action);
}
void EventCenter::EventTrigger(const std::string& eventName, Value info) {
    if (!eventDic.contains(eventName)) return;
    auto listeners = eventDic[eventName];  // a copy: one of them may clear the table
    listeners(info);
}

}
