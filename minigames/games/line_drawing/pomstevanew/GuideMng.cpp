/*
 * Moves a hand along the path that the player should draw, in an endless routine. Each round shows
 * the open hand at the crowd, presses, glides through the points between and lifts at the enemy.
 * Clearing isPlayAni ends it: the next press or lift goes through Show, which hides the hand.
 */
#include "minigames/games/line_drawing/pomstevanew/GuideMng.h"
#include "engine/animation/tween.h"

DESCRIBE(PomstevaNew::GuideMng, engine::Component) {
    FIELDS(EnemysTrans, PlayersTrans, BaffleTrans, FingeTrans, hidePos)
    STATE(isPlayAni)
    METHODS(PlayGuideAni, FingeDown, FingeUp)
}

namespace PomstevaNew {

constexpr float StepSeconds = 0.5f;

void GuideMng::PlayGuideAni() {
    StopAllRoutines();
    Tweens::KillTarget(FingeTrans);  // it would draw the hand away from the start
    StartRoutine(MoveBaffle(StepSeconds));
}

void GuideMng::Show(bool pressing) {
    if (!isPlayAni) {
        StopAllRoutines();
        return FingeTrans->localPosition(hidePos);
    }
    FingeTrans->child(0)->object->SetActive(!pressing);
    FingeTrans->child(1)->object->SetActive(pressing);
}

Routine GuideMng::MoveBaffle(float delay) {
    while (true) {
        FingeUp();
        // FingeUp may have just hidden the hand; going on would put it back in view.
        if (!isPlayAni) co_return;
        FingeTrans->localPosition(PlayersTrans->localPosition());
        co_await Seconds(delay);
        FingeDown();
        if (!isPlayAni) co_return;
        for (int i = 0; i < BaffleTrans->childCount(); ++i) {
            Tweens::LocalMoveTo(FingeTrans, BaffleTrans->child(i)->localPosition(), delay);
            co_await Seconds(delay);
        }
        Tweens::LocalMoveTo(FingeTrans, EnemysTrans->localPosition(), delay).OnComplete({this, &GuideMng::FingeUp});
        // Half of this wait is the glide to the enemy, and the other half shows the lifted hand
        // there. With three points between, a round takes 0.5 + 1.5 + 1 = 3 seconds.
        co_await Seconds(2 * delay);
        FingeTrans->localPosition(hidePos);
    }
}

}
