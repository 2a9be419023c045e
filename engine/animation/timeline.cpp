#include "engine/animation/timeline.h"
#include "engine/animation/animator.h"
#include "engine/animation/camera-rig.h"
#include "engine/animation/director.h"
#include "engine/core/content.h"
#include "engine/data/record.h"
#include "engine/device/sound.h"

namespace engine {
namespace {

struct AnimationClipBehaviour : ClipBehaviour {
    Ref<AnimationClip> clip;
    Ref<Animator> animator;
    Playhead head;
    double shown = -1;  // its last time

    void Pose(float share, bool playing) {
        if (!animator) return;
        const double runs = clip->length > 0 ? time / clip->length : 0, before = std::exchange(shown, time);
        if (time < before || (time != before && !playing)) head = {runs};  // somebody sent it there
        const auto events = playing ? head.MoveTo(clip, std::max(runs, head.runs)) : List<ClipEvent>();
        clip->Blend(animator->object, head.Seconds(*clip), share);
        Fire(animator->object, events);
    }
    float share() const { return time < blendIn ? float(time / blendIn) : 1; }  // over the pose of the clip before it
    void ProcessFrame(const FrameInfo& info, const Ref<Object>&) override {
        Pose(share(), info.playback);
        Hold();
    }
    bool Hold() override {
        if (animator) animator->PoseOver(clip, head.Seconds(*clip), share());
        return true;
    }
    void ClipPause(const FrameInfo& info) override {
        if (info.playback) Pose(1, true);
    }
    void ClipSkipped() override {
        Pose(1, false);
        if (time == 0) shown = -1;  // it is still to come
    }
    void GraphStop() override {
        if (shown < 0 || time >= duration) return;
        time = duration;
        Pose(1, false);
    }
};

struct AudioClipBehaviour : ClipBehaviour {
    Ref<AudioClip> clip;
    Ref<AudioSource> source;
    float pitch = 1;
    int voice = 0;

    void Sound(double from) {
        source->pitch = pitch;
        voice = source->PlayOnce(clip, 1, float(from));
    }
    void ClipPlay(const FrameInfo& info) override {
        if (source && info.playback) Sound(0);
    }
    void ProcessFrame(const FrameInfo& info, const Ref<Object>&) override {
        if (!source) return;
        if (info.jumped) source->StopOnce(std::exchange(voice, 0));
        if (info.playback && !voice) Sound(time);
    }
    void ClipPause(const FrameInfo& info) override {
        if (source && duration > info.deltaTime) source->StopOnce(voice);  // what is over within a frame is heard all the same
    }
};

}

struct CameraShotBehaviour : ClipBehaviour {
    std::string camera;

    void Show(bool on) {
        if (auto shot = director->Resolve<VirtualCamera>(camera)) shot->object->SetActive(on);
    }
    bool Hold() override { return true; }
    void ClipPlay(const FrameInfo&) override {
        Show(false);
        Show(true);
    }  // the one switched on last wins
    void ClipPause(const FrameInfo&) override { Show(false); }
};
class CameraShotClip : public ClipOf<CameraShotBehaviour> {};

}

DESCRIBE(engine::ClipAsset, engine::Asset) {}
DESCRIBE(engine::TimelineClip) { FIELDS(start, duration, timeScale, asset) }
DESCRIBE(engine::TimelineTrack, engine::Asset) { FIELDS(muted, clips) }
DESCRIBE(engine::AnimationTrack, engine::TimelineTrack) {}
DESCRIBE(engine::AudioTrack, engine::TimelineTrack) {}
DESCRIBE(engine::CameraShotBehaviour) { FIELDS(camera) }
DESCRIBE_CLIP(engine::CameraShotClip)
DESCRIBE(engine::CameraShotTrack, engine::TimelineTrack) {}
DESCRIBE(engine::ControlTrack, engine::TimelineTrack) {}
DESCRIBE(engine::ControlClip, engine::ClipAsset) {}
DESCRIBE(engine::TimelineOutput) { FIELDS(sourceTrack, streamName, targetType) }
DESCRIBE(engine::TimelineAsset, engine::Asset) {
    FIELDS(tracks)
    VIEWS(duration)
    METHODS(Outputs)
}

namespace engine {

float ClipBehaviour::weight() const {
    if (!active) return 0;
    return float(std::min(time < blendIn ? time / blendIn : 1, duration - time < blendOut ? (duration - time) / blendOut : 1));
}

std::unique_ptr<ClipBehaviour> TimelineTrack::CreateBehaviour(const TimelineClip& clip, TimelineDirector& director) {
    auto asset = As<ClipAsset>(clip.asset);
    return asset ? asset->CreateBehaviour(director) : nullptr;
}

const Class* AnimationTrack::targetType() const { return &classOf<Animator>; }
std::unique_ptr<ClipBehaviour> AnimationTrack::CreateBehaviour(const TimelineClip& clip, TimelineDirector& director) {
    auto made = std::make_unique<AnimationClipBehaviour>();
    made->clip = As<AnimationClip>(clip.asset);
    made->animator = As<Animator>(director.GetBinding(this));
    return made->clip ? std::move(made) : nullptr;
}

const Class* AudioTrack::targetType() const { return &classOf<AudioSource>; }
std::unique_ptr<ClipBehaviour> AudioTrack::CreateBehaviour(const TimelineClip& clip, TimelineDirector& director) {
    auto made = std::make_unique<AudioClipBehaviour>();
    made->clip = As<AudioClip>(clip.asset);
    made->source = As<AudioSource>(director.GetBinding(this));
    made->pitch = float(clip.timeScale);
    return made->clip ? std::move(made) : nullptr;
}

const Class* CameraShotTrack::targetType() const { return &classOf<CameraBrain>; }
Class* CameraShotTrack::clipType() const { return &classOf<CameraShotClip>; }

double TimelineAsset::duration() const {
    double end = 0;
    for (auto& track : tracks)
        if (!track->muted)
            for (auto& clip : track->clips) end = std::max(end, clip.start + clip.duration);
    return end;
}

List<TimelineOutput> TimelineAsset::Outputs() const {
    List<TimelineOutput> outputs;
    for (auto& track : tracks) outputs.Add({track, track->name(), track->targetType()});
    return outputs;
}

// ---- from text -----------------------------------------------------------------------------------------------------------------

namespace {

struct TimelineReader {
    JsonReading reading;

