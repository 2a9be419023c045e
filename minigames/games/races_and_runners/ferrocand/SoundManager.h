#pragma once
#include "minigames/kits/small/SoundByType.h"

namespace Ferrocand {
using namespace engine;

enum class SoundType {
    DrawLine,
    Count,
    CountOver,
    MotorStart,
    EnterWater,
    Water,
    Ice,
    Wood,
    Trampoline,
    ChangeCrown,
    Magma,
    Success,
    Fail,
    Fly
};

// Plays the game's sounds, each on the object that makes it.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {};

inline void PlaySound(SoundType type, Ref<Component> at, bool loop = false, float volume = 1) {
    SoundManager::Ins()->PlaySoundByType(type, loop, at->transform, volume);
}
inline void StopSound(Ref<Component> at) { SoundManager::Ins()->StopSound(at->transform); }

}
