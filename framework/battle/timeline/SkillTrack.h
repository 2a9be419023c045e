#pragma once
#include "engine/animation/director.h"
#include "framework/battle/stage/ActorNode.h"

// Each kind of track is three classes. The binding writes the actors of an action into the track; when a play begins, the track
// hands them to the templates of its clips; and each clip runs a copy of its template. A track with a `segment` belongs to that hit.

namespace Dravo::Battle {
class BattlePlayer;
}

// Content names the kinds without a namespace.
using Dravo::Battle::ActorNodes;
using Dravo::Battle::BattleActorNode;
using Dravo::Battle::BattlePlayer;
using engine::ClipBehaviour;
using engine::ClipOf;
using engine::FrameInfo;

// No kind blends: clips that overlap both act in full.
struct DefaultMixerBehaviour : engine::TrackMixer {};

template<class Clip, class Target = engine::Object> class SkillTrack : public engine::TimelineTrack {
public:
    using Behaviour = decltype(Clip::template_);
    using Bound = const engine::Ref<Target>&;

    const engine::Class* targetType() const override { return std::is_same_v<Target, engine::Object> ? nullptr : &engine::classOf<Target>; }
    engine::Class* clipType() const override { return &engine::classOf<Clip>; }
    std::unique_ptr<engine::TrackMixer> CreateMixer(engine::TimelineDirector& director) override {
        const auto bound = engine::As<Target>(director.GetBinding(this));
        for (auto& clip : clips)
            if (auto own = engine::As<Clip>(clip.asset)) Hand(own->template_, bound);
        return std::make_unique<DefaultMixerBehaviour>();
    }

private:
    virtual void Hand(Behaviour&, Bound) {}
};

// A kind whose clips need only the node that the track is bound to.
template<class Clip> class NodeTrack : public SkillTrack<Clip, BattleActorNode> {
    void Hand(decltype(Clip::template_)& clip, const engine::Ref<BattleActorNode>& bound) override { clip.node = bound; }
};

inline engine::Curve EaseCurve(float from = 0, float to = 1) { return engine::Curve::EaseInOut(0, from, 1, to); }
inline engine::Ref<Dravo::Battle::Card> CardOn(const engine::Ref<BattleActorNode>& node) {
    return node && node->card ? node->card : nullptr;
}

// ---- for tools -----------------------------------------------------------------------------------------------------------------

// A clip's settings that are known by a name.
class iEditClip {
public:
    virtual ~iEditClip() = default;
    virtual std::string configId() const = 0;
    virtual void configId(std::string v) = 0;
};

// Such settings, stored on their own.
template<class T> class TimelineConfig : public engine::DataAsset {
public:
    T config;
};

// A clip that a tool fills from them. It plays nothing.
template<std::derived_from<iEditClip> T, std::derived_from<TimelineConfig<T>> ConfigAsset> class EditClip : public engine::ClipAsset {
public:
    T Template;

    std::string ConfigId() const { return Template.configId(); }
    void ConfigId(std::string v) { Template.configId(std::move(v)); }
    virtual std::string GroupId() const { return "default"; }
};

class AudioExTrack : public engine::AudioTrack {
public:
    int segment = 0;
};

// Kinds that authors try things with.
template<class Base> class TrialTrack : public Base {
    std::unique_ptr<engine::TrackMixer> CreateMixer(engine::TimelineDirector&) override {
        return std::make_unique<DefaultMixerBehaviour>();
    }
};
class ControlTrackTest : public TrialTrack<engine::ControlTrack> {};
class ControlTrackPlayableTest : public engine::ControlClip {};
class ShowModelCameraTrackTest : public TrialTrack<engine::TimelineTrack> {};
