#include "minigames/games/races_and_runners/zelvorin/shop/BoxRoom.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::BoxDlg, ZelvorinEnter::Dlg) {
    FIELDS(goldText, awardGoldText, keyGo, keyControlGo, vedioButtonGo, homeButtonGo, skinGo, goldAwardGo, trailGo)
    STATE(mode, OnOpenBoxAction, isBoxPointDown, openBoxNumber)
    METHODS(Refresh, KeyChangeFollowOpenBox, HeightestAwardCtr, CreateModeWithLoots, Btn_OnVedioGetThreeKeyClick, CallBack)
    METHODS(Btn_OnGoBackMainWindowClick, OpenDlg)
}
DESCRIBE(ZelvorinEnter::BoxItem, engine::Component) {
    FIELDS(modeParent, goldGo, trailingIconGo, openBoxEfffect, boxGo, goldText)
    STATE(modeGo, _boxGroup, _boxDlg, goldNumber, indexId, _awardType, isHeighest, isEnter)
    METHODS(InitData, Btn_OnOpenBoxClick)
}
DESCRIBE(ZelvorinEnter::BoxGroup, engine::Component) {
    FIELDS(itemGo, _boxDlg, heightestGoldAward)
    STATE(indexId, _awardType, itemList)
    METHODS(CreateBoxItem)
}
DESCRIBE(ZelvorinEnter::SecendPanel, engine::Component) {
    FIELDS(_dlg, keyGoArray, pointGoArray, continueBtn, vedioBtn, goLootBtn, keySprite)
    METHODS(Refresh, Btn_OnOpenBoxDlgClick, Btn_OnVedioGetKeyClick)
}

namespace ZelvorinEnter {

// ---- the room --------------------------------------------------------------------------------------------------------------------------

// Coins fly to the room's own counter, as it hides the camp's.
void BoxDlg::SwapCounter() {
    if (auto bursts = UIAnimPool::Instance) std::swap(bursts->mianWindowInfo.endPositionGo, otherCounter_);
}

void BoxDlg::OnEnable() {
    otherCounter_ = goldText->transform->parent()->object;
    SwapCounter();
    isBoxPointDown = false;
    openBoxNumber = 0;
    Refresh();
    OnOpenBoxAction.Add({this, &BoxDlg::KeyChangeFollowOpenBox});
    Dlg::OnEnable();
}
void BoxDlg::OnDisable() {
    OnOpenBoxAction.Remove({this, &BoxDlg::KeyChangeFollowOpenBox});
    SwapCounter();
    Dlg::OnDisable();
}

void BoxDlg::Refresh() {
    const int keys = CurrencyMgr::Instance().GetKey();
    const bool allOpen = openBoxNumber > 8;
    for (int i = 0; i < keyGo.count(); ++i) keyGo[i]->SetActive(i < keys);
    keyControlGo->SetActive(keys >= 1 && !allOpen);
    vedioButtonGo->SetActive(keys < 1 && !allOpen);
    homeButtonGo->SetActive(keys < 1 || allOpen);  // with keys left over there must be a way out too
    goldText->text(Common::ConvertIntToString(CurrencyMgr::Instance().GetGold()));
}
void BoxDlg::KeyChangeFollowOpenBox() {
    ++openBoxNumber;
    Refresh();
}

void BoxDlg::HeightestAwardCtr(int indexId, AwardType type, int goldNumber) {
    goldAwardGo->SetActive(type == AwardType::Gold);
    skinGo->SetActive(type == AwardType::PlayMode);
    trailGo->SetActive(type == AwardType::Trailing);
    awardGoldText->text(Common::ConvertIntToString(goldNumber));
    if (type == AwardType::PlayMode) CreateModeWithLoots(indexId);
    if (type == AwardType::Trailing) trailGo->GetComponent<Image>()->sprite(TrailIcon(indexId));
}

void BoxDlg::Btn_OnVedioGetThreeKeyClick() { SDKControl::ShowAd(AdType::VIDEO, "4", {this, &BoxDlg::CallBack}); }
void BoxDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Key, 3);
    Refresh();
    LogOrdinaryError("看广告获取钥匙...........");
    Play(SoundType::Button);
}

void BoxDlg::Btn_OnGoBackMainWindowClick() {
    Play(SoundType::Button);
    if (UIAnimaPool_2::Instance) UIAnimaPool_2::Instance->CreateGoldEffect();
    ActionMgr::Instance().OnRefreshKeyImageAction();
    Close();
}

void BoxDlg::OpenDlg() {
    auto& node = GameNodeMgr::Instance();
    auto& skins = SkinMgr::Instance();
    if (!node.IsFullIntitalTime()) return;
    if (!skins.GetNotUnlockPlayMode(GetSkinType::Vedio).empty() || !skins.GetNotUnlockTrailing(GetSkinType::Vedio).empty())
        UIMgr::Instance->ShowDlg(UIDlgId::VictoryVedioDlg);
    node.OnTrialTime = Date::Now();
}

// ---- the nine boxes --------------------------------------------------------------------------------------------------------------------

// Who has won the last level still opens boxes.
int BoxGroup::GoldOfLevel() {
    const auto& stages = *Tables()->stageConfig;
    return stages.Row(std::min(GameMgr::Instance().curLevel, stages.GetCount())).nineBoxGoldNumber;
}

void BoxGroup::OnEnable() {
    heightestGoldAward = 3 * GoldOfLevel();
    CreateBoxItem();
}

