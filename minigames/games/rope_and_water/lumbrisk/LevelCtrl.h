#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"

namespace Lumbrisk {

class FunctionDoor;
class RopeController;

// The ropes of one stage, as they are drawn one after another.
class RopeGroupCtrl : public Component {
public:
    List<Ref<RopeController>> ropeControllerList;
};

// Stands on each level, and leads through its stages from the top down. Once a stage's ropes are drawn its balls run; when they
// rest, there are enough of them in the cup below and the camera moves on, or the level is lost.
class LevelCtrl : public SingletonMonoBehavior<LevelCtrl> {
public:
    List<float> cameraPosYList;  // the camera's height at each stage but the first
    List<Ref<RopeGroupCtrl>> m_ropeGroupCtrlList;
    Ref<SceneObject> tutorDangerObj;  // a hint that goes when the first rope is begun
    float moveTime = 2;

    bool isActionCheck = false;  // balls run: watch them
    bool isCanDraw = true;       // the camera stands
    bool isSoftSuccess = false;  // a loop has burst all the big balls
    int inContainerNum = 0;      // balls in the cup below this stage
    int recordBallNum = 0;       // balls with which this stage began
    bool burstsAgain = false;    // the stage before is replayed, until this one begins

    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void PullRopeCallback();          // a rope is finished
    bool IsHaveFunctionDoor() const;  // a door further down may still multiply the balls
    void SetTutorDangerStatus(bool val);
    int LevelIndex() const { return m_cameraIndex; }
    void MoveCamera();
    void ResetLevel();  // for a level that was built anew in the middle of play
    bool Decide();      // the result is known; false: it was before
    void Lose();

private:
    const List<Ref<RopeController>>& Ropes() const { return m_ropeGroupCtrlList[m_cameraIndex]->ropeControllerList; }
    void ShowRope();  // the one that is to be drawn now
    float CameraHeight() const;
    void BurstAgain();

    int m_cameraIndex = 0;  // the stage, from the top
    int m_ropeIndex = 0;
    int m_bigBallNum = 0;
    float m_noActionTime = 0, m_checkActionTime = 1;  // since the last look at the balls, and between two
    bool m_end = false;
    Tween m_moveTween, m_delayTween;
};

}
