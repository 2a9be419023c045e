#include "minigames/games/board_and_chase/harlowics/UIPanel.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/board_and_chase/harlowics/GameMgr.h"

DESCRIBE(HarlowicsMG::UIPanel, engine::Component) {
    FIELDS(mBtnRefresh, mBtnHome, mTxtLv, mTxtDes, mTxtTip1, mTxtTip2, mTxtNum, mImageSuccess, mImageFail)
    METHODS(ReFreshClick, HomeClick)
}
DESCRIBE(HarlowicsMG::SoundMgr, engine::Component) {
    FIELDS(gameSuccess, gameFail, woodDown, woodUp, soundPos)
    VIEWS(Instance)
    METHODS(PlayWoodDown, PlayWoodUp, PlayGameSuccessEvent, PlayGameFailEvent)
}

namespace HarlowicsMG {

void UIPanel::Start() {
    auto text = [](int id) { return Dravo::Common::GameSchemeProxy::Lang::Get(id).value_or(""); };
    mTxtLv->text(Format("{}{}", text(300001), LevelMgr::Instance()->levelId));
    mTxtDes->text(text(300056));
    mTxtTip1->text(text(300057));
    mTxtTip2->text(Format("{}\r\n{}", text(300058), text(300059)));
    mBtnRefresh->onClick.Add({this, &UIPanel::ReFreshClick});
    mBtnHome->onClick.Add({this, &UIPanel::HomeClick});
}

void UIPanel::ReFreshClick() {
    if (!GameMgr::Instance()->isOver) HarlowicsMGEnter::Instance()->Reset();
}

void UIPanel::HomeClick() {
    if (!GameMgr::Instance()->isOver) HarlowicsMGEnter::Instance()->Close();
}

void SoundMgr::PlayThen(Ref<AudioClip> clip, Callback<void()> callback) {
    Play(clip);
    StartRoutine(AudioPlayFinished(clip ? clip->length() : 0, callback));
}

Routine SoundMgr::AudioPlayFinished(float time, Callback<void()> callback) {
    co_await Seconds(time);
    LogInfo("声音播放完毕，继续向下执行");
    callback.Try();
}

}
