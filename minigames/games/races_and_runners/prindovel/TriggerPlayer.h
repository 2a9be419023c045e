#pragma once
#include "engine/core/scene.h"

namespace Prindovel {
using namespace engine;

// The score of a run.
struct GameData {
    static int missCount, comboCount;

    static void Reset() { missCount = comboCount = 0; }
};

// Something on the road to be picked up.
class BaseProp : public Component {
public:
    bool isMiss = false;

    virtual void Reset() { isMiss = false; }
};

}

// Runs behind the player: a prop that gets here was missed.
class TriggerPlayer : public engine::Component {
public:
    void OnTriggerEnter(engine::Ref<engine::Collider> other) override;
};
