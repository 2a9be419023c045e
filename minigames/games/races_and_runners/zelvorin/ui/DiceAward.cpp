/*
 * Takes the player from a choice of three dice to a throw and a buff. Enabling the dialog shows
 * the choice; an item passes its type to the dialog, which opens the throw panel. That panel draws
 * the points, plays the clip and shows the face when the clip ends. An advert repeats the throw
 * with better odds, and the hero gets nothing until the sure button is pressed.
 */
#include "minigames/games/races_and_runners/zelvorin/ui/DiceAward.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

DESCRIBE(ZelvorinEnter::IconMessage) { FIELDS(awardType, iconArrays) }
DESCRIBE(ZelvorinEnter::DiceAnimationCtrl, engine::Component) {
    FIELDS(diceAnimator)
    METHODS(PlayerAnimation, GetLengthByName)
}
DESCRIBE(ZelvorinEnter::DiceAwardInfo, engine::Component) {
    FIELDS(diceDlg, titleText, infoText, icon, diceAniCtrl, vedioButton)
    STATE(diceTimes, curDiceType)
    METHODS(OnSetAwardInfo, Btn_OnSureClick, Btn_OnVedioAgainClick, CallBack)
}
DESCRIBE(ZelvorinEnter::DiceAwardDlg, engine::Component) {
    FIELDS(awardLoadGo, awardInfoGo, iconImageList)
    STATE(curAwardType)
    METHODS(OnSelectAward, OnHide)
}
DESCRIBE(ZelvorinEnter::DiceAwardItem, engine::Component) {
    FIELDS(diceType, diceText, diceDlg)
    METHODS(Btn_OnSelectClick)
}

namespace ZelvorinEnter {

int PerPoint(DiceAwardType type) {
    // Needs a living hero, so the items that call this from OnEnable must not be enabled before
    // there is one.
    const auto& hero = *PlayerController::Instance;
    return type == DiceAwardType::AttackDamage ? hero.attackUpPoint : type == DiceAwardType::Hp ? hero.hpUpPoint : hero.recoverUpPoint;
}

static void JumpIn(Ref<SceneObject> panel) {
    panel->SetActive(true);
    if (auto action = panel->GetComponent<DlgAction>()) action->Show();
}

void DiceAwardDlg::OnEnable() {
    JumpIn(awardLoadGo);
    awardInfoGo->SetActive(false);
}
void DiceAwardDlg::OnSelectAward(DiceAwardType type) {
    awardLoadGo->SetActive(false);
    // The panel is made active before its info is set, since that starts the animation and its
    // routine.
    JumpIn(awardInfoGo);
    curAwardType = type;
    awardInfoGo->GetComponent<DiceAwardInfo>()->OnSetAwardInfo(type, true);
}

void DiceAwardItem::OnEnable() { diceText->text(Format("DICEx{}%", PerPoint(diceType))); }
void DiceAwardItem::Btn_OnSelectClick() {
    constexpr const char* Events[] = {"攻击骰子", "血量骰子", "恢复骰子"};
    diceDlg->OnSelectAward(diceType);
    SDKControl::DoStatistics("008_选择骰子的次数", Events[int(diceType)]);
}

void DiceAwardInfo::OnSetAwardInfo(DiceAwardType type, bool isNormal) {
    constexpr std::pair<const char*, const char*> Captions[] = {
        {"ATTACK DICE", "ATTACK+{}%"}, {"HP DICE", "HP+{}%"}, {"REGEN DICE", "HP REGEN{}%"}};
    curDiceType = type;
    icon->object->SetActive(false);
    // The last throw left the dice inactive, so a repeat has to wake it before it can play.
    diceAniCtrl->object->SetActive(true);
    // The upper bound is left out: 1 to 6 points at first, 4 to 6 after an advert.
    diceTimes = Random::Range(isNormal ? 1 : 4, 7);
    vedioButton->SetActive(isNormal);
    titleText->text(Captions[int(type)].first);
    // With 5 per cent a point, a throw of 4 at the attack dice reads "ATTACK+20%". The text is set
    // at once; only the face waits for the clip.
    infoText->text(Replace(Captions[int(type)].second, "{}", std::to_string(PerPoint(type) * diceTimes)));
    // Points start at 1 and the list at 0, so a 4 takes entry 3. If the list is too short, the
    // icon keeps its earlier sprite.
    for (auto& message : diceDlg->iconImageList)
        if (message.awardType == type && diceTimes <= message.iconArrays.count()) icon->sprite(message.iconArrays[diceTimes - 1]);
    diceAniCtrl->PlayerAnimation(type, {this, &DiceAwardInfo::ShowIcon});
}

void DiceAwardInfo::Btn_OnVedioAgainClick() { SDKControl::ShowAd(AdType::VIDEO, "24", {this, &DiceAwardInfo::CallBack}); }
void DiceAwardInfo::CallBack(bool isSuccess) {
    // The new points replace the old ones, even when they are fewer. As this throw isn't a normal
    // one, the advert button goes away.
    if (isSuccess) OnSetAwardInfo(curDiceType, false);
}
void DiceAwardInfo::Btn_OnSureClick() {
    // Hands over the points, not the percentage shown.
    PlayerController::Instance->AddDiceBuff(curDiceType, diceTimes);
    diceDlg->OnHide();
}

void DiceAnimationCtrl::PlayerAnimation(DiceAwardType diceType, Callback<void()> cb) {
    constexpr const char* Clips[] = {"dice_animation_01", "dice_animation_02", "dice_animation_03"};
    const std::string clip = Clips[int(diceType)];
    // Switched off at the end of the last throw, so it must be on again before Play.
    diceAnimator->enabled(true);
    Play(SoundType::ThrowDice);
    diceAnimator->Play(clip);
    StartRoutine(WaitHideCorotinue(GetLengthByName(clip), cb));
}
Routine DiceAnimationCtrl::WaitHideCorotinue(float waitTimer, Callback<void()> cb) {
    co_await Seconds(waitTimer);
    diceAnimator->enabled(false);
    object->SetActive(false);
    // Called after the dice is hidden, so the face takes its place rather than covering it.
    cb.Try();
}

}
