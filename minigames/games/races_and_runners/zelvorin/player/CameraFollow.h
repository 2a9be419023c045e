#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

namespace ZelvorinEnter {

struct CameraParameter {
    float distance = 0, height = 0;  // behind the hero, above it
    float smoothness = 0;            // seconds
    float rotateX = 0;               // downwards, in degrees
};

// Follows the hero, in a way of its own for each thing that it does.
class CameraFollow : public WithInstance<CameraFollow> {
public:
    enum class State { normal, springUp, specialSpringUp, revive, spurt, downslide, attack, backOff, attackBoss };

    CameraParameter normalParameter, jumpParameter, jumpDowmParameter, reviveParameter, spurtParameter, downslideParamater, attackParamater,
        backOffParamater, attackBossParamater;  // in the order of State
    Ref<Transform> camTarget, orgPos, cameraPos, endTransform;
    bool isFollow = false;
    bool isCrossLine = false;  // looks from endTransform

    void SetCameraState(State state);  // nothing while it shows the boss
    void SetFollowState(bool flag);
    void ControlAttackBossStatue(bool isAttackBoss);
    void SetCameraEnabled(bool flag);
    void GoBackHome();
    void SetCameraOffsetPos() { transform->position(camTarget->position() + offset); }
    void GetOffset(Vector3 v) { offset = v; }
    void CleanSmoothDamp() { velocity = {}; }
    void CameraInitTransform();
    void GoGunPanel() { GoTo(cameraPos); }
    void GoMainPanel() { GoTo(orgPos); }

    void Awake() override;
    void LateUpdate() override;

private:
    void GoTo(Ref<Transform> place);
    Routine MovePose(Ref<Transform> place);
    void Turn();

    CameraParameter now;
    Vector3 velocity, offset;  // the latter from the hero
    float velocityF = 0;
    RoutineHandle _cameraCorotinue;
    bool isBossStatue = false;
};

// Shakes the picture.
class CameraBehavior : public WithInstance<CameraBehavior> {
public:
    Ref<Camera> camera;
    float BaseVibrateAmplitude = 0.01f;

    void VibrateCamera(float VibrateCoeff, float VibrateSeconds);
    void Update() override;

private:
    float CurrentVibrateCoeff = 1, VibrationTimer = 0;
    bool IsVibrating = false;
};
void ShakeCamera(float coefficient, float seconds);  // nothing without one

class CameraAnim : public WithInstance<CameraAnim> {
public:
    Ref<Animation> anim;
    void PlayAnim(const std::string& animName, Callback<void()> cb);  // doesn't wait for its end
};

// The level's camera, or the map's.
class CameraControl : public WithInstance<CameraControl> {
public:
    enum class CameraShowType { Main = 1, Map };
    Ref<SceneObject> mainCamera, mapCamera;
    void ChangeCamera(CameraShowType type);
};

}
