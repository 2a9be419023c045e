#include "engine/core/guest.h"
#include "engine/core/engine.h"
#include "engine/core/internals.h"
#include "engine/math/random-aside.h"

namespace engine {

void Guest::Enter() {
    present_ = makes_ = true;
    Clock::the().guestTime = 100;  // to many rules a time of 0 means long ago
    BeginTime();
}
// Six frames hold five physics steps: where among these it begins is up to the seed, not to what ran before.
void Guest::BeginTime() {
    auto& clock = Clock::the();
    clock.frameTime = clock.unscaledFrameTime = 0;
    clock.realFrameTime = 0;
    clock.stepDebt = clock.fixedStep * float(unsigned(Random::SeededWith() - 1) % 6 * 5 % 6) / 6;
}
void Guest::Leave() { present_ = makes_ = held_ = false; }
void Guest::Hold(bool on) {
    if (present_) {
        held_ = on;
        makes_ = !on;
    }
}
static const AtStage guestGone(Stage::Stopped, Guest::Leave);

}
