#include "framework/battle/episodes/Episode.h"
#include "engine/animation/director.h"
#include "engine/core/begins-anew.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/battle/player/BattlePlayer.h"

DESCRIBE(Dravo::Battle::LoadingState) { VALUES(Unloaded, Loading, Loaded) }
DESCRIBE(Dravo::Battle::EpisodePlayState) { VALUES(Play, Stop, Pause) }
DESCRIBE(Dravo::Battle::LoadingTask, engine::Object) { METHODS(Load, Unload, IsLoaded, CollectLoadingTask, GetResourceName) }
DESCRIBE(Dravo::Battle::Episode, Dravo::Battle::LoadingTask) {
    FIELDS(parent, waitResourceLoad, loadStartTime, reportIndex)
    STATE(player, _Loader)
    STATICS(CanExecuteBeforeResLoad, loadResourceTimeOut, playEpisodeTimeOut)
    OVERLOAD(IsPlaying, bool())
    METHODS(Play, GetDuration, HasAnyEpisodePlaying, Stop, ShouldWait, IsLoadResourceTimeOut, ShouldWaitResourceLoad, Bind,
            AppendSubEpisode, AppendViceEpisode, AppendMultiSegmentEpisode, AppendDimEpisode, AppendReviveEpisode, ValidateEarlyPlay,
            PlayComplete, Clear, TimeOutCallback, CreateLoader, LoaderHasDispose, LoadAsset, ClearLoader)
}
DESCRIBE(Dravo::Battle::EpisodeContainer, Dravo::Battle::Episode) { FIELDS(viceAction, action) }
DESCRIBE(Dravo::Battle::Episodes) {}  // so that scripts, too, get the pools themselves
DESCRIBE(Dravo::Battle::Factory, engine::Object) {
    FIELDS(rolePool, pools)
    METHODS(CreateRole, Destroy, GetPool, CreateEpisode, DestroyEpisode)
}

namespace Dravo::Battle {

// Asked for a bundle that none of its lists has, the manager would try for ever and never answer.
bool LoadingTask::CanAskFor(const std::string& bundle) {
    using Bundles = Base::AssetBundleManager;
    failed = bundle.empty() || (Bundles::hashRemote() && !Bundles::GetHashCheck(Bundles::RemapVariantName(bundle)));
    return !failed;
}

// Nor does it answer for a bundle whose asset is broken.
bool LoadingTask::HasFailed() {
    if (failed) return true;
    const auto entry = Base::AssetBundleManager::GetLoadState(GetResourceName());
    if (!entry || !entry->IsMem()) return false;
    const auto request = entry->m_LoadAssetRequest;
    return entry->AssetName().empty() || (request && request->done && request->assets.empty());
}

// ---- what every episode does ---------------------------------------------------------------------------------------------------

bool Episode::CanExecuteBeforeResLoad = false;
float Episode::loadResourceTimeOut = 5;
Callback<void(Ref<Episode>, std::string)> Episode::playEpisodeTimeOut;
static const BeginsAnew loading(Episode::CanExecuteBeforeResLoad, Episode::loadResourceTimeOut, Episode::playEpisodeTimeOut);

void Episode::Play(bool main) { REPLACEABLE(Play, main); }
void Episode::Stop() { REPLACEABLE(Stop); }
void Episode::PlayComplete() { REPLACEABLE(PlayComplete); }
void Episode::Bind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline) { REPLACEABLE(Bind, director, timeline); }
void Episode::AppendSubEpisode(Ref<Episode> subEpisode, int segment) { REPLACEABLE(AppendSubEpisode, subEpisode, segment); }
void Episode::AppendViceEpisode(Ref<Episode> vice) { REPLACEABLE(AppendViceEpisode, vice); }
void Episode::AppendMultiSegmentEpisode(Ref<Episode> episode) { REPLACEABLE(AppendMultiSegmentEpisode, episode); }
void Episode::AppendDimEpisode(Ref<Episode> subEpisode, int segment) { REPLACEABLE(AppendDimEpisode, subEpisode, segment); }
void Episode::AppendReviveEpisode(Ref<Episode> episode, int segment) { REPLACEABLE(AppendReviveEpisode, episode, segment); }
void Episode::Load() { REPLACEABLE(Load); }
void Episode::CollectLoadingTask(LoadingTasks& taskList) { REPLACEABLE(CollectLoadingTask, taskList); }

