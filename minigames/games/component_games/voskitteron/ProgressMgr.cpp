/*
 * Carries a level from its template to its result. LoadLevel turns the level's number into a
 * template by way of the rows that ConfigMgr read in Awake, GenLevel builds or rewinds the level,
 * InitLevel readies grid, worm, food and guide, and ShowLevel starts the guide's first step. The
 * worm reports back through FireWinRun and FireFailRun, and the result is told after a delay whose
 * routine is kept in endCore. The worm must be initialised before its skin is asked for, since
 * food is drawn to match it.
 */
#include "minigames/games/component_games/voskitteron/ProgressMgr.h"
#include "minigames/games/component_games/voskitteron/CameraMgr.h"
#include "minigames/games/component_games/voskitteron/Pieces.h"
#include "minigames/games/component_games/voskitteron/VoSkitteronEnter.h"
#include "minigames/games/component_games/voskitteron/Worm.h"
#include "minigames/kits/component/shell/Boot.h"

DESCRIBE(DezoroRevo::VoSkitteron::ProgressMgr, trelm::ProgressMgr) { FIELDS(winDelay, failDelay) }
DESCRIBE(DezoroRevo::VoSkitteron::SarnLevelConfig) { FIELDS(trueLevelIndex) }
DESCRIBE(DezoroRevo::VoSkitteron::ConfigMgr, trelm::ConfigMgr) {
    FIELDS(levelCfgText)
    STATE(sarnLevelConfigs)
    METHODS(InitConfig)
}
DESCRIBE(DezoroRevo::VoSkitteron::SkitteronTrelmLevel, trelm::TrelmLevel) {
    FIELDS(copyDataSo, wormCopyPrefab)
    STATE(wormCopy)
    METHODS(ToData, FromData, FromDataRuntime)
}
DESCRIBE(DezoroRevo::VoSkitteron::TrelmLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(levelParts, curLevelPrefab)
    STATE(curLevel)
    METHODS(LoadLevel, GenLevel, UpdatePrefab, GetLevels)
}

