// A frame of a battle's directors against a loop that calls the same hooks.
#include "bench/measure.h"
#include "engine/animation/director.h"
#include "engine/core/engine.h"

using namespace engine;

// Does about as little as a real clip can: one value from a curve.
struct CurveReader : ClipBehaviour {
    Curve curve = Curve::EaseInOut(0, 0, 1, 1);
    float value = 0;

    void ProcessFrame(const FrameInfo&, const Ref<Object>&) override { value = curve.Evaluate(progress()); }
};
// Overrides no hook itself, so what remains is the directors' own work around the calls.
struct Idler : ClipBehaviour {};
class CurveReaderClip : public ClipOf<CurveReader> {};
class IdlerClip : public ClipOf<Idler> {};
DESCRIBE(CurveReaderClip, ClipAsset) {}
DESCRIBE(IdlerClip, ClipAsset) {}

template<class Clip> static void TwelveDirectors(benchmark::State& state) {
    constexpr int Directors = 12, Clips = 20, Frames = 1000;
    // Long enough that no clip ends: 50 iterations of 1,000 frames come to about 833 s.
    constexpr double Length = 1e6;
    Start({.headless = true, .frameSeconds = 1 / 60.});
    {
        // The block releases the timeline, directors and behaviours before the engine stops.
        auto timeline = New<TimelineAsset>();
        // One clip on each track, so all 20 are active at once and a frame makes 12 * 20 = 240
        // clip updates.
        for (int i = 0; i < Clips; ++i) timeline->tracks.emplace_back(New<TimelineTrack>())->clips.Add({0, Length, 1, New<Clip>()});
        std::vector<Ref<TimelineDirector>> directors;
        std::vector<std::unique_ptr<ClipBehaviour>> bare;
        for (int i = 0; i < Directors; ++i) {
            auto& director = directors.emplace_back(CreateObject("node")->AddComponent<TimelineDirector>());
            director->asset(timeline);
            director->Play();
            // No director drives these behaviours, so the duration is set here and the time in the
            // loop below.
            for (auto& track : timeline->tracks) bare.emplace_back(track->CreateBehaviour(track->clips[0], *director))->duration = Length;
        }
        const FrameInfo info{1 / 60.f, true};
        const Ref<Object> bound;
        Compare(
            state,
            [&] {
                for (int frame = 0; frame < Frames; ++frame)
                    for (auto& director : directors) director->Advance(info.deltaTime);
            },
            [&] {
                // Counts from 1, so that the first time is one frame's length, as after a
                // director's first advance.
                for (int frame = 1; frame <= Frames; ++frame)
                    for (auto& clip : bare) {
                        clip->time = frame * info.deltaTime;
                        // Prepare comes before process, and the time before both, since the curve
                        // is read at the clip's progress.
                        clip->PrepareFrame(info);
                        clip->ProcessFrame(info, bound);
                    }
            });
    }
    Stop();
}
BENCHMARK(TwelveDirectors<CurveReaderClip>)->Iterations(50);
BENCHMARK(TwelveDirectors<IdlerClip>)->Iterations(50);
