/*
 * Runs the game as a state machine and loads the tables and player data that it needs. Configure
 * lists the permitted moves, and OnTran does the work of the state that is entered: settings
 * first, then a run, then a win or a fail. A replay goes through "transition", which leads
 * straight back to "running". ConfigMgr raises isDone after its loading, and WaitForConfig holds
 * the flow in "setConfig" until then.
 */
#include "minigames/games/component_games/tromvikel/ProgressMgr.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/component_games/tromvikel/BallLevel.h"
#include "minigames/games/component_games/tromvikel/Feedback.h"
#include "minigames/games/component_games/tromvikel/Screen.h"

DESCRIBE(DezoroRevo::Tromvikel::ProgressMgr, trelm::ProgressBase) {
    FIELDS(forceTutorial, tutorialModuleRefer, miniGameLight)
    METHODS(Loaded, ConfigSet, BeginRun, EndRun, FailRun, WinRun, SePhy2DCollisionMask)
}
DESCRIBE(DezoroRevo::Tromvikel::BallLevelConfig) { FIELDS(money, roadList, ballMagnificationList) }
DESCRIBE(DezoroRevo::Tromvikel::PlayerData) { FIELDS(isAutoConnectOn, isCompletedTutorialOne, isCompletedTutorialTwo) }
DESCRIBE(DezoroRevo::Tromvikel::ConfigMgr, trelm::TrelmMonoSingleton) {
    FIELDS(sarnLevelCfgTextRefer, gameConfigRefer)
    STATE(gameVersion, playerData, TromvikRoadLevelConfigs, isDone)
    VIEWS(gameConfig, curLevelIndex)
    METHODS(ParseList, SavePlayerConfig, SetConfig)
}

