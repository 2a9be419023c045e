#pragma once
#include <string>

// The window of a desktop: a phone's screen, scaled to fit. Closing it ends the app; its mouse and fingers go to the input.
namespace engine {

bool OpenWindow(const std::string& title);        // false: no display
void CloseWindow();
bool PollWindow();                                // hands over the events; false once it was closed
void PresentWindow();                             // shows what was drawn

}
