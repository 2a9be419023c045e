#include "framework/battle/episodes/SceneEpisodes.h"
#include "engine/animation/animator.h"
#include "engine/animation/director.h"
#include "engine/core/clock.h"
#include "engine/draw/camera.h"
#include "framework/battle/hud/BattleCutscene.h"
#include "framework/battle/hud/TalkingBubbles.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/stage/BattleInput.h"
#include "framework/core/GameSchemeProxy.h"

DESCRIBE(Dravo::Battle::EpisodeLudus, Dravo::Battle::Episode) {
    FIELDS(res, timeline, subAction, playTime)
    METHODS(BindDirector)
}
DESCRIBE(Dravo::Battle::EpisodeCutscene, Dravo::Battle::Episode) { FIELDS(res, prefab, cutscene) }
DESCRIBE(Dravo::Battle::EpisodeMaskedStop, Dravo::Battle::Episode) {
    FIELDS(caster, suspend, prefab, maskGo, res, state, node, mat, oriMat)
}
DESCRIBE(Dravo::Battle::EpisodeSuspend, Dravo::Battle::EpisodeMaskedStop) { METHODS(OnClick) }
DESCRIBE(Dravo::Battle::EpisodeSuspendNew, Dravo::Battle::EpisodeMaskedStop) {
    FIELDS(SuspendHandler)
    METHODS(RegisterSuspendEndHandler)
}

namespace Dravo::Battle {

// ---- prelude and postlude ------------------------------------------------------------------------------------------------------

void EpisodeLudus::Play(bool main) {
    REPLACEABLE(Play, main);
    playTime = Time::appTime();
    if (!timeline || player->PlayOn(player->eventDirector, timeline, [this](auto director, auto asset) { BindDirector(director, asset); }))
        PlayAll(subAction);
}

void EpisodeLudus::BindDirector(Ref<TimelineDirector> director, Ref<TimelineAsset> asset) {
    REPLACEABLE(BindDirector, director, asset);
    for (auto& output : asset->Outputs()) {
        if (output.targetType == &classOf<Animator>) director->SetBinding(output.sourceTrack, player->hub->GetComponent<Animator>());
        else if (output.targetType == &classOf<Transform>) director->SetBinding(output.sourceTrack, player->transform);
    }
}

bool EpisodeLudus::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return (player->eventDirector && player->eventDirector->IsPlaying()) || AnyPlaying(subAction);
}
double EpisodeLudus::GetDuration() {
    REPLACEABLE(GetDuration);
    return timeline ? timeline->duration() : 0;
}
void EpisodeLudus::Stop() {
    REPLACEABLE(Stop);
    const BattlePlayer::Interruption over(player);
    if (player->eventDirector) player->eventDirector->Stop();
    if (!over) StopAll(subAction);
}
void EpisodeLudus::AppendSubEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendSubEpisode, episode, segment);
    subAction.Add(episode);
}
void EpisodeLudus::PlayComplete() {
    REPLACEABLE(PlayComplete);
    if (player->prelude.Contains(this)) player->realTimeOfBattle += Time::appTime() - playTime;
}
void EpisodeLudus::Clear() {
    REPLACEABLE(Clear);
    if (player && player->eventDirector) player->eventDirector->asset(nullptr);
    Recycle(subAction);
    Unload();
    Episode::Clear();
}
void EpisodeLudus::Load() {
    REPLACEABLE(Load);
    Fetch<TimelineAsset>(res, [this](Ref<TimelineAsset> loaded) {
        if (!timeline) timeline = loaded;
    });
}
void EpisodeLudus::Unload() {
    REPLACEABLE(Unload);
    timeline = nullptr;
    ClearLoader();
}
bool EpisodeLudus::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return res.empty() || timeline;
}
void EpisodeLudus::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
    CollectAll(subAction, list);
}
std::string EpisodeLudus::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- cut-scenes ----------------------------------------------------------------------------------------------------------------

void EpisodeCutscene::Play(bool main) {
    REPLACEABLE(Play, main);
    if (!prefab) return;
    Stop();  // one that a skipped play has left
    const auto hub = player->hub;
    shown = Instantiate(prefab, hub->transform);
    const auto scene = cutscene = shown->GetComponent<BattleCutscene>();
    if (!scene) return;
    if (const auto canvas = shown->GetComponent<Canvas>()) canvas->worldCamera(hub->battleCamera);
    if (hub->input) scene->CaptureInput(hub->input);
    scene->player = player;
    scene->Play();
    LogOrdinaryError("播放一个战斗中过场动画");
}

bool EpisodeCutscene::IsPlaying() {
    REPLACEABLE(IsPlaying);
    if (cutscene && !cutscene->IsPlaying()) Remove();
    return bool(cutscene);
}

void EpisodeCutscene::Stop() {
    REPLACEABLE(Stop);
    if (cutscene) cutscene->Stop();
    Remove();
}

void EpisodeCutscene::Remove() {
    if (const auto scene = std::exchange(cutscene, nullptr)) {
        scene->StopAllRoutines();  // no line begins in its last frame
        if (const auto hub = player ? player->hub : nullptr; hub && hub->input) scene->ReleaseInput(hub->input);
        Destroy(scene->object);
    }
    Destroy(std::exchange(shown, nullptr));
}

