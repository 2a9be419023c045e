#include "minigames/games/app_shell_a/quistam/meta/DiceBoard.h"
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"

DESCRIBE(QuistamEnter::DiceItemType) { VALUES(People, Cube, OriPoint, DiceGo, Flag) }
DESCRIBE(QuistamEnter::DiceRewardType) { VALUES(Diamond, Gold, Hammer) }
DESCRIBE(QuistamEnter::DiceReward, engine::Component) {
    FIELDS(type, rewardNum, text_addNum)
    METHODS(RefreshRewardNum)
}
DESCRIBE(QuistamEnter::DiceItem, engine::Component) {
    FIELDS(type, downLength, ItemDirection)
    STATE(oriPos, oriScale, diceReward, mat_Self)
    METHODS(DiceItemDown)
}
DESCRIBE(QuistamEnter::DiceRewardTip, engine::Component) {
    FIELDS(array_tips, text_addNum, Dice_ren, camera_world)
    METHODS(GetRewardTip)
}
DESCRIBE(QuistamEnter::DiceDemo, engine::Component) {
    FIELDS(list_ChessItem, list_Num, totalDisTime, DiceGo, ani, People, Flag, go_Caidai)
    STATE(goNum, tempGoNum)
    STATICS(instance)
    METHODS(PlayDice)
}
DESCRIBE(QuistamEnter::DiceDlg, shella::BaseDlg) {
    FIELDS(chests, PlayBtn, go_DiceDemo, numLightWava, playBtnLightWave, buyDiceBtn, image_Progress, text_ProgressNum, text_DiceNum)
    FIELDS(text_DiceInfo, autoToggle, diceRewardTip)
    STATE(isDiceAutoPlay, isCanPlay, isPlaying)
    METHODS(OnBtnListener, RefreshProgress, RefreshDiceNum, IsNeedBuyDice, OnDicePlayBtn, SetToggleState, SetPlayBool, SetPlayBtnLightWave)
}

namespace QuistamEnter {

static Ref<DiceDlg> Dialog() { return UIManager::instance->GetDlg<DiceDlg>(); }

// ---- squares ---------------------------------------------------------------------------------------------------------------------

int DiceReward::amount() const { return int(std::min<int64_t>(int64_t(rewardNum) * AppData::Instance().MultiplyNum, INT32_MAX)); }
void DiceReward::RefreshRewardNum() {
    if (text_addNum) text_addNum->text = Format("+{}", amount());
}

void DiceItem::Awake() {
    oriPos = transform->localPosition();
    oriScale = transform->localScale();
    diceReward = GetComponent<DiceReward>();
    if (type == DiceItemType::Cube || type == DiceItemType::OriPoint)
        if (auto look = GetComponentInChildren<Renderer>()) mat_Self = look->material();
}
void DiceItem::OnEnable() {
    transform->localPosition(oriPos);
    transform->localScale({});
}
void DiceItem::PopIn() { Tweens::ScaleTo(transform, oriScale, 0.1f); }
void DiceItem::Rise() { Tweens::LocalMoveTo(transform, oriPos, 0.1f); }
void DiceItem::Colour(float saturation, float seconds) {
    if (mat_Self) Tweens::MaterialTo(mat_Self, "_Grayness", 1 - saturation, seconds);
}

void DiceItem::DiceItemDown(bool end) {
    const auto dialog = Dialog();
    if (type == DiceItemType::OriPoint) dialog->RefreshProgress(1);
    else Colour(0, 0.6f);
    const float low = oriPos.y - downLength;
    if (!end) {
        Tweens::LocalMoveY(transform, low, 0.1f);
        return PlaySound(SoundId::DiceJump);
    }
    SoundManager::instance->Play(SoundId::DiceTread, false, {}, 0.03f);
    if (diceReward) dialog->diceRewardTip->GetRewardTip(diceReward->type, diceReward->amount());
    Tweens::LocalMoveY(transform, low, 0.2f).OnComplete([dialog] { dialog->SetPlayBool(); });
}

void DiceRewardTip::GetRewardTip(DiceRewardType type, int amount) {
    constexpr int AdvertEvery = 3;
    auto& data = AppData::Instance();
    const auto rect = As<RectTransform>(transform);
    UIManager::instance->SetUIItemPos(Dice_ren->position(), rect, camera_world, {0, 60});
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(transform, 1, 0.2f).SetEase(Ease::OutBack))
        .Join(Tweens::AnchoredMoveY(rect, rect->anchoredPosition().y + 40, 0.7f))
        .Insert(1, Tweens::ScaleTo(transform, 0, 0.2f))
        .SetTarget(transform);
    if (type == DiceRewardType::Diamond) data.diamonds += amount;
    else if (type == DiceRewardType::Gold) data.coinCount += amount;
    else data.Hammer += amount;
    RefreshTop();
    ShowOnly(array_tips, int(type));
    text_addNum->text(Format("+{}", amount));
    if (++data.diceNum < AdvertEvery) return;
    data.diceNum = 0;
    SDKControl::Instance->ShowAd(AdType::INTERSTITIAL, "interstitial_3");
}

