#pragma once
#include "minigames/games/rope_and_water/pellivar/DuoYuan.h"

namespace Pellivar {

class CaiLiao;
class CrowControl;

// A bottle with two tubes on a chamber. Water fills the chamber first, then both tubes to the same height; poison floats on it. Tube 1
// is higher than tube 2. Clean water to the top of tube 2 wins; poison at the top of either loses.
class TubeBottle : public Component {
public:
    int pintype = 0;  // the shape; 7 has its tubes the other way round

    // Water and poison in the chamber and the tubes; their pictures, that of the poison behind that of the water.
    float jindu = 60, jindu1 = 10, jindu2 = 0;
    float dujindu0 = 0, dujindu1 = 0, dujindu2 = 10;
    Ref<Image> image_shui0, image_du0, image_shui1, image_du1, image_shui2, image_du2;

    Vector3 maxliang;               // what the chamber, tube 1 and tube 2 hold
    float hengwei2 = 0;             // no tube's picture is filled further
    Ref<Transform> pinss1, pinss2;  // the mouths
    int dangqianxu = 0;             // the tube that was asked for: 0 or 1
    Ref<Transform> scened;          // holds what was dropped in

    Ref<Transform> duani, shuiani, duani1;  // play when tube 2 runs over with poison or water, and tube 1 with poison
    Ref<DuoYuanA> yuan0;                    // the surfaces
    Ref<DuoYuanB> yuan1;
    Ref<DuoYuanC> yuan2;
    Ref<Image> yingkuai0, yingkuai1, yingkuai2;  // hard poison
    Ref<DuoYuanD> yuan3;                         // these three are of tube 1 above the height of tube 2
    Ref<Image> image_du3, yingkuai3;

    int overtype = 0;  // ran over: 1 tube 2 with water, 2 with poison, 3 tube 1
    int isyin = 0;     // hard poison in 1 the chamber, 2 tube 1, 3 tube 2
    int isman = 0;     // 1 tube 2 is full of clean water, 2 with poison in it, 3 there is poison at the top of tube 1
    bool isplay = false;
    Ref<Transform> xianshiui1, xianshiui2;  // the readouts' places

    void OnsetGuan(float water1, float poison1, float water2, float poison2, bool ispl);
    void AddCaiLiao(Ref<CaiLiao> cai, bool ispaly);
    void ChuShowWater();
    Vector3 GetPingDian(int xu);
    void ShowYingkuai(int num, Ref<CaiLiao> cai);
    void HideYingkuai();
    void Neiyin();
    void HideShui() { shuiani->object->SetActive(false); }
    void HideDu();
    bool GetYing() const { return isyin != 0; }
    int GetWin() const { return isman; }

    void Awake() override;

protected:
    TubeBottle() = default;
    virtual float LeastWater() const = 0;
    virtual void Take(Ref<CaiLiao> cai, float line) = 0;  // it falls to that height
    virtual void React() = 0;                             // to hard poison, or to none
    virtual void Recover();                               // once it is cleared
    virtual void FixTube() const;                         // the other tube has to be used
    virtual void PoisonOver() const {}

private:
    bool FirstTube() const { return (dangqianxu == 0) != (pintype == 7); }
    float Held(int tube) const { return tube == 1 ? jindu1 + dujindu1 : jindu2 + dujindu2; }
    void OnsetZhi();
    void PanMan();
    void Over();
    void ChuShow();
    float Top() const;  // how full tube 1 is above the height of tube 2
    bool ChamberCovered() const;
    void ShowChamber(float seconds);
    void ShowBlock();
    void ShowTubes(float seconds);
    void Cap();
};

class DuoGuanPinScr : public TubeBottle {
public:
    bool GetYingplay() const;  // something blocks tube 2
    bool GetYingAi() const { return isyin == 1 || isyin == 2; }

protected:
    float LeastWater() const override { return 20; }
    void Take(Ref<CaiLiao> cai, float line) override;
    void React() override;
    void Recover() override;
    void FixTube() const override;
    void PoisonOver() const override { LogInfo("1满毒啦--------------------"); }

private:
    Ref<CrowControl> stunned;  // by this bottle
};

// The same, but it may run dry, and acts on its own side only.
class LiuTongPing : public TubeBottle {
protected:
    float LeastWater() const override { return -Infinity; }
    void Take(Ref<CaiLiao> cai, float line) override;
    void React() override;
};
class LiuTongKong : public Component {};

}
