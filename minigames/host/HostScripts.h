#pragma once

namespace tq {

// Runs what the main game's scripts offer to mini-games, texts and language tables, straight from the content's module
// "minigames". For the player and tests, where no start-up has loaded the scripts. Nothing when the content has none.
void RunHostScripts();

}
