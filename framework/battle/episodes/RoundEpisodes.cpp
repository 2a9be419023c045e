#include "framework/battle/episodes/RoundEpisodes.h"
#include "engine/core/clock.h"
#include "framework/battle/player/BattlePlayer.h"

DESCRIBE(Dravo::Battle::EpisodeRoundMark, Dravo::Battle::Episode) { FIELDS(actions, playedTime, duration) }
DESCRIBE(Dravo::Battle::EpisodeRoundStart, Dravo::Battle::EpisodeRoundMark) { FIELDS(round, minDuring) }
DESCRIBE(Dravo::Battle::EpisodeRoundEnd, Dravo::Battle::EpisodeRoundMark) {}

namespace Dravo::Battle {

double EpisodeRoundMark::LongestAction() {
    if (duration > 0) return duration;
    for (auto& action : Episodes(actions)) duration = std::max(duration, action->GetDuration());
    return duration;
}

void EpisodeRoundMark::Adopt(const Ref<Episode>& episode) {
    episode->parent = this;
    actions.Add(episode);
}

void EpisodeRoundStart::Play(bool main) {
    REPLACEABLE(Play, main);
    const BattlePlayer::Interruption over(player);
    playedTime = Time::appTime();
    player->FireRoundStart(round);
    if (!over) PlayAll(actions);
}
bool EpisodeRoundStart::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return !actions.empty() && (AnyAwaited(actions) || Time::appTime() - playedTime < minDuring);
}
double EpisodeRoundStart::GetDuration() {
    REPLACEABLE(GetDuration);
    return actions.empty() ? 0 : std::max<double>(LongestAction(), minDuring);
}
void EpisodeRoundStart::AppendSubEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendSubEpisode, episode, segment);
    Adopt(episode);
}
void EpisodeRoundStart::Stop() {
    REPLACEABLE(Stop);
    StopAll(actions);
}
void EpisodeRoundStart::PlayComplete() {
    REPLACEABLE(PlayComplete);
    if (player->InMainList(this)) player->realTimeOfBattle += Time::appTime() - playedTime;
}
void EpisodeRoundStart::Clear() {
    REPLACEABLE(Clear);
    Recycle(actions);
    Episode::Clear();
}
void EpisodeRoundStart::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    CollectAll(actions, list);
}

void EpisodeRoundEnd::Play(bool main) {
    REPLACEABLE(Play, main);
    playedTime = Time::appTime();
    PlayAll(actions);
}
bool EpisodeRoundEnd::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return AnyAwaited(actions);
}
double EpisodeRoundEnd::GetDuration() {
    REPLACEABLE(GetDuration);
    return LongestAction();
}
void EpisodeRoundEnd::AppendSubEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendSubEpisode, episode, segment);
    Adopt(episode);
}
void EpisodeRoundEnd::Stop() {
    REPLACEABLE(Stop);
    StopAll(actions);
}
void EpisodeRoundEnd::PlayComplete() {
    REPLACEABLE(PlayComplete);
    player->realTimeOfBattle += Time::appTime() - playedTime;
}
void EpisodeRoundEnd::Clear() {
    REPLACEABLE(Clear);
    Recycle(actions);
    Episode::Clear();
}
void EpisodeRoundEnd::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    CollectAll(actions, list);
}

}
