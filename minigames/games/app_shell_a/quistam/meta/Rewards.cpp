#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/DiceBoard.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Wheel.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(QuistamEnter::RewardKind) { VALUES(Diamond, Coin, ReliveCoin, Dice, Hammer, Key) }
DESCRIBE(QuistamEnter::UIAnimItem, engine::Component) { FIELDS(index, end, time1, anim, v3, reduceValue) }
DESCRIBE(QuistamEnter::UIAnimPool, engine::Component) {
    FIELDS(uiAnimItemPrefab)
    STATIC_ALIAS(_instance, instance)
    METHODS(Create, Create2DItem, Create2, Initialize, RestoreAll, StartRestore, StartCreate)
}
DESCRIBE(QuistamEnter::TurntTipInfo) { FIELDS(bG_Guang, closeTipBtn, imgList, anim1, anim2, tipText) }
DESCRIBE(QuistamEnter::RewardTip, shella::BaseDlg) {
    FIELDS(turntTipInfo, infoObj, startPosition)
    STATE(showIndex, zuanshi, coin, isTable)
    STATIC_ALIAS(Instance, instance)
    METHODS(Show, CloseBtn)
}
DESCRIBE(QuistamEnter::RewardType) { VALUES(Dice, Hammer, Key) }
DESCRIBE(QuistamEnter::RewardItem) { FIELDS(sprite_TypeImage, string_Tital, int_AddNum, type) }
DESCRIBE(QuistamEnter::GetRewardDlg, shella::BaseDlg) {
    FIELDS(list_RewardItem, image_ItemType, text_Tital, text_AddNum)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::GetCoinDlg, shella::BaseDlg) {
    FIELDS(rewardBtn)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::GetDiamDlg, shella::BaseDlg) {
    FIELDS(no)
    METHODS(BtnClick)
}
DESCRIBE(QuistamEnter::GotDlg, shella::BaseDlg) {
    FIELDS(Name)
    STATE(isMain)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::GetGunDlg, QuistamEnter::GotDlg) { STATIC_ALIAS(Instance, instance) }
DESCRIBE(QuistamEnter::GetSkinDlg, QuistamEnter::GotDlg) { STATIC_ALIAS(Instance, instance) }
DESCRIBE(QuistamEnter::LoginInfo, engine::Component) {
    FIELDS(day, rewardNum, rewardImage, current, got)
    STATE(index, diaNum)
}
DESCRIBE(QuistamEnter::LoginDlg, shella::BaseDlg) {
    FIELDS(parent, DoubleBtn, GetBtn, stars)
    STATE(infos)
    METHODS(Refresh, Get, DoubleGet, OnBtnListener)
}
DESCRIBE(QuistamEnter::DaliyDlg, shella::BaseDlg) {
    FIELDS(num, no)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::MaskInfo, engine::Component) {
    FIELDS(maskImage, slider, maskName, maskInfo, reward, show, dia, coin, IsGot, Not, GetBtn)
    STATE(index)
}
DESCRIBE(QuistamEnter::MaskDlg, shella::BaseDlg) {
    FIELDS(_time, anim, _maskInfo, parent)
    STATE(maskInfos)
    METHODS(Create, Refresh, OnBtnListener)
}

