#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/component_games/jessmor/Ball.h"

namespace DezoroRevo::Jessmor {

class FlickerFeedback;

enum class WallType2 { Normal, Bounce, Death };

// A piece of wall: it sends the ball back, kicks it on, or costs a heart, and flashes.
class JessmorLevel_Wall : public TrelmMono {
public:
    bool follow = false;  // the ball runs along it
    WallType2 wallType = WallType2::Normal;

    void Start() override { StartRoutine(SetUp()); }
    void OnCollisionEnter(const Collision& collision) override;

private:
    Routine SetUp();
    bool Flash();  // false: it isn't set up yet
    void Hurt(JessmorLevel_Ball& ball) const;

    Ref<MeshRenderer> meshRenderer;
    Ref<FeedbackPlayer> feelPlayer;
    Ref<FlickerFeedback> flicker;
    Color restingGlow_;
    Tween s, s2;  // the flash of its colour, and of its glow
};

// A ramp: on it and after it the ball may rise.
class JessmorLevel_Up : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter> tri;
    Ref<TrelmFunc_OnTriggerExit> tri2;

    void Start() override;
    void OnCollisionEnter(const Collision& collision) override { OnCollisionStay(collision); }
    void OnCollisionStay(const Collision& collision) override;
};

// Marks without behaviour.
class JessmorLevel_Frag : public TrelmMono {};
class JessmorLevel_SteepHill : public TrelmMono {};

}
