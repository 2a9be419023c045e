#pragma once
#include "engine/animation/timeline.h"
#include "framework/battle/episodes/Episode.h"
#include "framework/battle/player/Role.h"

namespace Dravo::Battle {

// One cast of a skill, or a target's reaction to one: a timeline on the caster's director, and what happens at each of its hits.
// It is over at the timeline's "OnNext", while the director plays on.
class EpisodeAction : public Episode {
public:
    std::string res;
    Ref<TimelineAsset> skill;
    uint32_t caster = 0;
    Ref<Role> role;  // the caster, once it has played
    ActorIds rootSourceIds;
    int skillId = 0;
    List<ActorIds> targets;       // by segment
    List<Episodes> onHitAction;   // by segment
    Episodes viceAction;          // start with it
    Episodes multiSegmentAction;  // play at every hit
    Episodes episodeDimList;      // some of the vice episodes
    List<Episodes> onReviveAction;
    std::map<std::string, int> skillPropertySet;
    LoadingState loadState = LoadingState::Unloaded;
    EpisodePlayState playState = EpisodePlayState::Stop;
    bool isMain = false;
    int cameraRate = 0;  // chance in percent that its camera shots play
    double playTime = 0;
    Ref<EpisodeAction> mastersAction;  // that this one repeats for a summoned unit

    void Play(bool main) override;
    bool IsPlaying() override;
    double GetDuration() override;
    bool HasAnyEpisodePlaying() override;
    void Stop() override;
    bool ShouldWait() override;
    void Bind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline) override;
    void AppendSubEpisode(Ref<Episode> episode, int segment) override;
    void AppendViceEpisode(Ref<Episode> episode) override;
    void AppendMultiSegmentEpisode(Ref<Episode> episode) override;
    void AppendDimEpisode(Ref<Episode> episode, int segment) override;
    void AppendReviveEpisode(Ref<Episode> episode, int segment) override;
    bool ValidateEarlyPlay(Ref<Episode> next) override;
    void PlayComplete() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;

    void SetSkillProperty(const std::string& key, int value);
    int GetSkillProperty(const std::string& key);
    Ref<Role> GetRole(bool printWarning);
    void PlayRoleOnHit(bool main);
    void OnHit(int segment);
    void OnDie();
    void OnRevive(int segment);
    void SetRoleState(Role::State state);
    void ClearWeaponPower();
    bool IsTrackValid(int segment);
    bool IsPlaying(const Episodes& list);  // one of them that must be waited for

private:
    void AddAt(List<Episodes>& bySegment, const Ref<Episode>& episode, int segment);
    void ReportIfDeath(uint32_t id);
    bool TimelineRuns(const Ref<Role>& actor);
    Episodes Children() const;  // all but the revivals
    void CheckHits() const;

    Ref<TimelineAsset> measured;  // for which, with that many segments, the duration was reckoned
    int measuredSegments = 0;
    double duration = 0;
};

}
