#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/board_and_chase/chase/Board.h"

namespace Chase {

// The thief, a grandma or a box.
class AIController : public BaseController {
public:
    bool isTheifHide = false;  // the thief is in this box, or with this grandma
    int intervalTime = 0;      // turns until the box opens again

    bool shelters() const { return !isTheifHide && intervalTime == 0; }
};

// The steps of a turn; each of the two games puts them together in its own way.
class Referee : public SingletonMono {
public:
    Ref<Camera> UICamera;
    Ref<AIController> theif;
    List<Ref<AIController>> grandmas, boxs;
    bool isPlayerMove = false;  // the thief's turn is due
    bool isGameOver = false;

    void Delay() { isPlayerMove = true; }

    void ResetGrandma();  // their points are occupied again
    void ResetBoxs();

protected:
    // The thief's view: what would shelter him counts as free, until it is reset. The test leaves out shelters with no way on.
    void GetTheifCanMovePoint();
    bool IsTheifCanMove();

    Ref<MovePoint> StepTowardsExit();  // none when all are cut off
    static Ref<MovePoint> AnyMove(Ref<MovePoint> from);
    void LeaveBox();
    void EnterBox();  // and all boxes count down
    virtual void ShowBox(Ref<AIController> box, bool withThief) = 0;
    void LeaveGrandmas();
    void Wander(Ref<AIController> grandma);
    TweenSequence Escape();

    void PassIfStuck();  // it is the thief's turn again when no officer can move

    static constexpr float EscapeHeight = 1000, EscapeSeconds = 1.5f;

private:
    List<Ref<AIController>> Shelters() const;
    void SetHidden(Ref<AIController> box, bool hidden);
};

}
