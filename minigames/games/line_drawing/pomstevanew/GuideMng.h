#pragma once
#include "engine/core/scene.h"

namespace PomstevaNew {
using namespace engine;

// A hand that shows how to draw, again and again until the player does.
class GuideMng : public Component {
public:
    Ref<Transform> EnemysTrans, PlayersTrans;  // where it lifts, and where it presses
    Ref<Transform> BaffleTrans;                // its children are the points between
    Ref<Transform> FingeTrans;                 // the hand: an open one, and one that presses
    Vector3 hidePos{0, -1200, 0};
    bool isPlayAni = true;  // off: the hand hides when it next presses or lifts

    void Start() override { PlayGuideAni(); }
    void PlayGuideAni();  // from the start
    void FingeDown() { Show(true); }
    void FingeUp() { Show(false); }

private:
    Routine MoveBaffle(float delay);
    void Show(bool pressing);
};

}
