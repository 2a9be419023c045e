/*
 * Keeps the level's texts up to date, shows the hint on early levels and moves the hint's hand.
 * The ball number follows UPDATE_BALL_NUM and is read from BallFac each time, as the event carries
 * no value.
 */
#include "minigames/games/block_and_path/vunuvrisk/LevelView.h"
#include "engine/ui/input.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/block_and_path/vunuvrisk/Maze.h"

using namespace engine;

DESCRIBE(VuNuvrisk::LevelView, Component) {
    FIELDS(numTxt, levelTxt, backBtn, restartBtn, tipobj)
    METHODS(UpdateLevel, UpdateNumTxt, ShowTutorial, OnBackBtn, OnRestartBtn)
}
DESCRIBE(VuNuvrisk::TipCtrl, Component) { FIELDS(point, fingerTram, radius, minAngle, maxAngle, time) }
DESCRIBE(VuNuvrisk::NbGray, Component) {
    FIELDS(grayImg, isGray)
    METHODS(SetBtnGray)
}

namespace VuNuvrisk {

constexpr int LevelWord = 3014;  // among the main game's texts
constexpr int LastLevelWithHint = 3;

void LevelView::Start() {
    MainCtxEvtManager::AddEvtListener(MainEventDefine::UPDATE_BALL_NUM, MainCtxEvtManager::Handler(this, &LevelView::UpdateNumTxt));
    backBtn->onClick.Add({this, &LevelView::OnBackBtn});
    restartBtn->onClick.Add({this, &LevelView::OnRestartBtn});
    UpdateNumTxt();  // the first balls are there already
}

void LevelView::OnDestroy() {
    MainCtxEvtManager::RemoveEvtListener(MainEventDefine::UPDATE_BALL_NUM, MainCtxEvtManager::Handler(this, &LevelView::UpdateNumTxt));
}

void LevelView::UpdateNumTxt() { numTxt->text(Format("{}", BallFac::Instance()->totalBallNum)); }

void LevelView::UpdateLevel() {
    const int level = SaveData::Instance()->Level;
    // If the text isn't found, the number stands alone after a blank.
    levelTxt->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(LevelWord).value_or(""), level));
    ShowTutorial();
}

void LevelView::ShowTutorial() {
    tipobj->SetActive(SaveData::Instance()->Level <= LastLevelWithHint);
    // From here on a press hides the hint. The flag isn't cleared, so Update goes on hiding it at
    // every press, which does no harm once it is hidden.
    m_isShow = true;
}

void LevelView::Update() {
    if (m_isShow && (Input::ButtonHeld() || Input::touchCount() > 0)) tipobj->SetActive(false);
}

// With radius 200, the hand starts at -90 degrees, 200 below the point, and reaches 0 degrees, 200
// to its right, before it turns back. The loop has no end, so OnDisable must kill it.
void TipCtrl::OnEnable() {
    auto sweep = [self = Ref(this)](float angle) {
        const float a = angle * DegToRad;
        self->fingerTram->localPosition(self->point->localPosition() + Vector3(std::cos(a), std::sin(a), 0) * self->radius);
    };
    m_tween = Tweens::Value([from = minAngle] { return from; }, sweep, maxAngle, time, Ref(this))
                  .SetEase(Ease::Linear)
                  .SetLoops(-1, LoopKind::Yoyo);
}

void NbGray::SetBtnGray(bool val) {
    // The image is optional; isGray is kept either way.
    if (grayImg) grayImg->object->SetActive(val);
    isGray = val;
}

}
