#include "framework/battle/episodes/EpisodeAction.h"
#include "engine/animation/director.h"
#include "engine/core/clock.h"
#include "framework/battle/episodes/StageEpisodes.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/stage/CameraRigController.h"
#include "framework/battle/timeline/BattleTracksBinding.h"

DESCRIBE(Dravo::Battle::EpisodeAction, Dravo::Battle::Episode) {
    FIELDS(res, skill, caster, role, rootSourceIds, skillId, targets, onHitAction, viceAction, multiSegmentAction, episodeDimList,
           onReviveAction, skillPropertySet, loadState, playState, isMain, cameraRate, playTime)
    OVERLOAD(IsPlaying, bool())
    OVERLOAD(IsPlaying, bool(const Dravo::Battle::Episodes&))
    METHODS(SetSkillProperty, GetSkillProperty, GetRole, PlayRoleOnHit, OnHit, OnDie, OnRevive, SetRoleState, ClearWeaponPower,
            IsTrackValid)
}

namespace Dravo::Battle {

static Episodes Flat(const List<Episodes>& bySegment) {
    Episodes all;
    for (auto& some : bySegment) all.AddRange(some);
    return all;
}

// ---- building it ---------------------------------------------------------------------------------------------------------------

void EpisodeAction::AddAt(List<Episodes>& bySegment, const Ref<Episode>& episode, int segment) {
    CheckSegment(segment);
    episode->parent = this;
    if (segment >= bySegment.count()) bySegment.resize(segment + 1);
    bySegment[segment].Add(episode);
}

void EpisodeAction::AppendSubEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendSubEpisode, episode, segment);
    AddAt(onHitAction, episode, segment);
}
void EpisodeAction::AppendReviveEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendReviveEpisode, episode, segment);
    AddAt(onReviveAction, episode, segment);
}
void EpisodeAction::AppendViceEpisode(Ref<Episode> episode) {
    REPLACEABLE(AppendViceEpisode, episode);
    viceAction.Add(episode);
}
void EpisodeAction::AppendMultiSegmentEpisode(Ref<Episode> episode) {
    REPLACEABLE(AppendMultiSegmentEpisode, episode);
    multiSegmentAction.Add(episode);
}
void EpisodeAction::AppendDimEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendDimEpisode, episode, segment);
    AppendViceEpisode(episode);
    episodeDimList.Add(episode);
}

void EpisodeAction::SetSkillProperty(const std::string& key, int value) {
    REPLACEABLE(SetSkillProperty, key, value);
    skillPropertySet[key] = value;
}
int EpisodeAction::GetSkillProperty(const std::string& key) {
    REPLACEABLE(GetSkillProperty, key);
    return skillPropertySet.contains(key) ? skillPropertySet[key] : 0;
}

Episodes EpisodeAction::Children() const {
    Episodes all = Flat(onHitAction);
    all.AddRange(viceAction);
    all.AddRange(multiSegmentAction);
    return all;
}

void EpisodeAction::Clear() {
    REPLACEABLE(Clear);
    Recycle(Flat(onReviveAction));
    Recycle(Children());
    Unload();
    mastersAction = nullptr;
    Episode::Clear();
}

// ---- loading -------------------------------------------------------------------------------------------------------------------

void EpisodeAction::Load() {
    REPLACEABLE(Load);
    waitResourceLoad = false;
    if (res.empty() || skill) return;
    BeginLoading(loadState);
    Fetch<TimelineAsset>(res, [this](Ref<TimelineAsset> timeline) {
        if (loadStartTime == 0) return ClearLoader();
        loadState = LoadingState::Loaded;
        if (!skill) skill = timeline;
        if (!skill) LogError("skill null :" + res);
        else CheckHits();
        if (playState == EpisodePlayState::Play && !ShouldWaitResourceLoad()) Play(isMain);
    });
}

void EpisodeAction::Unload() {
    REPLACEABLE(Unload);
    if (!res.empty()) {
        skill = nullptr;
        ClearLoader();
    }
    measured = nullptr;
    loadStartTime = 0;
    loadState = LoadingState::Unloaded;
    playState = EpisodePlayState::Stop;
}

