/*
 * Plays particle effects as battle episodes, in two ways. The pooled kinds register a loaded
 * template under its path, take an instance of it in Play or after a delay, and start a routine on
 * the hub that gives the instance back when it is over. The instance, its particle system and that
 * routine's handle are one shared state, which ReturnInstance empties together. The lasting kind
 * uses no pool: it holds its template itself and tells the hub's effect manager to add or remove
 * the effect.
 */
#include "framework/battle/episodes/EffectEpisodes.h"
#include "engine/core/clock.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/effects/BuffFx.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/hud/BattleFloatText.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/core/Routines.h"

DESCRIBE(Dravo::Battle::EpisodePooledEffect, Dravo::Battle::Episode) {
    FIELDS(res, particle, objectInfo, state, playedTime, duration, checkDestroyCoroutine)
}
DESCRIBE(Dravo::Battle::EpisodeBuffFx, Dravo::Battle::EpisodePooledEffect) {
    FIELDS(id, sourceID, playState, isMain)
    ROUTINES(CheckDestroy)
}
DESCRIBE(Dravo::Battle::EpisodeWinningStreak, Dravo::Battle::EpisodePooledEffect) {
    FIELDS(caster, targetId, delayTime, offset, winningStreakRootTrans, delayPlayCoroutine)
    ALIAS(assetPath, res)
    ALIAS(particleObjInfo, objectInfo)
    ROUTINES(DelayPlay, CheckDestroy)
}
DESCRIBE(Dravo::Battle::EpisodeBuffFxSustained::BuffOperation) { VALUES(Default, Add, Remove) }
DESCRIBE(Dravo::Battle::EpisodeBuffFxSustained, Dravo::Battle::Episode) {
    FIELDS(id, sourceID, buffId, buffLevel, res, ab, state, prefab, operation, playState, isMain)
    METHODS(AddBuff, RemoveBuff)
}

