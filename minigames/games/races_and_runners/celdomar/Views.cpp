/*
 * Turns scores and world positions into what the player sees: the bar's fill and label, the
 * floating tips and the camera's place. HpTipMgr's two public ways, one tip at once or a timed
 * series, both end in showTip, which projects the runner onto the canvas and lets the tip play its
 * number. The repeating call showTipSingle and its counters are shared, so both ways cancel a
 * running series first. FollowCamera needs SetTarget before its update does anything.
 */
#include "minigames/games/races_and_runners/celdomar/Views.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/races_and_runners/celdomar/CeldomarEnter.h"

using namespace engine;

DESCRIBE(Celdomar::BattleView, Component) {
    FIELDS(Text_LV, Text_Tip)
    METHODS(ShowLv, ShowTip, HideTip)
}
DESCRIBE(Celdomar::HpBar, Component) {
    FIELDS(hpBar, hpText, tar, imange1, imange2, imange3, imange4, imange5)
    METHODS(SetupHp, LangToText, setTarget)
}
DESCRIBE(Celdomar::HpTip, Component) {
    FIELDS(mani, text)
    STATE(lsatPlayTime, lastHp)
    METHODS(aniShow)
}
DESCRIBE(Celdomar::HpTipMgr, Component) {
    FIELDS(addHpTip, minusHpTip, add_Def, minus_Def)
    STATE(isReseating, mTarget, mTargetCount, mCount)
    METHODS(showTipNormal, showTipReseating, showTipSingle, showTip, OnReSet)
}
DESCRIBE(Celdomar::FollowCamera, Component) {
    FIELDS(distanceUp, distanceAway, canFollow)
    STATE(_target)
    STATICS(Instance)
    METHODS(SetTarget, OnLateUpdate)
}
DESCRIBE(Celdomar::SoundManager, Component) {
    FIELDS(mOneShotSource, game_win, game_lose, player_dead, trigger_spring, buff_common, buff_chumaogao, buff_clean_man, buff_locker_room,
           debuff_cao, debuff_dirty_man, debuff_locker_room, debuff_zhanmaotang)
    STATICS(Instance)
    METHODS(PlayWin, PlayLose, Play_Dead, PlayTrigger_spring, PlayBuff_common, PlayBuff_chumaogao, PlayBuff_clean_man, PlayBuff_locker_room,
            PlayDebuff_cao, PlayDebuff_dirty_man, PlayDebuff_locker_room, PlayDebuff_zhanmaotang)
}

