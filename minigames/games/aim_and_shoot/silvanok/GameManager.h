#pragma once
#include "minigames/games/aim_and_shoot/silvanok/Hints.h"
#include "minigames/games/aim_and_shoot/silvanok/LevelObjects.h"
#include "minigames/games/aim_and_shoot/silvanok/SilvanokEnter.h"
#include "minigames/kits/starter/Singletons.h"

namespace Silvanok {

// A level's row in the table.
struct Levels {
    int levelID, AttackNum;  // its arrows
    float rtatespeed;        // how fast all but character 0 turn
    List<float> dingjiaodu;  // headings at the start, by character
};

struct LevelData {
    static const List<Levels>& dataList();
    static const Levels* Find(int level) { return level >= 1 && level <= dataList().count() ? &dataList()[level - 1] : nullptr; }
};

// Who is in the level and how it stands. It turns them, makes them shoot, and judges.
class GameManager : public starter::Singleton<GameManager> {
public:
    List<Ref<Player>> Playerscr;     // archers and fighters
    List<Ref<RenZhiScr>> Renzhiscr;  // hostages
    Ref<SilvanokLevelEnter> leveinter;
    bool gametype = false;         // undecided
    int leveNum = 0, jiannum = 0;  // the level; arrows left
    Ref<JianUI> jianscr;
    Ref<TiShiYindao> isshi;
    Ref<PaoTaiTishi> jiguantishi;

    static GameManager& Getinstance() { return Instance(); }
    void StarGame();
    void ChongLai() { leveinter->CloseLeve(); }
    void OnHideTishi();
    void StartRotate();
    void RotateControl(float num);
    void Kavro();  // the shot
    void KavroOver();
    void JudgeEnd() { Judge(false); }
    void JudgeEnd2() { Judge(true); }  // the last arrow has had its time

private:
    void Judge(bool last);
};

inline GameManager& Game() { return GameManager::Getinstance(); }

// Takes the finger: a drag turns, a tap shoots.
class Eventinterface : public Component {
public:
    static inline Ref<Eventinterface> _instance;
    bool isplayno = false;                 // the player's archer is dead
    bool ismove = false, iskavro = false;  // a drag is on; a shot is
    float isXnum = 0;                      // where the finger came down
    double startime = 0;                   // and when

    void Start() override { _instance = this; }
    void OnDestroy() override { _instance = nullptr; }
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void Pandun();  // judges, and ends the shot
};

}
