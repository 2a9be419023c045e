#include "minigames/games/line_drawing/hollivard/BattleView.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "minigames/games/line_drawing/hollivard/HollivardEnter.h"

using namespace engine;

DESCRIBE(Hollivard::BattleView, Component) {
    FIELDS(Text_lv, Btn_Home, Btn_ReSet, DeadTime, Text_DeadTime, ImgWin, ImgFail)
    METHODS(UpdateLv, ShowDeadTime, HideDeadTime, UpdateDeadTime, ShowResault, HideResault)
}
DESCRIBE(Hollivard::CalcCameraSize, Component) { FIELDS(devWidth) }
DESCRIBE(Hollivard::TipAni, Component) {
    FIELDS(speed, curSpeed)
    STATE(canTip, sp)
    METHODS(ShowTip, HideTip)
}
DESCRIBE(Hollivard::SoundManager, kits::FadingMusic) {
    FIELDS(mLose, mWin)
    STATICS(Instance)
    METHODS(PlayWin, PlayLose)
}

namespace Hollivard {

void BattleView::Awake() {
    HideDeadTime();
    HideResault();
}
void BattleView::Start() {
    Btn_Home->onClick.Add({this, &BattleView::onBackHome});
    Btn_ReSet->onClick.Add({this, &BattleView::onReSet});
}

void BattleView::UpdateLv(int lv) { Text_lv->text(Format("关卡 {}", lv)); }

void BattleView::UpdateDeadTime(float pro, float totoalTime) {
    DeadTime->GetComponent<Image>()->fillAmount((totoalTime - pro) / totoalTime);
    Text_DeadTime->text(Format("{}", CeilToInt(totoalTime - pro)));
}

void BattleView::ShowResault(bool isWin) {
    auto& image = isWin ? ImgWin : ImgFail;
    image->enabled(true);
    Tweens::ScaleTo(image->transform, {1, 1, 0}, 0.5f);
}
void BattleView::HideResault() {
    ImgWin->enabled(false);
    ImgFail->enabled(false);
}

void BattleView::onBackHome() {
    if (auto entry = HollivardEnter::Instance(); entry->State() == tq::GAME_STATE::PLAYING) entry->curLevelEnter()->GiveUp();
}
void BattleView::onReSet() {
    if (auto entry = HollivardEnter::Instance(); entry->State() == tq::GAME_STATE::PLAYING) entry->Again();
}

void CalcCameraSize::Start() {
    auto camera = GetComponent<Camera>();
    const float aspect = float(Screen::width) / float(Screen::height), width = 2 * camera->orthographicSize * aspect;
    LogInfo(Format("screenHeight = {}", Screen::height));
    LogInfo(Format("cameraWidth = {}", width));
    if (width >= devWidth) return;
    camera->orthographicSize = devWidth / (2 * aspect);
    LogInfo(Format("new orthographicSize = {}", camera->orthographicSize));
}

void TipAni::Update() {
    if (!canTip) return;
    const float size = transform->localScale().x;
    if (size >= MaxSC) curSpeed = -speed;
    else if (size <= MinSC) curSpeed = speed;
    transform->localScale(transform->localScale() + Vector3::one * (Time::frameTime() * curSpeed));
}

void TipAni::Show(bool on) {
    sp->enabled(on);
    canTip = on;
}

}
