#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

// What explains the first levels, and what dresses them all.
namespace Pellivar {

// The rules in some steps, one a touch. For the first three levels.
class TishiScr : public Component {
public:
    Ref<Text> tishixin;
    Ref<Transform> sanjiao, jixuimg;  // a pointer, and the sign that more follows
    Ref<Text> laishi;
    int xunum = 0;  // steps that were shown

    void OnsetShow();
    void OnShow(bool flag);
    void ShouTia() { ShwoTi(); }  // the first step of levels 1, 2 and 3
    void ShouTib() { ShwoTi(); }
    void ShouTic() { ShwoTi(); }
    void ShwoTi();
    void Onhide();
    void OnPointerDown(PointerEvent&) override { ShwoTi(); }
};

// The card that opens each of the first five levels. A touch puts it away, and is felt by what lies below.
class TishibScr : public Component {
public:
    List<Ref<Transform>> tiss;  // a card a level
    Ref<SceneObject> rules;     // the button that shows them in steps

    void Onshow();
    void Awake() override;
    void Start() override;
    void OnPointerDown(PointerEvent& touch) override;
};

// Two animations that play in turn.
class FourAni : public Component {
public:
    Ref<Animator> ani1, ani2;

    void OnEnable() override;
    void Update() override;
};

// A pointer that bobs up and down.
class ScalingAni : public Component {
public:
    float yzhi = 0;  // its height at rest
    bool isdong = false;
    int shang = 1;  // −1: on its way down

    void Awake() override;
    void Start() override { isdong = true; }
    void Update() override;
};

// The finger that points at the refresh button, in the first level that has one.
class ShouZhiScr : public Component {
public:
    void Start() override;
};

class LeveUIScr : public Component {
public:
    Ref<Text> tex;  // shows the level's number
    void Start() override;
};

// Fits its camera to the screen's canvas, so that one unit of the world is one of the canvas.
class UiCamer : public Component {
public:
    Ref<Camera> camerui;
    void Fit();
    void Start() override;
};

// The picture behind the level, one of a set.
class BgScr : public Component {
public:
    Ref<Image> bgimg;
    List<Ref<Sprite>> bgs;

    void ShouBg();
    void Awake() override;
    void Start() override;
};
class BgScra : public Component {
public:
    List<Ref<Sprite>> bgs;  // seven or more
    void Awake() override;
    void Start() override;
};

// A spout: pours drops when the level begins, one every eighth frame.
class ChanWater : public Component {
public:
    int waterNum = 20;   // drops
    int waterNum2 = 0;   // frames that are left
    bool ischu = false;  // it pours

    void OnChanWater() { ischu = true; }
    void ChuShui();
    void Awake() override;
    void Start() override { ischu = true; }
    void Update() override;
};

}
