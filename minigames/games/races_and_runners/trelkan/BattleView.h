#pragma once
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

namespace Trelkan {
using namespace engine;

// The screen: level, time left, and how far both racers have come.
class BattleView : public Component {
public:
    Ref<Text> Text_Time, Text_LV, Text_Tip;
    Ref<Image> Icon_Player, Icon_Ai;
    Ref<SceneObject> p2, p3;  // the track with two and with three stations
    List<float> processX;     // where these are

    void ShowLv(int lv) { Text_LV->text(Format("{}", lv)); }
    void ShowTip() { Text_Tip->object->SetActive(true); }
    void HideTip() { Text_Tip->object->SetActive(false); }
    void UpdateTime(float num) { Text_Time->text(ToTimeFormat(num)); }
    static std::string ToTimeFormat(float time);
    void initProcess(int partLenth);
    void ShowProcess_Player(int playIndex, bool isAni) { Show(Icon_Player, playIndex, isAni); }
    void ShowProcess_Ai(int AiIndex, bool isAni) { Show(Icon_Ai, AiIndex, isAni); }

private:
    void Show(Ref<Image> icon, int station, bool isAni);
};

class SoundManager : public kits::WithInstance<SoundManager> {
public:
    Ref<AudioSource> mOneShotSource;
    Ref<AudioClip> mBall_rim, mBall_post, mBox_hit, mBall_bouncing, mBall_goal, mTrampoline, mTNT_explode, mGlass_crack, mGlass_break, mWin,
        mFail;

    void PlayBall_Rim() { mOneShotSource->PlayOnce(mBall_rim); }
    void PlayBall_Post() { mOneShotSource->PlayOnce(mBall_post); }
    void PlayBox_hit() { mOneShotSource->PlayOnce(mBox_hit); }
    void PlayBall_bouncing() { mOneShotSource->PlayOnce(mBall_bouncing); }
    void PlayBall_goal() { mOneShotSource->PlayOnce(mBall_goal); }
    void PlayTrampoline() { mOneShotSource->PlayOnce(mTrampoline); }
    void PlayTNT_explode() { mOneShotSource->PlayOnce(mTNT_explode); }
    void PlayGlass_crack() { mOneShotSource->PlayOnce(mGlass_crack); }
    void PlayGlass_break() { mOneShotSource->PlayOnce(mGlass_break); }
    void PlayWin() { mOneShotSource->PlayOnce(mWin); }
    void PlayLose() { mOneShotSource->PlayOnce(mFail); }
};

}