namespace QuistamEnter {

// ---- flights ---------------------------------------------------------------------------------------------------------------------

// Shares of a whole amount add up to a whole one.
static void Add(double& purse, double share) {
    purse += share;
    if (const double whole = std::round(purse); std::abs(purse - whole) < 0.001) purse = whole;
}

void UIAnimPool::Fly(int id, Vector3 from, Ref<SceneObject> to, Ref<Transform> parent, int count, double each, float ring,
                     Callback<void(int)> arrived) {
    for (int i = 0; i < count; ++i) {
        auto icon = Instantiate(uiAnimItemPrefab[id], parent);
        icon->transform->position(from);
        icon->transform->localScale({0.3f, 0.3f, 1});
        icon->SetActive(true);
        const auto pay = [id, each] {
            auto& data = AppData::Instance();
            if (id == int(RewardKind::Coin)) Add(data.coinCount, each);
            if (id == int(RewardKind::Diamond)) Add(data.diamonds, each);
        };
        flight_.Send(icon->transform, i, count, to->transform, {.ring = ring}, pay, [=] {
            arrived(i);
            Destroy(icon);
            const auto wheel = Turntable::Instance;
            const auto bar = TopDlg::instance;
            if (i == count - 1 && wheel && wheel->object->active() && !wheel->isTwo && bar) bar->Hide();
        });
    }
}

void UIAnimPool::Create(int id, Vector3 startPos, Ref<SceneObject> endPos, int count, double coin, Callback<void()> ac,
                        Callback<void()> callback, bool addreliveCoin) {
    const double each = count ? coin / count : 0;
    const auto left = std::make_shared<int>(count);
    Fly(id, startPos, endPos, transform, count, each, addreliveCoin ? Random::Range(0.5f, 1.2f) : 0.2f, [=](int) {
        if (id == int(RewardKind::ReliveCoin) && addreliveCoin) {
            AppData::Instance().reliveCoin += each;
            LogInfo("添加...");
        }
        if (id != int(RewardKind::Key)) PlaySound(SoundId::Coin);
        Callback(ac).Try();
        if (--*left) return;
        LogInfo("结束...");
        Callback(callback).Try();
    });
}

void UIAnimPool::Create2DItem(int id, Vector3 startPos, Ref<SceneObject> endPos, Ref<Transform> parentTran, int countNum, double coinNum,
                              Callback<void()> callback) {
    Fly(id, startPos, endPos, parentTran, countNum, countNum ? coinNum / countNum : 0, Random::Range(0.5f, 1.2f),
        [=](int) { Callback(callback).Try(); });
}

void UIAnimPool::Create2(int id, Vector3 startPos, Vector3, bool) {
    constexpr float Stays = 2;
    auto icon = Instantiate(uiAnimItemPrefab[id], transform);
    icon->transform->localPosition(startPos);
    icon->SetActive(true);
    if (id > int(RewardKind::ReliveCoin)) Destroy(icon, Stays);
}

void UIAnimPool::RestoreAll() {
    for (auto& icon : List(transform->children())) Destroy(icon->object);
}

void FlyTo(Ref<SceneObject> counter, RewardKind kind, int count, double total, std::optional<Vector3> from, Callback<void()> then) {
    auto& ui = *UIManager::instance;
    const bool wide = from.has_value();
    UIAnimPool::instance->Create(int(kind), from.value_or(ui.transform->position()), counter, count, total, RefreshTop, then, wide);
}

// ---- the pop-up ------------------------------------------------------------------------------------------------------------------

void RewardTip::OnEnable() {
    infoObj->SetActive(false);
    PlaySound(SoundId::Reward);
}
void RewardTip::Update() {
    if (infoObj->active()) turntTipInfo.bG_Guang->transform->Rotate({0, 0, -1});
}

void RewardTip::Show(int kind, const std::string& text, int, double diamonds, double coins, bool follows, Callback<void()> ac) {
    auto& parts = turntTipInfo;
    showIndex = kind;
    zuanshi = diamonds;
    coin = coins;
    isTable = follows;
    _ac = ac;
    const bool notice = kind == 2 || kind == 3;
    parts.bG_Guang->SetActive(!notice);
    parts.tipText->object->SetActive(!notice);
    parts.tipText->text(text);
    parts.closeTipBtn->SetActive(!notice);
    infoObj->SetActive(true);
    UIManager::instance->UICaiDai();
    ShowOnly(parts.imgList, kind);
    if (notice)
        UIManager::instance->When(kind == 2 ? parts.anim1 : parts.anim2, "SkillTipDlg2", [body = infoObj] { body->SetActive(false); });
}

void RewardTip::CloseBtn() {
    constexpr double HourlyShare = 600;
    infoObj->SetActive(false);
    const auto diamonds = [](double amount, std::optional<Vector3> from = {}) {
        FlyTo(TopDlg::instance->diamondsImg, RewardKind::Diamond, 10, amount, from);
    };
    if (showIndex == 0) MainLayer::instance->CoinCollect(coin);
    else if (showIndex == 4) MainLayer::instance->CoinCollect(HourlyShare * double(AppData::Instance().averageProfit));
    else if (showIndex == 5) diamonds(zuanshi ? zuanshi : 100);
    else if (showIndex > 5) diamonds(50, startPosition);
    if (isTable) std::exchange(_ac, nullptr).Try();
}

void Announce(int kind, const std::string& text, double diamonds, double coins, bool isTable, Callback<void()> then) {
    UIManager::instance->ShowDlg<RewardTip>();
    RewardTip::instance->Show(kind, text, 0, diamonds, coins, isTable, then);
}

// ---- single rewards --------------------------------------------------------------------------------------------------------------

void GetRewardDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    tempRewardType = RewardType(int(obj.number()));
    for (auto& item : list_RewardItem) {
        if (item.type != tempRewardType) continue;
        image_ItemType->sprite(item.sprite_TypeImage);
        text_Tital->text(item.string_Tital);
        text_AddNum->text(Format("+{}", item.int_AddNum));
        break;
    }
}
void GetRewardDlg::OnBtnListener(Ref<SceneObject> btn) {
    if (btn->name() != "AdBtn" || tempRewardType != RewardType::Dice) return;
    Ask("video_2", [](bool watched) {
        if (!watched) LogOrdinaryError("广告播放失败!");
        else if (auto dice = UIManager::instance->GetDlg<DiceDlg>()) dice->RefreshDiceNum(3);
        UIManager::instance->HideDlg<GetRewardDlg>();
    });
}

