#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/board_and_chase/chase/RoTrovadinEnter.h"

namespace RoTrovadin {

enum class ELight_State { Green, Red, Yellow, RedBlink };

// A traffic light. While it is red, police and grandmas can neither enter its point nor leave it.
class ObstacleController : public BaseController {
public:
    ELight_State state = ELight_State::Green, lastState = ELight_State::Green;
    int nowIndex = 0;              // in the cycle of colours
    int continueRound = 0;         // turns left in this colour
    List<Ref<Sprite>> spriteList;  // green, red, yellow
    bool nowEnpty = true;          // the colour lets pieces in
    bool isAnyHide = false;        // somebody stands here

    void Start() override { ChangeState(); }
    void move(Ref<Chase::MovePoint>) override {}
    bool holds() const { return state == ELight_State::Red || lastState == ELight_State::Red; }
    void ChangeState();
    void UpdateState();  // once a turn
    void ResetNowEnptyState();
    void ChangeImage(bool isRed);  // of the police who stand here
    void StartBlink();
    void StopBlink() { blinkTweener.Kill(); }
    void InitSprite() { GetComponent<Image>()->sprite(spriteList[0]); }

private:
    void Blink();

    bool lit_ = true;
    Ref<Sprite> blinkSprite;  // the lit picture
    Tween blinkTweener;
};

}
