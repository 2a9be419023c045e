#include "framework/battle/timeline/BattleTracksBinding.h"
#include "engine/data/text.h"
#include "engine/core/clock.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleComponentHub.h"
#include "framework/battle/timeline/BattleTracks.h"
#include "framework/battle/timeline/CameraTracks.h"
#include "framework/battle/timeline/CardTracks.h"
#include "framework/battle/timeline/MovementTracks.h"
#include "framework/battle/timeline/ParticleTracks.h"

DESCRIBE(Dravo::Battle::TrackBindingStamp) { VALUES(Binding_Default, Binding_Src, Binding_Dest, Binding_SrcArea, Binding_DestArea) }
DESCRIBE(Dravo::Battle::BattleAssistant, engine::Component) {}

namespace Dravo::Battle {

namespace {

// One track of one action.
struct Cast {
    TimelineDirector& director;
    const Ref<TimelineTrack>& track;
    EpisodeAction& action;
    const Ref<Role> caster = action.role;
    const Ref<BattleActorNode> node = caster->node;
    const Ref<BattlePlayer> player = caster->player;

    Ref<Animator> animator() const { return CardOn(node) ? node->card->animator : nullptr; }
    Ref<CameraRigController> rig() const { return player ? player->cameraRigController : nullptr; }
    bool HasTargets(int segment) const { return player && segment >= 0 && segment < action.targets.count(); }

    ActorNodes Targets(int segment) const {
        ActorNodes nodes;
        for (int i = 0; HasTargets(segment) && i < action.targets[segment].count(); ++i) {
            const uint32_t id = action.targets[segment][i];
            if (auto target = player->GetRole(id); target && target->node) nodes.Add(target->node);
            else LogError(Format("Get target Error >>> {}", id));
        }
        return nodes;
    }
    Ref<BattleActorNode> FirstTarget(int segment) const {
        const auto nodes = Targets(segment);
        return nodes.empty() ? nullptr : nodes[0];
    }