// ---- the board -------------------------------------------------------------------------------------------------------------------

void DiceDemo::OnEnable() {
    ShowOnly(list_Num, -1);
    goNum = Clamp(AppData::Instance().DiceStartIndex, 0, list_ChessItem.count() - 1);
    for (auto& reward : GetComponentsInChildren<DiceReward>(true)) reward->RefreshRewardNum();
    Tweens::PunchScale(transform, Vector3(0.6f, 0.6f, 0.6f), 0.2f);
    StartRoutine(PopInAll());
}
void DiceDemo::OnDisable() { AppData::Instance().DiceStartIndex = goNum; }

Routine DiceDemo::PopInAll() {
    co_await Seconds(0.2);
    for (auto& square : list_ChessItem) {
        square->PopIn();
        co_await Seconds(totalDisTime / float(list_ChessItem.count()));
    }
    Flag->PopIn();
    People->PopIn();
    const Vector3 at = list_ChessItem[goNum]->transform->localPosition();
    People->transform->localPosition({at.x, People->oriPos.y, at.z});
    People->transform->localEulerAngles(list_ChessItem[goNum]->ItemDirection);
    co_await Seconds(0.1);
    if (auto dialog = Dialog()) dialog->SetPlayBool();
}

Routine DiceDemo::Colours() {
    for (auto& square : list_ChessItem) {
        square->Colour(1, 0.5f);
        co_await Seconds(0.03);
    }
}

void DiceDemo::PlayDice() {
    Report("36", "掷骰子次数总和");
    ++AppData::Instance().takeDice;
    tempGoNum = Random::Range(1, 7);
    StartRoutine(Roll());
}

Routine DiceDemo::Roll() {
    Tweens::ScaleTo(DiceGo, 1, 0.1f);
    PlaySound(SoundId::DiceThrow);
    ani->Play("DiceRotate");
    while (ani->IsPlaying("DiceRotate")) co_await NextFrame();
    ShowOnly(list_Num, tempGoNum - 1);
    const auto number = list_Num[tempGoNum - 1]->transform;
    number->localScale({});
    Tweens::LocalRotateTo(number, {0, 495, 0}, 0.5f, TurnMode::FullTurns).SetEase(Ease::InOutQuint);
    Tweens::ScaleTo(number, 1, 0.5f);
    const auto light = Dialog()->numLightWava;
    co_await Seconds(0.3);
    light->SetActive(true);
    co_await Seconds(0.54);
    light->SetActive(false);
    co_await Seconds(0.16);
    Tweens::ScaleTo(number, 0, 0.1f);
    Tweens::ScaleTo(DiceGo, 0, 0.1f);
    co_await Seconds(0.1);
    StartRoutine(PeopleGo());
}

Routine DiceDemo::PeopleGo() {
    for (int step = 1; step <= tempGoNum; ++step) {
        list_ChessItem[goNum]->Rise();
        goNum = (goNum + 1) % list_ChessItem.count();
        Hop(step == tempGoNum);
        co_await Seconds(0.25);
    }
}

void DiceDemo::Hop(bool last) {
    const auto square = list_ChessItem[goNum];
    const Vector3 to = {square->oriPos.x, People->oriPos.y, square->oriPos.z};
    Tweens::LocalJumpTo(People->transform, to, last ? 1 : 0.7f, 1, last ? 0.25f : 0.2f).OnComplete([self = Ref(this), square, last] {
        self->People->transform->localEulerAngles(square->ItemDirection);
        square->DiceItemDown(last);
    });
}

// ---- the dialog ------------------------------------------------------------------------------------------------------------------

void DiceDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    isPlaying = isCanPlay = false;
    SetToggleState(false);
    go_DiceDemo->SetActive(false);
    go_DiceDemo->SetActive(true);
    RefreshProgress(0);
    RefreshDiceNum(0);
    chests.Label();
    chests.Fresh(AppData::Instance().NowProgressNum);
    IsNeedBuyDice(false);
    PlayBtn->interactable(true);
}
void DiceDlg::OnHide() {
    go_DiceDemo->SetActive(false);
    BaseDlg::OnHide();
}

