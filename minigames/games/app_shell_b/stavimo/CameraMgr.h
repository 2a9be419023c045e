#pragma once
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// Looks down on the grid and goes along with the player, ahead and back only. For the last run it swings round and follows everywhere.
class CameraMgr : public Singleton<CameraMgr> {
public:
    void m_Start();  // back to the start, for each new player
    void StartMove();
    void m_LateUpdate();
    void CameraMove();  // the swing
    void CameraAnim();  // the same by the camera's own clip
    void ResetVec();    // its end

private:
    enum class View { Start, Grid, Swing, Run } view = View::Start;
    Ref<Transform> camera;
    Vector3 fromPlayer;  // to the camera
};

// Widens or narrows the view of its camera for the shape of the screen.
class CameraAdapt : public Component {
public:
    float ipadScale = 5, iphoneXScale = 10, baseScale = 0;  // degrees

    void Awake() override;
};

}
