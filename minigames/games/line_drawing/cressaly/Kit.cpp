#include "minigames/games/line_drawing/cressaly/Kit.h"

REGISTER(Cressaly::PrefabPoolManager, starter::PrefabPool);
REGISTER(PexCressaly::PrefabPoolManager, starter::PrefabPool);
REGISTER(VuVantorius::PrefabPoolManager, starter::PrefabPool);
