#pragma once
#include "minigames/games/races_and_runners/corventa/Player.h"

namespace Corventa {

enum class AiState {
    Normal,
    RunAfter,      // catches up
    RunAfterStay,  // keeps level with the player
    SlowWait,      // far ahead
};

// The head of the rival: steers it to parts and round obstacles, and keeps the race close. Gaps are how far the player leads.
class AIPlayer : public Component {
public:
    float warmingDistance = 0;           // how far it sees
    Ref<SceneObject> targetCollectable;  // what it steers to, or round
    Ref<PlayerMove> playerMove;
    bool isMoveWarming = false;                           // it is turning
    Ref<SceneObject> ingoreObject, ingoreOBstacleObject;  // the last part that it left, the last obstacle that it saw
    AiState curState = AiState::Normal;
    float runAfterStaySpeed = 0;  // the player's when it drew level
    Tween rotateTweener;

    AiState CurState() const { return curState; }
    void CurState(AiState v) { curState = v; }
    float RunAfterStaySpeed() const { return runAfterStaySpeed; }

    void Awake() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    float Speed(float base);
    bool IgnoresHits() const { return curState == AiState::RunAfter || curState == AiState::RunAfterStay; }
    void OnTriggerCollectable();
    void EndTurn();
    void OnRunAfterEnd();
    void CheckAiVehicle();
    void CheckCollectable();
    Ref<SceneObject> GetTargetByLevel(const List<Ref<SceneObject>>& seen, Vector3 position) const;

private:
    float Gap() const;
    bool AvoidsObstacle();  // false: nothing is in the way
    bool DrawsWithin(int chance, const char* what) const;
    void Turn(float degrees, float seconds);
    void FaceForward();
};

}
