#include "minigames/games/races_and_runners/trelkan/BattleView.h"
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"
#include "minigames/games/races_and_runners/trelkan/TrelkanEnter.h"

using namespace engine;

DESCRIBE(Trelkan::BattleView, Component) {
    FIELDS(Text_Time, Text_LV, Text_Tip, Icon_Player, Icon_Ai, p2, p3)
    STATE(processX)
    METHODS(ShowLv, ShowTip, HideTip, UpdateTime, ToTimeFormat, initProcess, ShowProcess_Player, ShowProcess_Ai)
}
DESCRIBE(Trelkan::SoundManager, Component) {
    FIELDS(mOneShotSource, mBall_rim, mBall_post, mBox_hit, mBall_bouncing, mBall_goal, mTrampoline, mTNT_explode, mGlass_crack,
           mGlass_break, mWin, mFail)
    STATICS(Instance)
    METHODS(PlayBall_Rim, PlayBall_Post, PlayBox_hit, PlayBall_bouncing, PlayBall_goal, PlayTrampoline, PlayTNT_explode, PlayGlass_crack,
            PlayGlass_break, PlayWin, PlayLose)
}

namespace Trelkan {

std::string BattleView::ToTimeFormat(float time) {
    const int seconds = int(time) % 3600;
    return Format("{:02}:{:02}", seconds / 60, seconds % 60);
}

void BattleView::initProcess(int partLenth) {
    const bool three = partLenth == 3;
    p2->SetActive(!three);
    p3->SetActive(three);
    processX = three ? List<float>{-243, 0, 243} : List<float>{-243, 243};
    ShowProcess_Player(0, false);
    ShowProcess_Ai(0, false);
}

void BattleView::Show(Ref<Image> icon, int station, bool isAni) {
    auto rect = icon->rectTransform();
    Tweens::KillTarget(rect);
    const Vector2 place{processX[station], rect->anchoredPosition().y};
    if (isAni) Tweens::AnchoredMoveTo(rect, place, GameDefine::FlyTime);
    else rect->anchoredPosition(place);
}

}
