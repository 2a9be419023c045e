#pragma once
#include "engine/draw/lines.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiCar.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiUIManager.h"

namespace Solvanti {

// Waiting for a finger; being dragged; driving and sliding; between two cars.
enum class EControllerCarState { Prepare, UseCar, Change, Over };

// Bends the curve under the finger, drives the car along it, settles it in its frame, and shows beginners how.
class SolvantiControllerCar : public kits::WithIns<SolvantiControllerCar> {
public:
    Ref<LineRenderer> lineRenderer;
    Ref<Camera> TheCamera;
    Ref<SolvantiCamera> carCamera;
    Ref<RectTransform> HandTrans;                       // the tutorial's hand
    Ref<Transform> CourseTestTrans, Course05TestTrans;  // the hints of levels 1 and 2, and of 5
    int resolution = 0;                                 // points of the curve
    float m_RotateOffset = 0;                           // degrees of yaw for a unit of the finger's x
    float LineLegthOffset = 0, BHeightPoint = 0;        // the depths of the curve's end and middle
    float EndZClampL = 0, EndZClampR = 0;               // added to the end's, for a straight car and for one turned by 60°
    Ref<SolvantiCar> CurrentCar, LastCar;               // "last": that of the latest drive
    Ref<RigidBody> CarRb, LastCarRb;
    Ref<Transform> CarTrans, StartTrans, LastCarTrans;
    Quaternion carOriginAngle;
    bool IsUp = false;                        // it touches a springboard
    float CarUpHeight = 0, CarEndHeight = 0;  // at which it drives, and parks
    List<Vector3> path;
    Vector3 ClickPoint, endPos, lastPos;  // the finger on the ground: at first, now, and when the curve was built
    EControllerCarState EccState = EControllerCarState::Prepare;
    Tween courseTween;
    Gradient LrGradient;  // the line's own colours
    float moveTime = 0, carRotY = 0, endZ = 0;
    bool IsLeft = false;
    float timer = 0;  // since the start

    void Start() override;
    void Update() override;
    void SetControllerCar(Ref<Transform> carTrans, Ref<Transform> startTrans);
    void InitParamer();
    static Vector3 GetBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2);  // swings wider, and ends at 1.25 × p2
    const List<Vector3>& CreateParabola(float reach);

    void CarOnCollison(bool IsCollision);                         // it crashed, or else it entered a frame
    void DelayKillCarT();                                         // parks it
    void InKacheKuang(Ref<Transform> parentTrans, float height);  // on a truck
    void SetCarEndH(float height) { CarEndHeight = height; }
    void HideCurrentCarTrail() { CurrentCar->HideTrail(); }
    void CameraShake() { carCamera->enabled(true); }
    void HideCourseFive();
    void DelayGameEnd() { Game()->GameEnd(); }

private:
    void Prepare();
    void UseCar();
    void Change();
    void Course();
    void SweepHand(float x);
    bool Follow(Vector2 finger);                             // whether it points at anything
    void ControllerCarR();                                   // turns the car towards the finger
    void ControllerCarM(float min, float max, float value);  // drives it
    void KeepHeight();
    void Shove();
    void RememberCar() {
        LastCar = CurrentCar;
        LastCarRb = CarRb;
        LastCarTrans = CarTrans;
    }
};
inline Ref<SolvantiControllerCar> Driver() { return SolvantiControllerCar::Ins(); }

}
