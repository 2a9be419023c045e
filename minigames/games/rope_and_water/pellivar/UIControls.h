#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

namespace Pellivar {

// The picture in a material button: a strip of two, which slides down to change it.
class BtnAni : public Component {
public:
    Ref<Transform> obg;
    Ref<Image> obg1, obg2;  // the one that is seen, and the one above it

    void ShowCai(int typenum);
    void ShowShuaCai(int typenum);

private:
    Tween slide;
    float rest = 0;  // the strip's height
    void Slide(int left, int typenum);
};

// A button that offers some of a material. Both crows take from it, and it is filled again.
class BtnScr : public Component {
public:
    Ref<Transform> obg1, obg2, obg3;  // the picture; the two that wait to take its place
    Ref<Text> shutex;
    int typenum = 0, typegeshu = 1;  // kind and count
    Ref<BtnAni> bntcai;

    void OnClickThis();
    void AiOnClick();
    Vector2 ReturnType() const { return {float(typenum), float(typegeshu)}; }
    int GetNumber() const;  // what it changes, as the readouts count
    void ShowCai();
    void ShuaCai();
    void AniPlay();

private:
    bool Choose(int turn);
    void Fill();
};

// The screen's lower part: the material buttons, whose turn it is, the refresh button, and the choice of a tube. It also writes the
// bottles' readouts.
class UIControls : public Component {
public:
    Ref<Transform> shitou, luosi, haimian;  // a stone, a screw and a sponge for the crows to carry
    Ref<Transform> shuabtn, btn1, btn2;     // refresh; tubes A and B
    List<Ref<Sprite>> imgs;                 // of the materials, by kind
    Ref<Text> playtex, aitex;
    Ref<Text> jindu1tex, jindu2tex, jindu3tex, jindu4tex;
    Ref<Transform> shouzhi;  // points at refresh
    List<Ref<BtnScr>> btnss;
    bool isshua = false;                                          // refreshed a moment ago
    bool jin1 = false, jin2 = false, jin3 = false, jin4 = false;  // a readout hangs at its bottle
    bool ishui = false, isding = false;                           // the tube can't be changed: the crow is away; the other one is blocked

    void Playercaozuo() { ShowTurn(playtex, aitex); }
    void AIcaozuo() { ShowTurn(aitex, playtex); }
    void ShuaHui();
    void ShuaLiang();
    void ShuaXin();
    void Xinshua() { isshua = false; }
    void OnsetA() { ChooseTube(0); }
    void OnsetB() { ChooseTube(1); }
    void Huibtn() { ishui = true; }
    void Liangbtn();
    void OnDingzhu();
    void JieDing() { isding = false; }
    void ShowJind1(float jin, float zon, Ref<Transform> vec) { Show(jindu1tex, jin1, jin, zon, vec, false); }
    void ShowJind2(float jin, float zon, Ref<Transform> vec, bool ishong) { Show(jindu2tex, jin2, jin, zon, vec, ishong); }
    void ShowJind3(float jin, float zon, Ref<Transform> vec) { Show(jindu3tex, jin3, jin, zon, vec, true); }
    void ShowJind4(float jin, float zon, Ref<Transform> vec) { Show(jindu4tex, jin4, jin, zon, vec, true); }
    void Shangyi() { transform->SetLast(); }

    void Awake() override;
    void Start() override;

private:
    void ShowTurn(Ref<Text> acting, Ref<Text> waiting);
    void ChooseTube(int tube);
    void Show(Ref<Text> label, bool& attached, float amount, float full, Ref<Transform> anchor, bool red);
};

// Three minutes; then the player has lost.
class TimeScr : public Component {
public:
    Ref<Text> tex;
    int timenum1 = 3, timenum2 = 0;  // minutes and seconds

    void SubTime();
    void Start() override;
};

}
