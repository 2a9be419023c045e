/*
 * Drives the level's screen: the number, the guiding hand and the hint with its waiting time.
 * SetInitTipImg starts a puzzle by locking the hint and running a countdown, whose end unlocks the
 * button through AllowTip. The guide is switched by an event, so UpdateLevel and other publishers
 * use the same path.
 */
#include "minigames/games/block_and_path/wisperlo/LevelView.h"
#include "minigames/games/block_and_path/wisperlo/WisperloEnter.h"

using namespace engine;

DESCRIBE(Wisperlo::LevelView, Component) {
    FIELDS(levelTxt, tipBtn, tipViewObj, delayTime, timeCountTxt, timeDownObj, moveSpeed, guideObj, guideTran, guideLine, lineHeight)
    METHODS(UpdateLevel, SetInitTipImg, ChangeTargetImg, SetTipBtn, SetHandPos, StopChange)
}

namespace Wisperlo {

constexpr int LastLevelWithGuide = 3;
constexpr float CountFrom = 30;
constexpr Vector3 HandShift(20, -360, 0), LineShift(0, -300, 0);  // from the sheet to the guide

void LevelView::Awake() {
    MainCtxEvtManager::AddEvtListener(MainEventDefine::GUIDE_STATE_EVENT, MainCtxEvtManager::ObjHandler(this, &LevelView::ShowGuide));
}
void LevelView::Start() { tipBtn->onClick.Add({this, &LevelView::ToggleTip}); }
void LevelView::OnDestroy() {
    MainCtxEvtManager::RemoveEvtListener(MainEventDefine::GUIDE_STATE_EVENT, MainCtxEvtManager::ObjHandler(this, &LevelView::ShowGuide));
    m_delayTween.Kill();
    m_moveTween.Kill();
}

void LevelView::ShowGuide(Value shown) { guideObj->SetActive(*shown.If<bool>()); }

void LevelView::UpdateLevel() {
    const int level = WisperloEnter::Instance()->levelId;
    tipViewObj->SetActive(false);
    levelTxt->text(Format("{}", level));
    if (level <= LastLevelWithGuide) MainCtxEvtManager::PubEvt(MainEventDefine::GUIDE_STATE_EVENT, true);
}

void LevelView::SetInitTipImg() {
    m_delayTween.Kill();
    // The earlier count must be dead by now: the new tween takes over m_delayTween, and an old one
    // left running would unlock the hint too early.
    ChangeTargetImg();
    SetTipBtn(true);
    AllowTip(false);
    tipViewObj->SetActive(false);
}

void LevelView::SetTipBtn(bool shown) {
    tipBtn->object->SetActive(shown);
    if (!shown) tipViewObj->SetActive(false);
}

void LevelView::AllowTip(bool allowed) {
    timeDownObj->SetActive(!allowed);
    tipBtn->interactable(allowed);
    tipBtn->image()->color(allowed ? Color::white : Color(0.5f, 0.5f, 0.5f));
}

void LevelView::ChangeTargetImg() {
    // The text runs from 30 to 0 however long delayTime is. With a delayTime of 15 it falls by two
    // each second; after 10.5 counted units it shows 20S.
    auto count = [label = timeCountTxt](float passed) { label->text(Format("{}S", CeilToInt(CountFrom - passed))); };
    m_delayTween =
        Tweens::Value([] { return 0.f; }, count, CountFrom, delayTime, Ref(this)).SetEase(Ease::Linear).OnComplete([self = Ref(this)] {
            self->AllowTip(true);
        });
}

void LevelView::SetHandPos(Vector3 pos, Vector3 targetPos) {
    const Vector3 way = targetPos - pos;
    m_moveTween.Kill();
    guideTran->localPosition(pos + HandShift);
    // Dividing by the speed keeps the pace equal for short and long ways: 260 units at 130 take
    // two seconds, then the same back.
    m_moveTween = Tweens::LocalMoveTo(guideTran, targetPos + HandShift, way.length() / moveSpeed).SetLoops(-1, LoopKind::Yoyo);
    // The line is centred between both places, turned along the way and stretched to its length.
    guideLine->localPosition((pos + targetPos) / 2 + LineShift);
    guideLine->localEulerAngles({0, 0, std::atan2(way.y, way.x) * RadToDeg});
    guideLine->sizeDelta({way.length(), lineHeight});
}

}
