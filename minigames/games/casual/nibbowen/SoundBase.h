#pragma once
#include "engine/core/scene.h"
#include "engine/device/sound.h"

namespace NibbowenEnter {
using namespace engine;

// All sounds but the music.
class SoundBase : public Component {
public:
    using Clip = Ref<AudioClip>;
    static inline Ref<SoundBase> Instance;
    Clip click, powerup_fill, pops, spark, winSound, gameOver, alert, aplauds, OutOfMoves, black_hole, bubble_cannon, leaf, wave;
    List<Clip> powerup_click, combo, swish, baby;
    List<Clip> clipsPlaying;  // those that PlayLimitSound has started

    void Awake() override { Instance = Ref(this); }
    void PlaySound(Clip clip) { GetComponent<AudioSource>()->PlayOnce(clip); }
    void PlaySoundsRandom(List<Clip> clips);
    void PlayLimitSound(Clip clip);  // not while it still plays

private:
    Routine Forget(Clip clip);
};

void Play(Ref<AudioClip> SoundBase::*clip);
void Play(List<Ref<AudioClip>> SoundBase::*clips, int index);

}
