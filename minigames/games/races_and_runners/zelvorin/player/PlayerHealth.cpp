#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

namespace ZelvorinEnter {

// By so many percent; in single precision, and in this order: it decides which way a result is cut.
static int Raised(float base, int percent) { return int(float(percent + 100) / 100 * base); }

void PlayerController::SetPlayerInitData() {
    attackDamage = PlayerDataMgr::Instance().GetCurDamage();
    curHp = totalHp = int(PlayerDataMgr::Instance().GetCurHp());
    attackUpTimes = hpUpTimes = recoverUpTimes = curSteerNumber = 0;
}

void PlayerController::CutHp(int num) {
    iCombo = 0;
    curHp = std::max(curHp - num, 0);
    if (curHp) {
        CrossFadeAnimation("Hit_01");
        Queue("Stand", 0.2f);
    } else {
        auto& player = PlayerDataMgr::Instance();
        const std::string label = Format("level_{}_{}", GameMgr::Instance().curLevel, SceneControl::Instance->CurRank());
        SDKControl::DoStatistics("004_关卡死亡信息_火力", Format("当前火力:{}", player.curDamageLevel), label);
        SDKControl::DoStatistics("004_关卡死亡信息_生命", Format("当前生命值:{}", player.curHpLevel), label);
        SceneControl::Instance->GameOver(false, false);
    }
    ActionMgr::Instance().OnPlayerCutHpAction();
}

// ---- dice ------------------------------------------------------------------------------------------------------------------------------

void PlayerController::StopControl() {
    CrossFadeAnimation("Stand");
    GameMgr::Instance().isPlaying = false;
    _forwardMode = ForwardMode::Idle;
}

void PlayerController::AddDiceBuff(DiceAwardType type, int point) {
    const float damage = float(PlayerDataMgr::Instance().GetCurDamage()), health = PlayerDataMgr::Instance().GetCurHp();
    Ref<SceneObject> effect;
    switch (type) {
    case DiceAwardType::AttackDamage:
        attackUpTimes += point * attackUpPoint;
        attackDamage = Raised(damage, attackUpTimes);
        effect = attackUpEffect;
        break;
    case DiceAwardType::Hp:
        hpUpTimes += point * hpUpPoint;
        totalHp = Raised(health, hpUpTimes);
        curHp += int(float(point * hpUpPoint) / 100 * health);
        effect = hpUpEffect;
        break;
    case DiceAwardType::RecoverHp:
        recoverUpTimes = point * recoverUpPoint;
        curHp = std::min(curHp + int(float(totalHp * recoverUpTimes) / 100), totalHp);
        effect = recoverUpEffect;
        break;
    }
    if (effect) Instantiate(effect, createUpEffectTrans ? createUpEffectTrans : transform);
    curSteerNumber = 0;
    StartRoutine(AfterDice());
    PlayWindow::Instance->SetPlayerInfoAdd(attackUpTimes, hpUpTimes);
    Play(SoundType::GetDiceEffect);
}
Routine PlayerController::AfterDice() {
    co_await Seconds(diceStayTime);
    PlayWindow::Instance->PlayOn();
    _forwardMode = ForwardMode::Run;
    CrossFadeAnimation("Run");
}

// ---- death and revival -----------------------------------------------------------------------------------------------------------------

void PlayerController::Die() {
    HorizInputQueue.clear();
    _turningMode = TurningMode::None;
    ComeDown();
    isSpurt = isBackOff = false;
    StopAllRoutines();
    _forwardMode = ForwardMode::Dead;
    CrossFadeAnimation("Die");
    Play(SoundType::Die);
    bControllable = false;
    StartRoutine(AfterDeath());
}
Routine PlayerController::AfterDeath() {
    co_await Seconds(0.1);
    Play(SoundType::Result_Failure);
}

void PlayerController::RevertPlayerPosition() {
    auto& camera = *CameraFollow::Instance;
    const Vector3 at = transform->position();
    camera.GetOffset(camera.transform->position() - at);
    _forwardMode = ForwardMode::Idle;
    GameMgr::Instance().isPlaying = true;
    CrossFadeAnimation("Show_01");
    if (SceneGen::Instance->GetRoadType() == RoadType::Guide) {
        camera.SetCameraState(CameraFollow::State::revive);
        const auto& marks = SceneGen::Instance->roadRevivePos;  // the nearest one behind, or the first
        const Vector3* nearest = nullptr;
        for (auto& mark : marks)
            if (mark.z < at.z && (!nearest || mark.z > nearest->z)) nearest = &mark;
        if (!marks.empty()) transform->position(nearest ? *nearest : marks[0]);
    } else {
        camera.SetFollowState(false);
        camera.SetCameraState(CameraFollow::State::normal);
        destroyObstacleAction();
        transform->position({0, at.y + 0.2f, at.z});
        camera.SetCameraOffsetPos();
    }
    HorizInputQueue.clear();
    CheckPosIdx();
}

void PlayerController::Revive() {
    _turningMode = TurningMode::None;
    _updownMode = UpDownMode::None;
    ++SceneControl::Instance->revivalNum;
    StartRoutine(ReviveSoon());
}
Routine PlayerController::ReviveSoon() {
    co_await Seconds(0.5);
    TurnToRun();
    TaskMgr::Instance().UpdateTask(TaskMgr::Revive, 1);
    co_await Seconds(turnAroundTime);
    bControllable = true;
    CameraFollow::Instance->SetFollowState(true);
    StartSuperMan();
}

void PlayerController::GuideRevive() {
    _turningMode = TurningMode::None;
    _updownMode = UpDownMode::None;
    ++SceneControl::Instance->revivalNum;
    StartSuperMan();
}

// ---- buffs -----------------------------------------------------------------------------------------------------------------------------

void PlayerController::UpdateBuffs() {
    auto count = [](bool& on, float& time, float length) {
        if (on && (time += Time::frameTime()) >= length) {
            on = false;
            time = 0;
        }
    };
    count(isFireHurtUp, curFireHurtTime, fireHurtUpTime);
    count(isAddBulletBuff, curAddBulletTime, addBulletNumberTime);
    count(isShootSpeedUp, curShootSpeedTime, shootSpeedUpTime);
}

}
