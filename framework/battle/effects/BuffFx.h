#pragma once
#include "engine/draw/particles.h"
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/stage/BattleComponentHub.h"

namespace Dravo::Battle {

class SkillEffectConfig;

// Of an actor's buffs of one style only the strongest is shown; those of None all are.
enum class BuffStyle { None, HeadBuff, BodyBuff, HalfBuff, Shield, FeetBuff, FloorBuff, SceneBuff };

// On the root of a buff's effect.
class ParticleBuff : public Component {
public:
    enum class BindingType { head, center, foot };

    BuffStyle m_style = BuffStyle::None;
    BindingType binding = BindingType::head;
    Vector3 bindingOffset;  // the scripts' own, like HideDuringSkill and sourceNode
    bool followCardScale = false;
    Ref<SkillEffectConfig> skillEffectConfig;
    int priority = 0;
    bool HideDuringSkill = false;
    int superimposed = 0;  // at most so many copies of overlayGo, one more with each Apply
    Ref<SceneObject> overlayGo;
    Ref<BattleActorNode> sourceNode;
    Ref<ParticleSystem> ps;
    List<Ref<SceneObject>> OverlayInstance;

    void Start() override;
    void Apply(const Ref<BattleActorNode>& node, const Ref<BattleActorNode>& source);
    void AddOverlay();
    void Play();
    void Stop();
    void Revert();
    Ref<Transform> ParentOn(const Card& card) const;  // the marker that `binding` names, or the card itself
};

// One level of one buff on one actor.
struct BuffFxData : std::enable_shared_from_this<BuffFxData> {
    int buffId = 0, buffLevel = 0;
    int count = 0;  // added so often and not yet removed
    Ref<Template> prefab;
    int priority = 0;
    Ref<ParticleBuff> buffConfig;  // the template's
    BuffStyle buffStyle = BuffStyle::None;
    Ref<BattleActorNode> sourceNode;
    GenericObjectPool::Element instanceBuff;
};

// All levels of one buff on one actor.
struct BuffFxStack : std::enable_shared_from_this<BuffFxStack> {
    int buffId = 0;
    List<SharedRef<BuffFxData>> dataList;  // level 1 first; none for a level that it lacks
    int arrival = 0;                       // among the actor's buffs; 0: it has just been added

    void AddBuff(int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode);
    void RemoveBuff(int level);
    std::shared_ptr<BuffFxData> CreateBuffExData(int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode);
    std::shared_ptr<BuffFxData> GetHighestLevelData();
};

// Chooses which of one actor's buffs are shown, and owns their effects.
class BuffFxController : public std::enable_shared_from_this<BuffFxController> {
public:
    std::map<int, SharedRef<BuffFxStack>> stacks;
    Ref<BattleActorNode> node;

    void AddBuff(int buffID, int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode);
    void RemoveBuff(int buffID, int level);
    void RefreshBuffFx();
    GenericObjectPool::Element PlayFx(const SharedRef<BuffFxData>& data);
    void StopFx(const SharedRef<BuffFxData>& fx);
    void HideAllFx();
    void RevertAllFx();
    void NotifyStartDead(const Ref<BattleActorNode>& dying);
    void Clear();

private:
    List<std::shared_ptr<BuffFxData>> Chosen();
    List<Ref<ParticleBuff>> PlayingBuffs() const;

    std::map<int, std::shared_ptr<BuffFxData>> playingFxs;  // by buff
    int arrivals = 0;
};

// Keeps such a controller for each node of a stage.
class BattleFxManager : public BattleComponent {
public:
    std::map<Ref<BattleActorNode>, SharedRef<BuffFxController>> buffFx;

    void Clear() override;
    void Reset() override;
    void NotifyStartDead(Ref<Role> role) override;

    void AddBuffFx(const Ref<BattleActorNode>& node, const Ref<BattleActorNode>& sourceNode, int id, int level,
                   const Ref<Template>& prefab);
    void RemoveBuffFx(const Ref<BattleActorNode>& node, int id, int level);
    void HideBuffFx(const Ref<BattleActorNode>& node);
    void RevertBuffFx(const Ref<BattleActorNode>& node);
    void ClearBuffFx(const Ref<BattleActorNode>& node);

private:
    std::shared_ptr<BuffFxController> ControllerOf(const Ref<BattleActorNode>& node) const;
};

}
