#include "minigames/games/races_and_runners/corventa/Kit.h"
#include "minigames/kits/small/Carried.h"

DESCRIBE(Corventa::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Corventa::EventDefine, kits::CourseEvents) { CONSTANTS(TriggerCollectable) }
DESCRIBE(Corventa::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_lv, m_aiSpeed, m_aiCollectPro, m_aiAvoidPro, m_cameraColor, m_fogColor, m_difficulty, m_aiAction)
    VIEWS(Lv, AiSpeed, AiCollectPro, AiAvoidPro, CameraColor, FogColor, Difficulty, AiAction)
}
DESCRIBE(Corventa::PartStaticItem, starter::StaticItem) {
    FIELDS(m_lv, m_type, m_uiSpeed, m_actualSpeed, m_model, m_priority)
    VIEWS(Lv, Type, UiSpeed, ActualSpeed, Model, Priority)
}

namespace Corventa {

static const auto& gameState = kits::CarryClass(classOf<GameState>, "Corventa.GameState");

}
