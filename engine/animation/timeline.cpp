#include "engine/animation/timeline.h"
#include "engine/animation/animator.h"
#include "engine/data/record.h"
#include "engine/device/sound.h"

DESCRIBE(engine::TimelineClip) { FIELDS(start, duration, timeScale, asset) }
DESCRIBE(engine::TimelineTrack, engine::Asset) { FIELDS(muted, clips) }
DESCRIBE(engine::AnimationTrack, engine::TimelineTrack) {}
DESCRIBE(engine::AudioTrack, engine::TimelineTrack) {}
DESCRIBE(engine::TimelineOutput) { FIELDS(sourceTrack, streamName, targetType) }
DESCRIBE(engine::TimelineAsset, engine::Asset) {
    FIELDS(tracks)
    VIEWS(duration)
    METHODS(Outputs)
}

namespace engine {

const Class* AnimationTrack::targetType() const { return &classOf<Animator>; }
const Class* AudioTrack::targetType() const { return &classOf<AudioSource>; }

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

static const Importer timelines(
    {".timeline"}, classOf<TimelineAsset>, [](const std::string& bytes, const std::string& path) -> Ref<Object> {
        JsonReading reading{.file = path, .strict = true, .object = [](const Json& j, const Class& c) { return LoadAsset(j.text(), c); }};
        Json json = Json::Parse(bytes, path);
        if (!json.isObject()) reading.Fail(json, "a timeline is an object of tracks");
        auto timeline = New<TimelineAsset>();
        for (auto& [kind, fields] : json.members()) {
            auto* c = FindClass(kind);
            if (!c || !c->Is(classOf<TimelineTrack>)) reading.Fail(fields, Format("no kind of track is called {}", kind));
            Ref track(static_cast<TimelineTrack*>(Make(*c)));
            reading.Members(track.get(), *c, fields);
            std::stable_sort(track->clips.begin(), track->clips.end(), [](auto& a, auto& b) { return a.start < b.start; });
            timeline->tracks.Add(track);
        }
        return timeline;
    });

}
