#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "engine/data/preferences.h"
#include "engine/ui/controls/controls.h"

DESCRIBE(ZelvorinEnter::AudioClipStruct) { FIELDS(clip, volume, blend) }
DESCRIBE(ZelvorinEnter::SoundSys, engine::Component) {
    FIELDS(BigJumpStartClip, BigJumpEndClip, DieClip, bossWarningClip, resultVictoryClip, buttonClip, resultFailureClip, goldEffectClip)
    FIELDS(openBoxClip, addSpeedClip, shootGoldClip, brokenObstacleClips, awardTipClips, attackClips_00, attackClips_01, attackClips_02)
    FIELDS(attackClips_03, attackClips_04, hintClips_01, hintClips_02, hintClips_03, hintClips_04, throwDiceClips, getDiceEffectClips)
    FIELDS(sliderLiftOrRightClips, sliderBackClips, boxExplosionClips, playerBeAttackClips, bossAttackOnClips, eatGoldClips,
           _hitAudioSource)
    STATE(isOppenState)
    STATICS(Instance)
    METHODS(PlaySoundHit, PlaySoundByType, PlaySoundTone, PlaySound, refresh)
}
DESCRIBE(ZelvorinEnter::VibrateSys, engine::Component) { METHODS(PlayVibrate) }
DESCRIBE(ZelvorinEnter::UIPlaySound, engine::Component) { FIELDS(m_audioClip, volume, pitch) }
DESCRIBE(ZelvorinEnter::SDKControl, engine::Component) {
    STATICS(Instance)
    METHODS(ShowAd, DoStatistics, DoStartLevel, DoFinishLevel, DoFailLevel, HideAd, DoVibration, DoShare, OnAdCallBack)
}

namespace ZelvorinEnter {

void SoundManager::InitData() {
    isBgMusicOpen = Preferences::GetInt("Key_BGMusicStatus", 1);
    isSoundEffectOpen = Preferences::GetInt("Key_SoundEffectStatus", 1);
    isVibrateOpen = Preferences::GetInt("Key_VibrateStatus", 1);
}
void SoundManager::Flip(const char* key, bool& on) { Preferences::SetInt(key, on = !on); }

void Play(SoundType type) {
    if (SoundSys::Instance) SoundSys::Instance->PlaySoundByType(type);
}

void SoundSys::PlaySoundByType(SoundType type, float pitch) {
    // In the order of SoundType; the gold pieces have their scale.
    const AudioClipStruct* clips[] = {
        &BigJumpStartClip,    &BigJumpEndClip,         &DieClip,         &bossWarningClip,   &resultVictoryClip,   &buttonClip,
        &resultFailureClip,   &goldEffectClip,         &openBoxClip,     &addSpeedClip,      &shootGoldClip,       nullptr,
        &brokenObstacleClips, &awardTipClips,          &attackClips_00,  &attackClips_01,    &attackClips_02,      &attackClips_03,
        &attackClips_04,      &hintClips_01,           &hintClips_02,    &hintClips_03,      &hintClips_04,        &throwDiceClips,
        &getDiceEffectClips,  &sliderLiftOrRightClips, &sliderBackClips, &boxExplosionClips, &playerBeAttackClips, &bossAttackOnClips};
    const int i = int(type) - 1;
    if (i >= 0 && i < int(std::size(clips)) && clips[i]) PlaySound(clips[i]->clip, clips[i]->volume, pitch, clips[i]->blend);
}

void SoundSys::PlaySoundTone(int index, float pitch) {
    if (eatGoldClips.empty()) return;
    const auto& tone = eatGoldClips[std::clamp(index, 0, eatGoldClips.count() - 1)];
    PlaySound(tone.clip, tone.volume, pitch, tone.blend);
}

void SoundSys::PlaySound(Ref<AudioClip> clip, float volume, float pitch, float blend) {
    if (!isOppenState || !clip) return;
    if (listAudioSource.empty()) listAudioSource = GetComponents<AudioSource>();
    auto free = std::ranges::find_if(listAudioSource, [](auto& s) { return !s->isPlaying(); });
    if (free == listAudioSource.end()) {
        listAudioSource.Add(object->AddComponent<AudioSource>());
        free = listAudioSource.end() - 1;
    }
    (*free)->PlayOnce(clip);
    (*free)->pitch = pitch;
    (*free)->volume = volume;
    (*free)->spatialBlend = blend;
}

void SoundSys::PlaySoundHit() {
    if (!isOppenState) return;
    intervals = intervalsCd;
    if (_hitAudioSource) _hitAudioSource->enabled(true);
}
void SoundSys::Update() {
    if (intervals > 0 && (intervals -= Time::frameTime()) <= 0 && _hitAudioSource) _hitAudioSource->enabled(false);
}

bool UIPlaySound::canPlay() const {
    const auto button = GetComponent<Button>();
    return enabled() && (!button || button->interactable());
}
void UIPlaySound::Start() {
    if (auto button = GetComponent<Button>()) button->onClick.Add({this, &UIPlaySound::OnClick});
}
void UIPlaySound::OnClick() {
    if (SoundSys::Instance) SoundSys::Instance->PlaySound(m_audioClip, volume, pitch);
}

// ---- the platform ----------------------------------------------------------------------------------------------------------------------

void SDKControl::HideAd(AdType adType) {
    if (baseSDK) baseSDK->HideAd(adType);
}
void SDKControl::DoVibration(int time) {
    if (baseSDK) baseSDK->DoVibration(time);
}
void SDKControl::DoShare(const std::string& msgs) {
    if (baseSDK) baseSDK->DoShare(msgs);
}
void SDKControl::OnAdCallBack(const std::string& isSuccess) {
    LogInfo("OnAdCallBack..." + isSuccess);
    Time::timeScale(1);
    std::exchange(adCallBack, nullptr).Try(Upper(isSuccess) == "TRUE");
}

}
