#include "minigames/games/races_and_runners/zelvorin/level/SceneControl.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/level/Environment.h"
#include "minigames/games/races_and_runners/zelvorin/level/Scenery.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Boss.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

DESCRIBE(ZelvorinEnter::MonsterBodyType) { VALUES(Normal, GoldEgg, Boss, Gold) }
DESCRIBE(ZelvorinEnter::SceneControl, engine::Component) {
    FIELDS(intervalTime)
    STATE(revivalNum, isCompleteStage, curKillAwardGold, isFirstPass, isPassBoss, curRank, isStartFireUp, isStartShootSpeedUp)
    STATE(playerSpeedPercent, isScaleTimeStop, isRunSelf)
    STATICS(Instance)
    VIEWS(isCanRevival)
    METHODS(StartGame, CrossFinishLine, KillBossFinishGame, BossRunAwayGameOver, GameOver, GoBackHomeWindow, CleanScene)
    METHODS(AddKillNum, AddEatGoldComboNumber, GetCurProgressPercent, SlowDown, WakeUp, StopTimeScale, ReplyTimeScale, RunSelfStatue)
}

namespace ZelvorinEnter {

void SceneControl::OnEnable() { GameMgr::Instance().onStartGame.Add({this, &SceneControl::StartGame}); }
void SceneControl::OnDisable() { GameMgr::Instance().onStartGame.Remove({this, &SceneControl::StartGame}); }

void SceneControl::StartGame() {
    ZelvorinEnter::Instance()->BeginRun();
    revivalNum = curKillAwardGold = 0;
    isCompleteStage = isFirstPass = false;
    PlayerController::Instance->StartRunning();
    if (TestEnvironment::Instance) TestEnvironment::Instance->StartLoopEnvironment();
}

// ---- what is earned --------------------------------------------------------------------------------------------------------------------

void SceneControl::AddKillNum(MonsterBodyType monsterType, int id) {
    const StageInfo& stage = Tables()->stageConfig->Row(GameMgr::Instance().curLevel);
    switch (monsterType) {
    case MonsterBodyType::Normal: curKillAwardGold += stage.killEnemyGold * (id == 1 ? 5 : 1); break;
    case MonsterBodyType::GoldEgg: curKillAwardGold += stage.shootEggGold; break;
    case MonsterBodyType::Boss: curKillAwardGold += stage.killBossGold; break;
    case MonsterBodyType::Gold: curKillAwardGold += stage.eatGoldConst; break;
    }
    OnReshKillNumberAction();
}

void SceneControl::AddEatGoldComboNumber() {
    ++soundComboNumber;
    isCombo = true;
    curEatGoldTime = 0;
}

void SceneControl::Update() {
    if (isCombo && (curEatGoldTime += Time::frameTime()) >= intervalTime) {
        soundComboNumber = -1;
        isCombo = false;
    }
    if (Input::KeyDown(Key::E) && GameMgr::Instance().isPlaying) CrossFinishLine();  // the developers' way
}

// ---- the four ends ---------------------------------------------------------------------------------------------------------------------

void SceneControl::CrossFinishLine() {
    ZelvorinEnter::Instance()->WinIsSure();
    isCompleteStage = true;
    PlayerController::Instance->CrossFinishLine();
    if (TestEnvironment::Instance) TestEnvironment::Instance->EndLoopEnvironment();
    StartRoutine(WaitShowResultDlg(1));
    GameMgr::Instance().isPlaying = false;
    SetFirstPassStatue();
    GameMgr::Instance().AddCurLevel();
}

void SceneControl::KillBossFinishGame() {
    ZelvorinEnter::Instance()->WinIsSure();
    isCompleteStage = true;
    PlayerController::Instance->KillBoss("Victory");
    StartRoutine(WaitShowResultDlg(5));
    GameMgr::Instance().isPlaying = false;
    SetFirstPassStatue();
    isPassBoss = true;
    _curPassBossLevel = GameMgr::Instance().ReturnInfoId();
    GameMgr::Instance().AddCurLevel();
}

void SceneControl::BossRunAwayGameOver() {
    if (BossBehaviour::Instance) BossBehaviour::Instance->PlayBossRunAwaryAni();
    PlayerController::Instance->KillBoss("Failure");
    StartRoutine(WaitShowResultDlg(2));
    GameMgr::Instance().isPlaying = false;
}

void SceneControl::GameOver(bool completeStage, bool) {
    if (!GameMgr::Instance().isPlaying) return;
    isCompleteStage = completeStage;
    GameMgr::Instance().isPlaying = false;
    PlayerController::Instance->Die();
    StartRoutine(Lost());
    GameMgr::Instance().SetCurRank(curRank);
}

Routine SceneControl::Lost() {
    co_await Seconds(1.5);
    if (PlayerController::Instance->_forwardMode == PlayerController::ForwardMode::Dead) Launch::Instance->OnFail();  // not revived
}

Routine SceneControl::WaitShowResultDlg(float seconds) {
    const bool won = isCompleteStage;  // another run may have begun by then
    co_await Seconds(std::max(seconds - 1.5f, 0.f));
    Play(won ? SoundType::Result_Victory : SoundType::Result_Failure);
    won ? Launch::Instance->OnWin() : Launch::Instance->OnFail();
    co_await Seconds(1.5);
    LogInfo("游戏结束");
}

void SceneControl::SetFirstPassStatue() {
    isFirstPass = GameMgr::Instance().JudgePassCurLevel();
    if (isFirstPass && SceneGen::Instance->GetRoadType() == RoadType::normal) CurrencyMgr::Instance().AddCurrency(CurrencyType::Key, 1);
}

float SceneControl::GetCurProgressPercent() const {
    const float length = SceneGen::Instance->roadLength;
    return isCompleteStage ? 0 : (length - PlayerController::Instance->transform->position().z) / length;
}

void SceneControl::GoBackHomeWindow(RoadType) {
    revivalNum = 0;
    curRank = 1;
    SceneGen::Instance->GenerateEndLessRoadClip(GameMgr::Instance().ReturnInfoId());
    PlayerController::Instance->GoBackHomeData();
    if (SceneryCtrl::Instance) SceneryCtrl::Instance->ResetSceneryItemData();
    CameraFollow::Instance->SetCameraState(CameraFollow::State::normal);
    UIMgr::Instance->ChangeWindow(UIWindowID::Main);
    CleanScene();
}

void SceneControl::CleanScene() {
    CleanSceneAction();
    SceneGen::Instance->CleanUpDynamicRoot();
    if (Boss::Instance) Destroy(Boss::Instance->object);
}

// ---- the training's time scale: nothing moves a slow-down or a stop on -----------------------------------------------------------------

void SceneControl::SlowDown(float, const Curve&, float, Callback<void()>) {}
void SceneControl::WakeUp() { Time::timeScale(1); }
void SceneControl::StopTimeScale(float, Callback<void()>) { Time::timeScale(0); }
void SceneControl::ReplyTimeScale() { Time::timeScale(1); }

}