namespace Celdomar {

// The angle test comes first because a projection can also give coordinates for a point behind the
// eye. The viewport point, 0 to 1, is then taken relative to the middle of ui's anchors and
// scaled: on a canvas 1000 wide, with anchors at 0.5, a viewport x of 0.75 gives 250.
std::optional<Vector2> PointOnCanvas(Ref<Camera> camera, Ref<RectTransform> canvas, Ref<RectTransform> ui, Vector3 world) {
    auto eye = camera->transform;
    if (Vector3::Angle(world - eye->position(), eye->forward()) > 90) return {};
    const Vector2 size{canvas->rect().width, canvas->rect().height}, point = camera->WorldToViewportPoint(world);
    return size * (point - (ui->anchorMin() + ui->anchorMax()) / 2);
}

// ---- the score bar ---------------------------------------------------------------------------------------------------------------

void HpBar::SetupHp(float currentHp, float maxHp, int curCleanLayer) {
    static constexpr const char* looks[] = {"蓬头垢面", "邋里邋遢", "亭亭玉立", "貌美如花", "美若天仙"};
    const Ref<Sprite> pictures[] = {imange1, imange2, imange3, imange4, imange5};
    // Layers count from 1. Outside 1 to 5 the label keeps its last text and the bar falls back to
    // the first picture. Layer 3 gives index 2, so text 310227 with looks[2] as its fallback.
    const bool known = curCleanLayer >= 1 && curCleanLayer <= 5;
    const int layer = known ? curCleanLayer - 1 : 0;
    if (known) LangToText(310225 + layer, looks[layer]);
    hpBar->fillAmount(Clamp01(currentHp / maxHp));
    hpBar->sprite(pictures[layer]);
}

void HpBar::LangToText(int ID, const std::string& des) {
    const auto text = Dravo::Common::GameSchemeProxy::Lang::Get(ID);
    LogInfo(text.value_or("") + ":wtf:");
    // The fallback des replaces an entry that is present but empty; with no entry at all the label
    // is cleared.
    hpText->text(text == "" ? des : text.value_or(""));
}

void HpBar::setTarget(float currentTar, float maxHh) {
    constexpr float Length = 196;
    // The mark moves around the bar's middle, from -98 to 98: a target of 30 out of 100 gives 58.8
    // - 98 = -39.2.
    tar->rectTransform()->anchoredPosition({Clamp01(currentTar / maxHh) * Length - Length / 2, 0});
}

// ---- tips ------------------------------------------------------------------------------------------------------------------------

void HpTip::aniShow(int num) {
    constexpr float AddsUpFor = 0.4f;
    const float now = float(Time::gameTime());
    // Each call restarts the window: +10, then +10 after 0.3 s, shows +20, while the same after
    // 0.5 s shows +10 again. The initial time of -1 makes the very first call start afresh.
    lastHp = now - lsatPlayTime < AddsUpFor ? lastHp + float(num) : float(num);
    lsatPlayTime = now;
    text->text(Format("{}{}", lastHp >= 0 ? "+" : "", lastHp));
    mani->Play(lastHp >= 0 ? "AddHp" : "RemoveHp", -1, 0);
}

void HpTipMgr::showTipNormal(Ref<Transform> player, int demage) {
    CancelCalls("showTipSingle");
    isReseating = false;
    showTip(player->position(), demage);
}

// As many tips of +1.
void HpTipMgr::showTipReseating(Ref<Transform> player, int demage, float total) {
    if (demage <= 0) return showTipNormal(player, demage);
    // The sign test above also keeps this from dividing by zero. 10 points over 2 s come every 0.2
    // s; 3 points would need 0.67 s, so they come every 0.3 s and end early. The cap stays below
    // the 0.4 s of HpTip::aniShow, so the single points add up to a rising number.
    const float interval = std::min(total / float(demage), 0.3f);
    LogInfo(Format("{}", interval));
    CancelCalls("showTipSingle");
    mTarget = player;
    mTargetCount = demage;
    mCount = 0;
    isReseating = true;
    CallEvery("showTipSingle", 0, interval);
}

// Reads the position anew for each point, so the tips keep up with a moving runner. The count
// rises after the tip, so the last point is shown before the series ends.
void HpTipMgr::showTipSingle() {
    showTip(mTarget->position(), 1);
    if (++mCount >= mTargetCount) CancelCalls("showTipSingle");
}

void HpTipMgr::showTip(Vector3 pos, int demage) {
    auto tip = demage >= 0 ? addHpTip : minusHpTip;
    auto level = CeldomarEnter::Instance()->curLevelEnter();
    auto rect = As<RectTransform>(tip->transform);
    auto place = PointOnCanvas(level->GameCamera(), level->Hud(), rect, pos);
    // Without a place the tip stays where it last was, but its number and animation still play.
    if (place) rect->anchoredPosition(*place + (demage >= 0 ? add_Def : minus_Def));
    else LogInfo("世界坐标在相机背面");
    tip->aniShow(demage);
}

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void FollowCamera::SetTarget(Ref<Transform> tar, bool follow) {
    _target = tar;
    canFollow = follow;
}
void FollowCamera::OnLateUpdate() {
    if (!canFollow) return;
    transform->position(_target->position() + Vector3::up * distanceUp - _target->forward() * distanceAway);
    // The position must be set before this, as the direction to look in depends on it. With both
    // distances at 10 and a level target, the camera looks down at 45 degrees.
    transform->LookAt(_target->position());
}

}
