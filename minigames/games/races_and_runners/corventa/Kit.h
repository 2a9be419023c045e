#pragma once
#include "engine/data/text.h"
#include "minigames/kits/small/Course.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Corventa {
using namespace engine;
using starter::BaseEntity, kits::GameState;

struct Kit {};
using EventManager = starter::EventManager<Kit, starter::Misuse::Checking>;
using ResMgr = starter::ResMgr<Kit>;
using Utils = starter::Utils<Kit>;
class LevelEnter : public starter::LevelEnter {};

struct EventDefine : kits::CourseEvents {
    static constexpr int TriggerCollectable = 104;  // the player's parts have changed; with their holder
};

struct LevelStaticItem : starter::StaticItem {
    COLUMN(std::string, m_lv, Lv)
    COLUMN(int, m_aiSpeed, AiSpeed)
    COLUMN(int, m_aiCollectPro, AiCollectPro)
    COLUMN(int, m_aiAvoidPro, AiAvoidPro)
    COLUMN(std::string, m_cameraColor, CameraColor)
    COLUMN(std::string, m_fogColor, FogColor)
    COLUMN(int, m_difficulty, Difficulty)
    COLUMN(int, m_aiAction, AiAction)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

struct PartStaticItem : starter::StaticItem {
    COLUMN(int, m_lv, Lv)
    COLUMN(int, m_type, Type)
    COLUMN(int, m_uiSpeed, UiSpeed)
    COLUMN(int, m_actualSpeed, ActualSpeed)
    COLUMN(std::string, m_model, Model)
    COLUMN(int, m_priority, Priority)
};
using PartStatic = starter::StaticTable<PartStaticItem>;

}
