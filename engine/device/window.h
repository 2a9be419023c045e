#pragma once
#include "engine/math/math.h"
#include <string>

// The window of a desktop: a phone's screen, scaled to fit. Closing it ends the app; its mouse and fingers go to the input.
namespace engine {

bool OpenWindow(const std::string& title);  // false, with the reason in the log: no display
void CloseWindow();
Rect WindowPlace();    // of the phone's screen, in the window's pixels from its lower left corner
void PresentWindow();  // shows what was drawn
int WindowEvents();    // after another one the window may have lost that

}
