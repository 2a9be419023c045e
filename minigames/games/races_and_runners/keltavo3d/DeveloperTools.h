#pragma once
#include "minigames/games/races_and_runners/keltavo3d/Managers.h"

// Tools that a developer puts into a level's template. None of ours has them.
namespace Keltavo3D {

// Shows the levels of the app's package one after the other: E the next, Q the last.
class LevelController : public MonoSingleton<LevelController> {
public:
    Ref<SceneObject> CurrentLevel;
    int CurrentLevelNum = 0, TotleLevelNum = 0;

    void Update() override;
    void NextLevel() { Turn(1); }
    void LastLevel() { Turn(-1); }
    void RestartLevel() { Turn(0); }
    void ChangeLevel(int levelnum);
    void JumpTargetLevel(int levelNum, Ref<Transform> parent);
    std::string GetCurrentLevelObj() const;

private:
    void Turn(int by);
};

// P saves a picture of the screen.
class ScreenShot : public Component {
public:
    void Update() override;
};

// Looks with the main camera from where it stands.
class TestCamera : public Component {
public:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<Transform> camera_;
};

}
