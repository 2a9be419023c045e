// The player's life, and the play of a loaded report.
#include "framework/battle/player/BattlePlayer.h"
#include "engine/animation/director.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/effects/BuffFx.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/episodes/HudEpisodes.h"
#include "framework/battle/episodes/StageEpisodes.h"
#include "framework/battle/hud/TalkingBubbles.h"
#include "framework/battle/stage/BattleComponentHub.h"
#include "framework/battle/stage/CameraRigController.h"
#include "framework/battle/stage/LightController.h"
#include "framework/core/Routines.h"
#include <unordered_set>

DESCRIBE(Dravo::Battle::BattleReportTimeData) { FIELDS(reportIndex, startTime, endTime) }
DESCRIBE(Dravo::Battle::BattlePlayer, engine::Component) {
    using namespace Dravo::Battle;
    using Words = const std::string&;
    STATICS(activeList, Instance)
    FIELDS(cameraRigController, lightController, layoutDirectory, backgroundDirectory, UICanvas, mask, fontSize, effect_level,
           isMaskTimelineEnable, PackageVersion, blackMaskFlag, isSimpleShadow, useMeshSimplify, maskColor)
    STATE(eventDirector, battleEvent, internalHandlers, postlude, roles, weapons, resetEpisodes, prelude, episodes, loadingTask, factory,
          layoutLoader, backgroundLoader, hub, PlayRoutine, random, lightTargetsSet, bInterruptSkillBySelf, predictTimeOfBattle,
          realTimeOfBattle, startTime, battleStageType, isMaxSpeed, needSaveTimeDataDic, CurrentRound, currentAction, playingAction,
          canPlayNext, concurrent, reportTimeDataDic, battlePredictTimes, realTimeDataOutPut, infinityBattleFlag)
    VIEWS(EnableInterruptSkillBySelf, CurrentAction)

    OVERLOAD(BattleBegin, void(Words))
    OVERLOAD(BattleBegin, void(int))
    OVERLOAD(BattleBegin, void(int, int))
    METHODS(SetLayout, SetLayoutOccupiedPosition, SetBackground, SetBackgroundScenePath, InitializeRandom, RandomRange, EnableSimpleShadow,
            SetSkillEffectLevel, SetUseMeshSimplify, GetUseMeshSimplify, SetBubbleFontSize, SetInfinityBattle, SetMaskEnable, SetMaskAlpha,
            BattleEnd, InitializeDimPlane, Reset, InsertOutsideSkill, InsertSkillDetail)
    METHODS(RegisterActor, SetActorHudData, SetActorBossHpData, SetActorBubbleData, RegisterWeapon, RegisterSummoned, GetRole, GetWeapon,
            GetSummonByPos)
    OVERLOAD(BeginSkill, void(uint32_t, const ActorIds&, Words, int, int))
    OVERLOAD(BeginSkill, void(uint32_t, Words, int, int))
    OVERLOAD(BeginSkillNew, void(uint32_t, const ActorIds&, Words, int, int, int))
    OVERLOAD(BeginSkillNew, void(uint32_t, Words, int, int, int))
    METHODS(SetupPrelude, SetupPreludeCutscene, SetupContainer, SetupPostlude, SetupPostludeCutscene, RoundStart, RoundEnd, SetupSuspend,
            SetupSuspendNew, SetupCutscene, InsertHightLight, AppendBlackMask, SetHudAlpha, WeaponPowerChange, WeaponPowerChangeBySegment,
            AppendEpisode, EndSkill, SetCurrentAction)
    OVERLOAD(AppendSegmentTarget, void(const ActorIds&, const ActorIds&))
    OVERLOAD(AppendSegmentTarget, void(const ActorIds&))
    METHODS(AppendAction, AppendCountDamage, AppendCountDamageNew, AppendHud, AppendNegativeHud, AppendTalkingBubble, AppendFloatText,
            AppendMultiSegmentFloatText, AppendMultiSegmentFloatTextInfo, AppendWinningStreak, AppendDimEffect, AppendReviveEpisode,
            AppendBuffFx, AppendAddBuff, AppendRemoveBuff, AppendAddBuffArray, AppendRemoveBuffArray, AppendModifyMaxHp, AppendModifyHp,
            AppendAddSustainedBuffFx, AppendRemoveSustainedBuffFx, AppendRolePropChange)

    METHODS(Load, Unload, Play, Replay, Stop, SkipToPostlude, Close, GetPlayingEpisode, FireRoundStart, SetSpeedUp, ClearBattle,
            ClearBattleRightPals, UnloadEpisodes, ClearEpisodes)
    ROUTINES(LoadWork, PlayWork, PlayPostlude)

    METHODS(OnEventEpisode, InitializeInternalHandler, OnHitHandler, OnDieHandler, OnNextHandler, OnRevive, OnSummoned, OnChangeBody,
            OnHideBody, OnLuaCallbackHandler, OnShowSkillInfo, OnStartDie, OnSummonBorn, FireWeaponPowerChanged, RolePropChanged,
            RoleLoaded, RegisterRequireBubbleTextHandler, UnRegisterRequireBubbleTextHandler)
#define BATTLE_DESCRIBE_PAIR(add, remove, event) METHODS(add, remove)
    BATTLE_REGISTRATIONS(BATTLE_DESCRIBE_PAIR)

    METHODS(SetNeedSaveTimeDataDic, ExecuteBattleDuration, GetBattlePredictTime, GetTimeByTargetReportIndex, GetReportIndexByTime,
            WriteRealTimeData, ClearMultipleBattleDatas, GetBttaleTime)
}