static void CollectIncome() { MainLayer::instance->CoinCollect(600 * double(AppData::Instance().averageProfit)); }

void GetCoinDlg::OnBtnListener(Ref<SceneObject> btn) {
    constexpr double Price = 100;
    auto& data = AppData::Instance();
    auto& ui = *UIManager::instance;
    if (btn->name() == "HideBtn") ui.HideDlg<GetCoinDlg>();
    else if (btn->name() == "ReceiveBtn") {
        rewardBtn->raycastTarget = false;
        if (data.diamonds < Price) return ui.ShowDlg<GetDiamDlg>();
        data.diamonds -= Price;
        CollectIncome();
        ui.HideDlg<GetCoinDlg>();
    } else if (btn->name() == "AdReceiveBtn")
        Ask("-----", [](bool watched) {
            if (watched) CollectIncome();
            UIManager::instance->HideDlg<GetCoinDlg>();
        });
}
void GetCoinDlg::OnHide() {
    BaseDlg::OnHide();
    rewardBtn->raycastTarget = true;
}

void GetDiamDlg::OnEnable() {
    if (no) no->SetActive(false);
}
void GetDiamDlg::BtnClick(Ref<SceneObject> btn) {
    if (btn->name() == "AdBtn")
        Ask("video_9", [](bool watched) {
            if (watched) {
                const auto result = ResultLayer::instance;
                const bool there = result && result->object->active();
                FlyTo(there ? result->diaText->transform->parent()->child(0)->object : TopDlg::instance->diamondsImg, RewardKind::Diamond,
                      10, 30);
                AppData::Instance().SaveData();
            }
            UIManager::instance->HideDlg<GetDiamDlg>();
        });
    else if (btn->name() == "HideBtn") object->SetActive(false);
    else if (btn->name() == "No" && no) no->SetActive(false);
}

