#include "minigames/kits/component/FpsMgr.h"
#include "engine/data/preferences.h"
#include "engine/draw/screen.h"
#include "engine/ui/controls/gui.h"
#include "minigames/kits/component/DelegateMgr.h"
#include <numeric>

namespace trelm {

// Shows the rate that the manager beside it has measured.
class FpsLabel : public GuiComponent {
public:
    void OnGUI() override {
        auto meter = GetComponent<FpsMgr>();
        if (!meter || !meter->showFps) return;
        const float w = float(Screen::width), h = float(Screen::height);
        Gui::Label({w * 0.8f, 0, w * 0.05f, h * 0.05f}, Format("FPS: {}", meter->fps),
                   {.fontSize = std::floor(w * 0.045f), .textColor = {0.29f, 1, 0.32f}, .wraps = false});
    }
};

constexpr int LeastTargetRate = 30, MostSamples = 601, SamplesForAnAverage = 31, SamplesOfAReport = 5;

static int MeanOfLast(const List<int>& samples, int count) { return std::accumulate(samples.end() - count, samples.end(), 0) / count; }

int FpsMgr::lastFps(int count, int defaultV) const { return count > 0 && count < fpsList.count() ? MeanOfLast(fpsList, count) : defaultV; }

int FpsMgr::averageFpsSinceStart() const { return fpsList.count() < SamplesForAnAverage ? -1 : MeanOfLast(fpsList, fpsList.count()); }

void FpsMgr::Awake() {
    oldFps = Time::targetFrameRate();
    for (auto& other : FindAllComponents<FpsMgr>(true))  // a scene that goes hasn't put the rate back yet
        if (other->dying() && &other->copy() == &copy()) oldFps = other->oldFps;
    if (tarFps >= LeastTargetRate) Time::targetFrameRate(tarFps);
    StartRoutine(UpdateCounter());
}

void FpsMgr::Update() {
    if (showFps) object->NeedComponent<FpsLabel>();
}

Routine FpsMgr::UpdateCounter() {
    for (int samples = 1;; ++samples) {
        const int pictures = Time::pictureCount();
        const double time = Time::realTime();
        co_await Seconds(1);
        fps = int((Time::pictureCount() - pictures) / (Time::realTime() - time));
        if (fpsList.count() >= MostSamples) fpsList.RemoveAt(0);
        fpsList.Add(fps);
        if (samples % (SamplesOfAReport + 1) || !copy().publishesFrameRate) continue;
        const int smoothed = lastFps(SamplesOfAReport, -1);
        if (auto bus = GetMgr<DelegateMgr>(); bus && smoothed > 0) bus->Fire(smoothed);
    }
}

void FpsMgr::OnDestroy() {
    TrelmMonoSingleton::OnDestroy();
    const bool wasSet = oldFps > 0 || !copy().startsItself;  // the library leaves the rate where none had been set
    if (copy().restoresFrameRate && wasSet && !Replaced()) Time::targetFrameRate(oldFps);
}

void FpsMgr::OnApplicationQuit() {
    TrelmMonoSingleton::OnApplicationQuit();
    if (fpsList.count() < SamplesForAnAverage) return;
    Preferences::SetInt("trelmgame_Fps", averageFpsSinceStart());
    fpsList.clear();
    Preferences::Flush();
}

}

DESCRIBE(trelm::FpsLabel, engine::GuiComponent) {}
DESCRIBE(trelm::FpsMgr, trelm::TrelmMonoSingleton) {
    FIELDS(tarFps, showFps)
    STATE(oldFps, fps, fpsList)
    VIEWS(averageFpsSinceStart)
    METHODS(lastFps)
    METHOD(lastFps, [](engine::Ref<Self> self, int count) { return self->lastFps(count); })
}