bool Episode::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return false;
}
double Episode::GetDuration() {
    REPLACEABLE(GetDuration);
    return 0;
}
bool Episode::HasAnyEpisodePlaying() {
    REPLACEABLE(HasAnyEpisodePlaying);
    return IsPlaying();
}
bool Episode::ShouldWait() {
    REPLACEABLE(ShouldWait);
    return false;
}
bool Episode::ValidateEarlyPlay(Ref<Episode> next) {
    REPLACEABLE(ValidateEarlyPlay, next);
    return false;
}

void Episode::Clear() {
    REPLACEABLE(Clear);
    ClearLoader();
    failed = false;
    const Ref<Object> fresh = Make(const_cast<Class&>(type()));
    for (const Class* kind = &type(); kind != &classOf<LoadingTask>; kind = kind->base) {
        for (auto& field : kind->fields) {
            if (!field.copied()) continue;
            if (field.type->copy) field.type->copy(field.Address(this), field.Address(fresh.get()));
            else std::memcpy(field.Address(this), field.Address(fresh.get()), field.type->size);
        }
    }
}

Ref<Role> Episode::Actor(uint32_t id) const { return player ? player->GetRole(id) : nullptr; }

// ---- its resource --------------------------------------------------------------------------------------------------------------

void Episode::Unload() {
    REPLACEABLE(Unload);
    ClearLoader();
}
bool Episode::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return true;
}
std::string Episode::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return {};
}

bool Episode::ShouldWaitResourceLoad() {
    REPLACEABLE(ShouldWaitResourceLoad);
    return !CanExecuteBeforeResLoad || waitResourceLoad;
}
bool Episode::IsLoadResourceTimeOut() {
    REPLACEABLE(IsLoadResourceTimeOut);
    return CanExecuteBeforeResLoad && !waitResourceLoad && loadStartTime > 0 && Time::realTime() - loadStartTime > loadResourceTimeOut;
}
void Episode::TimeOutCallback(Ref<Episode> episode, const std::string& des) {
    REPLACEABLE_STATIC(TimeOutCallback, episode, des);
    Guarded("playEpisodeTimeOut", [&] { playEpisodeTimeOut.Try(episode, des); });
}

void Episode::BeginLoading(LoadingState& state) {
    state = LoadingState::Loading;
    loadStartTime = float(Time::realTime());
    toldTimeOut = false;
}
bool Episode::LoadsEarly(LoadingState state) { return state == LoadingState::Loading && !ShouldWaitResourceLoad(); }
bool Episode::WithinTimeOut() {
    if (!IsLoadResourceTimeOut()) return true;
    if (!std::exchange(toldTimeOut, true)) TimeOutCallback(this, GetResourceName());
    return false;
}

void Episode::CreateLoader(const std::string& res, const std::string& tag) {
    REPLACEABLE(CreateLoader, res, tag);
    if (const auto loader = _Loader) {
        loader->Dispose();
        loader->assetPath = res;
    } else _Loader = std::make_shared<Base::AssetLoader_Loader>(res, tag);
}
bool Episode::LoaderHasDispose() {
    REPLACEABLE(LoaderHasDispose);
    return !_Loader || _Loader->LoaderDisposeState();
}
void Episode::LoadAsset(const std::string& res, const std::string& tag, const Callback<void(Loader)>& callback) {
    REPLACEABLE(LoadAsset, res, tag, callback);
    CreateLoader(res, tag);
    if (const auto loader = _Loader) loader->Load(callback);
}
void Episode::ClearLoader() {
    REPLACEABLE(ClearLoader);
    if (const auto loader = std::exchange(_Loader, nullptr)) loader->Dispose();
}

// A loader that has been disposed no longer calls back, so nothing arrives for an episode that was unloaded or is used anew.
void Episode::FetchObject(const std::string& path, const Class& wanted, std::function<void(Ref<Object>)> arrived) {
    if (!CanAskFor(path)) return;
    const std::string kind = type().name;
    LoadAsset(path, kind.substr(kind.rfind('.') + 1), [self = Ref(this), &wanted, arrived](Loader loader) {
        const auto* held = loader ? loader->asset.If<Ref<Object>>() : nullptr;
        const Ref<Object> asset = held ? *held : nullptr;
        self->failed = !asset || !asset->type().Is(wanted);
        arrived(asset);
    });
}