void GotDlg::OnShow(Value obj) {
    UIManager::instance->HideDlg<shella::SpeedTipDlg>();  // of a shop, say
    Name->text(obj.text());
    BaseDlg::OnShow(obj);
}
void GotDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() != "CloseBtn") return;
    if (!isMain) return object->SetActive(false);
    if (tellsStart) LogOrdinaryError(">>>>>>>");
    AppData::Instance()._index = Player::instance->_index = 0;
    UIManager::instance->OnReset();
    ResultLayer::instance->Cover([self = Ref(this)] {
        UIManager::instance->ShowLayer<MainLayer>();
        self->object->SetActive(false);
        if (self->tellsStart) LogOrdinaryError(">>>>>>>");
    });
}

// ---- daily rewards ---------------------------------------------------------------------------------------------------------------

static bool IsGunDay(int day) { return day == 3 || day == 7 || day == 14; }

int LoginDlg::Today() const { return Clamp(AppData::Instance().loginNum, 1, std::max(infos.count(), 1)); }

void LoginDlg::OnShow(Value obj) {
    DoubleBtn->interactable(true);
    GetBtn->interactable(true);
    infos.clear();
    for (auto& card : parent->children()) infos.Add(card->GetComponent<LoginInfo>());
    Refresh();
    BaseDlg::OnShow(obj);
}

void LoginDlg::Refresh() {
    const int today = Today();
    tempTankInfo = UIManager::instance->SearchGunLock();
    for (int i = 0; i < infos.count(); ++i) {
        auto& card = *infos[i];
        card.index = i;
        card.day->text(Format("第{}天", i + 1));
        if (IsGunDay(i + 1) && tempTankInfo)
            for (auto& picture : card.rewardImage) picture->sprite(GunPicture(tempTankInfo->id));
        card.diaNum = int(ToInteger(card.rewardNum->text()).value_or(0));
        card.got->SetActive(i + 1 < today);
        card.current->SetActive(i + 1 == today);
        if (i + 1 == today)
            for (auto& star : stars) star->SetParent(card.transform);
    }
    DoubleBtn->object->SetActive(!IsGunDay(today));
}

void LoginDlg::Pay(const LoginInfo& card, int times) {
    const auto picture = card.rewardImage[0];
    const bool coins = picture->name() == "coin";
    const auto bar = TopDlg::instance;
    FlyTo(coins ? bar->coinImg : bar->diamondsImg, coins ? RewardKind::Coin : RewardKind::Diamond, 20, double(card.diaNum) * times,
          picture->transform->position());
}
void LoginDlg::Done() {
    DoubleBtn->interactable(false);
    GetBtn->interactable(false);
    AppData::Instance().isGot = true;
    UIManager::instance->HideDlg<LoginDlg>();
}

void LoginDlg::Get() {
    const int today = Today();
    const auto& card = *infos[today - 1];
    Report(std::to_string(today + 10), Format("每日签到第{}天领取", today));
    if (card.rewardNum->object->active()) Pay(card, 1);
    else if (IsGunDay(today) && tempTankInfo) UIManager::instance->GetGunMethod(0, tempTankInfo->id - 1, false);
    Done();
}

void LoginDlg::DoubleGet() {
    const int today = Today();
    const auto& card = *infos[today - 1];
    if (card.rewardNum->object->active()) Pay(card, 2);
    else
        for (int i = 0; i < 2; ++i) AirportManager::Instance->BuyPlaneGiftBox(today == 3 ? 5 : AppData::Instance().curMaxTankLevel);
    Done();
}

void LoginDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (AppData::Instance().isGot) return;  // a day pays once
    if (btn->name() == "GetBtn") Get();
    else if (btn->name() == "DoubleBtn")
        Ask("video_4", [self = Ref(this)](bool watched) {
            if (watched) self->DoubleGet();
        });
}

constexpr int DailyVideos = 5;

