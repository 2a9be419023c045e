/*
 * Keeps the one register through which a level's components find each other, and the table of what
 * each level demands. leveNum selects the row for both Getdata and GetSceneid, so it must be set
 * before a level's templates are loaded. Between levels Forget empties the register, but the
 * object itself stays.
 */
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/CameraControl.h"
#include "minigames/games/climb_roll_run/orvinta/ChaDao.h"
#include "minigames/games/climb_roll_run/orvinta/Effects.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"

using namespace engine;

DESCRIBE(Orvinta::MyGameManager) {
    STATE(kongzhiqi, uicontolr, leveNum, qiuNum, _comboscr, _prefabs, chayidao, aichayidao, aikongzhi, qiuqiu, qiuqiuai, onemanager, jindu,
          zhapo, camer, changezi, changj, tishi, xuedi, zisechangj, youlechangj)
    VIEWS(Getinstance)
    METHODS(GetSceneid)
}
// The table's rows follow the constructor, which takes shuanbeilv before ailianshe, the reverse of
// the fields. Row 6, {6, 3, 1, 50, 8, 0}, thus means 50 per cent strong bounces and bursts of 8.
DESCRIBE(Orvinta::Levels) { FIELDS(levelID, AttackNum, nandu, ailianshe, shuanbeilv, changjing) }
DESCRIBE(Orvinta::LevelData, Component) {
    STATICS(dataList)
    METHODS(Getdata)
}

namespace Orvinta {

// Made at the first call; every later call returns the same object.
std::shared_ptr<MyGameManager> MyGameManager::Getinstance() {
    static const auto _instance = std::make_shared<MyGameManager>();
    return _instance;
}

int MyGameManager::GetSceneid() const {
    // Templates count from 1 and themes from 0: scene 4 is theme 1 and gives template 2. Any theme
    // but 1 and 2 falls back to template 1.
    int theme = LevelData::Getdata().changjing / 3;
    return theme == 1 || theme == 2 ? theme + 1 : 1;
}

// Assigns over the existing object, so pointers from Getinstance stay valid. The level and the
// lives are carried over; all else returns to its defaults, the scenery's places included.
void MyGameManager::Forget() {
    MyGameManager fresh;
    fresh.leveNum = leveNum;
    fresh.qiuNum = qiuNum;
    *this = fresh;
}

// Levels past the end repeat the last row, so level 60 plays row 48, and anything below 1 plays
// the first. leveNum itself isn't changed, and ShowLeve still shows 60.
const Levels& LevelData::Getdata() { return dataList[Clamp(Game()->leveNum, 1, dataList.count()) - 1]; }

// Level, lives, care, strong bounces, long bursts, scene.
List<Levels> LevelData::dataList = {
    {1, 3, 0, 50, 5, 3},    {2, 3, 0, 50, 5, 4},    {3, 3, 0, 50, 5, 5},    {4, 3, 1, 70, 5, 5},    {5, 3, 0, 60, 5, 3},
    {6, 3, 1, 50, 8, 0},    {7, 3, 0, 60, 6, 1},    {8, 3, 1, 60, 6, 2},    {9, 3, 0, 60, 8, 0},    {10, 3, 0, 60, 8, 0},
    {11, 3, 1, 50, 8, 6},   {12, 3, 0, 80, 8, 7},   {13, 3, 1, 80, 8, 8},   {14, 3, 0, 60, 12, 8},  {15, 3, 0, 60, 10, 8},
    {16, 3, 1, 80, 10, 3},  {17, 3, 0, 50, 5, 4},   {18, 3, 0, 80, 15, 5},  {19, 3, 1, 80, 8, 5},   {20, 2, 1, 80, 8, 3},
    {21, 2, 0, 50, 5, 2},   {22, 2, 1, 80, 8, 1},   {23, 2, 1, 80, 8, 0},   {24, 2, 1, 100, 12, 1}, {25, 2, 1, 80, 8, 2},
    {26, 2, 0, 80, 12, 7},  {27, 2, 0, 80, 12, 8},  {28, 2, 1, 100, 12, 6}, {29, 2, 1, 80, 8, 7},   {30, 2, 1, 90, 8, 8},
    {31, 2, 1, 90, 8, 3},   {32, 2, 1, 100, 12, 4}, {33, 2, 1, 90, 8, 5},   {34, 2, 0, 90, 12, 3},  {35, 2, 1, 90, 8, 4},
    {36, 2, 1, 100, 12, 1}, {37, 2, 1, 90, 8, 0},   {38, 2, 1, 90, 8, 2},   {39, 2, 0, 90, 15, 1},  {40, 2, 1, 100, 15, 0},
    {41, 1, 1, 90, 8, 8},   {42, 1, 1, 90, 8, 5},   {43, 1, 1, 90, 8, 2},   {44, 1, 1, 90, 10, 7},  {45, 1, 1, 90, 10, 4},
    {46, 1, 1, 90, 10, 0},  {47, 1, 1, 100, 13, 6}, {48, 1, 1, 100, 12, 2},
};

}
