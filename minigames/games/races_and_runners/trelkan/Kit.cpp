#include "minigames/games/races_and_runners/trelkan/Kit.h"

DESCRIBE(Trelkan::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_aiShotInterval, m_aiLead4target, m_aiLead3target, m_aiLead2target, m_aiLead1target, m_aiDrawPlayer, m_aiFall1target)
    FIELDS(m_aiFall2target, m_aiFall3target, m_aiFall4target)
}
