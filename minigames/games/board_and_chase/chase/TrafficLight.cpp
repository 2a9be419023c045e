#include "minigames/games/board_and_chase/chase/TrafficLight.h"
#include "minigames/games/board_and_chase/chase/ChessManager.h"
#include "minigames/games/board_and_chase/chase/Panels.h"

DESCRIBE(RoTrovadin::ELight_State) { VALUES(Green, Red, Yellow, RedBlink) }
DESCRIBE(RoTrovadin::ObstacleController, Chase::BaseController) {
    FIELDS(spriteList)
    STATE(state, lastState, nowIndex, continueRound, nowEnpty, isAnyHide)
}

namespace RoTrovadin {

constexpr std::array stateList{ELight_State::Green, ELight_State::Green, ELight_State::Yellow, ELight_State::Red, ELight_State::RedBlink};
constexpr float BlinkSeconds = 0.2f;

void ObstacleController::ChangeState() {
    using enum ELight_State;
    lastState = std::exchange(state, stateList[unsigned(nowIndex) % stateList.size()]);
    StopBlink();
    lit_ = true;
    continueRound = state == Green ? 2 : 1;
    blinkSprite = spriteList[int(state == RedBlink ? Red : state)];
    GetComponent<Image>()->sprite(blinkSprite);
    if (state == Yellow || state == RedBlink) StartBlink();
    if (state == Yellow) return;
    nowEnpty = state == Green;
    if (!isAnyHide) ResetNowEnptyState();
    As<MovePoint>(NowPoint)->ShowLight(!nowEnpty);
    ChangeImage(!nowEnpty);
}

void ObstacleController::UpdateState() {
    if (--continueRound != 0) return;
    nowIndex = (nowIndex + 1) % int(stateList.size());
    ChangeState();
}

void ObstacleController::ResetNowEnptyState() {
    if (!isAnyHide) NowPoint->isEnpty = nowEnpty;
    Instance<ChessManager>()->ResetGrandma();
}

void ObstacleController::ChangeImage(bool isRed) {
    for (auto& piece : Instance<PoliceManager>()->polices) {
        if (piece->NowPoint != NowPoint) continue;
        auto police = As<PlayerController>(piece);
        police->isRed = false;
        police->ChangeImage(isRed ? PlayerController::Stopped : police->isChoose ? PlayerController::Chosen : PlayerController::Normal);
        police->isRed = isRed;
    }
}

void ObstacleController::StartBlink() {
    StopBlink();
    blinkTweener = Tweens::ScaleTo(transform, transform->localScale(), BlinkSeconds).OnComplete({this, &ObstacleController::Blink});
}

void ObstacleController::Blink() {
    lit_ = !lit_;
    GetComponent<Image>()->sprite(lit_ ? blinkSprite
                                       : Instance<GamePanel>()->lightSprites[Instance<LevelController>()->skin() == 0 ? 0 : 1]);
    StartBlink();
}

}