namespace Dravo::Battle {

constexpr int battleLights = 1, lobbyLights = 2;

List<Ref<BattlePlayer>> BattlePlayer::activeList;
Ref<BattlePlayer> BattlePlayer::Instance;
static const BeginsAnew thePlayers(BattlePlayer::activeList, BattlePlayer::Instance);

// An episode that fails is over; the battle goes on.
static bool AskEpisode(const Ref<Episode>& episode, bool (Episode::*question)()) {
    bool answer = false;
    Guarded("an episode", [&] { answer = (*episode.*question)(); });
    return answer;
}
template<class... A> static void TellEpisode(const Ref<Episode>& episode, void (Episode::*order)(A...), A... arguments) {
    Guarded("an episode", [&] { (*episode.*order)(arguments...); });
}

void BattlePlayer::Awake() {
    REPLACEABLE(Awake);
    Instance = this;
    if (!activeList.Contains(this)) activeList.Add(this);
    if (const auto below = UICanvas ? nullptr : Find("UIRoot/CanvasBelowHUD")) UICanvas = below->GetComponent<Canvas>();
    eventDirector = GetComponent<TimelineDirector>();
    loadingTask.clear();
    layoutLoader->player = backgroundLoader->player = this;
    if (!cameraRigController) cameraRigController = GetComponentInChildren<CameraRigController>();
    InitializeInternalHandler();
    InitializeDimPlane();
}

void BattlePlayer::LateUpdate() {
    REPLACEABLE(LateUpdate);
    for (auto& [id, role] : Roles(roles)) role->LateUpdate();
}

// Its routines end with the object's activity, and the stage's timelines are cut off next: what they had left would hit a dead stage.
void BattlePlayer::OnDisable() {
    if (!object->active()) Silence();
}

// The stage and the models die with it; what only counts references to them is told.
void BattlePlayer::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Close();
    for (auto* list : {&prelude, &episodes, &postlude}) ClearEpisodes(*list);
    for (auto& role : AllRoles()) {
        if (role->roleGO.object()) Base::GameObjectPool::Forget(role->roleGO);
        role->master = role->summoned = nullptr;
    }
    if (layoutLoader->battle.object()) Base::GameObjectPool::Forget(layoutLoader->battle);
}

// ---- playing -------------------------------------------------------------------------------------------------------------------

void BattlePlayer::Play() {
    REPLACEABLE(Play);
    if (!hub) throw Error("the battle can't be played: no stage is loaded");
    StopRoutine(PlayRoutine);
    Begin(PlayWork());
}

void BattlePlayer::Begin(Routine play) {
    ++interruptions;
    const Interruption over(this);
    const bool outer = std::exchange(starting, true);
    const auto routine = StartRoutine(std::move(play));
    starting = outer;
    if (!over || !PlayRoutine) PlayRoutine = routine;  // else a handler may have begun a newer one
}

Routine BattlePlayer::PlayWork() {
    REPLACEABLE_ROUTINE(PlayWork);
    const Interruption over(this);
    lightTargetsSet.clear();
    hub->NotifyBattleBegin();
    if (cameraRigController) cameraRigController->BattleBegin();
    if (lightController) lightController->SwitchLight(battleLights);
    if (mask) mask->object->SetActive(false);
    BattleEvent::Raise(BattleEvent::OnBattleEvent, "BattleBegin");

    for (int i = 0; !over && i < prelude.count(); ++i) {
        const auto episode = prelude[i];
        co_await PlayToItsEnd(episode, true);
        if (!over) TellEpisode(episode, &Episode::PlayComplete);
    }
    for (const bool endless = infinityBattleFlag; endless && !over;) {
        const int frame = Time::frameCount();
        co_await PlayMainList();
        if (Time::frameCount() == frame) co_await NextFrame();
    }
    if (!over) co_await PlayMainList();
    for (int i = 0; !over && i < episodes.count(); ++i)
        for (const auto episode = episodes[i]; !over && AskEpisode(episode, &Episode::HasAnyEpisodePlaying);) co_await NextFrame();
    if (!over) co_await PlayEnding(true);
}