namespace Dravo::Battle {
using Base::GameObjectPool;

// ---- effects from a pool -------------------------------------------------------------------------------------------------------

void EpisodePooledEffect::LoadTemplate(std::function<void()> then) {
    // Only Unloaded gets past here, so a repeated call neither starts a second fetch nor runs its
    // callback.
    if (state != LoadingState::Unloaded) return;
    if (!LoaderHasDispose()) {
        state = LoadingState::Loaded;
        return;
    }
    BeginLoading(state);
    // The path is captured by value because res may change before the fetch ends.
    Fetch<Template>(res, [this, path = res, then](Ref<Template> original) {
        if (original) GameObjectPool::AddAssetPrefab(path, original);
        // The result counts only if it is still wanted. If res went from "a" to "b" meanwhile, the
        // template is registered under "a", but the state falls back to Unloaded and the callback
        // is not run.
        state = original && state == LoadingState::Loading && path == res ? LoadingState::Loaded : LoadingState::Unloaded;
        if (state == LoadingState::Loaded && then) then();
    });
}

void EpisodePooledEffect::UnloadTemplate() {
    ClearLoader();
    state = LoadingState::Unloaded;
    loadStartTime = 0;
}

// An instance from an earlier play goes back first.
bool EpisodePooledEffect::TakeInstance(const Ref<Transform>& below) {
    ReturnInstance();
    objectInfo = GameObjectPool::GetPrefabPoolGameObject(GameObjectPool::GetAssetPrefab(res), pool, below, false);
    return objectInfo && objectInfo->gameObject;
}

// Needs particle to be set. Showing measures against the time and duration stored here, so both
// are written before the routine is started.
void EpisodePooledEffect::Watch(Routine watch) {
    playedTime = Time::appTime();
    duration = particle->duration;
    checkDestroyCoroutine = player->hub->StartRoutine(Script::KeepingOwner(this, std::move(watch)));
}

// Whichever ends first decides: with a duration of 2 started at 10, this is false from 12 on, even
// if the system still plays.
bool EpisodePooledEffect::Showing() const { return particle && particle->isPlaying() && Time::appTime() - playedTime < duration; }

Routine EpisodePooledEffect::ReturnWhenOver() {
    while (Showing()) co_await NextFrame();
    ReturnInstance();
}

// Each field is emptied as it is used, so a second call finds nothing to release twice. The
// particles are cleared before the instance goes back to the pool.
void EpisodePooledEffect::ReturnInstance() {
    StopRoutine(std::exchange(checkDestroyCoroutine, nullptr));
    if (const auto shown = std::exchange(particle, nullptr)) shown->Clear();
    if (objectInfo) GameObjectPool::ReleasePrefabPoolGameObject(pool, std::exchange(objectInfo, nullptr));
}

// ---- on a card -----------------------------------------------------------------------------------------------------------------

void EpisodeBuffFx::Play(bool main) {
    REPLACEABLE(Play, main);
    // Noted before the checks below, so that a Play that comes too early for its template can be
    // repeated by the callback in Load.
    playState = EpisodePlayState::Play;
    isMain = main;
    const auto original = GameObjectPool::GetAssetPrefab(res);
    const auto carrier = Actor(id);
    if (!original || !carrier || !carrier->card()) return;
    // Read from the template, since the parent must be known before an instance is taken.
    const auto settings = original->GetComponent<ParticleBuff>();
    const auto place = settings ? settings->ParentOn(*carrier->card()) : carrier->card()->transform;
    if (!TakeInstance(place)) return;
    const auto shown = objectInfo->gameObject;
    // Position, rotation and scale are all set on every play, because a pooled instance may still
    // carry those of its last use.
    shown->transform->localPosition({});
    shown->transform->localRotation(original->transform->localRotation());
    shown->transform->localScale(settings && settings->followCardScale ? place->localScale() : Vector3::one);
    particle = shown->GetComponent<ParticleSystem>();
    // Without a particle system there is nothing to time the return by, so the instance goes back
    // at once.
    if (!particle) return ReturnInstance();
    if (const auto buff = shown->GetComponent<ParticleBuff>()) {
        const auto source = sourceID == -1 ? nullptr : Actor(sourceID);
        buff->Apply(carrier->node, source ? source->node : nullptr);
        buff->Play();
    }
    Watch(CheckDestroy());
}

Routine EpisodeBuffFx::CheckDestroy() {
    REPLACEABLE_ROUTINE(CheckDestroy);
    co_await ReturnWhenOver();
}
bool EpisodeBuffFx::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return LoadsEarly(state) ? WithinTimeOut() : Showing();
}
bool EpisodeBuffFx::ShouldWait() {
    REPLACEABLE(ShouldWait);
    // Under an EpisodeAction it is waited for only while LoadsEarly holds; under any other parent,
    // always.
    return LoadsEarly(state) || !As<EpisodeAction>(parent);
}
double EpisodeBuffFx::GetDuration() {
    REPLACEABLE(GetDuration);
    // Before the first play the length comes from the template and is kept. Without a template it
    // stays 0 and is looked up again next time.
    if (const auto original = duration > 0 ? nullptr : GameObjectPool::GetAssetPrefab(res))
        if (const auto particles = original->GetComponent<ParticleSystem>()) duration = particles->duration;
    return duration;
}
void EpisodeBuffFx::Stop() {
    REPLACEABLE(Stop);
    playState = EpisodePlayState::Stop;
    // The instance is not returned here; the watching routine does that once Showing turns false.
    if (particle) particle->Stop();
}
void EpisodeBuffFx::Clear() {
    REPLACEABLE(Clear);
    ReturnInstance();
    Episode::Clear();
}
void EpisodeBuffFx::Load() {
    REPLACEABLE(Load);
    waitResourceLoad = false;
    // Catches up on a Play that found no template, with the same main flag.
    LoadTemplate([this] {
        if (playState == EpisodePlayState::Play && !ShouldWaitResourceLoad()) Play(isMain);
    });
}
void EpisodeBuffFx::Unload() {
    REPLACEABLE(Unload);
    UnloadTemplate();
    // Keeps a later load from starting an effect that was asked for before the unload.
    playState = EpisodePlayState::Stop;
}
bool EpisodeBuffFx::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return state == LoadingState::Loaded || LoadsEarly(state);
}
void EpisodeBuffFx::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeBuffFx::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- among the texts -----------------------------------------------------------------------------------------------------------

