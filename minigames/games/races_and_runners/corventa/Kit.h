#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticTable.h"
#include "minigames/kits/starter/Utilities.h"

// What this game takes from the starter kit.
namespace Corventa {
using namespace engine;
using starter::BaseEntity, starter::Singleton;

struct Kit {};
using EventManager = starter::EventManager<Kit, starter::Misuse::Checking>;
using ResMgr = starter::ResMgr<Kit>;
using Utils = starter::Utils<Kit>;
class LevelEnter : public starter::LevelEnter {};

struct EventDefine {
    static constexpr int Defeat = 100;
    static constexpr int Win = 101;
    static constexpr int Start = 102;
    static constexpr int Reset = 103;
    static constexpr int TriggerCollectable = 104;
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
