#include "minigames/games/board_and_chase/fence/Kit.h"

template class starter::BundleLoader<HarlowicsMG::Kit>;
