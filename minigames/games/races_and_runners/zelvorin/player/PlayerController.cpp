#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/level/Environment.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/LaneMonsters.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/player/Avatar.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

// How the hero moves. Its fights are in PlayerCombat.cpp, the finger in PlayerInput.cpp, its health in PlayerHealth.cpp.

// clang-format off
DESCRIBE(ZelvorinEnter::InputMove) {
    VALUES(none, Up, Down, Left, Right, SlowDownShow, ShootShow, Plot_FindMonster, Plot_ContinueMonster, Plot_FindObstacle, Plot_RunSelf)
    VALUES(Plot_AfterRevive, RunSelf)
}
DESCRIBE(ZelvorinEnter::PlayerController::ForwardMode) {
    VALUES(Idle, Run, Spurt, TurnAround, KillBoss, Dead, Climbing, SuperMan, Attack, AttackSprint, BackOff, AttackBossReady)
}
DESCRIBE(ZelvorinEnter::PlayerController::DiceAwardType) { VALUES(AttackDamage, Hp, RecoverHp) }
DESCRIBE(ZelvorinEnter::ComboAnimStruct) { FIELDS(clip, effect, effectPos) }
DESCRIBE(ZelvorinEnter::PlayerController, engine::Component) {
    FIELDS(runSpeed, VerticalSpeedStart, FastDroppingMultiply, fallDieTimer, isTrainGuide, totalSpurtTime, spurtCurve, superManPrefab)
    FIELDS(orgStartPos, NormalIdleTimes, addSpeedEffetGo, buffAddSpeedEffectGo, toGroundEffectGo, upGradeEffectGo, bigUpGradeEffectGo)
    FIELDS(eatGoldEffect, addSpeedTrans, buffAddSpeedTrans, toGroundTrans, fFingerMoveHorizThreshold, fFingerMoveVertThreshold)
    FIELDS(ContinuousHorizInput, roadRotateAngle, steerClamp, attackLength, stopLength, sprintMinLength, attackIntervalTime)
    FIELDS(comboAnimStructs, moveCurve, comboTime, backWaitTime, speedPercent, attackUpPoint, hpUpPoint, recoverUpPoint)
    FIELDS(attackUpEffect, hpUpEffect, recoverUpEffect, createUpEffectTrans, diceStayTime, crossLineGo, crossLineEffect, crossLineEffectPos)
    FIELDS(fireHurtUpRange, intervalAngle, fireHurtUpTime, addBulletNumberTime, shootSpeedUpTime)
    STATE(bControllable, _forwardMode, VerticalSpeed, backOffMinPos, isAttackBossMode, avatarContor, anim, curSteerNumber, attackDamage)
    STATE(isFire, curHp, totalHp, attackUpTimes, hpUpTimes, recoverUpTimes, revivePos)
    STATICS(Instance)
    METHODS(StartRunning, GoBackHomeData, SwitchForwardMode, GetCurrentSpeed, Jump, Downslide, StartSpurt, EndClimbing, IsSuperManOrSpurt)
    METHODS(SetSkin, CrossFadeAnimation, CreateUpGradeEffect, PlayFrightAnimation, PlayEatGoldEffect, CheckPosIdx, GetPrevPosIdx)
    METHODS(AttackSelf, InputMoveSelf, AddNewHorizInput, DealWithInput, HitBlockSide, RevertStandForGuide, BackOff, RayCastMonster)
    METHODS(ResetPlayerStatue, SetBackOffMinPos, StartKillMonsterEvent, Attack, PlaySound, PlayEffect, SetPlayerInitData, CutHp, GetHpPercent)
    METHODS(AddDiceBuff, StopControl, Die, RevertPlayerPosition, Revive, GuideRevive, StartAttactBoss, KillBoss, SwitchEndGame)
    METHODS(CrossFinishLine, DestroyCrossLine, OpenFireHurtBuff, OpenAddBulletBuff, OpenShootSpeedUpBuff)
}
// clang-format on

