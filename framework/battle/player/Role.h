#pragma once
#include "framework/battle/episodes/Episode.h"

namespace engine {
class AudioSource;
}

namespace Dravo::Battle {

class BattleActorNode;
class Card;
class EpisodeAction;
struct BattleBubbleData;
struct BattleHudData;

enum class SkillType { Unknown, OnHit };

// A fighter, weapon or summoned unit of a report: loads its model onto a node of the stage, and plays its timelines there.
class Role : public LoadingTask {
public:
    enum class State { Unknown = 0, Dead = 1, OnHit = 2 };  // bits
    using Binder = Callback<void(Ref<TimelineDirector>, Ref<TimelineAsset>)>;
    static constexpr uint32_t LastFighter = 12;  // for episodes, higher ids are weapons

    uint32_t id = 0;
    std::string res;  // empty for a weapon
    int position = 0;
    float deformation = 1;
    Ref<Role> master, summoned;
    Ref<SceneObject> roleGO;
    Ref<BattlePlayer> player;
    Ref<BattleActorNode> node;
    SharedRef<BattleHudData> hudData;
    SharedRef<BattleBubbleData> bubbleData;
    State roleState = State::Unknown;
    Ref<TimelineDirector> director;
    Ref<AudioSource> audio;
    bool isDefaultRes = false;  // its model came from the default pool, not from the cache of characters
    LoadingState loadingState = LoadingState::Unloaded;
    bool isSimpleShadow = false;
    bool fellBefore = false;  // in an earlier wave

    Role();
    static Ref<Role> Create(Ref<BattlePlayer> player);
    void Init(uint32_t id, const std::string& res, int pos, float deformation);  // a fighter
    void Init(uint32_t id);                                                      // a weapon
    void Init(uint32_t id, const std::string& res, Ref<Role> master);            // a summoned unit
    static void Init();                                                          // these three are there for scripts to replace
    void LoadDefault();
    void LateUpdate();
    void SetHud(uint32_t id, double hp, int mp, double maxhp, int maxmp, int level, const std::string& faction, bool isLargeHp, int hpLayer,
                bool isBoss);
    void SetBossData(double hpStart, double hpEnd);
    void SetBubbleData(const std::string& heroName, int starLv, const std::string& info1, const std::string& info2, int campID,
                       const std::string& words);
    void EnableSimpleShadow(bool enable);

    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& list) override;
    std::string GetResourceName() override;
    void InternalLoad();
    void InternalLoad(Ref<SceneObject> object);
    void InternalUnload();
    void Clear();

    void SetState(State state);
    void RemoveState(State state);
    bool IsState(State state);
    bool IsDead();
    void NotifyStartDead();
    void NotifyDead();
    void NotifyRevive();
    void Reset();

    void PlayDirector(Ref<EpisodeAction> action, SkillType skillType, const Binder& bind);
    bool IsPlayingSkill();
    bool IsPlayingSkill(double fixDuring);
    void StopDirector(Ref<Episode> episode);
    void StopAllDirector();
    void SetSkillType(Ref<Episode> episode, SkillType skillType);
    void SetDirector(Ref<TimelineDirector> director, Ref<SceneObject> object);
    Ref<Transform> GetRoleTransform();

    Ref<Card> card() const;  // none while it stands on no node
    Ref<BattleHud> hud() const;
    void RememberHp();  // a play writes into the HUD's data; a replay starts with what was remembered
    void RestoreHp();

private:
    void Arrived(const Ref<SceneObject>& model, const std::string& requested);
    bool TakeNode(Ref<BattleActorNode> found);
    void ReturnModel(const Ref<SceneObject>& model);
    void StepForward();  // it shows on its node, which others may share
    void LeaveNode();
    void AddState(State state) { roleState = State(int(roleState) | int(state)); }

    double firstHp = 0, firstMaxHp = 1, keptHp = 0;
    float keptMp = 0;
};

}
