#pragma once
#include "framework/battle/player/Role.h"

// For scripts that let one actor play several timelines at once.
namespace Dravo::Battle {

enum class EpisodeState { Prepare, Stop, Playing };

// One director of a group.
class PooledDirectorInfo : public Object {
public:
    Ref<TimelineDirector> director;
    Ref<SceneObject> owner;

    static Ref<PooledDirectorInfo> Create(Ref<TimelineDirector> director, Ref<SceneObject> owner);
    Ref<TimelineDirector> GetDirector() const { return director; }
    void SetAsset(Ref<TimelineAsset> asset);
    void Bind(const Role::Binder& bindAction);
    void Play();
    void Stop();
    void Destroy();
    bool IsPlaying() const;
};

// What it plays.
struct PlayableInfo {
    Ref<Episode> episode;
    SkillType skillType = SkillType::Unknown;
    EpisodeState skillState = EpisodeState::Prepare;
};

// An object's own director, and as many copies of it as play at the same time.
class EpisodeDirectorGroup : public Object {
public:
    using Info = Ref<PooledDirectorInfo>;

    Ref<SceneObject> original;
    int uuidCount = 0;         // copies made so far
    bool bSkillDirty = false;  // the last sweep found one finished
    std::map<Info, PlayableInfo> playingGroup;
    List<Info> idleGroup, endupGroup;

    static Ref<EpisodeDirectorGroup> Create(Ref<SceneObject> owner);
    void SetDirector(Ref<TimelineDirector> director, Ref<SceneObject> object);
    void Play(Ref<EpisodeAction> action, SkillType skillType, const Role::Binder& bindAction);
    void Stop(Ref<Episode> episode);
    void StopDirector(Info info);
    void SetSkillType(Ref<Episode> episode, SkillType skillType);
    bool IsExistSkillType(SkillType skillType);
    bool IsPlayingEpisode();
    bool IsSkillDirty();
    void LateUpdate();  // scripts call it once a frame
    void Clear();

private:
    Info MakeDirector();
    Info Playing(const Ref<Episode>& episode) const;
};

}
