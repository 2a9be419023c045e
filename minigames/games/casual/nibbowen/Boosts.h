#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/nibbowen/LevelData.h"

// What helps the player, and shows how far they have come.
namespace NibbowenEnter {

// Boosts that hold until a level ends.
struct BoostVariables {
    static inline bool AimBoost = false;               // a longer aim line
    static inline bool ExtraSwitchBallsBoost = false;  // a third bubble in the launcher
    static void ResetBoosts() { AimBoost = ExtraSwitchBallsBoost = false; }
};

enum class BoostType { ExtraSwitchBallsBoost, ColorBallBoost, AimBoost };

// A button for a boost.
class Boost : public Component {
public:
    BoostType boostType = BoostType::AimBoost;
    Ref<SceneObject> check;  // shown while it is on

    void Start() override { CheckBoost(); }
    void OnDestroy() override;
    void OnClickBoost() { SetBoost(boostType); }
    void SetBoost(BoostType type);
    void CheckBoost();
    void DisableCheck();  // the rainbow has been shot
};

// Fills as bubbles of its colour burst, and then gives a shot its power.
class Lamp : public Component {
public:
    Ref<Image> fillRect;
    ItemColor colorLamp = ItemColor::random;
    Powerups powerup = Powerups::NONE;
    Ref<SceneObject> light, lightningEffect;  // shown while it is full; when it is used
    Ref<Animator> anim;

    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void Fill(ItemColor color);
    void OnClick();
    void ApplyPower();

private:
    bool Full() const { return filled_ == BubblesToFill; }

    static constexpr int BubblesToFill = 15;
    int filled_ = 0;
};

// The score on its way to the third star.
class ProgressBarScript : public Component {
public:
    static inline Ref<ProgressBarScript> Instance;
    Ref<Image> slider;
    float maxWidth = 0;  // between the ends of the bar

    void Awake() override { Instance = Ref(this); }
    void Start() override;
    void Update() override;
};

}
