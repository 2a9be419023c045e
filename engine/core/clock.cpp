#include "engine/core/clock.h"
#include "engine/core/describe.h"
#include "engine/core/internals.h"
#include "engine/math/usable.h"
#include <atomic>
#include <chrono>
#include <ctime>

DESCRIBE_NAMESPACE(engine::Time) {
    VARIABLES(frameTime, unscaledFrameTime, unscaledTime, playTime, realTime, frameCount, inFixedStep, timeScale, fixedStep,
              targetFrameRate)
    GETTER(gameTime, appTime)
}

namespace engine {

// The steady clock of phones stands still while they sleep.
static double WallClock() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

Clock& Clock::the() {
    static Clock clock{.realStart = WallClock()};
    return clock;
}
static std::atomic<int64_t> drivenWall = 0;  // 0: the wall clock's own; any thread may ask
static std::atomic<int64_t> looks = 0;       // at it in this frame: a microsecond each, so that loops which wait for a time end
static void SetWall(const Clock& c) {
    drivenWall = c.driven > 0 ? c.wallStart + int64_t(c.frameStart * 1000) : 0;
    looks = 0;
}

void Clock::Reset() {
    *this = Clock{.realStart = WallClock()};
    SetWall(*this);
}

// No faster than 60 frames a second, whatever is asked: many rules count frames.
double Clock::ShortestFrame() const { return 1. / (targetFrameRate > 0 ? std::min(targetFrameRate, 60) : 60); }

void Clock::BeginPicture() {
    realFrameTime = driven > 0 ? driven : std::max(WallClock() - realStart - frameStart, 0.);
    frameStart += realFrameTime;
    realAdded = 0;
    ++pictures;
    const int64_t shown = drivenWall + looks / 1000;
    SetWall(*this);
    drivenWall = std::max<int64_t>(drivenWall, shown);  // a loop may have waited for it

    constexpr int MostFrames = 4;
    const bool guestPlays = Guest::present() && !Guest::held();
    framesToPicture = 1;
    if (driven > 0) {
        if (guestPlays) framesToPicture = drivenFrames;
        frameLength = driven / framesToPicture;
    } else if (guestPlays) {
        frameLength = ShortestFrame();
        frameDebt += realFrameTime;
        framesToPicture = int(std::clamp(frameDebt / frameLength + 0.25, 1., double(MostFrames)));
        frameDebt = std::clamp(frameDebt - framesToPicture * frameLength, -frameLength, frameLength);
    } else {
        // An app that was away, or loaded for long, goes on where it was: only the real time has passed.
        frameLength = std::min(realFrameTime, MostMadeUp);
        frameDebt = 0;
    }
}

void Clock::Advance() {
    --framesToPicture;
    unscaledFrameTime = float(frameLength);
    frameTime = float(frameLength) * timeScale;
    if (!Guest::held()) {
        gameTime += frameLength * timeScale;
        guestTime += frameLength * timeScale;
        playTime += frameLength;
    }
    unscaledTime += frameLength;
    ++frames;
}

namespace Time {

static Clock& c = Clock::the();

float frameTime() { return c.inStep ? c.fixedStep : Guest::held() ? 0 : c.frameTime; }
float gameTime() { return float(c.guestTime); }
double appTime() { return c.gameTime; }
float unscaledFrameTime() { return c.inStep ? c.fixedStep : c.unscaledFrameTime; }
double unscaledTime() { return c.unscaledTime; }
double playTime() { return c.playTime; }
double realTime() {
    // loops with a time budget must end on a driven clock too
    return c.driven > 0 ? c.frameStart + (c.realAdded += 1e-6) : WallClock() - c.realStart;
}
int frameCount() { return c.frames; }
int pictureCount() { return c.pictures; }
int framesToPicture() { return c.framesToPicture; }
float timeScale() { return c.timeScale; }
void timeScale(float scale) {
    if (Usable("the time scale", scale)) c.timeScale = std::max(scale, 0.f);
}
float fixedStep() { return c.fixedStep; }
void fixedStep(float seconds) {
    if (Usable("the length of a physics step", seconds)) c.fixedStep = std::max(seconds, 0.0001f);
}
int targetFrameRate() { return c.targetFrameRate; }
void targetFrameRate(int frames) { c.targetFrameRate = frames; }
bool inFixedStep() { return c.inStep; }
float stepShare() { return std::clamp(float(c.stepDebt / c.fixedStep), 0.f, 1.f); }
void Drive(double secondsPerPicture, int frames) {
    if (c.driven > 0 && secondsPerPicture <= 0) c.realStart = WallClock() - c.frameStart;  // goes on from where it was
    c.driven = secondsPerPicture;
    c.drivenFrames = frames;
    SetWall(c);
}
double driven() { return c.driven; }
int drivenFrames() { return c.drivenFrames; }
int64_t wallMilliseconds() {
    if (int64_t wall = drivenWall) return wall + looks++ / 1000;
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}
void wallMilliseconds(int64_t now) {
    c.wallStart = now - int64_t(c.frameStart * 1000);
    SetWall(c);
}

}

static const Setting kept([] {
    auto& c = Clock::the();
    return [scale = c.timeScale, step = c.fixedStep, rate = c.targetFrameRate] {
        auto& c = Clock::the();
        c.timeScale = scale;
        c.fixedStep = step;
        c.targetFrameRate = rate;
    };
});

}
