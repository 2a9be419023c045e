#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "engine/math/random.h"

DESCRIBE(NibbowenEnter::SoundBase, engine::Component) {
    FIELDS(click, powerup_fill, pops, spark, winSound, gameOver, alert, aplauds, OutOfMoves, black_hole, bubble_cannon, leaf, wave,
           powerup_click, combo, swish, baby)
    STATE(clipsPlaying)
    STATICS(Instance)
    METHODS(PlaySound, PlaySoundsRandom, PlayLimitSound)
}

namespace NibbowenEnter {

void Play(Ref<AudioClip> SoundBase::*clip) { SoundBase::Instance->PlaySound(SoundBase::Instance.operator->()->*clip); }
void Play(List<Ref<AudioClip>> SoundBase::*clips, int index) {
    SoundBase::Instance->PlaySound((SoundBase::Instance.operator->()->*clips)[index]);
}

void SoundBase::PlaySoundsRandom(List<Clip> clips) { PlaySound(clips[Random::Range(0, clips.count())]); }

void SoundBase::PlayLimitSound(Clip clip) {
    if (clipsPlaying.Contains(clip)) return;
    clipsPlaying.Add(clip);
    PlaySound(clip);
    StartRoutine(Forget(clip));
}
Routine SoundBase::Forget(Clip clip) {
    co_await Seconds(clip->length());
    clipsPlaying.Remove(clip);
}

}