void BoxGroup::CreateBoxItem() {
    for (auto& old : itemList) Destroy(old);
    itemList.clear();
    const int best = Random::Range(0, 9);
    SetAwardType(indexId);
    for (int i = 0; i < 9; ++i) {
        auto box = Instantiate(itemGo, transform);
        auto item = box->GetComponent<BoxItem>();
        item->_boxGroup = Ref(this);
        item->_boxDlg = _boxDlg;
        if (i == best) item->InitData(true, _awardType, indexId);
        else item->InitData(false, AwardType::Gold, 1);
        box->SetActive(true);
        itemList.Add(box);
    }
}

void BoxGroup::SetAwardType(int& skinIndex) {
    const auto bodies = SkinMgr::Instance().GetNotUnlockPlayMode(GetSkinType::Box),
               trails = SkinMgr::Instance().GetNotUnlockTrailing(GetSkinType::Box);
    const int r = Random::Range(0, 100);
    skinIndex = 1;
    _awardType = AwardType::Gold;
    auto prize = [&](AwardType type, const List<int>& ids) {
        _awardType = type;
        skinIndex = ids[Random::Range(0, ids.count())];
    };
    if (!bodies.empty() && !trails.empty()) {
        if (r > 70) prize(AwardType::PlayMode, bodies);
        else if (r > 20) prize(AwardType::Trailing, trails);
    } else if (r > 80 && !bodies.empty()) prize(AwardType::PlayMode, bodies);
    else if (r > 80 && !trails.empty()) prize(AwardType::Trailing, trails);
    _boxDlg->HeightestAwardCtr(skinIndex, _awardType, heightestGoldAward);
}

void BoxGroup::Update() {
    if (Input::KeyDown(Key::K)) CurrencyMgr::Instance().AddCurrency(CurrencyType::Key, 9);
}

// ---- a box -----------------------------------------------------------------------------------------------------------------------------

void BoxItem::InitData(bool isThis, AwardType awardType, int index) {
    isHeighest = isThis;
    _awardType = awardType;
    indexId = index;
    modeParent->SetActive(false);
    goldGo->SetActive(false);
    trailingIconGo->SetActive(false);
    boxGo->object->SetActive(true);
}

void BoxItem::OnEnable() { StartRoutine(Idle()); }
Routine BoxItem::Idle() {  // out of step with the others
    boxGo->Stop();
    co_await Seconds(Random::Range(0.f, 2.f));
    if (!isEnter) boxGo->Play("Idel");
}

void BoxItem::Btn_OnOpenBoxClick() {
    if (isEnter || _boxDlg->isBoxPointDown) return;
    if (!ExpendMgr::Instance().Buy(CurrencyType::Key, 1)) return ShowHint("钥匙不足");
    Play(SoundType::Button);
    isEnter = _boxDlg->isBoxPointDown = true;
    // At once: who leaves the app now has paid.
    if (_awardType == AwardType::Gold) CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, goldNumber = GoldInside());
    else SkinMgr::Instance().AddSkin(indexId, _awardType == AwardType::PlayMode ? SkinType::PlayBody : SkinType::Trailing);
    StartRoutine(Open());
}

int BoxItem::GoldInside() const {
    const float usual = float(BoxGroup::GoldOfLevel());
    return isHeighest ? _boxGroup->heightestGoldAward : int(Random::Range(0.75f * usual, 1.25f * usual));
}

Routine BoxItem::Open() {
    boxGo->Play("Open");
    co_await Seconds(boxGo->Clip("Open").length);
    Play(SoundType::OpenBox);
    if (openBoxEfffect) Instantiate(openBoxEfffect, transform)->SetActive(true);
    boxGo->object->SetActive(false);
    switch (_awardType) {
    case AwardType::Trailing:
        trailingIconGo->SetActive(true);
        trailingIconGo->GetComponent<Image>()->sprite(TrailIcon(indexId));
        GiveAward(AwardType::Trailing, indexId);
        break;
    case AwardType::PlayMode:
        modeParent->SetActive(true);
        ShowBody(modeGo, modeParent->transform, indexId);
        GiveAward(AwardType::PlayMode, indexId);
        break;
    default:
        goldText->text(Common::ConvertIntToString(goldNumber));
        goldGo->SetActive(true);
        if (isHeighest) UIMgr::Instance->ShowTip(UITipId::AwardTip, Factory::Create(AwardMessage{AwardType::Gold, goldNumber}));
        if (UIAnimPool::Instance) UIAnimPool::Instance->CreateGoldEffect();
    }
    _boxDlg->OnOpenBoxAction();
    _boxDlg->isBoxPointDown = false;
}

// ---- the keys after a run --------------------------------------------------------------------------------------------------------------

void SecendPanel::Refresh() {
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Key, 1);
    const int keys = CurrencyMgr::Instance().GetKey();
    auto pulse = [](Ref<SceneObject> o, bool on) {
        if (auto tween = o->GetComponent<TweenAnimation>()) tween->enabled(on);
    };
    for (int i = 0; i < keyGoArray.count(); ++i) {
        keyGoArray[i]->sprite(keySprite[i < keys ? 0 : 1]);
        pointGoArray[i]->SetActive(i < keys);
        pulse(keyGoArray[i]->object, i == keys - 1);
        pulse(pointGoArray[i], i == keys - 1);
    }
    continueBtn->SetActive(keys < CurrencyMgr::MostKeys);
    vedioBtn->SetActive(keys < CurrencyMgr::MostKeys);
    goLootBtn->SetActive(keys >= CurrencyMgr::MostKeys);
}
void SecendPanel::Btn_OnOpenBoxDlgClick() {
    Play(SoundType::Button);
    UIMgr::Instance->ShowDlg(UIDlgId::BoxDlg);
    object->SetActive(false);
    _dlg->Hide();
}
void SecendPanel::Btn_OnVedioGetKeyClick() {
    Play(SoundType::Button);
    LogInfo("获取一把钥匙.............");
}

}
