#include "minigames/games/block_and_path/dunmerel/Kit.h"

DESCRIBE(Dunmerel::LevelStaticItem, starter::StaticItem) { FIELDS(m_winPoint, m_rainbowPro) }
