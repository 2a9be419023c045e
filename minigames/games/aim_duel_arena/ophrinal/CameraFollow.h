#pragma once
#include "engine/core/routine.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// Hangs above and behind the player. It can shake, and fly once to the object tagged "Born" and back.
class CameraFollow : public Listening<> {
public:
    float distanceAway = 12.5f, distanceUp = 14.5f, smooth = 2;
    Vector3 m_TargetPosition;
    Ref<Transform> follow;
    bool isFollow = true;
    Vector3 deltaPos;  // the shake's present offset
    bool isShake = false;
    float shakeTime = 0;
    bool isStartAni = false, isAniGo = false;  // the flight; its way out
    Vector3 tarV3, initV3;                     // its far and its near end
    float aniTimer = 0;

    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void startShake();
    void StartFollow() { isShake = false; }
    void startAni();
    void mineShake();

private:
    Vector3 Above(Vector3 place) const { return place + Vector3(0, distanceUp, -distanceAway); }
    void Fly();
    void Follow();
};

// A round hole in the black before the camera, which opens at the start and closes after a win.
class SceneFadeInOut : public Component {
public:
    Ref<Material> ma;       // draws the hole with "_Radius": 0 is closed, 1.5 open
    Ref<SceneObject> iris;  // shows it
    float ChangeSpeed = 3, waitTime = 0.5f;
    float count = 0;  // the radius that was set last
    Callback<void()> act_CallBack;

    void Start() override { StartFadeScene({}, true); }
    void StartFadeScene(Callback<void()> action, bool isStart);  // the action follows a closing fade
    Routine ChangeEffect(bool isStart);

private:
    void Radius(float v);
};

// Stands upright and turns its back to the camera.
class FaceToCamera : public Listening<> {
public:
    void Update() override { Face(); }

protected:
    void Face();
};

// Shows an animated sprite on the screen.
class UIAni : public Component {
public:
    Ref<SpriteRenderer> sr;
    Ref<Image> image;
    void Update() override { image->sprite(sr->sprite); }
};

}
