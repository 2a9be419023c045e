#include "minigames/games/component_games/vosarnovel/ProgressMgr.h"
#include "engine/data/preferences.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"
#include "minigames/games/component_games/vosarnovel/lessons/Tutorial.h"

DESCRIBE(DezoroRevo::VoSarnovel::ProgressMgr, trelm::ProgressBase) {
    FIELDS(tutorialModuleRefer)
    STATE(tutorialMgr)
    METHODS(Loaded, ConfigSet, BeginRun, EndRun, FailRun, WinRun, SePhy2DCollisionMask)
}

namespace DezoroRevo::VoSarnovel {

// ---- states ----------------------------------------------------------------------------------------------------------------------

void ProgressMgr::SetUpScene() {
    Physics2D::simulationMode = Physics2D::Simulation::Script;
    QualitySettings::shadowDistance = shadowDistance;
}

void ProgressMgr::Configure() {
    Permit("enter", "tLoaded", "setConfig");
    Permit("setConfig", "tConfigSet", "drawing");
    Permit("drawing", "tBeginRun", "transition");
    Permit("running", "tEndRun", "transition");
    Permit("running", "tReset", "transition");
    Permit("running", "tFailRun", "fail");
    Permit("running", "tWinRun", "win");
    Permit("fail", "tReset", "transition");
    Permit("transition", "tDrawTranEnd", "drawing");
    Permit("transition", "tRunTranEnd", "running");
}

void ProgressMgr::SePhy2DCollisionMask() {
    // 12 vehicles, 13 roads, 14 beams and ropes, 15 scenery, 16 and 17 what is broken; 10 only stops the drawing.
    constexpr int Apart[][2] = {{10, 12}, {10, 13}, {10, 14}, {10, 15}, {10, 16}, {10, 17},
                                {12, 14}, {12, 16}, {13, 13}, {13, 16}, {14, 14}, {17, 17}};
    for (auto& [a, b] : Apart) Physics2D::IgnoreLayerCollision(a, b);
    shadowDistance = QualitySettings::shadowDistance = GetMgr<ConfigMgr>()->gameConfig()->shadowDistance;
}

void ProgressMgr::OnTran(Transition t) {
    LogInfo(t.destination + "->" + t.source + " " + t.trigger);
    if (t.destination == "setConfig") {
        SePhy2DCollisionMask();
        GetMgr<ConfigMgr>()->SetConfig();
    } else if (t.destination == "drawing") Draw();
    else if (t.destination == "running") Run();
    else if (t.destination == "win") NWin();
    else if (t.destination == "fail") NFail();
    else if (t.source == "drawing") EnterRun();
    else {
        const bool interrupted = t.trigger == "tReset" && t.source == "running";
        StartRoutine(LeaveRun(interrupted ? 0.25f : 0.5f, interrupted || lacksTutorial_));  // a lesson needs what it began with
    }
}

void ProgressMgr::FailRun() {
    PlayPreset(*this, HapticType::Failure);
    Fire("tFailRun");
}
void ProgressMgr::WinRun() {
    PlayPreset(*this, HapticType::Success);
    Fire("tWinRun");
}

// ---- drawing ---------------------------------------------------------------------------------------------------------------------

Routine ProgressMgr::Load() {
    if (tutorialModuleRefer) tutorialModuleRefer->InitRefer(copy());
    co_await NextFrame();
    const int index = hub()->levelIndex;
    const auto levels = GetMgr<SarnLevelMgr>();
    levels->LoadLevel(index);
    GetMgr<SarnUIMgr>()->levelText->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(7706).value_or(""), index));
    while (!levels->curLevelPrefab) co_await NextFrame();
    LoadMap();
    Loaded();
}

void ProgressMgr::LoadMap() {
    const auto config = GetMgr<ConfigMgr>();
    const auto saved = GetMgr<SnapshotMgr>();
    const std::string& own = GetMgr<SarnLevelMgr>()->curLevelPrefab->mapJson;
    own.empty() ? saved->LoadMapFromDisk(config->curLevelIndex(), config->gameVersion) : saved->LoadMapFroLevelMap(own);
}

void ProgressMgr::DiscardConstruction() {
    GetMgr<BarCreatorUIMgr>()->EndGestures();
    const auto config = GetMgr<ConfigMgr>();
    Preferences::Delete(Format("{}:{}:sarn_snapshot_map", config->gameVersion, config->curLevelIndex()));
    LoadMap();
    GetMgr<SnapshotMgr>()->saveMapStack.clear();
    GetMgr<SnapshotMgr>()->SyncCurrentMap();
}

void ProgressMgr::Draw() {
    const auto levels = GetMgr<SarnLevelMgr>();
    levels->GenLevel(hub()->levelIndex);
    const auto ui = GetMgr<SarnUIMgr>();
    ui->InitFsm();
    if (levels->curBg) levels->curBg->SetBg();
    Physics2D::simulationMode = Physics2D::Simulation::Script;
    GetMgr<SnapshotMgr>()->SyncCurrentMap();
    const auto construction = GetMgr<SupportsMgr>();
    construction->DeleteToDelete();

    const auto creator = GetMgr<BarCreatorUIMgr>();
    creator->OpenViews();
    for (auto& image : {creator->bgImg, creator->bgImg2}) image->enabled(true);
    for (auto& car : levels->curLevel->cars) car->SetCanUpdate(false);
    for (auto& balloon : levels->curLevel->ballons) balloon->SetCanUpdate(false);
    levels->curLevel->BeginLevel();
    GetMgr<CameraMgr>()->Sync2DSize();
    for (auto& known : construction->connections) {
        if (auto rope = As<Rope>(known.support)) rope->SetCollideOn(true);
        known.support->SetRigidbodyDynamic(false);
        known.support->SetOutLine(true);
    }
    ui->Init();
    if (lacksTutorial_) StartRoutine(GenTutorial());
    ShowLevelsControls();
    TellPlaying();
}