// What hangs on a hit that the timeline never sends is lost.
void EpisodeAction::CheckHits() const {
    for (int i = 0; i < onHitAction.count(); ++i)
        if (!onHitAction[i].empty() && !SendsHit(*skill, i)) LogWarning(Format("{} has no \"OnHit\" with \"param\": \"{}\"", res, i));
}

bool EpisodeAction::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return res.empty() || skill || LoadsEarly(loadState);
}
void EpisodeAction::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
    CollectAll(Children(), list);
}
std::string EpisodeAction::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- playing -------------------------------------------------------------------------------------------------------------------

Ref<Role> EpisodeAction::GetRole(bool printWarning) {
    REPLACEABLE(GetRole, printWarning);
    if (player) return caster > Role::LastFighter ? player->GetWeapon(caster, printWarning) : player->GetRole(caster, printWarning);
    LogError(Format("BattlePlayer is Null!!!!，caster = {}，printWarning={}", caster, printWarning ? "True" : "False"));
    return nullptr;
}

void EpisodeAction::Play(bool main) {
    REPLACEABLE(Play, main);
    const BattlePlayer::Interruption over(player);
    playState = EpisodePlayState::Play;
    isMain = main;
    playTime = Time::appTime();
    if (main) player->SetCurrentAction(this);
    role = GetRole(true);
    if (role && skill) {
        // Only here has the caster's last timeline sent all that it had left, which may have used this one for somebody else.
        role->PlayDirector(this, SkillType::Unknown, [self = Ref(this)](Ref<TimelineDirector> director, Ref<TimelineAsset> timeline) {
            for (auto& episode : Episodes(self->multiSegmentAction)) episode->Rewind();
            MuteMissingSegments(*timeline, *self);
            self->Bind(director, timeline);
            self->measured = nullptr;  // what has been muted doesn't count
        });
        if (!over) ClearWeaponPower();
        if (!over) ReportIfDeath(role->id);
    }
    for (auto& vice : Episodes(viceAction)) {
        if (const auto action = As<EpisodeAction>(vice); action && !over) action->ReportIfDeath(action->caster);
        if (!over) PlayAll({vice});
    }
    if (over) return;
    if (!role) LogError("Role is null！");
    else if (player->cameraRigController) player->cameraRigController->AttackFouces(role);
    if (skillId) BattleEvent::Raise(BattleEvent::OnBattleAction, caster, skillId);
}

void EpisodeAction::ReportIfDeath(uint32_t id) {
    if (GetSkillProperty("die") == 1 && !(player && player->infinityBattleFlag)) BattleEvent::Raise(BattleEvent::OnRoleDeadInfo, id);
}

void EpisodeAction::ClearWeaponPower() {
    REPLACEABLE(ClearWeaponPower);
    if (caster > Role::LastFighter) player->FireWeaponPowerChanged(0, caster);
}

void EpisodeAction::Bind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline) {
    REPLACEABLE(Bind, director, timeline);
    if (timeline) BattleEvent::Raise(BattleEvent::OnRoundActionBind, director, timeline, this);
}

void EpisodeAction::PlayRoleOnHit(bool main) {
    REPLACEABLE(PlayRoleOnHit, main);
    const BattlePlayer::Interruption over(player);
    Play(main);
    const auto target = over ? nullptr : GetRole(false);
    if (!target) return;
    target->SetSkillType(this, SkillType::OnHit);
    if (player->cameraRigController) player->cameraRigController->DefendFouces(target);
    BattleEvent::Raise(BattleEvent::OnBattleHit, caster, target->id, skillId);
}

