#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/small/Instances.h"

namespace kits {

// Music that fades in, out and over to another piece, and a second source for the game's cues.
class FadingMusic : public Component {
public:
    enum class EFadeMode { None, FadeIn, FadeOut };

    Ref<AudioClip> mBGM;
    Ref<AudioSource> mBGMSource, mOneShotSource;
    float BGMVolume = 0.7f;    // of the game's own music
    float MaxBgVolume = 0.7f;  // where the fade-in ends
    EFadeMode mFadeMode = EFadeMode::None;

    void Awake() override;
    void FixedUpdate() override { UpdateBGMusic(); }
    void OnDestroy() override { ExitStopBGM(); }

    void PlayGameMusic();
    void PlayBGMusic(Ref<AudioClip> clip, float maxvo, float fadeouttime = 0.5f, float fadeintime = 0.5f);  // not the last one again
    void StopBGM(float fadeTime = 0.5f, float targetvolume = 0);  // goes on playing at a volume that can be heard
    void ExitStopBGM();                                           // at once
    void PlayCue(Ref<AudioClip> clip) { mOneShotSource->PlayOnce(clip); }

protected:
    bool playsOnAwake = true;

private:
    void UpdateBGMusic();
    Routine StopBGMWithFade(float fadeTime);

    Ref<AudioClip> mLastBGMClip, mNextSoundClip;
    float mFadeOutDuration = 0, mFadeOutElpase = 0, mFadeInDuration = 0, mFadeInElpase = 0;
    float mCurVolume = 0, mMinVolume = 0;  // a fade-out's start and end
};

}
