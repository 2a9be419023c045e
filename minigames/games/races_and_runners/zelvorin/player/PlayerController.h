#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/player/CameraFollow.h"

namespace ZelvorinEnter {

class AvatarControl;
class Monster;
class Weapon;

// The guides' steps and their answers; lane monsters and the training take them too.
// clang-format off
enum class InputMove {
    none, Up, Down, Left, Right, SlowDownShow, ShootShow, Plot_FindMonster, Plot_ContinueMonster, Plot_FindObstacle, Plot_RunSelf,
    Plot_AfterRevive, RunSelf
};
InputMove WayOf(Vector2 stroke, float across, float up);  // in the proportions of the screen; none below the length
// clang-format on

struct ComboAnimStruct {
    Ref<AnimationClip> clip;  // played by its name
    Ref<SceneObject> effect;
    Ref<Transform> effectPos;
};

// The hero. It runs along +z by itself at x = 0, stops before a monster and strikes at each tap. A swipe down slides it back; in the
// arena a swipe sideways turns the ground under it.
class PlayerController : public WithInstance<PlayerController> {
public:
    // clang-format off
    enum class ForwardMode {
        Idle, Run, Spurt, TurnAround, KillBoss, Dead, Climbing, SuperMan, Attack, AttackSprint, BackOff, AttackBossReady
    };
    // clang-format on
    enum class UpDownMode { None, JumpUp, Dropping, FastDropping };
    enum class TurningMode { None, Left, Right };
    enum class DiceAwardType { AttackDamage, Hp, RecoverHp };

    // ---- running -----------------------------------------------------------------------------------------------------------------------
    bool bControllable = true;  // it listens to the finger
    ForwardMode _forwardMode = ForwardMode::Idle;
    float runSpeed = 15;
    float VerticalSpeedStart = 20;  // factor of a jump of its own
    float VerticalSpeed = 0;
    float FastDroppingMultiply = 2;
    float fallDieTimer = 2;     // seconds of falling that kill
    bool isTrainGuide = false;  // stands still on its own road
    float totalSpurtTime = 2;
    Curve spurtCurve;
    Ref<SceneObject> superManPrefab;  // shown in a spurt
    Ref<Transform> orgStartPos;
    Vector3 backOffMinPos{0, -100, 0};  // it slides back no further
    bool isAttackBossMode = false;      // in the arena
    int NormalIdleTimes = 8;
    Ref<SceneObject> addSpeedEffetGo, buffAddSpeedEffectGo, toGroundEffectGo, upGradeEffectGo, bigUpGradeEffectGo, eatGoldEffect;
    Ref<Transform> addSpeedTrans, buffAddSpeedTrans, toGroundTrans;
    Ref<AvatarControl> avatarContor;
    Ref<Animation> anim;

    void StartRunning();
    void GoBackHomeData();
    void SwitchForwardMode(ForwardMode mode) { _forwardMode = mode; }
    float GetCurrentSpeed() const;
    void Jump(float SpecifiedVerticalSpeed, bool isSpecial);  // 0: a jump of its own
    void Downslide();
    void StartSpurt();
    void EndClimbing();
    bool IsSuperManOrSpurt() const { return _forwardMode == ForwardMode::SuperMan || _forwardMode == ForwardMode::Spurt; }
    void SetSkin(Ref<AvatarControl> avatar);
    void CrossFadeAnimation(const std::string& animName, bool Fade = true, bool StopAll = false);
    void CreateUpGradeEffect(bool isBigLevelUp);
    void PlayFrightAnimation();
    void TakeUpPose();  // after a pause in which it danced, or was dressed anew
    void PlayEatGoldEffect();
    void CheckPosIdx();
    int GetPrevPosIdx() const { return PrevPosIdx; }

    // ---- the finger --------------------------------------------------------------------------------------------------------------------
    float fFingerMoveHorizThreshold = 12, fFingerMoveVertThreshold = 16;  // pixels of a swipe
    int ContinuousHorizInput = 1;                                         // how many turns of the arena may wait
    float roadRotateAngle = 60;
    int steerClamp = 1;                       // how many turns it may stand away from its start
    int curSteerNumber = 0;                   // how many it does
    Event<float, float> OnSteerRotateAction;  // the angle, and the seconds

    void AttackSelf();
    void InputMoveSelf();
    void AddNewHorizInput(int iHorizInput);  // −1 left, 1 right
    void AddNewHorizInput_Guide(int iHorizInputNum) { AddNewHorizInput(iHorizInputNum); }
    void DealWithInput(InputMove direction);
    void HitBlockSide();
    void RevertStandForGuide();

    // ---- fighting ----------------------------------------------------------------------------------------------------------------------
    float attackLength = 50;    // how far a tap looks for a monster,
    float stopLength = 30;      // how near it runs to one,
    float sprintMinLength = 4;  // and from where it strikes
    float attackIntervalTime = 0.5f;
    List<ComboAnimStruct> comboAnimStructs;
    Curve moveCurve;         // of the dash to a monster
    float comboTime = 1.5f;  // seconds between two hits of a combo
    float backWaitTime = 1;  // from sliding back to running on
    float speedPercent = 1;  // of sliding back
    int attackDamage = 0;
    bool isFire = false;  // a lane monster has it in its sight
    Event<> KillMonsterEvent;

