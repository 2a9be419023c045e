#pragma once
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Celdomar {
using namespace engine;

// A level's scores: at the start, for a win, and from which she is in each of the five clean layers. Models are the skins she wears there.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_initialScore, InitialScore)
    COLUMN(int, m_winScore, WinScore)
    COLUMN(int, m_suit1Score, Suit1Score)
    COLUMN(int, m_suit2Score, Suit2Score)
    COLUMN(int, m_suit3Score, Suit3Score)
    COLUMN(int, m_suit4Score, Suit4Score)
    COLUMN(int, m_suit5Score, Suit5Score)
    COLUMN(int, m_suit1Model, Suit1Model)
    COLUMN(int, m_suit2Model, Suit2Model)
    COLUMN(int, m_suit3Model, Suit3Model)
    COLUMN(int, m_suit4Model, Suit4Model)
    COLUMN(int, m_suit5Model, Suit5Model)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
