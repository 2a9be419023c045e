#pragma once
#include "engine/device/sound.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/small/Instances.h"

namespace HarlowicsMG {
using namespace engine;

// The screen. Its buttons work until the result is decided.
class UIPanel : public Component {
public:
    Ref<Button> mBtnRefresh, mBtnHome;
    Ref<Text> mTxtLv, mTxtDes, mTxtTip1, mTxtTip2;
    Ref<Text> mTxtNum;  // the stakes left
    Ref<Image> mImageSuccess, mImageFail;

    void Start() override;
    void ReFreshClick();
    void HomeClick();
};

// The sounds. The host hears of a result only when its sound has ended.
class SoundMgr : public kits::WithIns<SoundMgr> {
public:
    Ref<AudioClip> gameSuccess, gameFail, woodDown, woodUp;
    Vector3 soundPos{-100, -100, 0};

    static Ref<SoundMgr> Instance() { return Ins(); }
    void PlayWoodDown() { Play(woodDown); }
    void PlayWoodUp() { Play(woodUp); }
    void PlayGameSuccessEvent(Callback<void()> callback) { PlayThen(gameSuccess, callback); }
    void PlayGameFailEvent(Callback<void()> callback) { PlayThen(gameFail, callback); }

private:
    void Play(Ref<AudioClip> clip) { Audio::PlayAt(clip, soundPos); }
    void PlayThen(Ref<AudioClip> clip, Callback<void()> callback);
    Routine AudioPlayFinished(float time, Callback<void()> callback);
};

}