Routine BattlePlayer::PlayToItsEnd(Ref<Episode> episode, bool asPlayingAction) {
    const Interruption over(this);
    TellEpisode(episode, &Episode::Play, true);
    if (asPlayingAction && !over) playingAction = episode;
    while (!over && AskEpisode(episode, &Episode::IsPlaying)) co_await NextFrame();
}

// Scripts may append to the list while it plays.
Routine BattlePlayer::PlayMainList() {
    const Interruption over(this);
    for (int i = 0; !over && i < episodes.count(); ++i) {
        const auto episode = episodes[mainIndex = i];
        canPlayNext = false;
        TellEpisode(episode, &Episode::Play, true);
        if (!over) playingAction = episode;
        auto handsOver = [&] {
            bool early = false;
            Guarded("an episode", [&] { early = episode->ValidateEarlyPlay(i + 1 < episodes.count() ? episodes[i + 1] : nullptr); });
            return early && canPlayNext;
        };
        while (!over && AskEpisode(episode, &Episode::IsPlaying) && !handsOver()) co_await NextFrame();
        if (!over) TellEpisode(episode, &Episode::PlayComplete);
    }
}

Routine BattlePlayer::PlayPostlude() {
    REPLACEABLE_ROUTINE(PlayPostlude);
    co_await PlayEnding(false);
}

Routine BattlePlayer::PlayEnding(bool asPlayingAction) {
    const Interruption over(this);
    for (int i = 0; !over && i < postlude.count(); ++i) co_await PlayToItsEnd(postlude[i], asPlayingAction);
    if (over) co_return;
    if (hub) hub->NotifyBattleEnd();
    BattleEvent::Raise(BattleEvent::OnBattleEvent, "BattleEnd");
    if (asPlayingAction && !over) playingAction = nullptr;
}

// What the old play still sends can start another on the same director, or bind the same timeline for somebody else.
bool BattlePlayer::PlayOn(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline, const Role::Binder& bind) {
    const Interruption over(this);
    do director->Stop();
    while (!over && director->IsPlaying());
    if (over) return false;
    director->asset(timeline);
    bind.Try(director, timeline);
    if (!over) director->Play();
    return !over;
}

bool BattlePlayer::InMainList(const Episode* episode) const {
    return (mainIndex < episodes.count() && episodes[mainIndex] == episode) || std::count(episodes.begin(), episodes.end(), episode);
}

Ref<Episode> BattlePlayer::GetPlayingEpisode() {
    REPLACEABLE(GetPlayingEpisode);
    return playingAction;
}

void BattlePlayer::FireRoundStart(int round) {
    REPLACEABLE(FireRoundStart, round);
    BattleEvent::Raise(BattleEvent::OnRoundBegin, CurrentRound = round);
}

void BattlePlayer::SetSpeedUp(bool _flag) {
    REPLACEABLE(SetSpeedUp, _flag);
    LogOrdinaryError(_flag ? "设置速度True" : "设置速度False");
    isMaxSpeed = _flag;
}

// ---- ending a play early -------------------------------------------------------------------------------------------------------

void BattlePlayer::EndRoutines() {
    ++interruptions;
    ++loadRun;
    StopAllRoutines();
}

// An action that is broken off doesn't give its camera back.
void BattlePlayer::LookAtAll() {
    if (cameraRigController && cameraRigController->AutoFouces) cameraRigController->Recover();
}

// Stopped timelines send the hits that they had left.
bool BattlePlayer::BreakOff() {
    EndRoutines();
    const Interruption over(this);
    for (auto& episode : Episodes(episodes))
        if (!over) TellEpisode(episode, &Episode::Stop);
    if (!over) LookAtAll();
    if (!over && hub) hub->NotifyBattleEnd();
    return !over;
}

// Stops all timelines, and drops what they had left.
void BattlePlayer::Silence() {
    ++interruptions;
    const bool outer = std::exchange(deaf, true);
    for (auto& role : AllRoles()) Guarded("StopAllDirector", [&] { role->StopAllDirector(); });
    if (eventDirector) eventDirector->Stop();
    deaf = outer;
}

