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
DESCRIBE(QuistamEnter::DiceGoCtr, engine::Component) {
    FIELDS(ani, diceItem, mat, DiceSprites)
    METHODS(PlayThrowAudio)
}
DESCRIBE(QuistamEnter::DiceDemo, engine::Component) {
    FIELDS(isTest, list_ChessItem, list_Num, totalDisTime, DiceGo, People, Flag, go_Caidai)
    STATE(startIndex, goNum, tempGoNum)
    STATICS(instance)
    METHODS(PlayDice)
}
DESCRIBE(QuistamEnter::DiceDlg, shella::BaseDlg) {
    FIELDS(chests, PlayBtn, go_DiceDemo, numLightWava, playBtnLightWave, buyDiceBtn, image_Progress, text_ProgressNum, text_DiceNum)
    FIELDS(text_DiceInfo, autoToggle, diceRewardTip, cure_EndDown, cure_EndJump)
    QUISTAM_CHESTS
    ALIAS(toggle_autoPlay, autoToggle)
    STATE(isDiceAutoPlay, isCanPlay, isPlaying)
    METHODS(OnBtnListener, RefreshProgress, RefreshDiceNum, IsNeedBuyDice, OnDicePlayBtn, SetToggleState, SetPlayBool, SetPlayBtnLightWave)
    METHODS(FreshGot, Reward)
    METHOD(Ref, [](engine::Ref<QuistamEnter::DiceDlg> self) { self->Ref_(); })
}
DESCRIBE(QuistamEnter::DiceAutoToggle, engine::Component) {
    FIELDS(CheckPoint, moveLength)
    STATE(onPosX, offPosX)
    METHODS(CheckPointMove)
}
DESCRIBE(QuistamEnter::DicePanel, engine::Component) { FIELDS(go_Dice) }
DESCRIBE(QuistamEnter::DicePlayBtnLightWave, engine::Component) { METHODS(SetPlayBtnLightState) }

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
        if (auto look = GetComponentInChildren<Renderer>()) {
            mat_Self = look->material();
            mat_Self->SetFloat("_Saturation", 1);
        }
}
void DiceItem::OnEnable() {
    transform->localPosition(oriPos);
    transform->localScale({});
}
void DiceItem::PopIn() { Tweens::ScaleTo(transform, oriScale, 0.1f); }
void DiceItem::Rise() { Tweens::LocalMoveTo(transform, oriPos, 0.1f); }
void DiceItem::Colour(float saturation, float seconds) {
    if (mat_Self) UIManager::instance->TweenOriToGray(mat_Self, seconds, saturation);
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
    Tweens::LocalMoveY(transform, low, 0.2f).SetEase(dialog->cure_EndDown).OnComplete([dialog] { dialog->SetPlayBool(); });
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

void DiceGoCtr::ShowFace(int number) {
    if (!mat || number > DiceSprites.count()) return;
    mat->mainTexture(DiceSprites[number - 1]);
    mat->SetTexture("_EmissionMap", DiceSprites[number - 1]);
}

// ---- the board -------------------------------------------------------------------------------------------------------------------

void DiceDemo::OnEnable() {
    auto& data = AppData::Instance();
    if (isTest) data.DiceNum = 99;
    ShowOnly(list_Num, -1);
    startIndex = goNum = Clamp(data.DiceStartIndex, 0, std::max(list_ChessItem.count() - 1, 0));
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
    const auto die = DiceGo->transform;
    DiceGo->ShowFace(tempGoNum);
    Tweens::ScaleTo(die, 1, 0.1f);
    DiceGo->ani->Play("DiceRotate");
    while (DiceGo->ani->IsPlaying("DiceRotate")) co_await NextFrame();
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
    Tweens::ScaleTo(die, 0, 0.1f);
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
    const auto hop = Tweens::LocalJumpTo(People->transform, to, last ? 1 : 0.7f, 1, last ? 0.25f : 0.2f);
    hop.OnComplete([self = Ref(this), square, last] {
        self->People->transform->localEulerAngles(square->ItemDirection);
        square->DiceItemDown(last);
    });
    if (last) hop.SetEase(Dialog()->cure_EndJump);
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
            Reward();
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

void DiceDlg::Reward() {
    const auto& data = AppData::Instance();
    const int now = data.NowProgressNum;
    const bool due = now == 5 || now == 10 || now == data.TotalProgressNum;
    chests.Open(*this, now, data.TotalProgressNum, [self = Ref(this), due] {
        self->PlayBtn->interactable(true);
        if (!due) return;
        self->FreshGot();
        self->chests.Label();
        SDKControl::Instance->ShowAd(AdType::INTERSTITIAL, "interstitial_4");
        Report("35", "获得额外奖励次数");
    });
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
    if (auto knob = autoToggle->GetComponent<DiceAutoToggle>()) knob->CheckPointMove();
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
        if (auto knob = autoToggle->GetComponent<DiceAutoToggle>()) knob->CheckPointMove();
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

// ---- small parts -----------------------------------------------------------------------------------------------------------------

float DiceAutoToggle::goal() const { return GetComponent<Toggle>()->isOn() ? onPosX : offPosX; }
void DiceAutoToggle::Awake() {
    offPosX = CheckPoint->anchoredPosition().x;
    onPosX = offPosX - moveLength;
}
void DiceAutoToggle::OnEnable() { CheckPoint->anchoredPosition({goal(), CheckPoint->anchoredPosition().y}); }
void DiceAutoToggle::CheckPointMove() { Tweens::AnchoredMoveX(CheckPoint, goal(), 0.2f); }

void DicePlayBtnLightWave::SetPlayBtnLightState(int state) { Dialog()->SetPlayBtnLightWave(state); }

}
