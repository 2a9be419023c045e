#include "minigames/games/races_and_runners/ferrocand/MyGameManager.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/EffControl.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/Props.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::MyGameManager) {
    STATE(leveNum, uiController, uidis, plinfo, cjkongzhiqi, changjcaozuo, wanjia, aicaozuo, ai, effkongzhi, EndKongzhi, endscr, isgame,
          aiover)
    VIEWS(Getinstance)
    METHODS(StarGame, LodeOver)
}
DESCRIBE(Ferrocand::Levels) { FIELDS(levelID, AIkNum, cjxuhao, aixuhao, playxuhao) }
DESCRIBE(Ferrocand::LevelData) {
    STATICS(dataList)
    METHODS(Getdata)
}

namespace Ferrocand {

const std::shared_ptr<MyGameManager>& MyGameManager::Getinstance() {
    static const auto _instance = std::make_shared<MyGameManager>();
    return _instance;
}

void MyGameManager::StarGame() {
    if (std::exchange(isgame, true)) return;
    changjcaozuo->Staryouxi();
    cjkongzhiqi->Star();
    if (aicaozuo) aicaozuo->Staryouxi();
}
bool MyGameManager::PlayerRides() const {
    return isgame || (cjkongzhiqi->gametype != 0 && changjcaozuo->lun1->ttype != LunTaiScr::Stopped);
}
void MyGameManager::LodeOver() { endscr->Onset(); }

void MyGameManager::Forget() {
    MyGameManager fresh;
    fresh.leveNum = leveNum;
    *this = fresh;
}

const Levels& LevelData::Getdata() { return dataList[Game()->leveNum - 1]; }

// Level, hard rider, scenery, the computer's bike, the player's.
List<Levels> LevelData::dataList = {
    {1, 0, 1, 0, 2},  {2, 1, 1, 0, 1},  {3, 1, 1, 0, 3},  {4, 1, 1, 2, 4},  {5, 1, 1, 0, 1},  {6, 1, 0, 0, 2},  {7, 1, 0, 0, 3},
    {8, 1, 0, 1, 0},  {9, 1, 0, 2, 0},  {10, 1, 0, 3, 0}, {11, 1, 2, 4, 0}, {12, 1, 2, 4, 2}, {13, 1, 2, 4, 3}, {14, 1, 2, 4, 1},
    {15, 1, 2, 4, 2}, {16, 1, 1, 2, 3}, {17, 1, 1, 1, 0}, {18, 1, 1, 3, 0}, {19, 1, 1, 2, 3}, {20, 1, 1, 1, 4}, {21, 1, 0, 2, 4},
    {22, 1, 0, 2, 3}, {23, 1, 0, 4, 2}, {24, 1, 0, 1, 3}, {25, 1, 0, 4, 3}, {26, 1, 1, 4, 1}, {27, 1, 0, 3, 2}, {28, 1, 2, 4, 0},
    {29, 1, 2, 3, 2}, {30, 1, 1, 4, 1}, {31, 1, 2, 1, 3}, {32, 1, 1, 0, 4}, {33, 1, 1, 4, 2}, {34, 1, 0, 2, 0}, {35, 1, 0, 2, 3},
    {36, 1, 1, 2, 4}, {37, 1, 0, 2, 1}, {38, 1, 0, 3, 1}, {39, 1, 2, 3, 2}, {40, 1, 2, 3, 4}, {41, 1, 1, 3, 0}, {42, 1, 0, 3, 2},
    {43, 1, 2, 4, 1}, {44, 1, 2, 4, 2}, {45, 1, 2, 4, 3}, {46, 1, 2, 4, 2}, {47, 1, 2, 4, 1}, {48, 1, 2, 2, 3},
};

}
