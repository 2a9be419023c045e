#include "minigames/games/casual/tqmossivar/GameManager.h"
#include "engine/draw/screen.h"
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"

using namespace engine;

DESCRIBE(TQMossivar::LevelData::Levels) {
    FIELDS(nLevelID, nLevelTime, nLevelSize, nBossLife, nWeaponCount, nWeaponMaxlevel, nBossType, nMapType, nLevelSpeed)
}
DESCRIBE(TQMossivar::LevelData, Component) {
    STATICS(datalist)
    METHODS(GetData)
}
DESCRIBE(Gorbelin::LevelData, Component) {
    STATICS(datalist)
    METHODS(GetData)
}
DESCRIBE(TQMossivar::GameManager) {
    STATE(canvasmanager, levelManager, playerMove, weapons, countDown, cameraChange, blackHole, ring, getScore, monster, throweapon,
          levelProgress, lightPlus, getDown, levelNum, levelUpNum, noBullet, transPlayer, vecScreen, OnMove)
    VIEWS(Getinstance)
    METHODS(StarGame)
}

namespace TQMossivar {

GameManager::GameManager() : vecScreen(float(Screen::width), float(Screen::height)), edition(&TQMossivarEnter::edition) {}

Levels LevelData::GetData() { return TheEdition().levels[Game()->levelNum - 1]; }

// Level, time, size, the boss's life, kinds of weapons, limit of growth, kind of boss, look.
List<Levels> LevelData::datalist = {
    {1, 25, 1, 150, 2, 2, 0, 0},   {2, 30, 1, 180, 3, 3, 0, 1},   {3, 25, 1, 200, 4, 4, 0, 2},   {4, 30, 1, 270, 4, 4, 0, 3},
    {5, 30, 2, 500, 5, 5, 0, 0},   {6, 25, 2, 450, 1, 2, 0, 0},   {7, 30, 2, 450, 2, 3, 0, 0},   {8, 30, 2, 500, 3, 4, 0, 0},
    {9, 30, 3, 600, 4, 5, 0, 1},   {10, 30, 4, 700, 5, 5, 0, 1},  {11, 30, 1, 1000, 6, 6, 0, 1}, {12, 30, 4, 750, 2, 4, 0, 1},
    {13, 30, 4, 1200, 3, 4, 0, 2}, {14, 30, 4, 2500, 4, 6, 0, 2}, {15, 30, 4, 2800, 5, 6, 0, 2}, {16, 30, 3, 1500, 6, 5, 0, 2},
    {17, 30, 2, 900, 3, 4, 0, 3},  {18, 30, 2, 2000, 7, 7, 0, 3}, {19, 30, 6, 2500, 5, 6, 0, 3}, {20, 30, 6, 2800, 3, 6, 0, 3},
    {21, 30, 2, 800, 4, 5, 0, 0},  {22, 30, 2, 1000, 3, 5, 0, 0}, {23, 30, 3, 1800, 5, 6, 0, 0}, {24, 30, 2, 2000, 8, 8, 0, 0},
    {25, 30, 2, 1700, 5, 6, 0, 1}, {26, 30, 2, 1500, 7, 7, 0, 1}, {27, 30, 2, 2000, 7, 7, 0, 1}, {28, 35, 2, 2000, 8, 7, 0, 1},
    {29, 35, 2, 2000, 6, 7, 0, 2}, {30, 35, 2, 1200, 5, 5, 0, 2}, {31, 35, 5, 5000, 6, 7, 0, 2}, {32, 35, 2, 878, 7, 7, 0, 2},
    {33, 35, 1, 800, 5, 5, 0, 3},  {34, 35, 1, 1100, 6, 6, 0, 3}, {35, 35, 2, 1800, 5, 5, 0, 3}, {36, 35, 2, 2000, 8, 8, 0, 3},
    {37, 35, 6, 900, 1, 4, 0, 0},  {38, 35, 1, 810, 7, 7, 0, 0},  {39, 35, 2, 1300, 5, 6, 0, 0}, {40, 35, 2, 2500, 8, 8, 0, 0},
    {41, 35, 1, 900, 5, 5, 0, 1},  {42, 35, 2, 1300, 2, 5, 0, 1}, {43, 35, 2, 1800, 5, 6, 0, 1}, {44, 35, 3, 2600, 6, 7, 0, 1},
    {45, 35, 2, 1900, 5, 5, 0, 2}, {46, 35, 2, 1500, 6, 6, 0, 2}, {47, 40, 1, 900, 4, 4, 0, 2},  {48, 40, 4, 2800, 6, 6, 0, 2},
    {49, 40, 2, 2500, 5, 6, 0, 3}, {50, 40, 2, 2500, 7, 7, 0, 3}, {51, 40, 2, 2800, 6, 6, 0, 3}, {52, 40, 2, 2500, 6, 5, 0, 3},
    {53, 40, 2, 2200, 6, 6, 0, 0}, {54, 40, 2, 3300, 7, 7, 0, 0}, {55, 40, 2, 3000, 5, 7, 0, 0}, {56, 40, 2, 4000, 7, 7, 0, 0},
    {57, 40, 1, 1890, 6, 6, 0, 1}, {58, 40, 1, 900, 4, 3, 0, 1},  {59, 40, 1, 2025, 7, 5, 0, 1}, {60, 40, 2, 2800, 7, 5, 0, 1},
    {61, 40, 4, 2025, 4, 4, 0, 2}, {62, 40, 1, 2500, 6, 6, 0, 2}, {63, 40, 2, 3000, 7, 7, 0, 2}, {64, 40, 2, 4000, 8, 8, 0, 2},
};

}

List<TQMossivar::Levels> Gorbelin::LevelData::datalist = [] {
    constexpr int Times[] = {20, 20, 23, 23, 25, 25, 25, 25, 25, 25, 30, 25};
    auto levels = TQMossivar::LevelData::datalist;
    for (size_t i = 0; i < std::size(Times); ++i) levels[int(i)].nLevelTime = Times[i];
    return levels;
}();
