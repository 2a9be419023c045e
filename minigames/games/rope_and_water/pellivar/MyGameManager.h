#pragma once
#include "engine/core/engine.h"

namespace Pellivar {
using namespace engine;

class BgScr;
class BgScra;
class BtnScr;
class CjControle;
class PellivarLevelEnter;
class TishibScr;
class UIControls;

// Where the components of a level find each other. Each one enters itself when it is created; levels come and go, this stays.
class MyGameManager {
public:
    int leveNum = 1;   // of the last Open
    int gametype = 0;  // 1: a level runs, 2: it is decided
    Ref<PellivarLevelEnter> enterleve;
    Ref<CjControle> cjcontrol;
    Ref<TishibScr> tiscr;
    List<Ref<BtnScr>> annius;  // the material buttons
    int xuhaonum = 0;          // the next place in the level's row of materials
    Vector2 pinScale;          // of the screen, in pixels
    int zhuantai = 0;          // 0: the player chooses, 1: the computer does, 2 and 3: the player's crow and the other are on their way
    Ref<UIControls> uikongzhi;
    int isduoguan = 0;                                                         // how the bottles stand: see LevelData::LayoutOf
    Color wateryuan{0.15686275f, 0.85490197f, 1}, duyuan{1, 0, 0.039215688f};  // surfaces of water and of poison
    Color yingyuan{0.49019608f, 0.31764707f, 0.2f};                            // and of poison that a sponge has made hard
    Ref<BgScra> bgscrzu;
    Ref<BgScr> bgscr;
    bool iswin = false;

    static inline Ref<BtnScr> dianjikuai;  // the button that either crow chose last

    static const std::shared_ptr<MyGameManager>& Getinstance();
    void StarGame();
    void StopCao();
    void Gogame();
    Vector2 GetCailiao();      // the next material for a button: its kind, and how many
    void OverGame(bool flag);  // the player wins, or loses
    void Forget();             // the components of a closed level
};
inline auto& Game() { return MyGameManager::Getinstance(); }

void PlaySound(const std::string& name);

}