void EpisodeCutscene::Clear() {
    REPLACEABLE(Clear);
    Stop();
    Episode::Clear();
}
void EpisodeCutscene::Load() {
    REPLACEABLE(Load);
    Fetch<Template>(res, [this](Ref<Template> loaded) { prefab = loaded; });
}
void EpisodeCutscene::Unload() {
    REPLACEABLE(Unload);
    Stop();  // while there is a stage to give its input back to
    ClearLoader();
}
bool EpisodeCutscene::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return bool(prefab);
}
void EpisodeCutscene::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeCutscene::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- stops ---------------------------------------------------------------------------------------------------------------------

void EpisodeMaskedStop::LoadMask() {
    if (state != LoadingState::Unloaded) return;
    state = LoadingState::Loading;
    Fetch<Template>(res, [this, path = res](Ref<Template> loaded) {
        if (path != res) return UnloadMask();
        prefab = loaded;
        state = LoadingState::Loaded;
    });
}

void EpisodeMaskedStop::UnloadMask() {
    if (std::exchange(state, LoadingState::Unloaded) == LoadingState::Loaded) prefab = nullptr;
    ClearLoader();
}

bool EpisodeMaskedStop::ShowMask() {
    RemoveMask();
    const auto actor = caster > Role::LastFighter ? player->GetWeapon(caster, true) : player->GetRole(caster, true);
    if (!actor || !actor->node) return false;
    node = actor->node;
    if (!prefab) return true;
    const auto mask = maskGo = Instantiate(prefab, player->hub->transform);
    mask->transform->localPosition({});
    if (mask->transform->childCount()) mask->transform->child(0)->position(node->transform->position());
    Common::GameSchemeProxy::LangUtil::TranslateGameObject(mask);
    Common::GameSchemeProxy::LangUtil::SetFontSize(mask);
    return true;
}

void EpisodeMaskedStop::Announce() {
    if (player->hub->bubbleManager) player->hub->bubbleManager->DestroyBattleIntroductionBubble();
    BattleEvent::Raise(BattleEvent::OnBattleSuspend, int(caster));
}

// Without an actor or an input, no tap could ever end it.
void EpisodeSuspend::Play(bool main) {
    REPLACEABLE(Play, main);
    End();
    if (!ShowMask()) return;
    listeningTo = player->hub->input;
    suspend = bool(listeningTo);
    if (listeningTo) listeningTo->RegisterOnClickHandler({this, &EpisodeSuspend::OnClick});
    Announce();
}

bool EpisodeSuspend::OnClick(Vector2 point) {
    REPLACEABLE(OnClick, point);
    suspend = false;
    BattleEvent::Raise(BattleEvent::OnClickBattleSuspend, int(caster));
    return true;
}

void EpisodeSuspend::End() {
    suspend = false;
    RemoveMask();
    if (const auto input = std::exchange(listeningTo, nullptr)) input->DeregisterOnClickHandler({this, &EpisodeSuspend::OnClick});
}

bool EpisodeSuspend::IsPlaying() {
    REPLACEABLE(IsPlaying);
    if (!suspend) End();
    return suspend;
}
void EpisodeSuspend::Stop() {
    REPLACEABLE(Stop);
    End();
}
void EpisodeSuspend::Clear() {
    REPLACEABLE(Clear);
    End();
    Episode::Clear();
}
void EpisodeSuspend::Load() {
    REPLACEABLE(Load);
    LoadMask();
}
void EpisodeSuspend::Unload() {
    REPLACEABLE(Unload);
    UnloadMask();
}
bool EpisodeSuspend::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return state == LoadingState::Loaded;
}
void EpisodeSuspend::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeSuspend::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

void EpisodeSuspendNew::Play(bool main) {
    REPLACEABLE(Play, main);
    suspend = true;
    if (ShowMask()) Announce();
}

bool EpisodeSuspendNew::IsPlaying() {
    REPLACEABLE(IsPlaying);
    if (!suspend) RemoveMask();
    const BattlePlayer::Interruption over(player);
    bool stays = false;
    Guarded("a stop's function", [&] { stays = SuspendHandler && Callback(SuspendHandler)(); });
    return !over && (suspend = stays);
}

void EpisodeSuspendNew::RegisterSuspendEndHandler(const Callback<bool()>& function) {
    REPLACEABLE(RegisterSuspendEndHandler, function);
    Combine(SuspendHandler, function);
}
void EpisodeSuspendNew::Stop() {
    REPLACEABLE(Stop);
    RemoveMask();
}
void EpisodeSuspendNew::Clear() {
    REPLACEABLE(Clear);
    RemoveMask();
    Episode::Clear();
}
void EpisodeSuspendNew::Load() {
    REPLACEABLE(Load);
    LoadMask();
}
void EpisodeSuspendNew::Unload() {
    REPLACEABLE(Unload);
    UnloadMask();
}
bool EpisodeSuspendNew::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return state == LoadingState::Loaded;
}
void EpisodeSuspendNew::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeSuspendNew::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

}
