#pragma once
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"

namespace Ambrosk {

enum class EAIState { None, Aim, WaitAttack, Attack, WaitNext, BACK };

// The computer's head on a fighter. For each throw it picks a point on the player or past him, turns its upper body until the
// javelin would pass there, and throws when it has thought long enough.
class EnemyBehaviour : public Component {
public:
    int mId = 0;  // the level names one of the figures; the others leave
    EAIState mCurState = EAIState::None;
    float mRandomHitPr = 0, mHitHeadPr = 0;  // how likely it aims at the player, and then at his head
    Ref<Thrower> mThrower;
    Vector3 mTargetPosition;
    float mAngle = 0, mPower = 0;  // of this throw; the angle to begin with
    float mMinRandomMoveTime = 0, mMaxRandomMoveTime = 0;
    float mDoingTime = 0, mStuckTime = 0;  // how long it thinks, and has thought
    bool mCanMove = true, mIsAdd = true;
    float mAngleValue = 0.1f;  // degrees a frame
    float mLastErr = 100;      // by how much the frame before would have missed

    void Start() override;
    void Update() override;

    void StartNext();
    void ResetAction();
    void InitAI();
    void CalTarget();
    void AimAction();
    static float CheakHitOnTrajectoryByY(Ref<Transform> javelin, Vector3 target, float power);  // how far above or below it passes
    static bool CheakHitOnTrajectory(Ref<Transform> javelin, Vector3 target, float power);

private:
    void TurnedBack();
};

}
