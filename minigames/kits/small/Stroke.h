#pragma once

namespace kits {

// The finger has gone a twentieth of the screen's width or more from where it came down: no mere tap.
bool Draws();

// As the finger lifts: a thumb that held the phone, and gives way to the next finger, has neither aimed nor drawn.
bool GivesWay();

}
