#pragma once

namespace kits {

// For games that draw, as the finger lifts: a mere tap is no stroke, and one may draw again; hints that have gone at the touch come back.
// False: it went a twentieth of the screen's width or more from where it came down.
bool DismissTap();
bool Draws();  // the finger that is down has gone so far

// For games that shoot as the finger lifts: a thumb that held the phone, and gives way to the next finger, has aimed at nothing.
bool GivesWay();

}
