#ifndef ENGINE_CORE_CLOCK_H
#define ENGINE_CORE_CLOCK_H
#include <cstdint>

// One clock for everything. A test or a headless run drives it; then nothing here depends on the wall clock.
namespace engine::Time {

float frameTime();  // game seconds of this frame, none while a guest is held; inside a physics step the step's length
float gameTime();   // begins anew when a guest is let in, constant within a frame: a float holds that
double appTime();   // the same since the start, for all that outlives a guest; scripts know it as gameTime
float unscaledFrameTime();
double unscaledTime();
double playTime();  // unscaledTime without the frames in which a guest was held: for its own reckoning
double realTime();  // never stands still; each read moves a driven clock by a microsecond
int frameCount();
int pictureCount();     // fewer where a picture takes several frames, see engine::Frame
int framesToPicture();  // 0: this one is drawn

float timeScale();  // 0 stops waits, calls by name and physics, not the frames
void timeScale(float scale);
float fixedStep();  // game seconds between physics steps, 0.02 at first
void fixedStep(float seconds);
int targetFrameRate();  // exactly what was written; the loop never runs faster than 60
void targetFrameRate(int frames);
bool inFixedStep();
float stepShare();  // how much of the next physics step has passed, 0 to 1

// Whether a moment has come, for all that waits or plays: frame times add up to a little less than the seconds asked for.
constexpr double Nearly = 1e-5;
inline bool Due(double moment, double now) { return moment <= now + Nearly; }

// From now on each picture lasts exactly so long, however fast it is computed; 0 goes back to the wall clock. A guest gets so many
// frames for it, as on a slow phone.
void Drive(double secondsPerPicture, int frames = 1);
double driven();
int drivenFrames();
int64_t wallMilliseconds();          // since 1970, for any thread; on a driven clock counted on from a fixed day
void wallMilliseconds(int64_t now);  // a driven clock counts on from there: for what happens on another day

}

#endif