namespace ZelvorinEnter {

void PlayerController::OnEnable() {
    auto& events = ActionMgr::Instance();
    events.OnAttackBossStep_One_Action.Add({this, &PlayerController::AttackBossStep_One});
    events.OnAttackBossStep_Two_Action.Add({this, &PlayerController::AttackBossStep_Two});
    events.OnAttackBossStep_Four_Action.Add({this, &PlayerController::AttackBossStep_Four});
}
void PlayerController::OnDisable() {
    auto& events = ActionMgr::Instance();
    events.OnAttackBossStep_One_Action.Remove({this, &PlayerController::AttackBossStep_One});
    events.OnAttackBossStep_Two_Action.Remove({this, &PlayerController::AttackBossStep_Two});
    events.OnAttackBossStep_Four_Action.Remove({this, &PlayerController::AttackBossStep_Four});
}

void PlayerController::Update() {
    UpdateIdleShow();
    if (!GameMgr::Instance().isPlaying) return;
    UpdateInput();
    UpdatePosition();
    if (isSpurt && (spurtTime += Time::frameTime()) >= totalSpurtTime) EndSpurt();
    UpdateBuffs();
    if (isSuperMan && (superManTime -= Time::frameTime()) <= 0) EndSuperMan();
    if (Input::KeyDown(Key::Space) && _forwardMode != ForwardMode::TurnAround) StartSpurt();
    if (iCombo > 0 && Time::gameTime() - lastComboTime > comboTime) iCombo = 0;
    UpdateBackOff();
    StopAtMonster();
    RunOnLegs();
}

// ---- clips -----------------------------------------------------------------------------------------------------------------------------

void PlayerController::SetSkin(Ref<AvatarControl> avatar) {
    avatarContor = avatar;
    anim = avatar ? avatar->anim : nullptr;
}
void PlayerController::CrossFadeAnimation(const std::string& animName, bool Fade, bool StopAll) {
    if (anim) anim->CrossFade(animName, Fade ? LengthOf(animName) / 4 : 0, StopAll);
}
void PlayerController::Queue(const std::string& animName, float fade) {
    if (anim) anim->CrossFadeQueued(animName, fade);
}
float PlayerController::LengthOf(const std::string& animName) const { return anim ? anim->Clip(animName).length : 0; }

// After a fight or a hit it may have gone on while it still stood there.
void PlayerController::RunOnLegs() {
    if (_forwardMode == ForwardMode::Run && _updownMode == UpDownMode::None && anim && anim->IsPlaying("Stand")) CrossFadeAnimation("Run");
}

void PlayerController::UpdateIdleShow() {
    if (_forwardMode != ForwardMode::Idle || !anim || anim->IsPlaying("Upgrade") || anim->IsPlaying("fright")) return;
    if (!MainWindow::Instance || !MainWindow::Instance->object->active()) return;
    if (SecondsTillIdleSpecial > 0) SecondsTillIdleSpecial -= Time::frameTime();
    if (SecondsTillIdleSpecial > 0) return;
    anim->Play("Show_02");
    Queue("Show_01", 0.3f);
    SecondsTillIdleSpecial = LengthOf("Show_02") + LengthOf("Show_01") * float(NormalIdleTimes);
}

// ---- a run begins, and is left ---------------------------------------------------------------------------------------------------------

void PlayerController::StartRunning() { StartRoutine(StartRun()); }
Routine PlayerController::StartRun() {
    SetPlayerInitData();
    co_await Seconds(0);
    CheckPosIdx();
    TurnToRun();
    bControllable = false;  // until the road hands control back
    CameraFollow::Instance->SetCameraState(CameraFollow::State::normal);
    isAttackBossMode = false;
}

void PlayerController::TurnToRun() {
    _forwardMode = ForwardMode::TurnAround;
    turnAroundTime = LengthOf("GO_01");
    CrossFadeAnimation("GO_01");
    Queue("Run", 0.1f);
}

void PlayerController::GoBackHomeData() {
    backOffMinPos = {0, -100, 0};
    _forwardMode = ForwardMode::Idle;
    _updownMode = UpDownMode::None;
    if (anim) anim->CrossFade("Show_01", 0.2f);
    if (crossLineGo) crossLineGo->SetActive(false);
    if (superManPrefab) superManPrefab->SetActive(false);
    if (orgStartPos) transform->position(orgStartPos->position());
    fallTimer = 0;
    isSpringUp = isAttackBossMode = isSpurt = isSuperMan = isBackOff = false;
    StopRoutine(attackCorotinue);
    StopRoutine(goBackRunCoroutine);
    destroyObstacleAction.Clear();
    attackBounsNum = curSteerNumber = 0;
    CameraFollow::Instance->SetCameraEnabled(true);
    CameraFollow::Instance->GoBackHome();
    CameraFollow::Instance->ControlAttackBossStatue(false);
}

void PlayerController::CheckPosIdx() { PrevPosIdx = TargetPosIdx = SceneGen::NearestLane(transform->position().x); }

// ---- on the road and in the air --------------------------------------------------------------------------------------------------------

float PlayerController::GetCurrentSpeed() const {
    if (!isSpurt && (_updownMode == UpDownMode::JumpUp || _updownMode == UpDownMode::Dropping))
        return runSpeed * SceneControl::Instance->playerSpeedPercent;
    if (isTrainGuide) return 0;
    switch (_forwardMode) {
    case ForwardMode::Run:
    case ForwardMode::SuperMan: return runSpeed;
    case ForwardMode::Spurt: return runSpeed * spurtCurve.Evaluate(spurtTime / totalSpurtTime);
    case ForwardMode::BackOff: return -runSpeed * speedPercent;
    default: return 0;
    }
}

float PlayerController::Gravity() const {
    const float usual = SceneGen::Instance->Gravity;
    return _updownMode == UpDownMode::FastDropping ? usual * FastDroppingMultiply : isSpringUp ? 70 : usual;
}

void PlayerController::UpdatePosition() {
    if (_forwardMode == ForwardMode::Idle && _updownMode == UpDownMode::None) return;  // in the air it goes on to the ground
    const float step = Time::frameTime();
    Vector3 at = transform->position();
    if (_forwardMode == ForwardMode::Climbing) return transform->position(at + Vector3(0, 5 * step, 0));
    if (_forwardMode == ForwardMode::TurnAround) {
        if ((turnAroundTime -= step) > 0) return;
        _forwardMode = ForwardMode::Run;
        return CameraFollow::Instance->SetFollowState(true);
    }

    at.z += GetCurrentSpeed() * step;
    if (_forwardMode == ForwardMode::BackOff) at.z = std::max(at.z, backOffMinPos.z);
    else {
        const float ground = GroundBelow(at);
        if (_updownMode == UpDownMode::JumpUp) {
            VerticalSpeed -= Gravity() * step;
            at.y = std::max(at.y + VerticalSpeed * step, ground);
            if (VerticalSpeed <= 0) _updownMode = UpDownMode::Dropping;
        } else if (!VerticalInited) {
            VerticalInited = true;
            at.y = ground;
        } else if (at.y > ground + 0.2f) {
            VerticalSpeed -= Gravity() * step;
            at.y = std::max(at.y + VerticalSpeed * step, ground);
            if (_updownMode == UpDownMode::None) _updownMode = UpDownMode::Dropping;
            if (anim && !anim->IsPlaying("Fall")) CrossFadeAnimation("Fall");
            fallTimer += step;
        } else {
            VerticalSpeed = 0;
            at.y = ground;
            if (_updownMode != UpDownMode::None) Land();
        }
    }
    transform->position({0, at.y, at.z});
    if (fallTimer >= fallDieTimer) {
        fallTimer = 0;
        return SceneControl::Instance->GameOver(false, false);
    }
    if (_updownMode != UpDownMode::None && WallAhead(at)) {
        _forwardMode = ForwardMode::Climbing;
        CrossFadeAnimation("Ladder");
    }
}

// Monsters have the walls' layer.
bool PlayerController::WallAhead(Vector3 at) const {
    const auto hit = Physics::Raycast(at + Vector3(0, 0.6f, 0), Vector3::forward, 1, Layer::WallLayer, Triggers::Ignore);
    return hit && !hit.object->GetComponent<Monster>() && !hit.object->GetComponent<AbstractMonsterAI>();
}

void PlayerController::Land() {
    _updownMode = UpDownMode::None;
    fallTimer = 0;
    if (isSpringUp) {
        isSpringUp = false;
        CameraFollow::Instance->SetCameraState(CameraFollow::State::normal);
        Play(SoundType::BigJumpEnd);
        if (addEffect) Destroy(addEffect);
        PlaceEffect(toGroundEffectGo, (toGroundTrans ? toGroundTrans : transform)->position());
        if (isAttackBossMode) {
            LogInfo("落地............");
            _forwardMode = ForwardMode::AttackBossReady;
        } else bControllable = true;
    }
    CrossFadeAnimation("Roll");
    Queue(isAttackBossMode ? "Stand" : "Run", 0.5f);
}

void PlayerController::Jump(float SpecifiedVerticalSpeed, bool isSpecial) {
    const bool thrown = SpecifiedVerticalSpeed > 1;
    bControllable = false;
    if (_forwardMode == ForwardMode::Climbing) return;
    if (SpecifiedVerticalSpeed <= 0 && (_updownMode == UpDownMode::JumpUp || _updownMode == UpDownMode::Dropping)) return;
    _updownMode = UpDownMode::JumpUp;  // a fast drop's gravity ends
    if (!thrown) {
        VerticalSpeed = Gravity() * VerticalSpeedStart * LengthOf("Jump");
        return CrossFadeAnimation(Random::Range(0, 100) > 50 ? "Jump" : "Jump_03");
    }
    EndStrike();
    VerticalSpeed = SpecifiedVerticalSpeed;
    isSpringUp = true;
    StopRoutine(downslide);
    CameraFollow::Instance->SetCameraState(isSpecial ? CameraFollow::State::specialSpringUp : CameraFollow::State::springUp);
    CrossFadeAnimation(isSpecial ? "Jump" : "BigJump");
    if (!isSpecial) CreateAddSpeedEffect();
}

void PlayerController::Downslide() {
    if (isSpringUp) return;
    if (_updownMode != UpDownMode::None) _updownMode = UpDownMode::FastDropping;
    CameraFollow::Instance->SetCameraState(CameraFollow::State::downslide);
    CrossFadeAnimation("Downslide");
    Queue("Run", 0.5f);
    StopRoutine(downslide);
    downslide = StartRoutine(EndDownslide());
}
Routine PlayerController::EndDownslide() {
    co_await Seconds(std::max(LengthOf("Downslide") - 0.3f, 0.f));
    CameraFollow::Instance->SetCameraState(CameraFollow::State::normal);
}

void PlayerController::EndClimbing() {
    _forwardMode = ForwardMode::Run;
    CrossFadeAnimation("Run");
}

// ---- running fast ----------------------------------------------------------------------------------------------------------------------

void PlayerController::StartSpurt() {
    isSuperMan = false;
    if (superManPrefab) superManPrefab->SetActive(true);
    isSpurt = true;
    spurtTime = 0;
    _forwardMode = ForwardMode::Spurt;
    StopRoutine(attackCorotinue);  // the dash would carry it back
    CameraFollow::Instance->SetCameraState(CameraFollow::State::spurt);
    StopRoutine(downslide);
    if (buffAddSpeedMode) Destroy(buffAddSpeedMode);
    if (buffAddSpeedEffectGo) buffAddSpeedMode = Instantiate(buffAddSpeedEffectGo, buffAddSpeedTrans ? buffAddSpeedTrans : transform);
    CrossFadeAnimation("Accelerate_Run");
}
void PlayerController::EndSpurt() {
    isSpurt = false;
    _forwardMode = ForwardMode::Run;
    CrossFadeAnimation("Run");
    if (superManPrefab) superManPrefab->SetActive(false);
    CameraFollow::Instance->SetCameraState(CameraFollow::State::normal);
}

// After a revive nothing stops it for a while, and a ball of fire clears the way.
void PlayerController::StartSuperMan() {
    isSuperMan = true;
    superManTime = 2;
    _forwardMode = ForwardMode::SuperMan;
    CrossFadeAnimation("Run");
    if (SceneGen::Instance->GetRoadType() != RoadType::Guide)
        PlaceEffect(SceneGen::Instance->fireBallPrefab, transform->position() + Vector3(0, 0, 5));
}
void PlayerController::EndSuperMan() {
    isSuperMan = false;
    _forwardMode = ForwardMode::Run;
    if (superManPrefab) superManPrefab->SetActive(false);
}

// ---- effects ---------------------------------------------------------------------------------------------------------------------------

void PlayerController::CreateAddSpeedEffect() {
    if (addEffect) Destroy(addEffect);
    if (addSpeedEffetGo) addEffect = Instantiate(addSpeedEffetGo, addSpeedTrans ? addSpeedTrans : transform);
}
void PlayerController::CreateUpGradeEffect(bool isBigLevelUp) {
    PlaceEffect(isBigLevelUp ? bigUpGradeEffectGo : upGradeEffectGo, (toGroundTrans ? toGroundTrans : transform)->position());
    if (!isBigLevelUp) return;
    CrossFadeAnimation("Upgrade");
    Queue("Show_01", 0.3f);
}
void PlayerController::PlayFrightAnimation() {
    CrossFadeAnimation("fright");
    Queue("Show_01", 0.5f);
}
void PlayerController::TakeUpPose() {
    constexpr const char* Dances[] = {"ChangingRole", "Upgrade", "Show_01"};
    if (!anim || (anim->IsPlaying() && std::ranges::none_of(Dances, [&](auto* dance) { return anim->IsPlaying(dance); }))) return;
    const bool runs = _forwardMode == ForwardMode::Run || _forwardMode == ForwardMode::TurnAround || isSuperMan;
    CrossFadeAnimation(_updownMode != UpDownMode::None         ? "Fall"
                       : _forwardMode == ForwardMode::Climbing ? "Ladder"
                       : isSpurt                               ? "Accelerate_Run"
                       : runs && !isAttackBossMode             ? "Run"
                                                               : "Stand");
}
void PlayerController::PlayEatGoldEffect() {
    if (!eatGoldEffect) return;
    eatGoldEffect->SetActive(false);
    eatGoldEffect->SetActive(true);
}

// ---- the arena, and the end of a level -------------------------------------------------------------------------------------------------

void PlayerController::AttackBossStep_Two() {
    isAttackBossMode = true;
    ShakeCamera(6, 2);
    CameraFollow::Instance->ControlAttackBossStatue(true);
}
void PlayerController::StartAttactBoss() {
    _forwardMode = ForwardMode::Idle;
    bControllable = true;
    CrossFadeAnimation("Stand");
}
void PlayerController::AttackBossStep_Four() {
    isAttackBossMode = false;
    CameraFollow::Instance->ControlAttackBossStatue(false);
    StartRoutine(LeaveArena());
}
Routine PlayerController::LeaveArena() {
    GameMgr::Instance().isPlaying = false;
    if (EnvironmentMgr::Instance) EnvironmentMgr::Instance->SetNextEnvironment();
    _forwardMode = ForwardMode::Run;
    CrossFadeAnimation("Stand");
    co_await Seconds(3.5);
    PlayWindow::Instance->PlayOn();
}

// The run is over, and may have ended in a jump.
void PlayerController::ComeDown() {
    _updownMode = UpDownMode::None;
    Tweens::MoveY(transform, GroundBelow(transform->position()), 0.3f).SetEase(Ease::InQuad);
}

void PlayerController::KillBoss(const std::string& aniName) {
    ComeDown();
    bControllable = false;
    _forwardMode = ForwardMode::KillBoss;
    if (anim) anim->CrossFade(aniName, 0.1f);
}

void PlayerController::SwitchEndGame(bool isEnd) {
    if (auto& fireworks = Launch::Instance->ef) {
        fireworks->transform->position(transform->position() + Vector3(0, 5, 7));
        fireworks->SetActive(true);
    }
    _forwardMode = ForwardMode::Idle;
    bControllable = false;  // a tap would send it off the edge
    CrossFadeAnimation("Stand");
    if (!isEnd) return;
    SceneControl::Instance->isCompleteStage = true;
    GameMgr::Instance().AddCurLevel();
    StartRoutine(WinSoon());
}
Routine PlayerController::WinSoon() {
    co_await Seconds(3);
    Launch::Instance->OnWin();
}

void PlayerController::CrossFinishLine() {
    PlayWindow::Instance->hpFollowUI->SetActive(false);  // the camera turns to the hero
    DestroyCrossLine();
    CameraFollow::Instance->SetCameraEnabled(false);
    if (crossLineGo) crossLineGo->SetActive(true);
    crossGo = PlaceEffect(crossLineEffect, (crossLineEffectPos ? crossLineEffectPos : transform)->position());
    if (anim) {
        anim->Stop();
        anim->Play("Victory");
    }
    if (addEffect) Destroy(addEffect);
}
void PlayerController::DestroyCrossLine() {
    if (crossGo) Destroy(crossGo);
}

}
