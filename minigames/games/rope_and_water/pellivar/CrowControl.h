#pragma once
#include "engine/animation/2d/armature.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

namespace Pellivar {

class DuoGuanPinScr;
class LiuTongPing;
class PingScr;

// A stone, screw or sponge, or several of them, that a crow drops into a bottle. The water shows its effect once it has sunk below
// the surface.
class CaiLiao : public Component {
public:
    int numtype = 0;        // 0 stone, 1 screw, 2 sponge
    float zhiliang = 2.5f;  // what one of them changes, in bottle units
    int shu = 1;            // how many
    int rushui = 0;         // 1: falls, 2: is in the water
    int isxiao = 0;         // 1: will dissolve in it, 2: has
    int ispeng = 0;         // 1: will swell, 2: has
    float xiaozhiy = 0;     // the height of the surface
    float fan = 1;          // −1: rises into a bottle that stands upside down
    Ref<PingScr> pinscr;    // of these three, the one that it fell into
    Ref<DuoGuanPinScr> duopinscr;
    Ref<LiuTongPing> liuping;

    void OnsetType(int sdhue, int shu);
    float GetLiang() const { return zhiliang * float(shu); }
    int Gettypenum() const { return numtype; }
    void RuShui(float flag, float yzhi, Ref<PingScr> pin1, Ref<DuoGuanPinScr> pin2, Ref<LiuTongPing> pin3);
    void Pengzhang(float zhi);
    void XiaoSan(float zhi);
    void PanRushu();

    void Update() override;
};

// A crow, the player's or the computer's: flies to the button that its side has chosen, takes the material to its bottle and drops it.
class CrowControl : public Component {
public:
    Vector3 qidian, tiaodian, mubiao, endpos;  // of its two curves: start, bend, button, mouth of the bottle
    bool isleft = false;                       // sits on the left
    float speednum = 2.5f;                     // curves a second
    int isdong = 0;                            // 1: flies to the button, 2: to the bottle, 3: drops
    float num = 0;                             // how far along the curve
    int typenum = 0;                           // the kind that it takes
    Ref<Transform> zuiba;                      // its beak
    Ref<CaiLiao> jiadewu;                      // what it carries
    Ref<Armature> ani;
    bool ispalyer = true;
    Ref<Transform> sanjiao, huangguang;  // shown on its turn; when its side has won
    bool iskun = false;                  // stunned

    void StarMove(float x, float y, float z);
    void PlayKun();
    void JieKun();
    bool GetKun() const { return iskun; }
    void Caozuo() { sanjiao->object->SetActive(true); }
    void NoCaozuo() { sanjiao->object->SetActive(false); }
    void OnOver() { huangguang->object->SetActive(true); }
    void GetObg();
    void DeCai();
    void JiXu();
    void PopObg();
    void FangXia();

    void Awake() override;
    void Update() override;

private:
    void Fly(Vector3 from);
    void HopTo(Vector3 place, float seconds);
};

}
