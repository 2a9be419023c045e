#include "framework/battle/episodes/EpisodeDirectorGroup.h"
#include "engine/animation/director.h"
#include "framework/battle/episodes/EpisodeAction.h"

DESCRIBE(Dravo::Battle::EpisodeState) { VALUES(Prepare, Stop, Playing) }
DESCRIBE(Dravo::Battle::PooledDirectorInfo, engine::Object) {
    FIELDS(director, owner)
    METHOD(New, &Self::Create)
    METHODS(GetDirector, SetAsset, Bind, Play, Stop, Destroy, IsPlaying)
}
DESCRIBE(Dravo::Battle::PlayableInfo) { FIELDS(episode, skillType, skillState) }
DESCRIBE(Dravo::Battle::EpisodeDirectorGroup, engine::Object) {
    FIELDS(uuidCount, bSkillDirty, playingGroup, idleGroup, endupGroup)
    ALIAS(template, original)
    METHOD(New, &Self::Create)
    METHODS(SetDirector, Play, Stop, StopDirector, SetSkillType, IsExistSkillType, IsPlayingEpisode, IsSkillDirty, LateUpdate, Clear)
}

namespace Dravo::Battle {

Ref<PooledDirectorInfo> PooledDirectorInfo::Create(Ref<TimelineDirector> director, Ref<SceneObject> owner) {
    const auto info = New<PooledDirectorInfo>();
    info->director = director;
    info->owner = owner;
    if (owner) info->name(owner->name());
    return info;
}

void PooledDirectorInfo::SetAsset(Ref<TimelineAsset> asset) { director ? director->asset(asset) : LogError("director is null"); }

void PooledDirectorInfo::Bind(const Role::Binder& bindAction) {
    if (!director || !director->asset()) LogError("Init director first");
    else if (!bindAction) LogError("bindAction is null");
    else bindAction(director, director->asset());
}

void PooledDirectorInfo::Play() {
    director->enabled(true);
    if (!director->IsPlaying()) director->Play();  // else switching it on has started it
}

void PooledDirectorInfo::Stop() {
    const auto stopped = director;
    if (!stopped) return LogError("director is null");
    stopped->Stop();
    stopped->asset(nullptr);
    stopped->enabled(false);
}

void PooledDirectorInfo::Destroy() {
    Stop();
    director = nullptr;
    engine::Destroy(std::exchange(owner, nullptr));
}

bool PooledDirectorInfo::IsPlaying() const { return director && director->asset() && director->IsPlaying(); }

// ---- the group -----------------------------------------------------------------------------------------------------------------

Ref<EpisodeDirectorGroup> EpisodeDirectorGroup::Create(Ref<SceneObject> owner) {
    const auto group = New<EpisodeDirectorGroup>();
    if (const auto director = owner->GetComponent<TimelineDirector>()) group->SetDirector(director, owner);
    else LogError("can not find PlayableDirector component");
    return group;
}

void EpisodeDirectorGroup::SetDirector(Ref<TimelineDirector> director, Ref<SceneObject> object) {
    REPLACEABLE(SetDirector, director, object);
    original = object;
    idleGroup.Add(PooledDirectorInfo::Create(director, object));
}

EpisodeDirectorGroup::Info EpisodeDirectorGroup::MakeDirector() {
    REPLACEABLE(MakeDirector);
    const auto copy =
        CreateObject(Format("{}_{}", original ? original->name() : "", ++uuidCount), original ? original->transform->parent() : nullptr);
    const auto director = copy->AddComponent<TimelineDirector>();
    if (const auto model = original ? original->GetComponent<TimelineDirector>() : nullptr) {
        director->timeUpdateMode = model->timeUpdateMode;
        director->playOnAwake = model->playOnAwake;
        director->wrapMode = model->wrapMode;
        director->initialTime = model->initialTime;
        copy->transform->position(original->transform->position());
        copy->transform->localScale(original->transform->localScale());
        copy->transform->localRotation(original->transform->localRotation());
    }
    return PooledDirectorInfo::Create(director, copy);
}

void EpisodeDirectorGroup::Play(Ref<EpisodeAction> action, SkillType skillType, const Role::Binder& bindAction) {
    REPLACEABLE(Play, action, skillType, bindAction);
    if (!action->skill) return LogError("playableAsset is null");
    const auto info = idleGroup.empty() ? MakeDirector() : idleGroup.Take(idleGroup.count() - 1);
    info->SetAsset(action->skill);
    info->Bind(bindAction);
    info->Play();
    playingGroup[info] = {action, skillType, EpisodeState::Playing};
}

EpisodeDirectorGroup::Info EpisodeDirectorGroup::Playing(const Ref<Episode>& episode) const {
    for (auto& [info, played] : playingGroup)
        if (played.episode == episode) return info;
    return nullptr;
}

void EpisodeDirectorGroup::Stop(Ref<Episode> episode) {
    REPLACEABLE(Stop, episode);
    if (const auto info = Playing(episode)) StopDirector(info);
}

// Its last events may come back here: by then it is neither playing nor idle.
void EpisodeDirectorGroup::StopDirector(Info info) {
    REPLACEABLE(StopDirector, info);
    if (!playingGroup.erase(info)) return;
    info->Stop();
    idleGroup.Add(info);
}

void EpisodeDirectorGroup::SetSkillType(Ref<Episode> episode, SkillType skillType) {
    REPLACEABLE(SetSkillType, episode, skillType);
    if (const auto info = Playing(episode)) playingGroup[info].skillType = skillType;
}
bool EpisodeDirectorGroup::IsExistSkillType(SkillType skillType) {
    REPLACEABLE(IsExistSkillType, skillType);
    return std::ranges::any_of(playingGroup, [&](auto& entry) { return entry.second.skillType == skillType; });
}
bool EpisodeDirectorGroup::IsPlayingEpisode() {
    REPLACEABLE(IsPlayingEpisode);
    return !playingGroup.empty();
}
bool EpisodeDirectorGroup::IsSkillDirty() {
    REPLACEABLE(IsSkillDirty);
    return bSkillDirty;
}

void EpisodeDirectorGroup::LateUpdate() {
    REPLACEABLE(LateUpdate);
    endupGroup.clear();
    for (auto& [info, played] : playingGroup)
        if (!info->IsPlaying() && played.skillState > EpisodeState::Prepare) endupGroup.Add(info);
    bSkillDirty = !endupGroup.empty();
    for (auto& info : std::exchange(endupGroup, {})) StopDirector(info);
}

void EpisodeDirectorGroup::Clear() {
    REPLACEABLE(Clear);
    List<Info> all;
    for (auto& [info, played] : std::exchange(playingGroup, {})) all.Add(info);
    all.AddRange(std::exchange(idleGroup, {}));
    for (auto& info : all) info->director && info->director->object == original ? info->Stop() : info->Destroy();
    endupGroup.clear();
}

}
