#pragma once
#include "minigames/games/aim_and_shoot/kulvane/Battle.h"
#include "minigames/kits/brain_teaser/fork/Screens.h"

// The battle's screens.
namespace Kulvane::ZrGame {

// The level's caption, and a dot for each wave.
class ComLevel {
public:
    void Init(const Ref<package::Panel>& panel);
    void OnUpdateLevel(int level, int waveIndex, int totalWave);

private:
    Ref<package::Panel> panel_;
    Ref<package::Controller> waveCount_;
    Ref<package::RichTextField> caption_;
};

// Lies over the battle: starts it, counts its time down, and ends the level by what happens.
class WndBattleMain : public ZrCore::WindowBase {
public:
    WndBattleMain() : WindowBase("Battle", "WndBattleMain") {}
    void DoInit() override;
    void OnStartEvent(int levelId);
    void Restart();
    void OnStopBattle();
    void OnBattleEvent(std::string event, Value value);
    void ShowFail();
    void OnBattleSuccess();

    void LoadEnviroment();  // finds the battle
    void UpdateWeaponEvent();
    void InitBattleData();
    void OnStartBattle();

    void StartTimer();
    void StopTimer();
    void UpdateTimer();
    void UpdateTimerView(float left);
    void OnTimeOutEvent();
    void OnDestroy() override { StopTimer(); }

private:
    float total_ = 0, elapsed_ = 0, ticked_ = 0;  // seconds; ticked: when the countdown last moved, 0 for never
    Ref<BattleManagerBehaviour> battle_;
    int level_ = 1, waves_ = 1;
    Ref<package::Controller> page_, warning_, nextWave_;  // page: 1 in a battle
    Ref<package::ProgressBar> timeBar_;
    Ref<package::TextField> timeText_;
    ComLevel caption_;
    Ref<package::Element> headShot_;
    Ref<package::Transition> headShotFlight_;
    bool reported_ = false;  // the level's result
};

// Three screens that no level opens.
class WndBattleWin : public ZrCore::WindowBase {
public:
    Ref<WndBattleMain> BattleMain;

    WndBattleWin() : WindowBase("Battle", "WndBattleWin") {}
    void DoInit() override;

private:
    void Back();
};
class WndBattleFail : public ZrCore::WindowBase {
public:
    Ref<WndBattleMain> BattleMain;

    WndBattleFail() : WindowBase("Battle", "WndBattleFail") {}
    void DoInit() override;

private:
    void More();
    void Ad();
};
class BattleFailView : public ZrCore::ViewBase {
public:
    Ref<WndBattleMain> BattleMain;
    Ref<Button> mBtnMore, mBtnAd;

    static Ref<BattleFailView> Create();
    void Awake() override;

private:
    void More();
    void Ad();
};

}
