#pragma once
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/episodes/Episode.h"

// Episodes that put particle effects on actors.
namespace Dravo::Battle {

// One that takes an effect from a pool, and gives it back when it has played.
class EpisodePooledEffect : public Episode {
public:
    std::string res;
    Ref<ParticleSystem> particle;
    GenericObjectPool::Element objectInfo;
    LoadingState state = LoadingState::Unloaded;
    double playedTime = 0;
    float duration = 0;
    RoutineHandle checkDestroyCoroutine;

protected:
    explicit EpisodePooledEffect(PoolType pool) : pool(pool) {}
    void LoadTemplate(std::function<void()> then = {});
    void UnloadTemplate();
    bool TakeInstance(const Ref<Transform>& parent);
    void Watch(Routine watch);
    bool Showing() const;
    Routine ReturnWhenOver();
    void ReturnInstance();

private:
    PoolType pool;
};

// Plays once on an actor's card.
class EpisodeBuffFx : public EpisodePooledEffect {
public:
    uint32_t id = 0;
    int sourceID = -1;  // -1: it comes from nobody
    EpisodePlayState playState = EpisodePlayState::Stop;
    bool isMain = false;

    EpisodeBuffFx() : EpisodePooledEffect(PoolType::BuffFx) {}
    void Play(bool main) override;
    bool IsPlaying() override;
    double GetDuration() override;
    void Stop() override;
    bool ShouldWait() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    Routine CheckDestroy();
};

// Plays once over an actor, among the floating texts, after a delay. Nothing waits for it.
class EpisodeWinningStreak : public EpisodePooledEffect {
public:
    uint32_t caster = 0, targetId = 0;
    float delayTime = 0;
    Vector3 offset;
    Ref<Transform> winningStreakRootTrans;
    RoutineHandle delayPlayCoroutine;

    EpisodeWinningStreak() : EpisodePooledEffect(PoolType::WinningStreak) {}
    void Play(bool main) override;
    bool IsPlaying() override;
    void Stop() override;
    bool ShouldWait() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    Routine DelayPlay();
    Routine CheckDestroy();

private:
    void Show(const Ref<Role>& actor);
};

// Adds or removes an effect that stays on an actor; the stage's effect manager keeps it in between.
class EpisodeBuffFxSustained : public Episode {
public:
    enum class BuffOperation { Default, Add, Remove };

    uint32_t id = 0;
    int sourceID = -1, buffId = 0, buffLevel = 0;
    std::string res, ab;  // ab: what is loaded, or on its way
    LoadingState state = LoadingState::Unloaded;
    Ref<Template> prefab;
    BuffOperation operation = BuffOperation::Default;
    EpisodePlayState playState = EpisodePlayState::Stop;
    bool isMain = false;

    void Play(bool main) override;
    bool ShouldWait() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    void AddBuff();
    void RemoveBuff();
};

}