    void Drive(const Ref<Object>& bound) const { director.SetBinding(track, bound); }
    void DriveRoot(const char* who) const {
        const auto root = caster->GetRoleTransform();
        if (!root) LogInfo(Format("{} can not find role's root transform", who));
        Drive(root ? root : director.transform);
    }
    void MuteUnless(int segment) const { track->muted = !action.IsTrackValid(segment); }
};

void BindNode(const Cast& cast, TimelineTrack&) { cast.Drive(cast.node); }
void BindImpulse(const Cast& cast, TimelineTrack&) { cast.Drive(cast.rig() ? cast.rig()->impluseSource : nullptr); }

void BindAudio(const Cast& cast, TimelineTrack& track) {
    cast.Drive(cast.caster->audio);
    for (auto& clip : track.clips) clip.timeScale = Time::timeScale();
}

void BindStamped(const Cast& cast, StampedTrack& track) {
    const bool onTarget = track.bindingStamp == TrackBindingStamp::Binding_Dest && cast.HasTargets(track.segment);
    cast.Drive(onTarget ? cast.FirstTarget(track.segment) : cast.node);
}

void BindTrigger(const Cast& cast, AnimationTriggerTrack& track) {
    if (cast.node && !cast.node->card) return;
    cast.Drive(cast.animator());
    cast.MuteUnless(track.segment);
    track.source = cast.node;
    if (cast.HasTargets(track.segment)) track.dests = cast.Targets(track.segment);  // else it keeps its last ones
    const auto summoned = cast.caster->summoned ? CardOn(cast.caster->summoned->node) : nullptr;
    track.summonAnimator = summoned ? summoned->animator : nullptr;
}

template<class T> void BindEffects(const Cast& cast, T& track) {
    cast.DriveRoot("BindingParticleAttackTrack");
    if (!cast.player) return;
    track.source = cast.node;
    track.dest = cast.Targets(track.segment);
    track.player = cast.player;
    cast.MuteUnless(track.segment);
    if constexpr (std::is_same_v<T, ExParticleAttackTrack>) track.bindEpisode = &cast.action;
    else if (track.segment > 0 && cast.HasTargets(track.segment)) track.lastDest = cast.FirstTarget(track.segment - 1);
}

void BindMove(const Cast& cast, MoveAttackTrack& track) {
    cast.DriveRoot("BindingMoveAttackTrack");
    if (!cast.player) return;
    track.source = cast.node;
    track.dest = cast.Targets(track.segment);
    track.targetPosSet.clear();
    for (auto& target : track.dest) track.targetPosSet.Add(target->role ? target->role->position : target->Position);
    track.rigControl = cast.HasTargets(track.segment) ? cast.rig() : nullptr;
    track.animator = cast.animator();
}

void BindSkillCamera(const Cast& cast, SkillCameraTrack& track) {
    if (!cast.player || !cast.player->hub) return;
    cast.Drive(cast.node);
    track.player = cast.player;
    track.dest = cast.Targets(track.segment);
    track.triggerRate = cast.action.cameraRate;
    cast.MuteUnless(track.segment);
}

void BindShot(const Cast& cast, TimelineTrack&) {
    const auto camera = cast.player && cast.player->hub ? cast.player->hub->battleCamera : nullptr;
    if (auto brain = camera ? camera->GetComponent<CameraBrain>() : nullptr) cast.Drive(brain);
}

template<class T> std::pair<const Class*, BattleTracksBinding::Handler> For(auto bind) {
    return {&classOf<T>, [bind](TimelineDirector& director, const Ref<TimelineTrack>& track, EpisodeAction& action) {
                bind(Cast{director, track, action}, static_cast<T&>(*track));
            }};
}

}

BattleTracksBinding::BattleTracksBinding()
    : bindings{
          For<AnimationSpeedTrack>(BindNode),
          For<CardDissolveTrack>(BindNode),
          For<GraynessTrack>(BindNode),
          For<ShrinkTrack>(BindNode),
          For<TransformAnimationTrack>(BindNode),
          For<SpriteColorTrack>(BindStamped),
          For<SpriteSelfLightTrack>(BindStamped),
          For<AnimationTrack>([](const Cast& cast, auto&) { cast.Drive(cast.animator()); }),
          For<AnimationTriggerTrack>(BindTrigger),
          For<MoveAttackTrack>(BindMove),
          For<AudioTrack>(BindAudio),
          For<AudioExTrack>([](const Cast& cast, auto& track) {
              BindAudio(cast, track);
              cast.MuteUnless(track.segment);
          }),
          For<ParticleAttackTrack>(BindEffects<ParticleAttackTrack>),
          For<ExParticleAttackTrack>(BindEffects<ExParticleAttackTrack>),
          For<CrazingTrack>([](const Cast& cast, auto& track) {
              cast.DriveRoot("BindCrazingTrack");
              track.source = cast.node;
          }),
          For<SkillCameraTrack>(BindSkillCamera),
          For<CameraShotTrack>(BindShot),
          For<CameraShakeTrack>([](const Cast& cast, auto& track) {
              BindImpulse(cast, track);
              cast.MuteUnless(track.segment);
          }),
          For<ShowModelCameraTrack>(BindImpulse),
          For<EventTrack>([](const Cast& cast, auto& track) {
              track.bindEpisode = &cast.action;
              cast.MuteUnless(track.segment);
          }),
          For<HudTrack>([](const Cast& cast, auto& track) {
              BindNode(cast, track);
              track.player = cast.player;
          }),
          For<BlackMaskTrack>([](const Cast&, auto& track) { track.muted = true; }),  // an episode of its own darkens the stage
      } {}

void BattleTracksBinding::Bind(TimelineDirector& director, const TimelineOutput& binding, EpisodeAction& action) const {
    if (!binding.sourceTrack) return;
    if (auto found = bindings.find(&binding.sourceTrack->type()); found != bindings.end())
        found->second(director, binding.sourceTrack, action);
}

void BattleAssistant::Awake() {
    REPLACEABLE(Awake);
    player = GetComponent<BattlePlayer>();
}

void BattleAssistant::OnEnable() {
    REPLACEABLE(OnEnable);
    OnDestroy();
    BattleEvent::OnRoundActionBind.Add({this, &BattleAssistant::OnActionBind});
}

void BattleAssistant::OnDestroy() { BattleEvent::OnRoundActionBind.Remove({this, &BattleAssistant::OnActionBind}); }

void BattleAssistant::OnActionBind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline, Ref<EpisodeAction> action) {
    REPLACEABLE(OnActionBind, director, timeline, action);
    static const BattleTracksBinding shared;
    if (!action->role) return;  // an earlier handler has cleared the battle
    for (auto& output : timeline->Outputs()) shared.Bind(*director, output, *action);
}

void MuteMissingSegments(const TimelineAsset& skill, EpisodeAction& action) {
    for (auto& track : skill.tracks)
        if (auto* segment = track->type().FindField("segment"); segment && segment->type == &typeOf<int> && !segment->get)
            track->muted = !action.IsTrackValid(*static_cast<int*>(segment->Address(track.get())));
}

static const EventBehaviour* EventIn(const TimelineClip& clip, const char* name) {
    if (!clip.asset || &clip.asset->type() != &classOf<EventClip>) return nullptr;
    const auto& event = static_cast<EventClip&>(*clip.asset).template_;
    return event.eventName == name ? &event : nullptr;
}

double TimeOfNext(const TimelineAsset& skill) {
    double next = skill.duration();
    for (auto& track : skill.tracks)
        for (auto& clip : track->clips)
            if (!track->muted && clip.start < next && EventIn(clip, "OnNext")) next = clip.start;
    return next;
}

int SegmentIn(const std::string& param) {
    const int64_t number = ToInteger(param).value_or(0);
    return number == int(number) ? int(number) : 0;
}

bool SendsHit(const TimelineAsset& skill, int segment) {
    for (auto& track : skill.tracks)
        for (auto& clip : track->clips)
            if (const auto* hit = EventIn(clip, "OnHit"); hit && SegmentIn(hit->param) == segment) return true;
    return false;
}

bool SendsDeath(const TimelineAsset& skill, double after) {
    for (auto& track : skill.tracks)
        for (auto& clip : track->clips)
            if (clip.start > after && EventIn(clip, "OnDie")) return true;
    return false;
}

}
