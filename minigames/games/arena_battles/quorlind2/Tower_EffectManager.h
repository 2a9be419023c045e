#pragma once
#include "engine/device/sound.h"
#include "minigames/games/arena_battles/quorlind2/Kit.h"

namespace Quorlind2 {

class Tower_BaseUnit;

// Shows pooled effects for a moment, also while the game's time stands still.
class Tower_EffectManager {
public:
    // posType 1: where hits land, 0: on the unit's own place. needOp: not while the unit shows it already.
    static void PlayEffect(Ref<Tower_BaseUnit> target, std::string effectRes, Vector3 posOffset, int posType, bool needOp, float scale,
                           bool follow);
    static void PlayEffectByPos(Vector3 targetPos, std::string effectRes);
    static void PlayHit(Ref<Tower_BaseUnit> target, const Ref<SceneObject>& effect);  // none: nothing
};

}

// Plays a sound by the name of its source's object.
class Tower_AudioManager : public kits::WithInstance<Tower_AudioManager> {
public:
    engine::List<engine::Ref<engine::AudioSource>> AudioList;

    void Play(const std::string& key);
};
