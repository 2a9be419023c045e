#include "minigames/kits/small/Stroke.h"
#include "engine/core/begins-anew.h"
#include "engine/core/guest.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

namespace kits {
using namespace engine;

static Vector2 pressed;
static bool tapped = true;
static const BeginsAnew strokes(pressed, tapped);
static const AtStage following(Stage::BeforeSteps, [] {
    if (Guest::held()) return;
    const Vector2 finger = Input::pointerPosition();
    if (Input::ButtonDown()) {
        pressed = finger;
        tapped = true;
    }
    tapped = tapped && Vector2::Distance(finger, pressed) < float(Screen::width) / 20;
});

bool Draws() { return !tapped; }

bool GivesWay() { return tapped && Input::touchCount() > 0 && Input::GetTouch(0).phase == TouchPhase::Canceled; }

}
