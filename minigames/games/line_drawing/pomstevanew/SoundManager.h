#pragma once
#include "minigames/kits/small/SoundByType.h"

namespace PomstevaNew {
using namespace engine;

enum class SoundType {
    dajia,  // the fight
    shua,   // a gate
};

// Plays the UI sounds of the level's music controller, on that one's source.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
public:
    void Awake() override;
    void PlaySoundByType(SoundType type, bool loop = false, Ref<Transform> trans = {}, float volume = 1);  // the source's own volume holds
};

}
