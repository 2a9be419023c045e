#include "minigames/games/races_and_runners/celdomar/Kit.h"

DESCRIBE(Celdomar::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_initialScore, m_winScore, m_suit1Score, m_suit2Score, m_suit3Score, m_suit4Score, m_suit5Score, m_suit1Model)
    FIELDS(m_suit2Model, m_suit3Model, m_suit4Model, m_suit5Model)
}