namespace DezoroRevo::Tromvikel {

// ---- the flow --------------------------------------------------------------------------------------------------------------------

void ProgressMgr::SetUpScene() {
    Physics2D::simulationMode = Physics2D::Simulation::Script;
    QualitySettings::antiAliasing = 0;
    QualitySettings::shadowmaskMode = 1;
    QualitySettings::shadowDistance = shadowDistance;
    RenderSettings::fog = false;
    RenderSettings::fogColor = Color::white;
    RenderSettings::fogMode = FogMode::ExponentialSquared;
    RenderSettings::fogDensity = 0.005f;
}

void ProgressMgr::Configure() {
    // The order is source, trigger, destination. Both "win" and "fail" can be left by tReset
    // alone, the same trigger that restarts a run in progress.
    Permit("enter", "tLoaded", "setConfig");
    Permit("setConfig", "tConfigSet", "running");
    Permit("running", "tReset", "transition");
    Permit("running", "tFailRun", "fail");
    Permit("running", "tWinRun", "win");
    Permit("transition", "tRunTranEnd", "running");
    Permit("win", "tReset", "transition");
    Permit("fail", "tReset", "transition");
}

Routine ProgressMgr::Load() {
    co_await NextFrame();  // the settings come first
    GetMgr<TromvikelLevelMgr>()->LoadLevel(hub()->levelIndex);
    shadowDistance = QualitySettings::shadowDistance = GetMgr<ConfigMgr>()->gameConfig()->shadowDistance;
    Loaded();
}

void ProgressMgr::SePhy2DCollisionMask() {
    // Layer 12 is the one in which PlayerBall::Steer looks for the road, so things on layer 15
    // pass through the road.
    Physics::IgnoreLayerCollision(12, 15);
    LogInfo("VAR");
    shadowDistance = QualitySettings::shadowDistance;
    QualitySettings::shadowDistance = GetMgr<ConfigMgr>()->gameConfig()->shadowDistance;
}

void ProgressMgr::OnTran(Transition t) {
    // The new state comes first: going from setConfig to running gives "FSM:running->setConfig
    // tConfigSet". The same text is fired as an action, so a change of its form also changes what
    // listeners must match.
    const std::string text = "FSM:" + t.destination + "->" + t.source + " " + t.trigger;
    LogInfo(text);
    TrelmGame::FireAction(text);
    if (t.destination == "setConfig") {
        SePhy2DCollisionMask();
        GetMgr<UIMgr>()->Init();
        StartRoutine(WaitForConfig());
        if (miniGameLight) miniGameLight->intensity = 0.8f;
    } else if (t.destination == "running") Run();
    else if (t.destination == "win") win_ = StartRoutine(Win());
    else if (t.destination == "fail") {
        GetMgr<TromvikSfxMgr>()->PlaySfx("fail", false);
        NFail();
    } else if (t.destination == "transition") {
        StopRoutine(win_);  // what is played again wasn't won
        GetMgr<InputMgr>()->object->SetActive(false);
        // Nothing is waited for here; the next run begins by way of this trigger, and Run switches
        // the input on again.
        Fire("tRunTranEnd");
    }
}

Routine ProgressMgr::WaitForConfig() {
    const auto config = GetMgr<ConfigMgr>();
    while (!config->isDone) co_await EndOfFrame();
    config->SetConfig();
}

void ProgressMgr::Run() {
    GetMgr<InputMgr>()->object->SetActive(true);
    const auto levels = GetMgr<TromvikelLevelMgr>();
    // The level has to be generated before StartGame, on a replay too, since a run uses up its
    // balls and traps.
    levels->GenLevel(hub()->levelIndex);
    levels->StartGame();
    inGameTiemr = 0;
    GetMgr<UI::CameraMgr>()->isRunning = true;
    TellPlaying();
}

Routine ProgressMgr::Win() {
    TromvikelEnter::Instance()->WinIsSure();
    GetMgr<UIMgr>()->ShowWinTex();
    GetMgr<TromvikSfxMgr>()->PlaySfx("win", false);
    // A reset within this second stops the routine, and NWin is then not called for that run.
    co_await Seconds(1);
    NWin();
}

void ProgressMgr::NFail() {
    LogInfo("FailGame");
    ProgressBase::NFail();
}

// ---- tables ----------------------------------------------------------------------------------------------------------------------

Ref<GameConfig> ConfigMgr::gameConfig() const {
    return gameConfigRefer ? As<GameConfig>(gameConfigRefer->Refer(copy())) : Ref<GameConfig>();
}

void ConfigMgr::Start() { WhenGameInited({this, &ConfigMgr::Init}); }

void ConfigMgr::Init() {
    isDone = false;
    sarnLevelCfgTextRefer->InitRefer(copy(), [this](Ref<Object> table) {
        // Cleared first, so that loading again doesn't double the levels. The second column of a
        // row holds the roads and the third the magnifications; the first isn't read, and money
        // starts at 0.
        TromvikRoadLevelConfigs.clear();
        for (auto& row : ConvertCSVtoDataTable(As<TextAsset>(table)->text).rows)
            TromvikRoadLevelConfigs.Add({0, ParseList(row[1]), ParseList(row[2])});
    });
    gameConfigRefer->InitRefer(copy());
    gameVersion = gameConfig()->gameVersion;
    // No stored text means a new player, whose defaults are saved at once. If a stored text yields
    // no record, playerData stays as it was and nothing is written over the text.
    const std::string stored = Preferences::GetText(SaveKey());
    if (stored.empty()) {
        playerData = std::make_shared<PlayerData>();
        SavePlayerConfig();
    } else if (auto record = tq::StoredRecord<PlayerData>(stored)) playerData = std::make_shared<PlayerData>(*record);
    // Set last, because WaitForConfig goes on to SetConfig as soon as it sees this.
    isDone = true;
}

List<int> ConfigMgr::ParseList(const std::string& text) const {
    List<int> numbers;
    for (auto& piece : Split(text, "|")) {
        // A bad piece is logged but still gets an entry, so the later numbers keep their places:
        // "3|x|5" gives three entries, with 5 at index 2.
        if (!ToInteger(piece)) LogInfo("错误数据" + std::string(piece));
        numbers.Add(WholeNumber(piece));
    }
    return numbers;
}

void ConfigMgr::SavePlayerConfig() {
    if (playerData) Preferences::SetText(SaveKey(), ToJson(*playerData).Write());
}

}