    void BackOff();
    Ref<Monster> RayCastMonster(float length) const;  // the first thing ahead, if it is a living monster
    void ResetPlayerStatue(bool isDie);               // a monster was hit
    void SetBackOffMinPos(Vector3 position) { backOffMinPos = position; }
    void StartKillMonsterEvent();
    void Attack() {}
    void PlaySound(int indexId);
    void PlayEffect(Ref<SceneObject> effect, Ref<Transform> tf);

    // ---- health ------------------------------------------------------------------------------------------------------------------------
    int curHp = 0, totalHp = 0;
    int attackUpPoint = 2, hpUpPoint = 2, recoverUpPoint = 10;  // per cent for each point of a dice
    int attackUpTimes = 0, hpUpTimes = 0, recoverUpTimes = 0;   // per cent gained in this run
    Ref<SceneObject> attackUpEffect, hpUpEffect, recoverUpEffect;
    Ref<Transform> createUpEffectTrans;
    float diceStayTime = 2;
    Vector3 revivePos;

    void SetPlayerInitData();
    void CutHp(int num);
    float GetHpPercent() const { return totalHp ? float(curHp) / float(totalHp) : 0; }
    void AddDiceBuff(DiceAwardType type, int point);
    void StopControl();
    void Die();
    void RevertPlayerPosition();  // a revive begins,
    void Revive();                // and ends a frame later
    void GuideRevive();
    void AddDestroyObstacleAction(Callback<void()> callback) { destroyObstacleAction.Add(callback); }
    void SpendDestroyObstacleAction(Callback<void()> callback) { destroyObstacleAction.Remove(callback); }
    void RevertPlayerState(Vector3) { revivePos = transform->position(); }

    // ---- the arena, and the end --------------------------------------------------------------------------------------------------------
    Ref<SceneObject> crossLineGo, crossLineEffect;
    Ref<Transform> crossLineEffectPos;

    void StartAttactBoss();
    void KillBoss(const std::string& aniName);  // "Victory", or "Failure" when it got away
    void SwitchEndGame(bool isEnd);
    void CrossFinishLine();
    void DestroyCrossLine();

    // ---- buffs -------------------------------------------------------------------------------------------------------------------------
    int fireHurtUpRange = 2;
    float intervalAngle = 30;  // between three bullets
    float fireHurtUpTime = 5, addBulletNumberTime = 5, shootSpeedUpTime = 5;

    void OpenFireHurtBuff() {
        curFireHurtTime = 0;
        isFireHurtUp = true;
    }
    void OpenAddBulletBuff() {
        curAddBulletTime = 0;
        isAddBulletBuff = true;
    }
    void OpenShootSpeedUpBuff() {
        curShootSpeedTime = 0;
        isShootSpeedUp = true;
    }
    bool IsFireHurtUp() const { return isFireHurtUp; }
    bool IsAddBulletBuff() const { return isAddBulletBuff; }
    bool IsShootSpeedUp() const { return isShootSpeedUp; }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    float Gravity() const;
    void UpdateIdleShow();
    void UpdateInput();
    void UpdateGesture();
    void UpdateSteer_New();
    void UpdatePosition();
    void UpdateBuffs();
    void UpdateBackOff();
    void StopAtMonster();
    void UpdateAttackQueue();
    void Land();
    void ComeDown();
    void EndSpurt();
    void StartSuperMan();
    void EndSuperMan();
    void CheckCombo();
    void CreateAddSpeedEffect();
    void Queue(const std::string& animName, float fade);
    void RunOnLegs();
    bool WallAhead(Vector3 at) const;
    void EndStrike();
    float LengthOf(const std::string& animName) const;
    void TurnToRun();  // "GO_01", then it runs
    void AttackBossStep_One() { bControllable = false; }
    void AttackBossStep_Two();
    void AttackBossStep_Four();
    Routine StartRun();
    Routine EndDownslide();
    Routine Strike(Ref<Monster> monster);
    Routine RunAgain();
    Routine AfterDice();
    Routine AfterDeath();
    Routine ReviveSoon();
    Routine LeaveArena();
    Routine WinSoon();

    UpDownMode _updownMode = UpDownMode::None;
    TurningMode _turningMode = TurningMode::None;
    bool VerticalInited = false;  // stands on the ground since the start
    bool isSpringUp = false;      // thrown by a spring, not landed yet
    float turnAroundTime = 0, fallTimer = 0;
    bool isSpurt = false, isSuperMan = false;
    float spurtTime = 0, superManTime = 0;
    float SecondsTillIdleSpecial = 5;
    Ref<SceneObject> addEffect, buffAddSpeedMode, crossGo;
    RoutineHandle downslide;

    bool handledFingerMoveInput = true;  // the present gesture has had its effect
    Vector2 fTouchBeganPos;
    int VertInput = 0;
    std::deque<int> HorizInputQueue;
    float TurningTimer = 0, fixTurnTimer = 0.2f;
    int TargetPosIdx = 0, PrevPosIdx = 0;  // lanes

    float curAttackTime = -1000;
    int attackBounsNum = 0;  // strikes since the last one at nothing: they choose the move
    RoutineHandle attackCorotinue, goBackRunCoroutine;
    int iCombo = 0;
    float lastComboTime = 0;
    bool isBackOff = false;
    float backOffTime = 0, curBackOffTime = 0;
    Event<> destroyObstacleAction;

    bool isFireHurtUp = false, isAddBulletBuff = false, isShootSpeedUp = false;
    float curFireHurtTime = 0, curAddBulletTime = 0, curShootSpeedTime = 0;
};

}
