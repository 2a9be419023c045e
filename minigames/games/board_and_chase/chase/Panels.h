#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"
#include "minigames/games/board_and_chase/chase/RoTrovadinEnter.h"
#include "minigames/kits/small/DeviceInfo.h"

namespace RoTrovadin {

// The captions and the tip after a loss.
class GamePanel : public SingletonMono {
public:
    Ref<Text> txtLevel, txtTitle, txtPaTitle;
    List<Ref<Sprite>> sprites;       // of the police: normal, selected, stopped
    List<Ref<Sprite>> lightSprites;  // an unlit traffic light, by skin
    Ref<SceneObject> failTip;

    void Start() override;
    void ShowFailTip() { failTip->SetActive(true); }
};

// A card that explains at the start what is new in the level, until the first press.
class TipPanel : public SingletonMono {
public:
    Ref<Text> txt;  // the prompt
    Ref<SceneObject> part1, part2, part3, part4;

    void Start() override;
    void Update() override;
    void ShowPnael(int index);
    void Close();
};

// The pointing hand of the tutorial, or of the tip.
class Guide : public SingletonMono {
public:
    int id = -1;    // 1: the tutorial; 2 to 6: that tip
    int index = 0;  // the thief's moves so far
    Ref<Text> tipText;
    List<Ref<Chase::PlayerController>> canChoosePlayer;  // at each step of the tutorial
    List<Ref<Chase::MovePoint>> canMovePoint;            // the third is where the thief goes first

    void Start() override;
    bool tutorial() const { return id == 1; }
    void UpdateGuide();
    bool CheckChoose(Ref<Chase::PlayerController> player) const;  // after the last step: any
    void CheckHide();

private:
    Ref<Animator> _animator;
    List<std::string> content;  // the tutorial's texts
};

struct DeviceInfo : kits::DeviceInfo {
    static constexpr bool IsEditor = false;
};

// Shrinks its object on a tablet.
class UIAdapter : public Component {
public:
    void Start() override;
};

}
