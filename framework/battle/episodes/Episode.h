#pragma once
#include "engine/core/scene.h"

namespace engine {
class TimelineAsset;
class TimelineDirector;
}
namespace Dravo::Base {
class AssetLoader_Loader;
}

namespace Dravo::Battle {
using namespace engine;

class BattleHud;
class BattlePlayer;
class Episode;
class LoadingTask;
class Role;
using Episodes = List<Ref<Episode>>;
using LoadingTasks = List<Ref<LoadingTask>>;
using ActorIds = List<uint32_t>;

enum class LoadingState { Unloaded, Loading, Loaded };
enum class EpisodePlayState { Play, Stop, Pause };

// Something that a battle must have loaded before it plays.
class LoadingTask : public Object {
public:
    virtual void Load() = 0;  // returns at once
    virtual void Unload() = 0;
    virtual bool IsLoaded() = 0;
    virtual void CollectLoadingTask(LoadingTasks& taskList) = 0;  // itself, and those that it is made of
    virtual std::string GetResourceName() = 0;

    virtual bool HasFailed();  // it will never be loaded: the battle goes on without it
    bool failed = false;       // nothing will come, or nothing that it can use

protected:
    bool CanAskFor(const std::string& bundle);  // else it has failed
};

// One entry of a report's play list, or a part of one. Clearing gives all FIELDS of its kind their first values again.
class Episode : public LoadingTask {
public:
    using Loader = std::shared_ptr<Base::AssetLoader_Loader>;

    Ref<BattlePlayer> player;  // none while it is in the pool
    Ref<Episode> parent;
    bool waitResourceLoad = true;
    static bool CanExecuteBeforeResLoad;
    static float loadResourceTimeOut;
    float loadStartTime = 0;  // real time; 0: not started
    int reportIndex = 0;
    static Callback<void(Ref<Episode>, std::string)> playEpisodeTimeOut;
    SharedRef<Base::AssetLoader_Loader> _Loader;

    virtual void Play(bool main);  // main: by the play loop, not by a parent
    virtual bool IsPlaying();
    virtual double GetDuration();
    virtual bool HasAnyEpisodePlaying();
    virtual void Stop();
    virtual bool ShouldWait();  // its parent isn't over while it plays
    virtual bool IsLoadResourceTimeOut();
    virtual bool ShouldWaitResourceLoad();
    virtual void Bind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline);
    // A kind that has no place for a child drops it.
    virtual void AppendSubEpisode(Ref<Episode> subEpisode, int segment);
    virtual void AppendViceEpisode(Ref<Episode> vice);
    virtual void AppendMultiSegmentEpisode(Ref<Episode> episode);
    virtual void AppendDimEpisode(Ref<Episode> subEpisode, int segment);
    virtual void AppendReviveEpisode(Ref<Episode> episode, int segment);
    virtual bool ValidateEarlyPlay(Ref<Episode> next);
    virtual void PlayComplete();
    virtual void Clear();
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& taskList) override;
    std::string GetResourceName() override;

    static void TimeOutCallback(Ref<Episode> episode, const std::string& des);
    void CreateLoader(const std::string& res, const std::string& tag);
    bool LoaderHasDispose();
    void LoadAsset(const std::string& res, const std::string& tag, const Callback<void(Loader)>& callback);
    void ClearLoader();
    virtual void Rewind() {}  // its action begins again

protected:
    static constexpr int MaxSegments = 1000;
    static void CheckSegment(int segment);  // throws Error

    // These walk a copy, as whatever plays or stops may call scripts, and scripts may clear the battle.
    void PlayAll(Episodes children);
    void StopAll(Episodes children);
    void Recycle(Episodes children);
    static void CollectAll(Episodes children, LoadingTasks& taskList);
    static bool AnyPlaying(Episodes children);
    static bool AnyAwaited(Episodes children);  // plays, and must be waited for

    Ref<Role> Actor(uint32_t id) const;  // none without a word
    // Loads under the name of its class; `arrived` gets none for an asset of another class.
    template<class T, class F> void Fetch(const std::string& path, F arrived) {
        FetchObject(path, classOf<T>, [arrived](Ref<Object> asset) { arrived(As<T>(asset)); });
    }
    // For those that may play before they are loaded.
    void BeginLoading(LoadingState& state);
    bool LoadsEarly(LoadingState state);
    bool WithinTimeOut();  // else it reports that

private:
    friend class Factory;
    bool pooled = false, toldTimeOut = false;
    void FetchObject(const std::string& path, const Class& wanted, std::function<void(Ref<Object>)> arrived);
};

// Plays what was appended to it all at once, then calls a script's function.
class EpisodeContainer : public Episode {
public:
    Episodes viceAction;
    Callback<void()> action;  // called once, not again in a replay

    void Play(bool main) override;
    bool IsPlaying() override;
    void Stop() override;
    void AppendSubEpisode(Ref<Episode> vice, int segment) override;
    void Clear() override;
    void CollectLoadingTask(LoadingTasks& taskList) override;
};

// The pools that a player's roles and episodes come from. What goes back has been cleared.
class Factory : public Object {
public:
    List<Ref<Role>> rolePool;
    std::map<const Class*, std::shared_ptr<Episodes>> pools;

    Ref<Role> CreateRole(Ref<BattlePlayer> player);
    void Destroy(Ref<Role> role);
    SharedRef<Episodes> GetPool(const Class* type);  // the pool itself
    Ref<Episode> CreateEpisode(const Class* type, Ref<BattlePlayer> player);
    void DestroyEpisode(Ref<Episode> episode);
};

}