void EpisodeWinningStreak::Play(bool main) {
    REPLACEABLE(Play, main);
    // A play without its template is dropped, not made up for later: Load passes no callback here.
    if (!GameObjectPool::GetAssetPrefab(res) || !Actor(caster)) return;
    // A new play restarts the delay: with a delay of 0.5, plays at 0 and 0.3 show one effect, at
    // 0.8.
    StopRoutine(delayPlayCoroutine);
    delayPlayCoroutine = player->hub->StartRoutine(Script::KeepingOwner(this, DelayPlay()));
}

Routine EpisodeWinningStreak::DelayPlay() {
    REPLACEABLE_ROUTINE(DelayPlay);
    co_await Seconds(delayTime);
    // Looked up again, as the actor or its node may have gone during the delay.
    if (const auto actor = Actor(caster); actor && actor->node) Show(actor);
    delayPlayCoroutine = nullptr;
}

void EpisodeWinningStreak::Show(const Ref<Role>& actor) {
    constexpr float above = 80;
    const auto hub = player->hub;
    if (!winningStreakRootTrans && hub->textManager) winningStreakRootTrans = hub->textManager->transform;
    if (!TakeInstance(winningStreakRootTrans)) return;
    const auto shown = objectInfo->gameObject;
    shown->transform->localScale(Vector3::one);  // the pool has kept its size in the world, and a text's unit is far smaller
    shown->transform->localRotation({});
    const auto node = actor->node->transform;
    // The first child's position is used where there is one, else the node's own. A place of (120,
    // 40) becomes (120, 120, 0).
    if (const auto place = ShownAt((node->childCount() ? node->child(0) : node)->position(), winningStreakRootTrans, hub->battleCamera))
        shown->transform->localPosition({place->x, place->y + above, 0});
    for (auto& renderer : shown->GetComponentsInChildren<Renderer>())
        if (renderer->sortingLayerName == "Hud") renderer->sortingLayerName = "HudLayer1";
    const auto systems = shown->GetComponentsInChildren<ParticleSystem>();
    if (systems.empty()) return ReturnInstance();
    for (auto& system : systems) system->Play();
    // This system alone decides when the whole instance goes back, even if another one runs
    // longer.
    particle = systems[0];  // the root's, where it has one
    Watch(CheckDestroy());
}

Routine EpisodeWinningStreak::CheckDestroy() {
    REPLACEABLE_ROUTINE(CheckDestroy);
    co_await ReturnWhenOver();
}
bool EpisodeWinningStreak::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return false;
}
bool EpisodeWinningStreak::ShouldWait() {
    REPLACEABLE(ShouldWait);
    return false;
}
void EpisodeWinningStreak::Stop() {
    REPLACEABLE(Stop);
    // Stopped during the delay, the effect never appears.
    StopRoutine(delayPlayCoroutine);
    if (particle) particle->Stop();
}
void EpisodeWinningStreak::Clear() {
    REPLACEABLE(Clear);
    // The pending delay must end too, or Show would take a new instance after the clearing.
    StopRoutine(delayPlayCoroutine);
    ReturnInstance();
    Episode::Clear();
}
void EpisodeWinningStreak::Load() {
    REPLACEABLE(Load);
    LoadTemplate();
}
void EpisodeWinningStreak::Unload() {
    REPLACEABLE(Unload);
    UnloadTemplate();
}
bool EpisodeWinningStreak::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return state == LoadingState::Loaded;
}
void EpisodeWinningStreak::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeWinningStreak::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- lasting ones --------------------------------------------------------------------------------------------------------------