namespace DezoroRevo::VoSkitteron {

// ---- the flow --------------------------------------------------------------------------------------------------------------------

void ProgressMgr::Configure() {
    trelm::ProgressMgr::Configure();
    // Worm::PressBack fires tBack, which puts a lost run back into play.
    Permit("transition", "tBack", "running");
    Permit("fail", "tBack", "running");
    // A loss can be forced even out of a win, so the worm may be halfway through the portal when
    // its last move is taken back.
    Permit("win", "tForceFail", "fail");
}

Routine ProgressMgr::GenLevel() {
    const auto levels = GetMgr<TrelmLevelMgr>();
    levels->LoadLevel(hub()->levelIndex);
    while (!levels->curLevelPrefab) co_await NextFrame();
    co_await levels->GenLevel(hub()->levelIndex);
}

Routine ProgressMgr::InitLevel() {
    GetMgr<UIMgr>()->NotHighlight({}, false);  // a highlight may be left over
    return GetMgr<TrelmLevelMgr>()->curLevel->InitLevel();
}

Routine ProgressMgr::ShowLevel() {
    const auto ui = GetMgr<UIMgr>();
    ui->ShowLevel(hub()->levelIndex);
    ui->SetAllNormal();
    co_await ui->OnGameLoaded();
    // NextKey counts up before it reads, so -1 leads to step 0.
    ui->keyListPointer = -1;
    ui->NextKey();
}

Routine ProgressMgr::LeaveRun() {
    co_await GetMgr<UIMgr>()->OnGameRun();
    co_await NextFrame();
}

void ProgressMgr::OnLeftRun(const Transition& t) {
    // tEndRun is what FireWinRun fires in a test run: no result is told, and Replay moves the flow
    // on after failDelay.
    if (t.trigger != "tEndRun") return trelm::ProgressMgr::OnLeftRun(t);
    GetMgr<CameraMgr>()->SetTarget(nullptr);
    endCore = StartRoutine(Replay());
}

Routine ProgressMgr::Replay() {
    co_await Seconds(failDelay);
    Fire("tPreTranEnd");
}

void ProgressMgr::OnEnded(bool won) {
    if (won) VoSkitteronEnter::Instance()->WinIsSure();
    GetMgr<CameraMgr>()->SetTarget(nullptr);
    endCore = StartRoutine(TellLater(won));
}

Routine ProgressMgr::TellLater(bool won) {
    co_await Seconds(won ? winDelay : failDelay);
    endCore = nullptr;
    const auto level = GetMgr<TrelmLevelMgr>()->curLevel;
    if (level && level->wormCopy) level->wormCopy->StopAnim();
    GetMgr<UIMgr>()->OnGameEndRun(won);
    won ? NWin() : NFail();
}

void ProgressMgr::FireWinRun() {
    LogInfo("FireWinRun");
    PlayPreset(*this, HapticType::Success);
    PlaySound("Win sound 23");
    const auto entry = hub()->GetComponent<TrelmGameEntryGenFromPrefab>();
    // A test run that Lua did not start ends by tEndRun. Having no entry component counts as not
    // started by Lua.
    Fire(isTesting && !(entry && entry->fromLua) ? "tEndRun" : "tWinRun");
}

void ProgressMgr::FireFailRun() {
    LogInfo("FireFailRun");
    // Set before the flow hears of the loss: the worm's drawing code reads it to choose the losing
    // face.
    GetMgr<TrelmLevelMgr>()->curLevel->GetComponentInChildren<Worm>(true)->isDead = true;
    trelm::ProgressMgr::FireFailRun();
    // Shuts the four direction buttons, so that taking the move back is the one press left.
    GetMgr<UIMgr>()->Highlight(GetMgr<UIMgr>()->back);
}

void ProgressMgr::FireForceFailRun() {
    LogInfo("FireForceFailRun");
    trelm::ProgressMgr::FireForceFailRun();
}

// ---- levels ----------------------------------------------------------------------------------------------------------------------

void ConfigMgr::Awake() {
    // The second column is the template's key, and a row's position is the level's number.
    for (auto& row : ConvertCSVtoDataTable(levelCfgText->text).rows) sarnLevelConfigs.Add({WholeNumber(row[1])});
}

// Level 3 reads rows[2], whose trueLevelIndex is then looked up in levelParts; 0 reads the first
// row, as 1 does. A number beyond the table throws, while a key without a template logs a warning
// and leaves curLevelPrefab as it was.
void TrelmLevelMgr::LoadLevel(int index) {
    const auto& rows = GetMgr<ConfigMgr>()->sarnLevelConfigs;
    LogInfo(Format("load level : {}", index));
    LogInfo(Format("{}", rows.count()));
    if (index > rows.count()) throw Error(Format("not such level : {}", index));
    const auto level = levelParts.find(rows[std::max(index - 1, 0)].trueLevelIndex);
    if (level == levelParts.end()) return LogWarning(Format("not such level : {}", index));
    curLevelPrefab = level->second;
    curLevelPrefab->object->SetActive(false);  // it may stand in the scene
}

Routine TrelmLevelMgr::GenLevel(int) {
    if (curLevel) {
        // Snapshot 0 is the level's start, so a new run needs no second instance.
        GetMgr<GridMgr>()->RevertSnapshotToIndex0();
        co_return;
    }
    co_await Make();
}

Routine SkitteronTrelmLevel::InitLevel() {
    GetMgr<GridMgr>()->Init();
    const auto worm = GetComponentInChildren<Worm>(true);
    // Does its work on the first run alone, which is why the sprites are synced again below for
    // later runs.
    worm->Init();
    worm->SyncSpriteRender();
    worm->OnGameBegin();
    // isDog() is false until Init has chosen a skin, so this has to follow it.
    for (auto& mono : GetMgr<GridMgr>()->allList)
        if (auto food = As<Food>(mono)) food->SyncSprite(worm->isDog());
    if (wormCopy) {
        // Left from an earlier run: the demonstration starts over.
        wormCopy->StopAnim();
        wormCopy->StartAnim();
    }
    if (copyDataSo) {
        if (!wormCopy && wormCopyPrefab) {
            wormCopy = Instantiate(wormCopyPrefab, transform);
            wormCopy->dataListList = copyDataSo->copyDataListList;
            wormCopy->StartAnim();
        }
        GetMgr<UIMgr>()->keyList = copyDataSo->keyList;
    }
    co_await NextFrame();
}

}
