#ifndef ENGINE_CORE_ENGINE_H
#define ENGINE_CORE_ENGINE_H
#include "engine/core/asset.h"
#include "engine/core/clock.h"
#include "engine/math/random.h"
#include "engine/core/scene.h"

namespace engine {

struct Options {
    bool headless = false;  // no window, sound device or graphics card
    int width = 1080, height = 1920;
    std::filesystem::path storage = {};  // the app's private folder; empty: a temporary one
    int seed = 1;
    double frameSeconds = 0;  // above 0: the clock is driven
};

void Start(const Options& options);
// One picture; paced, unless headless with a driven clock. Many rules of guests count frames, with 60 a second in mind. So while one
// plays all its frames are equally long, and where pictures take longer, each stands for up to four frames.
void Frame();
void Stop();  // everything is gone afterwards; Start may follow
bool Running();
const Options& StartedWith();
void Quit();  // the loop ends after this frame
bool quitting();

// Runs frames for so many seconds (unscaled, so that a pause ends too), or until `until` holds.
void RunFor(double seconds, const std::function<bool()>& until = {});

// The order of a frame. Domains hang themselves in with a static value: static const AtStage step(Stage::Physics, Step);
enum class Stage {
    Started,  // once, inside Start
    Input,
    BeforeSteps,
    StepTweens,  // each step: FixedUpdate, this, Physics, waits for a step
    Physics,
    AfterSteps,
    Pointer,
    Updated,  // Start and Update have run
    Tweens,
    Calls,
    Routines,
    Timelines,  // what they set acts in this frame's animators
    Animators,
    Kinematics,
    BetweenSteps,  // from here on what steps move is seen between the last two
    LateUpdated,
    CameraBrain,
    Layout,
    Particles,
    Visibility,
    Drawing,     // only in the last frame of a picture
    EndOfFrame,  // later destructions follow
    Stopping,    // once, inside Stop, before the objects go
    Stopped      // after they have gone
};
// What gives many components their turn there goes over them with Players (engine/core/players.h).
struct AtStage {
    AtStage(Stage stage, void (*run)());  // within a stage in no order to rely on
};

// Engine-wide values that a level may change: gravity, time scale, fog. Whoever owns one registers how to put it back.
//     static const Setting kept([] { return [g = Physics::gravity()] { Physics::gravity(g); }; });
struct Setting {
    using Restore = std::function<void()>;
    explicit Setting(std::function<Restore()> save);
};
class Settings {
public:
    static Settings Save();
    void Restore() const;  // exactly what was set then
private:
    std::vector<Setting::Restore> restore_;
};

}

#endif