// ---- its children --------------------------------------------------------------------------------------------------------------

void Episode::CheckSegment(int segment) {
    if (segment < 0 || segment >= MaxSegments) throw Error(Format("segment {} is out of range: 0 to {}", segment, MaxSegments - 1));
}

void Episode::PlayAll(Episodes children) {
    const BattlePlayer::Interruption over(player);
    for (auto& child : children)
        if (!over) Guarded("an episode's Play", [&] { child->Play(false); });
}
void Episode::StopAll(Episodes children) {
    const BattlePlayer::Interruption over(player);
    for (auto& child : children)
        if (child && !over) child->Stop();
}
void Episode::Recycle(Episodes children) {
    for (auto& child : children) {
        if (!child) continue;
        child->Clear();
        if (player.object() && player.get()->factory) player.get()->factory->DestroyEpisode(child);
    }
}
void Episode::CollectAll(Episodes children, LoadingTasks& taskList) {
    for (auto& child : children)
        if (child) child->CollectLoadingTask(taskList);
}
bool Episode::AnyPlaying(Episodes children) {
    return std::ranges::any_of(children, [](auto& child) { return child && child->IsPlaying(); });
}
bool Episode::AnyAwaited(Episodes children) {
    return std::ranges::any_of(children, [](auto& child) { return child && child->ShouldWait() && child->IsPlaying(); });
}

// ---- the container -------------------------------------------------------------------------------------------------------------

void EpisodeContainer::Play(bool main) {
    REPLACEABLE(Play, main);
    const BattlePlayer::Interruption over(player);
    PlayAll(viceAction);
    if (!over) std::exchange(action, nullptr).Try();
}
bool EpisodeContainer::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return AnyPlaying(viceAction);
}
void EpisodeContainer::Stop() {
    REPLACEABLE(Stop);
    StopAll(viceAction);
    if (player && player->eventDirector) player->eventDirector->Stop();
}
void EpisodeContainer::AppendSubEpisode(Ref<Episode> vice, int segment) {
    REPLACEABLE(AppendSubEpisode, vice, segment);
    vice->parent = this;
    viceAction.Add(vice);
}
void EpisodeContainer::Clear() {
    REPLACEABLE(Clear);
    Recycle(std::exchange(viceAction, {}));
    Unload();
    Episode::Clear();
}
void EpisodeContainer::CollectLoadingTask(LoadingTasks& taskList) {
    REPLACEABLE(CollectLoadingTask, taskList);
    CollectAll(viceAction, taskList);
}

// ---- the pools -----------------------------------------------------------------------------------------------------------------

Ref<Role> Factory::CreateRole(Ref<BattlePlayer> player) {
    REPLACEABLE(CreateRole, player);
    const auto role = rolePool.empty() ? Role::Create(player) : rolePool.Take(rolePool.count() - 1);
    role->player = player;
    return role;
}

void Factory::Destroy(Ref<Role> role) {
    REPLACEABLE(Destroy, role);
    role->player = nullptr;
    if (!rolePool.Contains(role)) rolePool.Add(role);
}

SharedRef<Episodes> Factory::GetPool(const Class* kind) {
    REPLACEABLE(GetPool, kind);
    auto& pool = pools[kind];
    if (!pool) pool = std::make_shared<Episodes>();
    return pool;
}

Ref<Episode> Factory::CreateEpisode(const Class* kind, Ref<BattlePlayer> player) {
    REPLACEABLE(CreateEpisode, kind, player);
    if (!kind || !kind->Is(classOf<Episode>)) throw Error("CreateEpisode needs a class of episodes");
    const auto pool = GetPool(kind);
    const auto episode = pool->empty() ? Ref(static_cast<Episode*>(Make(const_cast<Class&>(*kind)))) : pool->Take(pool->count() - 1);
    episode->player = std::move(player);
    episode->pooled = false;
    return episode;
}

// One that a script has put into a report twice comes back twice.
void Factory::DestroyEpisode(Ref<Episode> episode) {
    REPLACEABLE(DestroyEpisode, episode);
    episode->player = nullptr;
    if (!std::exchange(episode->pooled, true)) GetPool(&episode->type())->Add(episode);
}

}
