#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

namespace ZelvorinEnter {

enum class MonsterBodyType { Normal = 1, GoldEgg = 5, Boss = 10, Gold = 20 };  // what a kill or a pick-up earns

// Runs a level: counts what is earned, and decides how it ends. Also keeps the time scale of the training.
class SceneControl : public WithInstance<SceneControl> {
public:
    int revivalNum = 0;  // revives in this run
    bool isCompleteStage = false;
    int curKillAwardGold = 0;
    Event<> OnReshKillNumberAction, CleanSceneAction;
    Event<bool> OnBossStartClick;                             // the running boss is there
    bool isFirstPass = false, isPassBoss = false;             // this win reached a new level; killed a boss,
    int _curPassBossLevel = 0;                                // of this level
    int curRank = 1;                                          // the floor
    int soundComboNumber = -1;                                // gold pieces in quick succession:
    float intervalTime = 0.1f;                                // no more seconds lie between two
    bool isStartFireUp = false, isStartShootSpeedUp = false;  // buffs from before the run
    float playerSpeedPercent = 1;                             // in the air, as the last spring said

    bool isCanRevival() const { return revivalNum == 0; }
    int CurRank() { return curRank = GameMgr::Instance().curLevel; }

    void StartGame();
    void CrossFinishLine();
    void KillBossFinishGame();
    void BossRunAwayGameOver();
    void GameOver(bool completeStage, bool completeKillNum);
    void AddKillNum(MonsterBodyType monsterType, int id);
    void AddEatGoldComboNumber();
    float GetCurProgressPercent() const;  // what is left of the road
    void GoBackHomeWindow(RoadType type = RoadType::normal);
    void CleanScene();

    // ---- the training's time scale
    bool isScaleTimeStop = false, isRunSelf = false;
    void SlowDown(float slowDownTime, const Curve& curve, float wakeupTime, Callback<void()> action);
    void WakeUp();
    void StopTimeScale(float waitTime, Callback<void()> action);
    void ReplyTimeScale();
    void RunSelfStatue() { isRunSelf = true; }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void SetFirstPassStatue();
    Routine WaitShowResultDlg(float seconds);
    Routine Lost();

    float curEatGoldTime = 0;
    bool isCombo = false;
};

}
