#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

// The camera's rig: swings to the pole at the first touch, then follows the height of the player's slot.
class CameraControl : public Component {
public:
    bool isflag = false;  // the first touch has come
    bool isgame = false;  // it follows
    Vector3 targetPosition, targetAngles;
    Ref<Camera> camer;   // on the first child
    bool istan = false;  // widens and comes back
    float istinetimezon = 1, istinetime = 0;
    float chushi = 0;    // field of view at first
    float gaoducha = 0;  // height at first

    void Awake() override;
    void Update() override;
    void Onstar();
    void OnComplete() { isgame = true; }
    void UpHeight(float height);
    void Fangda();
    void SuoXiao();

private:
    void Zoom(float view, float height);
};

}
