/*
 * Makes the prefab pool and the level row's columns known by name.
 */
#include "minigames/games/races_and_runners/ketholm/Kit.h"

REGISTER(Ketholm::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Ketholm::LevelStaticItem, starter::StaticItem) { FIELDS(m_toolInfo, m_roadInfo, m_aiInfo) }
