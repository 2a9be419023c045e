#pragma once
#include "framework/battle/timeline/BattleTracksBinding.h"
#include "framework/battle/timeline/SkillTrack.h"

// Tracks that change how an actor's body looks.

// Writes its curve into a card, and leaves the curve's last value there.
struct CardCurveBehaviour : ClipBehaviour {
    engine::Curve curve = EaseCurve();
    engine::Ref<BattleActorNode> node;

    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override { Show(progress()); }
    void ClipPause(const FrameInfo& info) override;
    void GraphStop() override { Show(1); }

private:
    void Show(float share);
    virtual void Write(Dravo::Battle::Card& card, float value) = 0;
};

struct GraynessBehaviour : CardCurveBehaviour {
    bool flashed = false;  // for tools

    void ProcessFrame(const FrameInfo& info, const engine::Ref<engine::Object>& bound) override;
    void Write(Dravo::Battle::Card& card, float value) override { card.SetGrayness(value); }
};
class GraynessClip : public ClipOf<GraynessBehaviour> {};
class GraynessTrack : public SkillTrack<GraynessClip, BattleActorNode> {};

// Paints the caster, or the first target of a hit.
struct StampedTrack {
    Dravo::Battle::TrackBindingStamp bindingStamp{};
    int mask = Dravo::Battle::AllLayers;
    int segment = 0;
};

struct SpriteColorBehaviour : CardCurveBehaviour {
    engine::Color sourceColor, destColor{1, 1, 1, 0};
    int mask = Dravo::Battle::AllLayers;

    void Write(Dravo::Battle::Card& card, float value) override;
};
class SpriteColorClip : public ClipOf<SpriteColorBehaviour> {};
class SpriteColorTrack : public SkillTrack<SpriteColorClip, BattleActorNode>, public StampedTrack {
    void Hand(Behaviour& clip, Bound bound) override {
        clip.node = bound;
        clip.mask = mask;
    }
};

struct SpriteSelfLightBehaviour : CardCurveBehaviour {
    float lightness = 0;  // for tools

    void Write(Dravo::Battle::Card& card, float value) override { card.SetSpriteSelfLight(value); }
};
class SpriteSelfLightClip : public ClipOf<SpriteSelfLightBehaviour> {};
class SpriteSelfLightTrack : public NodeTrack<SpriteSelfLightClip>, public StampedTrack {};

struct CardDissolveBehaviour : ClipBehaviour {
    engine::Curve dissolve = EaseCurve();
    bool autoReset = true;  // the body is whole again when the timeline stops
    engine::Ref<BattleActorNode> node;

    void ClipPlay(const FrameInfo&) override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override;
    void GraphStop() override;
};
class CardDissolveClip : public ClipOf<CardDissolveBehaviour> {};
class CardDissolveTrack : public NodeTrack<CardDissolveClip> {};

// Pulses an actor's node.
struct ShrinkBehaviour : ClipBehaviour {
    enum class ShrinkType { custom, attack, suffer };
    ShrinkType shrink = ShrinkType::custom;
    engine::Curve animation;  // its scale; the other two types bring their own
    engine::Ref<BattleActorNode> node;

    void GraphStart() override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>& bound) override;
    void ClipPause(const FrameInfo& info) override;
    void GraphStop() override;
};
class ShrinkClip : public ClipOf<ShrinkBehaviour> {};
class ShrinkTrack : public SkillTrack<ShrinkClip, BattleActorNode> {};

// Fades the card that it names among the director's references; in a preview the particles below it too.
struct PlayableColorBehaviour : ClipBehaviour {
    engine::Color sourceColor, destColor{1, 1, 1, 0};
    engine::Curve curve = EaseCurve();
    engine::Ref<engine::SceneObject> go;

    void GraphStart() override;
    void PrepareFrame(const FrameInfo&) override;
    void GraphStop() override { FadeParticles(1); }

private:
    void FadeParticles(float alpha);

    engine::Ref<Dravo::Battle::Card> card;
    engine::List<engine::Ref<engine::Material>> psMat;
};
class PlayableColorAsset : public ClipOf<PlayableColorBehaviour> {
public:
    std::string card;

    std::unique_ptr<ClipBehaviour> CreateBehaviour(engine::TimelineDirector& director) override;
};
