#pragma once
#include "engine/animation/2d/skeleton.h"
#include "engine/draw/camera.h"
#include "minigames/games/board_and_chase/harlowics/HarlowicsMGEnter.h"

namespace HarlowicsMG {

enum class ObstaclesType { Wood, Stone, Sheep, Wolf };

struct AnimationName {
    static constexpr const char *Idle = "idle", *Walk = "walk";
};

// Whatever stands on the grid: it snaps to its cell, and blocks it or keeps stakes from it.
class ObstacleInit : public Component {
public:
    ObstaclesType mObType = ObstaclesType::Wood;
    float mYDiff = 0;  // how far above the cell's middle it stands

    void Start() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

// Hands taps on the grid to the manager.
class ClickScript : public Component {
public:
    Ref<Camera> mCamera;

    void Update() override;
};

// Plays the animations of its child "Rig".
class RigAnimation : public Component {
public:
    Ref<SkeletonPlayer> mRig;

    void Start() override { PlayRigAnimation(AnimationName::Idle); }
    void PlayRigAnimation(const std::string& aniName);
};

}