void DiceDlg::OnDicePlayBtn() {
    isPlaying = true;
    if (!isCanPlay) return;
    if (AppData::Instance().DiceNum <= 0) return SetToggleState(false);
    RefreshDiceNum(-1);
    playBtnLightWave->SetActive(true);
    isCanPlay = false;
    DiceDemo::instance->PlayDice();
}

void DiceDlg::RefreshProgress(int laps) {
    auto& data = AppData::Instance();
    const auto board = DiceDemo::instance;
    if (laps && isPlaying) {
        board->StartRoutine(board->Colours());
        board->go_Caidai->Play();
        data.NowProgressNum += laps;
        const int now = data.NowProgressNum;
        if (now == 5 || now == 10 || now == data.TotalProgressNum) {
            PlayBtn->interactable(false);
            SetToggleState(false);
            chests.Open(*this, now, data.TotalProgressNum, [self = Ref(this)] {
                self->PlayBtn->interactable(true);
                self->chests.Fresh(AppData::Instance().NowProgressNum);
                self->chests.Label();
                SDKControl::Instance->ShowAd(AdType::INTERSTITIAL, "interstitial_4");
                Report("35", "获得额外奖励次数");
            });
        }
        if (now >= data.TotalProgressNum) {
            data.NowProgressNum = 0;
            ++data.MultiplyNum;
            for (auto& reward : board->GetComponentsInChildren<DiceReward>(true)) reward->RefreshRewardNum();
        }
    }
    image_Progress->fillAmount(float(data.NowProgressNum) / float(data.TotalProgressNum));
    text_ProgressNum->text(Format("{}/{}次", data.NowProgressNum, data.TotalProgressNum));
}

void DiceDlg::RefreshDiceNum(int delta) {
    const std::string left = std::to_string(AppData::Instance().DiceNum += delta);
    text_DiceNum->text(left);
    text_DiceInfo->text(left);
}

void DiceDlg::SetPlayBool() {
    isCanPlay = true;
    playBtnLightWave->SetActive(false);
    if (AppData::Instance().DiceNum < 1 && isPlaying) IsNeedBuyDice(true);
    if (isDiceAutoPlay) OnDicePlayBtn();
}

void DiceDlg::IsNeedBuyDice(bool animate) {
    const bool none = AppData::Instance().DiceNum < 1;
    PlayBtn->object->SetActive(!none);
    autoToggle->object->SetActive(!none);
    buyDiceBtn->SetActive(none);
    if (auto shown = (none ? buyDiceBtn : PlayBtn->object)->GetComponent<Animation>(); animate && shown) shown->Play();
}

void DiceDlg::SetToggleState(bool on) {
    isDiceAutoPlay = on;
    autoToggle->SetWithoutNotify(on);
}
void DiceDlg::SetPlayBtnLightWave(int state) {
    if (state == 0 || state == 1) playBtnLightWave->SetActive(state == 1);
}

void DiceDlg::FlyDice(int count) {
    AppData::Instance().DiceNum += count;
    UIAnimPool::instance->Create2DItem(int(RewardKind::Dice), buyDiceBtn->transform->position(), text_DiceNum->object, transform, count,
                                       count, [self = Ref(this)] { self->RefreshDiceNum(0); });
    IsNeedBuyDice(true);
}

void DiceDlg::OnBtnListener(Ref<SceneObject> button) {
    constexpr int Price = 200;
    auto& data = AppData::Instance();
    const std::string& name = button->name();
    if (name == "AutoToggle") {
        Report("37", "自动滚动按键点击次数");
        isDiceAutoPlay = autoToggle->isOn();
        if (isDiceAutoPlay) OnDicePlayBtn();
    } else if (name == "BackBtn" && isCanPlay) UIManager::instance->HideDlg<DiceDlg>();
    else if (name == "PlayBtn") OnDicePlayBtn();
    else if (name == "AdBuy")
        Ask("video_2", [self = Ref(this)](bool watched) {
            if (watched) {
                Report("34", "免费掷骰子次数");
                return self->FlyDice(3);
            }
            LogOrdinaryError("广告播放失败!");
            UIManager::instance->HideDlg<DiceDlg>();
        });
    else if (name == "DiaBuy") {
        if (data.diamonds < Price) return Tip("钻石数量不足哦!");
        data.diamonds -= Price;
        RefreshTop();
        FlyDice(8);
    }
}

}
