#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/celdomar/CeldomarEnter.h"

namespace Celdomar {

enum class TurnAroundType { Left, Right };

// Turns the finger's way into the runner's. She runs by herself along the track; a drag shifts her sideways and turns her model.
class PlayerMove : public Component {
public:
    float JumpForce = 100;    // of a spring
    float JumpSpeed_X = 600;  // ahead, while she is in the air
    bool isDrag = false;
    Vector2 startMousePos, lastMousePos;  // where the finger went down, and where it was at the last shift
    Vector3 eulerAngles;                  // of the model
    Vector3 forwardAngle;                 // the track's heading; each curve adds to it
    bool isTurnAround = false;            // in a curve
    Ref<Transform> TurnAround_Wandao;     // its pivot
    Vector3 endForward;                   // her direction behind it
    TurnAroundType mTurnType = TurnAroundType::Left;
    Tween turnForwardTweener;  // turns the model back
    Vector3 velocity;
    Ref<RigidBody> mRig;
    Ref<Transform> mModel;

    void ReSet();
    void OnUpdate(Ref<Player> player);
    void OnFixedUpdate(Ref<Player> player);
    void OnLateUpdate();
    void OnTurnAround(TurnAroundType turnType, Ref<Transform> pivot);
    void OnTurnForward(Ref<Player> player);
    void Jump(Ref<Player> player);
    void TiziFly(Ref<Player> player);
    void dead();
    bool IsGrounded() const;

private:
    float Yaw(const Player& player) const;
    void RunCurve(const Player& player);
    void RunStraight(Player& player);
    void playMoveX();
};

}
