#include "minigames/kits/small/FadingMusic.h"

DESCRIBE(kits::FadingMusic::EFadeMode) { VALUES(None, FadeIn, FadeOut) }
DESCRIBE(kits::FadingMusic, engine::Component) {
    FIELDS(mBGM, mBGMSource, mOneShotSource, BGMVolume, MaxBgVolume)
    STATE(mFadeMode)
    METHODS(PlayGameMusic, PlayBGMusic, StopBGM, ExitStopBGM)
    METHOD(PlayBGMusic, [](engine::Ref<Self> self, engine::Ref<engine::AudioClip> clip, float maxvo) { self->PlayBGMusic(clip, maxvo); })
    METHOD(PlayBGMusic, [](engine::Ref<Self> self, engine::Ref<engine::AudioClip> clip, float maxvo, float fadeouttime) {
        self->PlayBGMusic(clip, maxvo, fadeouttime);
    })
    METHOD(StopBGM, [](engine::Ref<Self> self) { self->StopBGM(); })
    METHOD(StopBGM, [](engine::Ref<Self> self, float fadeTime) { self->StopBGM(fadeTime); })
}

namespace kits {

constexpr float ShortestFade = 0.001f;  // a shorter one never moves
constexpr float Inaudible = 0.1f;

void FadingMusic::Awake() {
    if (playsOnAwake) PlayGameMusic();
}

void FadingMusic::PlayGameMusic() {
    if (mBGM) PlayBGMusic(mBGM, BGMVolume);
}

void FadingMusic::PlayBGMusic(Ref<AudioClip> clip, float maxvo, float fadeouttime, float fadeintime) {
    if (clip == mLastBGMClip) return;
    MaxBgVolume = maxvo;
    mLastBGMClip = clip;
    mFadeInDuration = fadeintime;
    mFadeInElpase = 0;
    if (mBGMSource->isPlaying()) {
        mFadeOutDuration = fadeouttime;
        mFadeOutElpase = 0;
        mNextSoundClip = clip;
        mCurVolume = mBGMSource->volume;
        mMinVolume = 0;
        mFadeMode = EFadeMode::FadeOut;
    } else {
        mBGMSource->clip(clip);
        mBGMSource->volume = 0;
        mBGMSource->Play();
        mFadeMode = EFadeMode::FadeIn;
    }
}

void FadingMusic::UpdateBGMusic() {
    if (mFadeMode == EFadeMode::FadeIn && std::abs(mFadeInDuration) >= ShortestFade) {
        mFadeInElpase += Time::frameTime();
        mBGMSource->volume = MaxBgVolume * mFadeInElpase / mFadeInDuration;
        if (mFadeInElpase < mFadeInDuration) return;
        mFadeMode = EFadeMode::None;
        mBGMSource->volume = MaxBgVolume;
    } else if (mFadeMode == EFadeMode::FadeOut && std::abs(mFadeOutDuration) >= ShortestFade) {
        mFadeOutElpase += Time::frameTime();
        mBGMSource->volume = Lerp(mCurVolume, mMinVolume, mFadeOutElpase / mFadeOutDuration);
        if (mFadeOutElpase < mFadeOutDuration) return;
        mFadeMode = mFadeInDuration > 0 ? EFadeMode::FadeIn : EFadeMode::None;
        mBGMSource->clip(mNextSoundClip);
        mBGMSource->Play();
    }
}

void FadingMusic::StopBGM(float fadeTime, float targetvolume) {
    mFadeMode = EFadeMode::None;
    mMinVolume = targetvolume;
    mCurVolume = mBGMSource->volume;
    mLastBGMClip = nullptr;
    StartRoutine(StopBGMWithFade(fadeTime));
}

Routine FadingMusic::StopBGMWithFade(float fadeTime) {
    if (!mBGMSource->isPlaying()) co_return;
    for (float remaining = fadeTime; remaining > 0;) {
        mBGMSource->volume = Lerp(mCurVolume, mMinVolume, 1 - remaining / fadeTime);
        remaining -= Time::frameTime();
        co_await NextFrame();
    }
    if (mMinVolume <= Inaudible) mBGMSource->Stop();
}

void FadingMusic::ExitStopBGM() {
    if (!mBGMSource) return;
    mBGMSource->volume = 0;
    mBGMSource->Stop();
}

}
