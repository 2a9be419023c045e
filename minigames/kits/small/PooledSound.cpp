#include "minigames/kits/small/PooledSound.h"

DESCRIBE(kits::PooledSound, engine::Component) {
    FIELDS(soundEffectPrefab, audioClipList, audioTimeList)
    STATE(m_soundEffectList)
    METHODS(PlayAudio, StopPlayAudio, StopAllAudio, Reset)
}

namespace kits {

Ref<SceneObject> PooledSound::PlayAudio(int index, float volume, bool isLoop, Callback<void()> ended) {
    auto clip = audioClipList[index];
    if (isLoop && m_soundDic.contains(index)) return {};
    if ((!isLoop || limitsLoops) && TooSoon(index)) return {};
    auto sound = Take();
    auto source = sound->NeedComponent<AudioSource>();
    source->loop = isLoop;
    source->clip(clip);
    source->volume = Volume(volume);
    source->Play();
    if (isLoop) return m_soundDic[index] = sound;
    auto end = [self = Ref(this), sound, ended] {
        ended.Try();
        if (self && self->m_tweenDic.erase(sound)) self->GiveBack(sound);
    };
    m_tweenDic[sound] = Tweens::DelayedCall(clip ? clip->length() : 0, end, unscaled);
    return sound;
}

bool PooledSound::TooSoon(int index) {
    float least = index < audioTimeList.count() ? audioTimeList[index] : 0;
    if (m_audioTimeDic.contains(index) && Time::gameTime() - m_audioTimeDic[index] < least) return true;
    m_audioTimeDic[index] = Time::gameTime();
    return false;
}

Ref<SceneObject> PooledSound::Take() {
    if (m_soundEffectList.empty()) {
        auto made = soundEffectPrefab ? Instantiate(soundEffectPrefab, transform) : CreateObject("Sound", transform);
        made->transform->localPosition(Vector3::zero);
        made->transform->localScale(Vector3::one);
        m_soundEffectList.Add(made);
    }
    auto sound = m_soundEffectList.Take(0);
    sound->SetActive(true);
    return sound;
}

void PooledSound::GiveBack(Ref<SceneObject> sound) {
    if (!sound) return;
    sound->SetActive(false);
    m_soundEffectList.Add(sound);
}

void PooledSound::StopPlayAudio(int index) {
    if (auto loop = m_soundDic.extract(index)) GiveBack(loop.mapped());
}

void PooledSound::StopAllAudio() {
    for (auto& [index, sound] : std::exchange(m_soundDic, {})) GiveBack(sound);
    for (auto& [sound, end] : std::exchange(m_tweenDic, {})) {
        end.Kill();
        GiveBack(sound);
    }
}

void PooledSound::Reset() {
    StopAllAudio();
    m_audioTimeDic.clear();
}

void PooledSound::OnDestroy() {
    for (auto& [sound, end] : std::exchange(m_tweenDic, {})) end.Kill();
}

}
