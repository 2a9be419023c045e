#pragma once
#include "framework/battle/episodes/Episode.h"

namespace engine {
class Canvas;
class Material;
}

// Episodes that change the whole stage for a while, or who stands on it.
namespace Dravo::Battle {

class BattleActorNode;
class Card;

// Fades all fighters but one to grey and darkens the background, or back again.
class EpisodeHighLight : public Episode {
public:
    bool IsHighLight = false;
    uint32_t caster = 0;
    Ref<Role> targetRole;
    bool isChanging = false;
    float originGrayRote = 0, targetGrayRote = 0;  // how grey the others are, and will be
    float GrayColor = 0.3f;
    Ref<Episode> onShinningAction;

    void Play(bool main) override;
    bool IsPlaying() override;  // each call is a step of the fade
    void Stop() override;
    bool ShouldWait() override;
    bool ValidateEarlyPlay(Ref<Episode> next) override;
    void AppendSubEpisode(Ref<Episode> episode, int segment) override;
    void Clear() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    void ActiveHighLight();
    void DeactiveHighLight();
    void SetGrayCard(Ref<Card> card, float grayness);

private:
    void ShowGray(float grayness);
};

// Plays a timeline that darkens the screen, and marks in the stencil who stays visible.
class EpisodeBlackMask : public Episode {
public:
    using Materials = std::map<int, List<Ref<Material>>>;

    std::string res;
    ActorIds targets;
    Ref<TimelineAsset> timeline;
    double playTime = 0;
    Ref<BattleActorNode> targetNodes;  // the last one that it marked

    void Play(bool main) override;
    double GetDuration() override;
    void Load() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    void BindDirector(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline);
    void SetNode();
    static void SetupStencil(const Materials& materials, int stencilID, int readMask, int writeMask, int campFunc, int CampOp);

private:
    void Mark(const Ref<Role>& role, bool visible);
};

// Marks a skill's targets as dimmed or lit. The look of that is the scripts', who replace its methods.
class EpisodeDim : public Episode {
public:
    enum class Operation { Unknown, Dim, Light };

    uint32_t caster = 0;
    ActorIds targetIdList;
    Operation operation = Operation::Unknown;
    std::map<Operation, Callback<void(bool bImmediately)>> operationHandler;
    std::map<uint32_t, Ref<Canvas>> hudCanvas;  // that it has added, by actor

    EpisodeDim();
    ~EpisodeDim() override { *alive = nullptr; }
    void Play(bool main) override;
    void Stop() override;
    void Clear() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    void SetTargetsDim(bool bImmediately);
    void SetTargetsLight(bool bImmediately);
    void ResetCardSortingLayer();
    Ref<Canvas> GetOrCreateHudCanvas(uint32_t roleId, Ref<BattleHud> hud, bool create);
    bool SetHudCanvasActive(uint32_t roleId, bool enabled, Ref<BattleHud> hud);

private:
    void SetHandlers();
    Routine DelayDim();
    std::shared_ptr<EpisodeDim*> alive = std::make_shared<EpisodeDim*>(this);  // its handlers must not keep it, but may outlive it
};

class EpisodeRevive : public Episode {
public:
    uint32_t caster = 0;
    ActorIds targetIdList;

    void Play(bool main) override;
};

// Tells the scripts of a damage, for their statistics.
class EpisodeCountDamage : public Episode {
public:
    uint32_t caster = 0, from = 0;  // who takes it, who deals it
    double damage = 0;
    int skillId = 0;

    void Play(bool main) override;
};

}