void EpisodeAction::OnHit(int segment) {
    REPLACEABLE(OnHit, segment);
    if (segment < 0 || segment >= onHitAction.count()) return;
    const BattlePlayer::Interruption over(player);
    for (auto& episode : Episodes(onHitAction[segment])) {
        Guarded("a hit", [&] {
            const auto reaction = As<EpisodeAction>(episode);
            if (!reaction) {
                if (role && role->node) episode->Play(false);
                return;
            }
            // A target in the middle of its own skill goes on with that, unless it dies, alone or with its master.
            const auto target = reaction->GetRole(false);
            const auto masters = reaction->mastersAction;
            const bool dies = reaction->GetSkillProperty("die") || (masters && masters->GetSkillProperty("die"));
            if (!target || !target->IsPlayingSkill() || target->IsState(Role::State::OnHit) || dies) reaction->PlayRoleOnHit(false);
        });
        if (over) return;
    }
    PlayAll(multiSegmentAction);
}

void EpisodeAction::OnDie() {
    REPLACEABLE(OnDie);
    if (const auto actor = GetRole(true)) actor->NotifyDead();
}

void EpisodeAction::OnRevive(int segment) {
    REPLACEABLE(OnRevive, segment);
    if (segment >= 0 && segment < onReviveAction.count()) PlayAll(onReviveAction[segment]);
}

void EpisodeAction::SetRoleState(Role::State state) {
    REPLACEABLE(SetRoleState, state);
    if (const auto actor = GetRole(true)) actor->SetState(state);
}

void EpisodeAction::PlayComplete() {
    REPLACEABLE(PlayComplete);
    for (auto& episode : Episodes(episodeDimList))
        if (As<EpisodeDim>(episode)) episode->Stop();
    if (player->InMainList(this)) player->realTimeOfBattle += Time::appTime() - playTime;
    if (const auto rig = player->cameraRigController; rig && rig->AutoFouces) rig->Recover();
}

void EpisodeAction::Stop() {
    REPLACEABLE(Stop);
    const BattlePlayer::Interruption over(player);
    playState = EpisodePlayState::Stop;
    if (const auto actor = GetRole(false)) actor->StopDirector(this);
    if (!over) StopAll(Children());
    if (!over) StopAll(Flat(onReviveAction));
}

// ---- how long it lasts ---------------------------------------------------------------------------------------------------------

bool EpisodeAction::IsTrackValid(int segment) {
    REPLACEABLE(IsTrackValid, segment);
    return segment < std::max(onHitAction.count(), 1);
}

double EpisodeAction::GetDuration() {
    REPLACEABLE(GetDuration);
    if (!skill) return 0;
    if (measured != skill || measuredSegments != onHitAction.count()) {
        MuteMissingSegments(*skill, *this);
        measured = skill;
        measuredSegments = onHitAction.count();
        duration = TimeOfNext(*skill);
    }
    return duration;
}

bool EpisodeAction::TimelineRuns(const Ref<Role>& actor) { return actor->IsPlayingSkill() && actor->IsPlayingSkill(GetDuration()); }

bool EpisodeAction::IsPlaying() {
    REPLACEABLE(IsPlaying);
    if (LoadsEarly(loadState)) return WithinTimeOut();
    const auto actor = GetRole(false);
    return actor && actor->IsLoaded() && (TimelineRuns(actor) || IsPlaying(Children()));
}

bool EpisodeAction::IsPlaying(const Episodes& list) {
    REPLACEABLE(IsPlaying, list);
    return AnyAwaited(list);
}

bool EpisodeAction::HasAnyEpisodePlaying() {
    REPLACEABLE(HasAnyEpisodePlaying);
    const auto actor = GetRole(false);
    return actor && actor->IsLoaded() && (TimelineRuns(actor) || AnyPlaying(Children()));
}

bool EpisodeAction::ShouldWait() {
    REPLACEABLE(ShouldWait);
    return LoadsEarly(loadState);
}

bool EpisodeAction::ValidateEarlyPlay(Ref<Episode> next) {
    REPLACEABLE(ValidateEarlyPlay, next);
    const auto action = As<EpisodeAction>(next);
    return !IsPlaying(Flat(onHitAction)) && action && (player->EnableInterruptSkillBySelf() || action->caster != caster);
}

}
