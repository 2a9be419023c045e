#pragma once
#include "engine/device/sound.h"

namespace Dravo::Battle {
using namespace engine;

// The mixer groups that battle sounds go through.
struct BattleAudio {
    static Ref<AudioMixerGroup> master, bgm, sfx, ui, battle;
    static void Initialize(Ref<AudioMixer> mixer);
};

}
