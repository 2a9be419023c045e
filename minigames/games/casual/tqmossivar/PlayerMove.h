#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/tqmossivar/GameManager.h"

namespace TQMossivar {

// Lets the hole grow, get faster and be seen from farther away. The hole, "Hole", is its first child.
class PlayerMove : public Component {
public:
    bool StartMove = false;  // the player steers, and the time runs
    bool bOnmove = false;    // has been touched
    float fPlayerLevel = 0;  // growths, and 1
    float fSizeLevel = 0;    // decides what falls
    float fSpeedLevel = 0;
    float fmultspeed = 1;    // the joystick's steps are so much longer
    float flastsize = 1;     // the hole's scale
    float ftempsize = 0.1f;  // the tiling of its inside
    float fcamerasize = 1;   // the rig's scale, roughly
    int nLevelmax = 0;       // M, the limit of growth
    bool bsizemax = false;   // beyond 2 M + 1 it grows less
    bool bOnsizeup = false;  // a script keeps it from growing
    float flevelID = 0;
    int ncount = 0;  // steps of a speed-up under way

    void Awake() override;
    void Start() override;
    void LateStart();
    void PlayerStartMove();

    void PlayerLevelUp();
    void PlayerSizeUp();
    void PlayerSpeedUp();
    void GraduallySpeedUp();
    void SizeUp();
    void SizeUpEffect();
    void CameraChange();

    void StageChange();  // to the battle

private:
    bool Grows() const { return fSizeLevel < float(4 * nLevelmax); }
    float RigScale() const { return (flastsize - 1) * 0.5f + 1; }
};

// The camera, on a rig whose scale is its distance. The player can choose a farther view.
class CameraChange : public Component {
public:
    Ref<Light> lightTran;
    bool bchangecameraview = false;  // the view is changing
    bool bchangesmall = true;        // it is the near one
    float fmult = 0.2f;
    int nstartlevel = 0;  // the hole's size at the last change
    int nmaxlevel = 0;    // from which on the far view stays; 0 until first chosen

    void Awake() override { Game()->cameraChange = Ref(this); }
    void Start() override;
    void ChangeCameraView();
    void ChangeCameraBattle();  // then the boss comes
    void ChangeCameraFailed();  // the player falls over

private:
    void ViewChanged() { bchangecameraview = false; }
};

// The picture on the button for the view.
class ScailingBtn : public Component {
public:
    Ref<Sprite> amplification, reduce;
    void ChangeImg();
};

}