void BattlePlayer::Stop() {
    REPLACEABLE(Stop);
    if (PlayStarted() && BreakOff()) BattleEvent::Raise(BattleEvent::OnBattleEvent, "BattleSkip");
}

void BattlePlayer::SkipToPostlude() {
    REPLACEABLE(SkipToPostlude);
    if (!PlayStarted() || BreakOff()) Begin(PlayPostlude());
}

void BattlePlayer::Replay() {
    REPLACEABLE(Replay);
    Silence();  // or the last play's hits would land in this one
    const Interruption over(this);
    for (auto* list : {&prelude, &episodes, &postlude})
        for (auto& episode : Episodes(*list)) TellEpisode(episode, &Episode::Stop);
    LookAtAll();
    if (random) random->LoadPlayState();
    for (auto& [id, role] : Roles(roles)) role->RestoreHp();
    if (hub) hub->Reset();
    if (over) return;
    for (auto& [id, role] : Roles(roles)) role->Reset();
    for (auto& [id, unit] : Roles(weapons)) {
        if (!unit->master) continue;  // a weapon stays as it is
        const bool fallen = unit->IsDead();
        unit->Reset();
        if (fallen && unit->node) unit->node->object->SetActive(false);  // until its birth
    }
    HideFallen();
    Play();
}

// Who fell in an earlier wave has neither a body nor a bar in this one.
void BattlePlayer::HideFallen() {
    for (auto& role : AllRoles())
        if (role->fellBefore) role->NotifyDead();
}

void BattlePlayer::Close() {
    REPLACEABLE(Close);
    if (PlayStarted()) {
        Silence();
        BreakOff();
        BattleEvent::OnBattleEvent.Clear();
    }
    activeList.Remove(this);
    if (Instance.object() == this) Instance = nullptr;
}

// ---- clearing ------------------------------------------------------------------------------------------------------------------

void BattlePlayer::ClearBattle() {
    REPLACEABLE(ClearBattle);
    EndRoutines();
    Silence();
    if (UICanvas) UICanvas->worldCamera(UICanvas->GetComponentInChildren<Camera>());
    if (hub) hub->Clear();
    Unload();
    for (auto* list : {&prelude, &episodes, &postlude}) ClearEpisodes(*list);
    if (cameraRigController) cameraRigController->Stop();
    for (auto& role : AllRoles()) {
        role->Clear();
        factory->Destroy(role);
    }
    roles.clear();
    weapons.clear();
    loadingTask.clear();
    layoutLoader->Unload();  // also what a report that was never loaded has asked of them
    backgroundLoader->Unload();
    currentAction = playingAction = nullptr;
    if (const auto last = std::exchange(random, nullptr)) last->Dispose();
    if (lightController) lightController->SwitchLight(lobbyLights);
    lightTargetsSet.clear();
}

void BattlePlayer::ClearBattleRightPals() {
    REPLACEABLE(ClearBattleRightPals);
    EndRoutines();
    Silence();
    if (hub && hub->fxManager) hub->fxManager->Reset();
    if (cameraRigController) cameraRigController->Stop();
    for (auto* list : {&prelude, &episodes, &postlude}) UnloadEpisodes(*list);
    for (auto* list : {&prelude, &episodes, &postlude}) ClearEpisodes(*list);
    currentAction = playingAction = nullptr;
    for (auto* side : {&roles, &weapons}) {
        for (auto& [id, role] : Roles(*side)) {
            if (role->position < FirstUpperPosition) continue;
            if (hub && hub->bubbleManager) hub->bubbleManager->CloseIntroductionOf(role);
            layoutLoader->Vacate(role->position);
            role->Unload();
            role->Clear();
            loadingTask.Remove(role);
            side->erase(id);
        }
    }
    // The episodes' children are back in their pools too, and must not be unloaded as whatever they become next.
    std::erase_if(loadingTask, [](auto& task) { return As<Episode>(task) && !As<Episode>(task)->player; });
}

void BattlePlayer::UnloadEpisodes(const Episodes& list) {
    REPLACEABLE(UnloadEpisodes, list);
    const std::unordered_set<Ref<LoadingTask>> unloaded(list.begin(), list.end());
    for (auto& episode : Episodes(list)) TellEpisode(episode, &Episode::Unload);
    std::erase_if(loadingTask, [&](auto& task) { return unloaded.contains(task); });
}

void BattlePlayer::ClearEpisodes(Episodes& list) {
    REPLACEABLE(ClearEpisodes, list);
    for (auto& episode : std::exchange(list, {}))
        Guarded("an episode", [&] {
            episode->Clear();
            factory->DestroyEpisode(episode);
        });
}

}
