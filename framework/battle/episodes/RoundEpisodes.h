#pragma once
#include "framework/battle/episodes/Episode.h"

namespace Dravo::Battle {

// The beginning or end of a round, with what happens then all at once: poison, healing, buffs that run out.
class EpisodeRoundMark : public Episode {
public:
    Episodes actions;
    double playedTime = 0;
    double duration = 0;  // of the longest of them, once it is known

protected:
    double LongestAction();
    void Adopt(const Ref<Episode>& episode);
};

class EpisodeRoundStart : public EpisodeRoundMark {
public:
    int round = 0;
    float minDuring = 0.2f;  // where anything happens at all

    void Play(bool main) override;
    bool IsPlaying() override;
    double GetDuration() override;
    void AppendSubEpisode(Ref<Episode> episode, int segment) override;
    void Stop() override;
    void PlayComplete() override;
    void Clear() override;
    void CollectLoadingTask(LoadingTasks& list) override;
};

class EpisodeRoundEnd : public EpisodeRoundMark {
public:
    void Play(bool main) override;
    bool IsPlaying() override;
    double GetDuration() override;
    void AppendSubEpisode(Ref<Episode> episode, int segment) override;
    void Stop() override;
    void PlayComplete() override;
    void Clear() override;
    void CollectLoadingTask(LoadingTasks& list) override;
};

}
