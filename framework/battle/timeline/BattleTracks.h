#pragma once
#include "framework/battle/timeline/SkillTrack.h"

// Tracks that act on the battle as a whole.

namespace Dravo::Battle {
class Episode;
}

// Tells the battle player of a moment, once a play: when its clip begins, or else when the timeline stops.
struct EventBehaviour : ClipBehaviour, iEditClip {
    std::string eventName, param;
    engine::Ref<engine::Object> bindObject;
    engine::Ref<Dravo::Battle::Episode> bindEvent;

    std::string configId() const override { return eventName; }
    void configId(std::string v) override { eventName = std::move(v); }
    void ClipPlay(const FrameInfo&) override { Send(); }
    void GraphStop() override { Send(); }

private:
    void Send();
    bool excuted = false;
};
class EventClip : public ClipOf<EventBehaviour> {};
class EventTrack : public SkillTrack<EventClip> {
public:
    int segment = 0;
    engine::Ref<Dravo::Battle::Episode> bindEpisode;

private:
    void Hand(Behaviour& clip, Bound) override;
};
class EventAsset : public TimelineConfig<EventBehaviour> {};

// Slows the whole game down, or speeds it up.
struct TimeScaleBehaviour : ClipBehaviour {
    float timeScale = 1;
    bool isCutDownOther = false;  // without it the clip gives way to another one, and to a game that is sped up

    void ClipPlay(const FrameInfo&) override;
    void ClipPause(const FrameInfo&) override;
};
class TimeScaleClip : public ClipOf<TimeScaleBehaviour> {};
class TimeScaleTrack : public SkillTrack<TimeScaleClip> {};

// Fades the caster's bar, or all.
struct HudBehaviour : ClipBehaviour {
    engine::Curve alpha = EaseCurve(1, 0);
    bool isWhole = false;
    engine::Ref<BattleActorNode> node;
    engine::Ref<BattlePlayer> player;

    void ClipPlay(const FrameInfo&) override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override { Fade(alpha.Evaluate(progress())); }
    void GraphStop() override { Fade(1); }

private:
    void Fade(float to);
};
class HudClip : public ClipOf<HudBehaviour> {};
class HudTrack : public SkillTrack<HudClip, BattleActorNode> {
public:
    engine::Ref<BattlePlayer> player;

private:
    void Hand(Behaviour& clip, Bound bound) override {
        clip.node = bound;
        clip.player = player;
    }
};

// Darkens the stage with the player's mask, and marks what is to be drawn over it.
struct BlackMaskBehaviour : ClipBehaviour {
    bool isSkillEditor = false;  // only then are actors marked and bars faded
    engine::Curve curve = EaseCurve();
    bool showAttacker = true, showDefender = true, showbackGround = true;
    engine::List<std::string> includTarget{"Plane"};  // the first renderer of the background with such a name is marked
    bool hideHud = true, showAttackerHud = true, showDefenderHud = true;
    float curveMaxValue = 0.7f;  // at this alpha of the mask the bars are gone
    int maskFlag = 128;
    engine::Ref<BattleActorNode> attacker;
    std::optional<ActorNodes> defenderList;
    engine::Ref<BattlePlayer> player;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override { SetMask(progress()); }
    void ClipPause(const FrameInfo& info) override;
    void GraphStop() override { SetMask(1); }

private:
    void Mark(const engine::List<engine::Ref<engine::Material>>& materials) const;
    void SetMask(float share);

    engine::List<engine::Ref<engine::Material>> targetMat;  // of the marked actors
};
class BlackMaskClip : public ClipOf<BlackMaskBehaviour> {};
class BlackMaskTrack : public SkillTrack<BlackMaskClip> {
public:
    engine::Ref<BattlePlayer> player;  // none: the one beside the director
    engine::Ref<BattleActorNode> sorce;
    std::optional<ActorNodes> defenderList;

private:
    std::unique_ptr<engine::TrackMixer> CreateMixer(engine::TimelineDirector& director) override;
    void Hand(Behaviour& clip, Bound) override {
        clip.player = player;
        clip.attacker = sorce;
        clip.defenderList = defenderList;
    }
};
