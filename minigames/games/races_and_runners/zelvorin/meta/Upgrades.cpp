#include "minigames/games/races_and_runners/zelvorin/meta/Upgrades.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::PropertiesType) { VALUES(Damage, Hp, CoinMultiplier) }
DESCRIBE(ZelvorinEnter::PropertiesItem, engine::Component) {
    FIELDS(type, propertiesNum, coinNum, coinMaskGo, fullGo, upGradeHintGo, levelUpEffect, iconAni, upGradeAni)
    METHODS(Refresh, LevelUpClick, LevelUpFree, UpdateStatictis)
}
DESCRIBE(ZelvorinEnter::MoneyBar, engine::Component) {
    FIELDS(goldText, keyText, powText)
    METHODS(Refresh)
}
DESCRIBE(ZelvorinEnter::FreeGoldShow, engine::Component) {
    FIELDS(_fillImage, _circleFillImage, _curGoldNumText, countTime, earningEffectGo)
    STATICS(Instance)
    METHODS(RefreshEarningState, GetAwardRefresh, Btn_OnOffLineEarningTipClick, PlayEarningAnimation)
}
DESCRIBE(ZelvorinEnter::OffLineEarningDlg, ZelvorinEnter::Dlg) {
    FIELDS(goldText)
    STATE(awardGold)
    METHODS(Btn_OnNormalAwardClick, Btn_OnVedioAwardClick, CallBack, GetAward, Btn_OnCloseClick)
}
DESCRIBE(ZelvorinEnter::PowNumDlg, ZelvorinEnter::Dlg) { METHODS(GetPowByWatchVideo, CallBack, Btn_OnExitClick) }
DESCRIBE(ZelvorinEnter::SupplyDlg, ZelvorinEnter::Dlg) {
    FIELDS(goldNumberText)
    STATE(goldNumber)
    METHODS(Btn_OnGetClick, CallBack, Btn_OnExitClick)
}

