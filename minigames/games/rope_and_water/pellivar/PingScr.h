#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

namespace Pellivar {

class CaiLiao;

// A single bottle with water, and poison that floats on it. What is dropped in changes the poison as long as there is some, else the
// water. A sponge makes the poison hard, which stuns the bottle's crow until the scene clears it.
class PingScr : public Component {
public:
    float jindu = 60;  // water; 100 is a full bottle
    int pintype = 0;   // the shape
    Ref<Image> imagejindu1;
    float dujindu = 20;             // poison
    Ref<Image> imagejindu2;         // water and poison together, behind the water
    Ref<Transform> yuanmian;        // the surface
    Ref<Transform> scened;          // holds what was dropped in
    Ref<Transform> pinss;           // the mouth
    Ref<Transform> duani, shuiani;  // play when poison or water runs over
    Ref<Transform> xianshiui;       // the readout's place
    Ref<Image> yinkuai;             // the hard poison
    bool isyin = false;             // there is some
    bool isplay = false;            // the player's
    int isdao = 1;                  // −1: upside down
    int iswin = 0;                  // full of 1: clean water, 2: water with poison
    int isman = 0;                  // ran over: 1 water, 2 poison
    bool isgeng = false;            // the last drop has changed both bottles

    void OnsetGuan(float jindu1, float dujindu1, bool isplay);
    void AddCaiLiao(Ref<CaiLiao> cai);
    void ShowWater();
    void ChuShowWater();
    Vector3 GetPingDian() const { return pinss->position(); }
    void SetShui(float jindu1);
    void ShowYingkuai();
    void HideYingkuai();
    void Neiyin();
    void HideDu() { duani->object->SetActive(false); }
    void HideShui() { shuiani->object->SetActive(false); }
    float GetShui() const { return jindu; }
    int GetWin() const { return iswin; }
    bool GetYing() const { return isyin; }

    float GetJindu(float n) const;   // how far an amount fills the picture
    float GetWhight(float f) const;  // the surface's width there
    float GetMaxHight() const;       // its highest place
    float GetMianHight() const;      // its height as a part of its width

    void Start() override;

private:
    void OnsetJindu(float delta);
    void Iswin();
    void ShowNumber();
    void Overflow();
    Vector3 SurfaceAt(float fill) const;
    Vector2 SurfaceSize(float fill) const;
};

// Two that keep what their template shows, and never stand upside down.
class PingAaScr : public PingScr {
public:
    void Start() override {}
};
class PingBbScr : public PingScr {
public:
    void Start() override {}
};

}
