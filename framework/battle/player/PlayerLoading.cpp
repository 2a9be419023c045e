// Loading a report: the stage first and alone, then everything else side by side.
#include "engine/core/clock.h"
#include "engine/draw/camera.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleComponentHub.h"
#include "framework/battle/stage/CameraRigController.h"

namespace Dravo::Battle {

// The bundle manager tries a download again and again: after so many seconds in which nothing has come, the battle stops waiting.
constexpr float loadingPatience = 60;

static void ReportProgress(int done, int total) {
    BattleEvent::Raise(BattleEvent::OnLoadingProgressChanged, total ? float(done) / float(total) : 0);
}

void BattlePlayer::Load() {
    REPLACEABLE(Load);
    StartRoutine(LoadWork());
}

void BattlePlayer::Unload() {
    REPLACEABLE(Unload);
    for (auto tasks = loadingTask; !tasks.empty(); tasks.pop_back()) Guarded("Unload", [&] { tasks.Last()->Unload(); });
}

Routine BattlePlayer::LoadWork() {
    REPLACEABLE_ROUTINE(LoadWork);
    const int run = ++loadRun;
    loadingTask.clear();
    missedPaths.clear();
    BattleEvent::Raise(BattleEvent::OnLoadingBegin);
    if (run != loadRun) co_return;
    CollectTasks();
    co_await NextFrame();

    if (run == loadRun) ReportProgress(0, loadingTask.count());
    if (run != loadRun) co_return;
    StartTask(layoutLoader);
    for (const float since = Time::unscaledTime(); !Finished(layoutLoader, Time::unscaledTime() - since > loadingPatience);) {
        co_await NextFrame();
        if (run != loadRun) co_return;
    }
    if (hub) co_await NextFrame();  // its components start
    if (run != loadRun) co_return;
    if (hub) {  // without a stage there is nowhere to put the rest
        Guarded("LayoutLoaded", [&] { hub->LayoutLoaded(); });
        if (run == loadRun) co_await LoadInSlots(run);
        if (run == loadRun) Guarded("IniatilaizeAfterLoad", [&] { FinishStage(); });
    }
    co_await NextFrame();

    if (run != loadRun) co_return;
    for (auto& role : AllRoles())  // first: the handler may begin the play, and its camera looks for them
        if (cameraRigController && role->card()) cameraRigController->Add(role->card()->transform, 1, 1);
    BattleEvent::Raise(BattleEvent::OnLoadingCompleted);
    if (loadingTask.empty()) co_return;  // the handler has cleared the battle
    if (std::exchange(needSaveTimeDataDic, false)) ExecuteBattleDuration();
}

void BattlePlayer::CollectTasks() {
    auto collect = [&](const Ref<LoadingTask>& task) { Guarded("CollectLoadingTask", [&] { task->CollectLoadingTask(loadingTask); }); };
    collect(layoutLoader);
    collect(backgroundLoader);
    for (auto& [id, role] : Roles(roles)) collect(role);
    for (auto* list : {&prelude, &episodes, &postlude})
        for (auto& episode : Episodes(*list)) collect(episode);
    for (auto& [id, weapon] : Roles(weapons)) collect(weapon);
}

Routine BattlePlayer::LoadInSlots(int run) {
    const LoadingTasks tasks = loadingTask;
    concurrent = LoadingTasks(LoadingSlots);
    int done = 1, next = 1, reported = 0;
    ReportProgress(done, tasks.count());
    for (float lastArrival = Time::unscaledTime(); run == loadRun && done < tasks.count();) {
        const bool overdue = Time::unscaledTime() - lastArrival > loadingPatience;
        for (int slot = 0; slot < LoadingSlots && run == loadRun; ++slot) {
            if (!concurrent[slot] && next < tasks.count()) StartTask(concurrent[slot] = tasks[next++]);
            else if (concurrent[slot] && Finished(concurrent[slot], overdue)) {
                ++done;
                concurrent[slot] = nullptr;
            }
        }
        if (run == loadRun && std::exchange(reported, done) != done) {
            ReportProgress(done, tasks.count());
            lastArrival = Time::unscaledTime();
        }
        co_await NextFrame();
    }
}

void BattlePlayer::StartTask(Ref<LoadingTask> task) {
    if (!Guarded("Load", [&] { task->Load(); })) task->failed = true;
}

bool BattlePlayer::Finished(Ref<LoadingTask> task, bool overdue) {
    bool loaded = false, waiting = false;
    Guarded("IsLoaded", [&] {
        loaded = task->IsLoaded();
        waiting = !loaded && !overdue && !task->HasFailed();
    });
    if (loaded || waiting) return loaded;
    if (const auto role = As<Role>(task); role && role->loadingState == LoadingState::Unloaded) return true;  // as a script wished
    const std::string path = task == backgroundLoader ? backgroundLoader->scenePath : task->GetResourceName();
    if (!missedPaths.Contains(path)) {
        missedPaths.Add(path);
        LogError(Format("the battle goes on without \"{}\", which {} can't load", path, task->type().name));
    }
    return true;
}

void BattlePlayer::FinishStage() {
    hub->IniatilaizeAfterLoad();
    for (auto& role : AllRoles()) {
        role->RememberHp();
        role->fellBefore = role->IsDead() && role->card() && !role->card()->object->activeSelf();
    }
    HideFallen();
    if (random) random->SavePlayState();
    if (UICanvas && hub) UICanvas->worldCamera(hub->battleCamera);
}

}
