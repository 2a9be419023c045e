#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Trelkan {
using namespace engine;

struct Kit {};
using EventManager = starter::EventManager<Kit, starter::Misuse::Silent>;

struct EventDefine {
    static constexpr int GoalTrigger = 101;  // with the goal that was scored
};

// How often the AI throws on a level, and how many of its throws are meant to score, in per cent, by its lead in goals.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(float, m_aiShotInterval, AiShotInterval)
    COLUMN(int, m_aiLead4target, AiLead4target)
    COLUMN(int, m_aiLead3target, AiLead3target)
    COLUMN(int, m_aiLead2target, AiLead2target)
    COLUMN(int, m_aiLead1target, AiLead1target)
    COLUMN(int, m_aiDrawPlayer, AiDrawPlayer)
    COLUMN(int, m_aiFall1target, AiFall1target)
    COLUMN(int, m_aiFall2target, AiFall2target)
    COLUMN(int, m_aiFall3target, AiFall3target)
    COLUMN(int, m_aiFall4target, AiFall4target)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
