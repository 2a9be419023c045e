#include "engine/core/guest.h"
#include "engine/core/engine.h"

namespace engine {

void Guest::Enter(bool again) {
    if (!again && ++lastVisit_ == Nobody) lastVisit_ = App + 1;
    visit_ = maker_ = lastVisit_;
}
void Guest::Leave() {
    visit_ = maker_ = App;
    held_ = Nobody;
}
void Guest::Hold(bool on) {
    if (!present()) return;
    held_ = on ? visit_ : Nobody;
    maker_ = on ? App : visit_;
}
static const AtStage guestGone(Stage::Stopped, Guest::Leave);

}
