#include "minigames/games/races_and_runners/corventa/Kit.h"

DESCRIBE(Corventa::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Corventa::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_lv, m_aiSpeed, m_aiCollectPro, m_aiAvoidPro, m_cameraColor, m_fogColor, m_difficulty, m_aiAction)
}
DESCRIBE(Corventa::PartStaticItem, starter::StaticItem) { FIELDS(m_lv, m_type, m_uiSpeed, m_actualSpeed, m_model, m_priority) }