void EpisodeBuffFxSustained::Play(bool main) {
    // Default only stores the flag; neither the play state nor the actor's effects change.
    REPLACEABLE(Play, main);
    isMain = main;
    if (operation == BuffOperation::Add) {
        playState = EpisodePlayState::Play;
        AddBuff();
    } else if (operation == BuffOperation::Remove) {
        playState = EpisodePlayState::Stop;
        RemoveBuff();
    }
}

void EpisodeBuffFxSustained::AddBuff() {
    REPLACEABLE(AddBuff);
    // The play state is already Play, so the callback in Load comes back here once the template
    // has arrived.
    if (!prefab) return;
    const auto carrier = Actor(id);
    if (!carrier) return LogError("Add buff fail，role is null![" + prefab->name() + "]");
    if (const auto card = carrier->card()) {
        // The cast turns -1 into 4294967295, so one comparison rules out negative ids as well as
        // those above LastFighter.
        const auto source = uint32_t(sourceID) <= Role::LastFighter ? Actor(sourceID) : nullptr;
        prefab->transform->localScale(card->transform->localScale());
        player->hub->fxManager->AddBuffFx(carrier->node, source ? source->node : nullptr, buffId, buffLevel, prefab);
    }
    // Raised even when the actor has no card and nothing was added to show.
    BattleEvent::Raise(BattleEvent::OnBattleBuffChangeCallback, id, buffId, buffLevel, true);
}

// Needs no template, and raises its event even if the actor has no node.
void EpisodeBuffFxSustained::RemoveBuff() {
    REPLACEABLE(RemoveBuff);
    const auto carrier = Actor(id);
    if (!carrier) return;
    if (carrier->node) player->hub->fxManager->RemoveBuffFx(carrier->node, buffId, buffLevel);
    BattleEvent::Raise(BattleEvent::OnBattleBuffChangeCallback, id, buffId, buffLevel, false);
}

bool EpisodeBuffFxSustained::ShouldWait() {
    REPLACEABLE(ShouldWait);
    return LoadsEarly(state) && WithinTimeOut();
}

void EpisodeBuffFxSustained::Load() {
    REPLACEABLE(Load);
    waitResourceLoad = false;
    if (prefab && ab == res) return;
    ClearLoader();
    // A filled ab means an earlier load set the path, so its template is dropped. With ab empty, a
    // template already present was set from elsewhere and is kept.
    if (!ab.empty()) prefab = nullptr;
    ab = res;
    if (res.empty()) return;
    BeginLoading(state);
    Fetch<Template>(res, [this](Ref<Template> original) {
        if (prefab || !original) ClearLoader();  // a script has given it one
        else prefab = original;
        // The state follows the template, wherever it came from: one set during the fetch also
        // counts as loaded.
        state = prefab ? LoadingState::Loaded : LoadingState::Unloaded;
        loadStartTime = 0;
        if (playState == EpisodePlayState::Play && !ShouldWaitResourceLoad()) Play(isMain);
    });
}

void EpisodeBuffFxSustained::Unload() {
    REPLACEABLE(Unload);
    // The same rule as in Load: with ab empty, the template stays.
    if (!std::exchange(ab, "").empty()) prefab = nullptr;
    ClearLoader();
    state = LoadingState::Unloaded;
    playState = EpisodePlayState::Stop;
    loadStartTime = 0;
}
bool EpisodeBuffFxSustained::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return state == LoadingState::Loaded || LoadsEarly(state);
}
void EpisodeBuffFxSustained::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    // Removing works without a template, so only an Add with a path has anything to load.
    if (operation == BuffOperation::Add && !res.empty()) list.Add(this);
}
std::string EpisodeBuffFxSustained::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

}
