#pragma once
#include "minigames/games/aim_and_shoot/silvanok/Player.h"

// What stands between the characters, and the spawners of all of them.
namespace Silvanok {

// A hostage, who stands or walks his round.
class RenZhiScr : public Component {
public:
    Ref<Animator> isani;    // may be absent
    List<Vector3> dianarr;  // the round
    int xiabiao = 1;        // its next point
    float speed = 0.7f;
    bool isdie = false, ismove = false;

    void Update() override;
    void Onset(const List<Vector3>& points);
    void StarMove() { ismove = dianarr.count() > 1; }
    void Beattack();
};

// A box that is in the way until an arrow blows it up. It harms nobody.
class BaoZhaBox : public Component {
public:
    Ref<SceneObject> lizitexiao, box;  // the explosion; the model
    bool isbomb = false;
    float istime = 0;  // since then

    void Start() override { lizitexiao->SetActive(false); }
    void Update() override;
    void BombOver();
};

// A crossbow. Once awake it shoots every two seconds, until the level is decided.
class JiguanJian : public Component {
public:
    Ref<Transform> qidian;  // where its arrow starts
    Ref<Animator> isani;
    bool iskai = false;  // awake
    float istime = 0;    // since its last shot
    Ref<JianTouMove> jiantou;

    void Start() override;
    void Update() override;
    void OpengKai();  // wakes it
    void Kavroan();
};

// Makes an archer.
class ChanChuObj : public Component {
public:
    int dangqiantype = 0;  // 0: the player's, 1: an enemy, 2: a big one
    int xuhao = 0;

    void Start() override;
};

// Makes a fighter.
class ChanJinZhan : public Component {
public:
    bool isboss = false;

    void Start() override;
};

// Makes a hostage.
class ChanRenZhi : public Component {
public:
    List<Ref<Transform>> dianobgs;  // where he walks to

    void Start() override;
};

// Makes a crossbow.
class ChanXianjing : public Component {
public:
    bool zidong = false;  // awake from the start

    void Start() override;
};

// Makes a box.
class ChanBombBox : public Component {
public:
    void Start() override;
};

// A designer's names for the kinds of character.
class Rentype : public Component {
public:
    std::string wanjia, jianshou, jianshouDa, jinzhan, jinzhanDa, renzhi;
};

}
