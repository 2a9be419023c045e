#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

// The colour of a sting: red ones push knives back. It changes every 5 seconds.
class BanCiColor : public Component {
public:
    int yantype = 1;  // 0 blue, 1 red, 2 grey: out of play
    Ref<Renderer> _render;
    float isspeed = 0, istinetimezon = 1, istinetime = 1;

    bool getTypeHong() const { return yantype == 1; }
    bool getTypeHui() const { return yantype == 2; }
    void Update() override;
    void Bianse();
    void BianHong();
    void BianLan();
    void BianHui();

private:
    void Become(int type, Color color);
};

// A sting at a slot of a pole. It moves in and out of the knives' path every 2 seconds, until a knife comes to its slot.
class Sting : public Component {
public:
    float isspeed = 0, istinetimezon = 1, istinetime = 1;
    Ref<BanCiColor> bancolor;
    int citype = 1;
    Ref<SceneObject> posui;  // its broken look

    void Awake() override;
    void Update() override;
    virtual bool ZhaFlag() const = 0;  // in the knives' path
    bool TuiDaoFlag() const { return ZhaFlag() && bancolor->getTypeHong(); }
    void ZhaPo();
    virtual void FeiHui();
    void RoatateBan();          // from one of its two ends to the other
    virtual void ZhuanA() = 0;  // to citype 1
    virtual void ZhuanB() = 0;  // to citype 2
};

// Turns away and back.
class BanCiScrAa : public Sting {
public:
    bool ZhaFlag() const override { return citype == 1; }  // 2: turned away
    void ZhuanA() override { Turn(1, 0); }
    void ZhuanB() override { Turn(2, 270); }

private:
    void Turn(int type, float angle);
};

// Slides across the pole.
class BanCiScrBb : public Sting {
public:
    Tween tween1;
    bool ZhaFlag() const override { return citype == 0; }  // 1, 2: at one of the ends
    void FeiHui() override;
    void ZhuanA() override { Slide(1, -1.2f); }
    void ZhuanB() override { Slide(2, 1.2f); }

private:
    void Slide(int end, float z);
};

// The stings of a pole that are still in play.
class BanCiControl : public Component {
public:
    List<Ref<BanCiScrAa>> bancia;
    List<Ref<BanCiScrBb>> bancib;

    void Awake() override;
    bool Getistui(float yzhi) const;  // a knife at this height is pushed back
    void Zhaci(float yzhi);           // one has arrived there
};
class AIBanCiColor : public BanCiControl {};

// The pieces of a broken sting, for a second.
class CiEff : public Component {
public:
    Ref<Material> caizhi;
    void OnShow(bool flag);
    void Hide();
};

}
