#pragma once
#include "minigames/games/races_and_runners/prindovel/Props.h"

// May run behind the player: a prop that gets here was missed.
class TriggerPlayer : public engine::Component {
public:
    void OnTriggerEnter(engine::Ref<engine::Collider> other) override;
};