void ProgressMgr::ShowLevelsControls() {
    const auto level = GetMgr<SarnLevelMgr>()->curLevel;
    const auto ui = GetMgr<SarnUIMgr>();
    if (level->levelIndex <= 5) ui->ropeBtn->object->SetActive(false);
    if (level->levelIndex <= 8) ui->steelBtn->object->SetActive(false);
    if (!tutorialMgr) return;
    tutorialMgr->curTutorial = level->tutorial();
    if (tutorialMgr->curTutorial) tutorialMgr->curTutorial->OnBack();
}

// ---- running ---------------------------------------------------------------------------------------------------------------------

void ProgressMgr::EnterRun() {
    GetMgr<SarnUIMgr>()->Fire("tRun");
    const auto creator = GetMgr<BarCreatorUIMgr>();
    for (auto& image : {creator->bgImg, creator->bgImg2}) image->enabled(false);
    creator->CloseViews();
    const auto level = GetMgr<SarnLevelMgr>()->curLevel;
    if (level->water) level->water->BeginRun();
    if (level->mid) level->mid->object->SetActive(true);
    for (auto& known : GetMgr<SupportsMgr>()->connections) known.support->SetOutLine(false);
    GetMgr<CameraMgr>()->TranFrom2DTo3D();
    Fire("tRunTranEnd");
}

void ProgressMgr::Run() {
    inGameTiemr = 0;
    Physics2D::simulationMode = Physics2D::Simulation::FixedUpdate;
    GetMgr<Physic3DWorldMgr>()->OnBeginRun();
    for (auto& known : GetMgr<SupportsMgr>()->connections) known.support->SetRigidbodyDynamic(true);
    for (auto& [key, point] : GetMgr<GridMgr>()->allPoints) {
        if (point) {
            point->Init2();
            point->enabled(false);
        } else LogError(Format("({:.2f}, {:.2f})", key.x, key.y));
    }
    // An undo may have put another point in the place of the anchor that each balloon held.
    for (auto& balloon : GetMgr<SarnLevelMgr>()->curLevel->ballons) balloon->SetCanUpdate(false);
    StartRoutine(StartRun());
}

Routine ProgressMgr::StartRun() {
    const auto level = GetMgr<SarnLevelMgr>()->curLevel;
    co_await level->StartAnimation();
    co_await Seconds(0.5f);
    if (!level || state() != "running") co_return;
    for (auto& car : level->cars) car->SetCanUpdate(true);
    for (auto& balloon : level->ballons) balloon->SetCanUpdate(true);
}

Routine ProgressMgr::LeaveRun(float least, bool discards) {
    for (; inGameTiemr < least; inGameTiemr += Time::frameTime()) co_await NextFrame();
    GetMgr<SarnUIMgr>()->Fire("tEndRun");
    const auto cameras = GetMgr<CameraMgr>();
    discards ? cameras->TranFrom3DTo2DFast() : cameras->TranFrom3DTo2D();
    if (discards) DiscardConstruction();
    if (auto mid = GetMgr<SarnLevelMgr>()->curLevel->mid) mid->object->SetActive(false);
    Fire("tDrawTranEnd");
}

// ---- again, and the tutorial -------------------------------------------------------------------------------------------------------

void ProgressMgr::ResetLua() {
    if (tutorialMgr && CanReset()) {
        const auto display = tutorialMgr->transform->parent();
        TrelmGame::RemoveMgr<Tutorial::TutorialMgr>();
        Destroy(display->object);
        tutorialMgr = nullptr;
        lacksTutorial_ = true;
    }
    if (state() != "drawing") return Fire("tReset");
    DiscardConstruction();
    if (lacksTutorial_) StartRoutine(GenTutorial());
}

Routine ProgressMgr::GenTutorial() {
    lacksTutorial_ = false;
    if (!tutorialModuleRefer || !GetMgr<SarnLevelMgr>()->curLevel->tutorial()) co_return;
    const auto loading = std::make_shared<TrelmLoadingRefer>();
    const Callback<void(Ref<SceneObject>)> place = [this](Ref<SceneObject> display) {
        display->transform->SetParent(GetMgr<SarnUIMgr>()->overlayCanvas->transform, false);
        display->transform->localScale(Vector3::one);
        display->transform->SetLast();
        tutorialMgr = display->GetComponentInChildren<Tutorial::TutorialMgr>(true);
        TrelmGame::AddMgr(tutorialMgr);
        display->SetActive(false);
    };
    tutorialModuleRefer->InitReferAndGen(copy(), loading, place);
    while (!loading->loaded) co_await NextFrame();
    tutorialMgr->curTutorial = GetMgr<SarnLevelMgr>()->curLevel->tutorial();
    tutorialMgr->onTutorialFinished = [this] { GetMgr<ConfigMgr>()->SavePlayerConfig(); };
    tutorialMgr->transform->parent()->object->SetActive(true);
    tutorialMgr->object->SetActive(true);
}

}
