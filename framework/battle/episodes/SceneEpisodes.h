#pragma once
#include "framework/battle/episodes/Episode.h"

namespace engine {
class Material;
}

// Episodes that hold the battle up: its opening and closing, cut-scenes, and stops that wait for the user.
namespace Dravo::Battle {

class BattleActorNode;
class BattleCutscene;
class BattleInput;

// A prelude or postlude: a whole timeline on the player's own director, and what starts with it.
class EpisodeLudus : public Episode {
public:
    std::string res;
    Ref<TimelineAsset> timeline;
    Episodes subAction;
    double playTime = 0;

    void Play(bool main) override;
    bool IsPlaying() override;
    double GetDuration() override;
    void Stop() override;
    void AppendSubEpisode(Ref<Episode> episode, int segment) override;
    void PlayComplete() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    void BindDirector(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline);
};

// Shows a dialog, a narration or pictures above the stage.
class EpisodeCutscene : public Episode {
public:
    std::string res;
    Ref<Template> prefab;
    Ref<BattleCutscene> cutscene;  // on the screen

    void Play(bool main) override;
    bool IsPlaying() override;
    void Stop() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;

private:
    void Remove();
    Ref<SceneObject> shown;
};

// A stop behind a mask that has an opening over one actor.
class EpisodeMaskedStop : public Episode {
public:
    uint32_t caster = 0;
    bool suspend = false;
    Ref<Template> prefab;
    Ref<SceneObject> maskGo;
    std::string res;
    LoadingState state = LoadingState::Unloaded;
    Ref<BattleActorNode> node;
    Ref<Material> mat, oriMat;  // the scripts' own

protected:
    void LoadMask();
    void UnloadMask();
    bool ShowMask();  // false: there is no such actor
    void Announce();
    void RemoveMask() { Destroy(std::exchange(maskGo, nullptr)); }
};

// It lasts until the user taps.
class EpisodeSuspend : public EpisodeMaskedStop {
public:
    void Play(bool main) override;
    bool IsPlaying() override;
    void Stop() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    bool OnClick(Vector2 point);

private:
    void End();
    Ref<BattleInput> listeningTo;
};

// It lasts while a script's function answers true.
class EpisodeSuspendNew : public EpisodeMaskedStop {
public:
    Callback<bool()> SuspendHandler;

    void Play(bool main) override;
    bool IsPlaying() override;
    void Stop() override;
    void Clear() override;
    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    void RegisterSuspendEndHandler(const Callback<bool()>& function);
};

}