void DaliyDlg::OnShow(Value obj) {
    const int left = std::max(DailyVideos - AppData::Instance().daliyNum, 0);
    num->text(std::to_string(left));
    no->SetActive(!left);
    BaseDlg::OnShow(obj);
}
void DaliyDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "HideBtn") UIManager::instance->HideDlg<DaliyDlg>();
    else if (btn->name() == "AdBtn" && AppData::Instance().daliyNum < DailyVideos)
        Ask("------", [](bool watched) {
            if (!watched) return;
            FlyTo(TopDlg::instance->diamondsImg, RewardKind::Diamond, 10, 50);
            auto& screen = *MainLayer::instance;
            if (++AppData::Instance().daliyNum >= DailyVideos && screen.DaliyBtn) screen.DaliyBtn->SetActive(false);
            UIManager::instance->HideDlg<DaliyDlg>();
        });
}

// ---- tasks -----------------------------------------------------------------------------------------------------------------------

void MaskInfo::Refresh() {
    const auto& data = AppData::Instance();
    const auto& task = ConfigManager::instance->maskConfig->infos[index];
    constexpr int ThrowDice = 5;
    const bool possible = index != ThrowDice || UIManager::instance->GetDlg<DiceDlg>();
    object->SetActive(data.maskIndex.empty() ? possible : data.maskIndex.Contains(index));  // nothing fills that list
    maskName->text(task.maskName);
    maskInfo->text(task.maskInfo);
    dia->SetActive(task.diaNum != 0);
    coin->SetActive(task.diaNum == 0);
    reward->text(std::to_string(task.diaNum ? task.diaNum : task.coinNum));
    OnClick(GetBtn, {this, &MaskInfo::Claim});
    if (index >= AppData::Tasks) return;
    const int count = data.TaskCount(index), goal = TaskGoals[index];
    const bool got = data.maskGot[index], done = count >= goal;
    IsGot->SetActive(got);
    GetBtn->object->SetActive(!got && done);
    Not->SetActive(!got && !done);
    slider->fillAmount(float(count) / float(goal));
    show->text(Format("{}/{}", count, goal));
}

void MaskInfo::Claim() {
    auto& data = AppData::Instance();
    if (index >= AppData::Tasks || std::exchange(data.maskGot[index], 1)) return;
    const auto& task = ConfigManager::instance->maskConfig->infos[index];
    const auto bar = TopDlg::instance;
    FlyTo(task.diaNum ? bar->diamondsImg : bar->coinImg, task.diaNum ? RewardKind::Diamond : RewardKind::Coin, 5,
          task.diaNum ? task.diaNum : task.coinNum, reward->transform->position());
    MainLayer::instance->CheckMask();
    Refresh();
    Report(std::to_string(index + 26), Format("任务{}领取奖励", index + 1));
}

void MaskDlg::OnShow(Value obj) {
    if (maskInfos.empty()) Create();
    else Refresh();
    BaseDlg::OnShow(obj);
}

void MaskDlg::Create() {
    const auto& pictures = GameInfo::instance->maskSprites;
    for (int i = 0; i < ConfigManager::instance->maskConfig->infos.count(); ++i) {
        auto row = Instantiate(_maskInfo, parent)->GetComponent<MaskInfo>();
        row->index = i;
        if (i < pictures.count()) row->maskImage->sprite(pictures[i]);
        maskInfos.Add(row);
    }
    Refresh();
}
void MaskDlg::Refresh() {
    for (auto& row : maskInfos) row->Refresh();
}

void MaskDlg::Update() {
    const Date now = Date::Now();
    _time->text(Format("{}:{}:{}", 23 - now.hour, 59 - now.minute, 59 - now.second));
}

void MaskDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() != "HideBtn") return;
    Leave(anim, "TankShopDlg_Exit", [] {
        UIManager::instance->HideDlg<MaskDlg>();
        MainLayer::instance->OnRefresh();
        MainBotton::Home();
    });
}

}
