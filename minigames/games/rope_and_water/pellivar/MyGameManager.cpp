/*
 * Keeps the state that a level's components share, hands out materials and decides the outcome
 * once. StarGame prepares a level, GetCailiao walks through its row of materials, OverGame closes
 * it and Forget drops the references. The object itself stays the same throughout, so the pointer
 * from Getinstance remains valid.
 */
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "minigames/games/rope_and_water/pellivar/Hints.h"
#include "minigames/games/rope_and_water/pellivar/LevelData.h"
#include "minigames/games/rope_and_water/pellivar/PellivarEnter.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"
#include "minigames/host/components/Music.h"

using namespace engine;

DESCRIBE(Pellivar::MyGameManager) {
    STATE(leveNum, gametype, enterleve, cjcontrol, tiscr, annius, xuhaonum, pinScale, zhuantai, uikongzhi, isduoguan, wateryuan, duyuan,
          yingyuan, bgscrzu, bgscr, iswin)
    STATICS(dianjikuai)
    VIEWS(Getinstance)
    METHODS(StarGame, StopCao, Gogame, GetCailiao, OverGame)
}

namespace Pellivar {

const std::shared_ptr<MyGameManager>& MyGameManager::Getinstance() {
    static const auto _instance = std::make_shared<MyGameManager>();
    return _instance;
}

// Has to run before the level's objects are created, because it empties the list that the buttons
// enter themselves in.
void MyGameManager::StarGame() {
    annius.clear();
    xuhaonum = 0;
    pinScale = {float(Screen::width), float(Screen::height)};
    gametype = 1;
    zhuantai = 0;
}

void MyGameManager::StopCao() { cjcontrol->StopCao(); }
void MyGameManager::Gogame() { cjcontrol->GoCao(); }

// The count is read before xuhaonum moves on, so both belong to the same place. A count above 3
// becomes 1: a random 4 or 5 gives one piece. After the row's end, kinds are drawn at random from
// it, so it must not be empty.
Vector2 MyGameManager::GetCailiao() {
    const auto& kinds = LevelData::GetPlaydata();
    int count = Random::Range(1, 6);
    if (leveNum <= LevelData::numbers.count() && xuhaonum < LevelData::Getnum().count()) count = LevelData::Getnum()[xuhaonum];
    int kind = xuhaonum < kinds.count() ? kinds[xuhaonum++] : kinds[Random::Range(0, kinds.count())];
    return {float(kind), float(count > 3 ? 1 : count)};
}

// Just the first outcome counts; later calls find gametype at 2.
void MyGameManager::OverGame(bool flag) {
    if (gametype != 1) return;
    gametype = 2;
    iswin = flag;
    if (flag) PellivarEnter::Instance()->WinIsSure();
    PlaySound(flag ? "1" : "2");
    LogInfo(flag ? "事游戏结束----------------胜利-：" : "事游戏结束----------------失败-：");
    (flag ? cjcontrol->myCrow : cjcontrol->AiCrow)->OnOver();
    cjcontrol->OverGame();
}

void MyGameManager::Forget() {
    MyGameManager fresh;
    fresh.leveNum = leveNum;
    fresh.gametype = gametype;
    *this = fresh;
    // Static, so the assignment above leaves it as it was.
    dianjikuai = nullptr;
}

void PlaySound(const std::string& name) {
    if (auto music = tq::MiniGameBase::MusicController::Instance) music->PlayUI(name);
}

}
