#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/FadingMusic.h"

namespace Hollivard {
using namespace engine;

// The screen: level, countdown, result, and the buttons for giving up and for trying again.
class BattleView : public Component {
public:
    Ref<Text> Text_lv, Text_DeadTime;
    Ref<Button> Btn_Home, Btn_ReSet;
    Ref<SceneObject> DeadTime;  // a dial
    Ref<Image> ImgWin, ImgFail;

    void Awake() override;
    void Start() override;
    void UpdateLv(int lv);
    void ShowDeadTime() { DeadTime->SetActive(true); }
    void HideDeadTime() { DeadTime->SetActive(false); }
    void UpdateDeadTime(float pro, float totoalTime);
    void ShowResault(bool isWin);
    void HideResault();

private:
    void onBackHome();
    void onReSet();
};

// Lets the camera see at least so much of the field's width.
class CalcCameraSize : public Component {
public:
    float devWidth = 7.2f;

    void Start() override;
};

// A mark that swells and shrinks as long as the player is to draw.
class TipAni : public Component {
public:
    static constexpr float MaxSC = 1.3f, MinSC = 0.8f;
    bool canTip = false;
    Ref<SpriteRenderer> sp;
    float speed = 1, curSpeed = 1;

    void Awake() override { sp = GetComponent<SpriteRenderer>(); }
    void Update() override;
    void ShowTip() { Show(true); }
    void HideTip() { Show(false); }

private:
    void Show(bool on);
};

class SoundManager : public kits::WithInstance<SoundManager, kits::FadingMusic> {
public:
    Ref<AudioClip> mLose, mWin;

    void PlayWin() { PlayCue(mWin); }
    void PlayLose() { PlayCue(mLose); }
};

}
