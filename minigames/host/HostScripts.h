#pragma once

namespace tq {

// Runs the main game's scripts straight from the content ("lua/init.lua" and what it requires): they answer for texts and
// language tables. Nothing without that file. For the player and tests, where no start-up has loaded them.
void RunHostScripts();

}
