#pragma once
#include "framework/battle/effects/ParticleSystemDriver.h"
#include "framework/battle/timeline/SkillTrack.h"

// Tracks that play effects.

namespace Dravo::Battle {
class Episode;
}

// Holds copies of an effect for as long as the timeline plays.
struct EffectBehaviour : ClipBehaviour {
    engine::Ref<engine::Template> prefab;
    engine::Ref<BattleActorNode> source;

    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override;
    void GraphStop() override;

protected:
    void Keep(std::shared_ptr<ParticleSystemDriver> driver);

    engine::List<std::shared_ptr<ParticleSystemDriver>> drivers;
};

// One copy from the caster to each target; without targets one on the caster.
struct AttackEffectBehaviour : EffectBehaviour {
    engine::Ref<engine::Template> prefab_LOD;  // the cheaper one
    int maskFlag = 128;
    engine::Ref<BattlePlayer> player;
    engine::Ref<engine::Transform> parent;
    ActorNodes dest;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override { Launch(source); }
    void ClipPause(const FrameInfo&) override;

protected:
    void ChoosePrefab();
    void Launch(const engine::Ref<BattleActorNode>& from);
};
template<class Clip> class AttackEffectTrack : public SkillTrack<Clip, engine::Transform> {
public:
    int segment = 0;
    engine::Ref<BattleActorNode> source;
    ActorNodes dest;
    engine::Ref<BattlePlayer> player;

protected:
    void Hand(decltype(Clip::template_)& clip, const engine::Ref<engine::Transform>& bound) override {
        if (bound) {
            clip.parent = bound;
            clip.source = source;
            clip.dest = dest;
            clip.player = player;
        }
    }
};

struct ParticleAttackBehaviour : AttackEffectBehaviour {
    bool bulletFromLastNode = false;  // it leaps on from the first target of the hit before
    bool unpackRelation = false;      // its copies outlive the timeline
    engine::Ref<BattleActorNode> lastDest;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
};
class ParticleAttackClip : public ClipOf<ParticleAttackBehaviour> {};
class ParticleAttackTrack : public AttackEffectTrack<ParticleAttackClip> {
public:
    engine::Ref<BattleActorNode> lastDest;

private:
    void Hand(Behaviour& clip, Bound bound) override;
};

// Leaves the caster facing ahead.
struct ExParticleBehaviour : AttackEffectBehaviour {
    void ClipPause(const FrameInfo& info) override;
};
class ExParticleAttackClip : public ClipOf<ExParticleBehaviour> {};
class ExParticleAttackTrack : public AttackEffectTrack<ExParticleAttackClip> {
public:
    engine::Ref<Dravo::Battle::Episode> bindEpisode;
};

// Cracks on the caster, while Config::EnableCrazingBehaviour is on.
struct CrazingBehaviour : EffectBehaviour {
    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
};
class CrazingClip : public ClipOf<CrazingBehaviour> {};
class CrazingTrack : public SkillTrack<CrazingClip, engine::Transform> {
public:
    int segment = 0;
    engine::Ref<BattleActorNode> source;

private:
    void Hand(Behaviour& clip, Bound) override { clip.source = source; }
};

// Shows a copy of a template from the clip's start until the timeline stops, below the object that it names among the director's
// references.
struct PlayablePrefabBehaviour : ClipBehaviour {
    engine::Ref<engine::Template> prefab;
    engine::Ref<engine::SceneObject> source;

    void ClipPlay(const FrameInfo&) override;
    void GraphStop() override { GiveBackEffect(instance); }

private:
    GenericObjectPool::Element instance;
};
class PlayablePrefabAsset : public ClipOf<PlayablePrefabBehaviour> {
public:
    std::string source;

    std::unique_ptr<ClipBehaviour> CreateBehaviour(engine::TimelineDirector& director) override;
};
