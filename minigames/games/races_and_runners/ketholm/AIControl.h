#pragma once
#include "minigames/games/races_and_runners/ketholm/PlayerControl.h"

namespace Ketholm {

// Chooses the forms of a computer racer, from what lies ahead of it. The better it is, the sooner it looks again.
class AIControl {
public:
    EAIType mAIType = EAIType::None;
    float mCheckSpace = 0;                                // seconds to the next look
    Vector3 mLastPos;                                     // where the racer last moved clearly
    float mSeizingTime = 0;                               // how long it has been near there
    int mFailTimes = 0;                                   // odd forms tried in a row, to get free
    List<EPlayerType> mChangeSortList, mInvalidSortList;  // the level's forms: what suits this place, the best first; the others

    explicit AIControl(EAIType type = EAIType::None) : mAIType(type) {}
    void StartRun() { UpdateCheckSpace(); }
    void Step(Ref<PlayerControl> player);  // each physics step

private:
    void UpdateCheckSpace();
    const List<EPlayerType>* Candidates(Ref<PlayerControl> player) const;  // none: nothing is known to suit
    void Sort(const List<EPlayerType>& candidates, EPlayerType current);
    void Choose(Ref<PlayerControl> player);
};

}