namespace ZelvorinEnter {

static void GoldFlies() {
    if (UIAnimPool::Instance) UIAnimPool::Instance->CreateGoldEffect();
}

// ---- the upgrades ----------------------------------------------------------------------------------------------------------------------

void PropertiesItem::OnEnable() {
    Show(levelUpEffect, false);
    Refresh();
    CurrencyMgr::Instance().OnRefreshCurrencyAction.Add({this, &PropertiesItem::Refresh});
}
void PropertiesItem::OnDisable() { CurrencyMgr::Instance().OnRefreshCurrencyAction.Remove({this, &PropertiesItem::Refresh}); }

void PropertiesItem::Refresh() {
    auto& player = PlayerDataMgr::Instance();
    std::string worth;
    switch (type) {
    case PropertiesType::Damage:
        worth = player.GetCurDamagePercent();
        price = player.GetLevelUpDamageNeedCoin();
        isFull = player.IsFullDamageCheck();
        break;
    case PropertiesType::Hp:
        worth = player.GetCurHpMessage();
        price = player.GetLevelUpHpNeedCoin();
        isFull = player.IsFullHpCheck();
        break;
    case PropertiesType::CoinMultiplier:
        worth = player.GetMultiplierPercent();
        price = player.GetLevelUpCoinMultiplierNeedCoin();
        isFull = player.IsFullCoinMultiplierCheck();
        break;
    }
    propertiesNum->text(worth);
    coinNum->text(Common::ConvertIntToString(price));
    const bool poor = CurrencyMgr::Instance().GetGold() < price;
    Show(coinMaskGo, poor);
    if (iconAni && (poor || isFull)) {
        iconAni->Stop();
        if (auto clip = iconAni->Clip("Upgrade_Animation_Fire").clip) clip->Sample(iconAni->object, 0);  // or it would stay tilted
    } else if (iconAni && !iconAni->IsPlaying("Upgrade_Animation_Fire")) iconAni->CrossFade("Upgrade_Animation_Fire", 0.1f);
    Show(fullGo, isFull);
    coinNum->transform->parent()->object->SetActive(!isFull);
    Show(upGradeHintGo, !poor && !isFull);
}

void PropertiesItem::LevelUpClick() {
    GuideMgr::Instance().OnCloseGuideDlgAction();
    if (isFull) return;
    if (!ExpendMgr::Instance().Buy(CurrencyType::Gold, price)) return UIMgr::Instance->ShowDlg(UIDlgId::SupplyDlg);
    LevelUp();
}
void PropertiesItem::LevelUpFree() {
    if (isFull) return;
    LevelUp();
    Show(levelUpEffect, true);
}

void PropertiesItem::LevelUp() {
    auto& player = PlayerDataMgr::Instance();
    Play(SoundType::Button);
    switch (type) {
    case PropertiesType::Damage: {
        player.LevelUpDamageLevel();
        const int gun = player.GetDamageGrowthInfo(player.curDamageLevel).gunId;
        const bool another = gun != player.GetDamageGrowthInfo(player.curDamageLevel - 1).gunId;
        if (another) SkinMgr::Instance().AddSkin(gun, SkinType::Gun);
        PlayerController::Instance->CreateUpGradeEffect(another);
        break;
    }
    case PropertiesType::Hp:
        player.LevelUpHealthLevel();
        PlayerController::Instance->CreateUpGradeEffect(false);
        break;
    case PropertiesType::CoinMultiplier:
        player.LevelUpCoinMultiplier();
        if (FreeGoldShow::Instance) FreeGoldShow::Instance->PlayEarningAnimation();
        break;
    }
    TaskMgr::Instance().UpdateTask(TaskMgr::Upgrade, 1);
    if (upGradeAni) {
        upGradeAni->CrossFade("up_grade_icon_ani", 0.1f);
        upGradeAni->CrossFadeQueued("up_grade_icon_ani_idle");
    }
    Refresh();
    UpdateStatictis();
}

void PropertiesItem::UpdateStatictis() {
    constexpr const char* Events[] = {"火力升级", "血量升级", "日常收益升级"};
    SDKControl::DoStatistics("005_火力血量收益升级", Events[int(type)]);
}

void MoneyBar::OnEnable() {
    Refresh();
    CurrencyMgr::Instance().OnRefreshCurrencyAction.Add({this, &MoneyBar::Refresh});
}
void MoneyBar::OnDisable() { CurrencyMgr::Instance().OnRefreshCurrencyAction.Remove({this, &MoneyBar::Refresh}); }
void MoneyBar::Refresh() {
    if (goldText) goldText->text(Common::ConvertIntToString(CurrencyMgr::Instance().GetGold()));
    if (keyText) keyText->text(Format("{}/{}", CurrencyMgr::Instance().GetKey(), CurrencyMgr::MostKeys));
}
void MoneyBar::Update() {
    const int pow = PowMgr::Instance().curPow();
    if (powText && std::exchange(shownPow, pow) != pow) powText->text(Format("{}/{}", pow, PowMgr::AllPow));
}

// ---- idle gold -------------------------------------------------------------------------------------------------------------------------

void FreeGoldShow::OnEnable() {
    RefreshEarningState();
    if (_circleFillImage) _circleFillImage->fillAmount(curTime / countTime);
}
void FreeGoldShow::Update() {
    if (isFull) return;
    if ((curTime += Time::frameTime()) >= countTime) {
        curTime -= countTime;
        RefreshEarningState();
    }
    if (_circleFillImage) _circleFillImage->fillAmount(curTime / countTime);
}

void FreeGoldShow::RefreshEarningState() {
    const double span = SecondsSince(GameNodeMgr::Instance().OffLineTime());
    isFull = span > DayTotalTime;
    _dayCurTime = std::clamp(span, 0., double(DayTotalTime));
    _curGoldNum = _dayCurTime / 3600 * PlayerDataMgr::Instance().GetMultiplierByLevel();
    _curGoldNumText->text(Common::ConvertIntToString(int(_curGoldNum)));
    if (_fillImage) _fillImage->fillAmount(float(_dayCurTime / DayTotalTime));
}
void FreeGoldShow::GetAwardRefresh() {
    RefreshEarningState();
    isFull = false;
}

void FreeGoldShow::Btn_OnOffLineEarningTipClick() {
    if (_dayCurTime < 1) ShowHint("当前金币数量不足!");
    else UIMgr::Instance->ShowDlg(UIDlgId::OffLineEarningDlg, Factory::Create(int(_curGoldNum)));
}
void FreeGoldShow::PlayEarningAnimation() { Show(earningEffectGo, true); }

void OffLineEarningDlg::OnEnable() {
    Dlg::OnEnable();
    SDKControl::DoStatistics("009_日常收益双倍", "日常收益双倍出现");
}
void OffLineEarningDlg::OnParam(const Params& p) {
    awardGold = p.GetInt();
    goldText->text(Common::ConvertIntToString(awardGold));
}
void OffLineEarningDlg::Btn_OnVedioAwardClick() {
    SDKControl::ShowAd(AdType::VIDEO, "21", {this, &OffLineEarningDlg::CallBack});
    SDKControl::DoStatistics("009_日常收益双倍", "日常收益双倍点击");
}
void OffLineEarningDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (isSuccess) GetAward(2);
}
// Once: the dialog takes a moment to close.
void OffLineEarningDlg::GetAward(int multip) {
    const int gold = std::exchange(awardGold, 0);
    if (!gold) return Close();
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, multip * gold);
    GoldFlies();
    GameNodeMgr::Instance().OffLineTime(Date::Now());
    if (FreeGoldShow::Instance) FreeGoldShow::Instance->GetAwardRefresh();
    Close();
}

// ---- for an advert ---------------------------------------------------------------------------------------------------------------------

void PowNumDlg::OnEnable() {
    Dlg::OnEnable();
    SDKControl::DoStatistics("010_体力弹窗", "体力弹窗出现");
}
void PowNumDlg::GetPowByWatchVideo() {
    SDKControl::ShowAd(AdType::VIDEO, "23", {this, &PowNumDlg::CallBack});
    SDKControl::DoStatistics("010_体力弹窗", "体力弹窗点击");
}
void PowNumDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    TaskMgr::Instance().UpdateTask(TaskMgr::WatchVideos, 1);
    if (UIAnimPool::Instance) UIAnimPool::Instance->CreatePowNumEffect();
    PowMgr::Instance().AddPow(15, true);
    object->SetActive(false);
}

int SupplyDlg::Offer(int heightestLevel, int rank) {
    const int n = heightestLevel * 20 + rank - 20;
    return n < 6 ? 150 : n <= 34 ? int(150 * std::pow(1.2f, float(n - 6))) : 3000 * n - 65000;
}
void SupplyDlg::OnEnable() {
    Dlg::OnEnable();
    goldNumber = Offer(GameMgr::Instance().HeightestLevel(), GameMgr::Instance().CurRank());
    goldNumberText->text(Common::ConvertIntToString(goldNumber));
}
void SupplyDlg::Btn_OnGetClick() { SDKControl::ShowAd(AdType::VIDEO, "22", {this, &SupplyDlg::CallBack}); }
void SupplyDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, goldNumber);
    GoldFlies();
    Close();
}

}