    explicit TimelineReader(const std::string& file) : reading{.file = file, .strict = true} {
        reading.object = [this](const Json& json, const Class& as) { return Reference(json, as); };
    }

    // What is written out is an animation, unless the field asks for something else.
    Ref<Object> Reference(const Json& json, const Class& as) const {
        if (json.isObject() && classOf<AnimationClip>.Is(as)) return AnimationClip::From(json, reading.file);
        if (!json.isText()) reading.Fail(json, "an asset's path is expected here");
        return LoadAsset(json.text(), as);
    }

    // Into the clip's template, or the clip asset itself; false: neither has such a field.
    bool Setting(Asset& asset, const Json::Member& member) const {
        auto* inner = asset.type().FindField("template");
        if (inner && inner->type->cls->Ready().FindField(member.name))
            reading.Member(inner->Address(&asset), *inner->type->cls, member.name, member.value);
        else if (asset.type().FindField(member.name)) reading.Member(&asset, asset.type(), member.name, member.value);
        else return false;
        return true;
    }

    [[noreturn]] void NoField(const Json& json, const Class& kind, const std::string& name, List<Class*> places) const {
        std::vector<std::string> known;
        if (auto* inner = kind.FindField("template")) places.push_back(inner->type->cls);
        for (const Class* place : places)
            for (; place && place != &classOf<ClipAsset>; place = place->base)
                for (auto& f : const_cast<Class*>(place)->Ready().fields)
                    if (f.name != std::string_view("template")) known.push_back(f.name);
        reading.Fail(json, Format("{} has no field {}{}", kind.name, name, Known(name, known)));
    }

    TimelineClip Clip(const Json& json, Class* kind) const {
        if (!json.isObject()) reading.Fail(json, "a clip is an object");
        TimelineClip clip;
        auto own = kind ? Ref(static_cast<Asset*>(Make(*kind))) : nullptr;
        clip.asset = own;
        for (auto& member : json.members()) {
            if (own && Setting(*own, member)) continue;
            auto* named = FindClass(member.name);
            if (named && named->Is(classOf<ClipAsset>)) {
                clip.asset = static_cast<Asset*>(Make(*named));
                for (auto& setting : member.value.members())
                    if (!Setting(*clip.asset, setting)) NoField(setting.value, *named, setting.name, {named});
            } else if (own && !classOf<TimelineClip>.Ready().FindField(member.name))
                NoField(member.value, *kind, member.name, {kind, &classOf<TimelineClip>});
            else reading.Member(&clip, classOf<TimelineClip>.Ready(), member.name, member.value);
        }
        if (auto sound = As<AudioClip>(clip.asset); sound && !json.Has("duration")) clip.duration = sound->length();
        if (clip.start < 0 || clip.duration < 0) reading.Fail(json, "a clip's start and duration can't be negative");
        return clip;
    }

    Ref<TimelineTrack> Track(const std::string& kind, const Json& json) const {
        auto* c = FindClass(kind);
        if (!c || !c->Is(classOf<TimelineTrack>)) {
            std::vector<std::string> known;
            for (auto* other : AllClasses())
                if (other != &classOf<TimelineTrack> && other->Is(classOf<TimelineTrack>))
                    known.push_back(std::string(other->name).substr(std::string_view(other->name).starts_with("engine.") ? 7 : 0));
            reading.Fail(json, Format("no kind of track is called {}{}", kind, Known(kind, known)));
        }
        if (!json.isObject()) reading.Fail(json, "a track is an object");
        Ref track(static_cast<TimelineTrack*>(Make(*c)));
        for (auto& [name, value] : json.members()) {
            if (name != "clips") reading.Member(track.get(), *c, name, value);
            else if (!value.isList()) reading.Fail(value, "a list is expected here");
            else
                for (auto& clip : value.items()) track->clips.Add(Clip(clip, track->clipType()));
        }
        std::ranges::stable_sort(track->clips, {}, &TimelineClip::start);
        return track;
    }
};

}

static const Importer timelines({".timeline", ".playable"}, classOf<TimelineAsset>,
                                [](const std::string& bytes, const std::string& path) -> Ref<Object> {
                                    const TimelineReader reader(path);
                                    const Json json = Json::Parse(bytes, path);
                                    if (!json.isObject()) reader.reading.Fail(json, "a timeline is an object of tracks");
                                    auto timeline = New<TimelineAsset>();
                                    for (auto& [kind, fields] : json.members()) timeline->tracks.Add(reader.Track(kind, fields));
                                    return timeline;
                                });

}
