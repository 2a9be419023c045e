#pragma once
#include "engine/core/scene.h"

namespace Ferrocand {
using namespace engine;

class AILogic;
class ChanEnd;
class CJManager;
class EffControl;
class ReachEnd;
class TireCreate;
class UIController;
class UIDistance;
class UIPlayerInfo;

// Where the components of a level find each other. Each one enters itself when it is created; levels come and go, this stays.
class MyGameManager {
public:
    int leveNum = 1;  // of the last Open
    Ref<UIController> uiController;
    Ref<UIDistance> uidis;
    Ref<UIPlayerInfo> plinfo;
    Ref<CJManager> cjkongzhiqi;
    Ref<TireCreate> changjcaozuo;  // the player's bike
    Ref<Transform> wanjia;         // the root of the player's rider: its children 1 to 3 are the bike's body and axles
    Ref<AILogic> aicaozuo;         // the computer's bike; none on some levels
    Ref<Transform> ai;             // the root of the computer's rider
    Ref<EffControl> effkongzhi;
    Ref<ReachEnd> EndKongzhi;
    Ref<ChanEnd> endscr;
    bool isgame = false;  // the race runs
    bool aiover = false;  // the computer's bike has stopped

    static const std::shared_ptr<MyGameManager>& Getinstance();
    void StarGame();
    void LodeOver();
    bool PlayerRides() const;  // until his bike stands, also behind a winner
    void Forget();             // the components of a closed level
};
inline auto& Game() { return MyGameManager::Getinstance(); }

struct Levels {
    int levelID = 0;
    int AIkNum = 0;     // 1: the computer's rider may turn hard
    int cjxuhao = 0;    // scenery, 0 to 2
    int aixuhao = 0;    // the computer's bike, 0 to 4
    int playxuhao = 0;  // the player's

    Levels() = default;
    Levels(int levelID, int AIkNum, int cjxuhao, int aixuhao, int playxuhao)
        : levelID(levelID), AIkNum(AIkNum), cjxuhao(cjxuhao), aixuhao(aixuhao), playxuhao(playxuhao) {}
};

struct LevelData {
    static List<Levels> dataList;    // found by position: level 1 is the first
    static const Levels& Getdata();  // of the open level
};

}
