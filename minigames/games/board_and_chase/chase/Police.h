#pragma once
#include "engine/device/sound.h"
#include "minigames/games/board_and_chase/chase/Referee.h"

namespace Chase {

enum Sound { Moved, Selected, Caught, Escaped };  // places among the clips

// Plays a level's sounds.
class MusicManager : public SingletonMono {
public:
    List<Ref<AudioClip>> clips;

    virtual void PlayMusic(int index) = 0;
};

// A police piece: a press selects it, and it can be dragged onto a neighbouring point.
class PlayerController : public BaseController {
public:
    bool isChoose = false;
    Ref<EventTrigger> eventTrigger;

    void Awake() override;
    void move(Ref<MovePoint> point) override;
    void BindEventTrigger(PointerHook type, void (PlayerController::*callBack)());
    void Choose(bool chosen);
    virtual void OfferMoves() { NowPoint->GetCanMovePoint(); }

protected:
    virtual void Press();
    virtual void Drag();
    virtual void Release();
    virtual void ShowChosen() = 0;
    TweenSequence Hop();

private:
    void Feedback(Sound sound);
};

// The police pieces, of which one at most is selected.
class PoliceManager : public SingletonMono {
public:
    List<Ref<PlayerController>> polices;

    void ChangeChoose(Ref<PlayerController> player);
    void ClearAllChoose();
    bool CheckAllPoliceCanMove();                   // any of them
    virtual void MovePolice(Ref<MovePoint> point);  // if the selected one can go there; then it is the thief's turn
};

}
