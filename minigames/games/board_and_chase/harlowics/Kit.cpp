#include "minigames/games/board_and_chase/harlowics/Kit.h"

template class starter::BundleLoader<HarlowicsMG::Kit>;
DESCRIBE(HarlowicsMG::LevelEnter, starter::LevelEnter) {}
DESCRIBE(HarlowicsMG::LevelStaticItem, starter::StaticItem) { FIELDS(m_preferbName, m_obstacle) }
DESCRIBE(HarlowicsMG::StaticPool, starter::TableHolder) {
    FIELDS(mLevelObj)
    ALIAS(levelObj, mLevelObj)
}
