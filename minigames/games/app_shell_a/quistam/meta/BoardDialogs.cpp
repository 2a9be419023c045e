#include "minigames/games/app_shell_a/quistam/meta/BoardDialogs.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"
#include "minigames/kits/shell_a/EventManager.h"

DESCRIBE(QuistamEnter::MergeDlg, shella::BaseDlg) {
    FIELDS(plane1, plane2, planeMsg, hide, hideBg, rawImage, dizuo, particle1, particle2, namePlane, fireUp, speed, profit)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnBtnLisitener, Close)
}
DESCRIBE(QuistamEnter::SelectedTankeInfo) { FIELDS(nowBloodVolume, nowTankeHurt, nowShootingSpeed, nowShootingDistance) }
DESCRIBE(QuistamEnter::Attribute, engine::Component) {
    FIELDS(bg, infoObj, teachBG1, gunImg, gunName, rongliangNum, fanweiNum, lianfaNum, diamNumText, rongliangFill, fanweiNumFill)
    FIELDS(lianfaNumFill, anim, obj, startPosition, v1, v2, closeBtn, doubleBtn)
    STATE(time1, diamNum2, go, addBool)
    STATICS(instance)
    METHODS(Info, AttributeRefresh, CloseClick, DoubleBtnClick, AddDiam, Hide)
}
DESCRIBE(QuistamEnter::OfflineDlg, shella::BaseDlg) {
    FIELDS(offlineCoin, needDiamonds)
    STATE(tempCoin)
    METHODS(OfflineCoin, OnBtnListener)
}
DESCRIBE(QuistamEnter::UpgradeDlg, shella::BaseDlg) {
    FIELDS(level, coin, diamonds, parking, coinRow, tip)
    STATE(haveDia)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::AirdropDlg, shella::BaseDlg) { METHODS(OnBtnListener) }
DESCRIBE(QuistamEnter::AdSpeedDlg, shella::BaseDlg) { METHODS(OnBtnListener) }

namespace QuistamEnter {

// ---- a new gun -------------------------------------------------------------------------------------------------------------------

void MergeDlg::OnShow(Value obj) {
    constexpr float Apart = 260;
    const int level = int(obj.number());
    BaseDlg::OnShow(obj);
    for (auto& half : {plane1, plane2}) {
        half->sprite(GunPicture(level));
        half->object->SetActive(true);
    }
    plane1->transform->localPosition({-Apart, 0, 0});
    plane2->transform->localPosition({Apart, 0, 0});
    for (auto& later : {planeMsg, hide, hideBg, rawImage, dizuo}) later->SetActive(false);
    hide->GetComponentInChildren<Text>(true)->color(Color(0.5f, 0.5f, 0.5f));
    speed->transform->parent()->localPosition({800, -139, 0});
    profit->transform->parent()->localPosition({800, -217, 0});
    StartRoutine(Reveal(level));
}

Routine MergeDlg::Reveal(int level) {
    auto& data = AppData::Instance();
    co_await NextFrame();
    PlaySound(SoundId::UnLockTank);
    particle1->Play();
    co_await Seconds(0.5);
    for (auto& half : {plane1, plane2}) Tweens::LocalMoveX(half->transform, 0, 0.4f).OnComplete([half] { half->object->SetActive(false); });
    co_await Seconds(0.6);
    particle2->object->SetActive(true);
    particle2->Play();
    co_await NextFrame();

    const auto& gun = ConfigManager::instance->Gun(level + 1);
    data.curTank = level + 1;
    MainLayer::instance->CheckLv();
    namePlane->text(gun.name);
    fireUp->text(Format("火力提升：+{}%", float(data.curMaxTankLevel - 1) * 0.5f));
    speed->value(float(gun.id) / 50);
    profit->value(float(gun.id) / 30);
    ShowGunInHand();
    rawImage->SetActive(true);
    co_await Seconds(1.2);

    planeMsg->SetActive(true);
    Tweens::LocalMoveX(speed->transform->parent(), 0, 0.15f);
    Tweens::LocalMoveX(profit->transform->parent(), 0, 0.25f);
    hideBg->SetActive(true);
    particle2->object->SetActive(false);
    Attribute::instance->Info(level + 1, false);
}

void MergeDlg::OnBtnLisitener(Ref<SceneObject> btn) {
    if (btn->name() != "HideBtn" && btn->name() != "DoubleBtn") return;
    PlaySound(SoundId::UIBtn);
    ShowGunInHand();
    if (btn->name() == "HideBtn") Close();
    else UIManager::instance->HideDlg<MergeDlg>();
}

void MergeDlg::Close() {
    Attribute::instance->Hide();
    UIManager::instance->HideDlg<MergeDlg>();
}

void MergeDlg::OnHide() {
    BaseDlg::OnHide();
    ReachLevel();
    MainLayer::instance->OnRefresh();
    if (!AppData::Instance().Knows(GuideId::StartBtn)) copyOfQuistam.events->TriggerEvent(EventKey::GuideStartBtn);
}

// ---- its numbers -----------------------------------------------------------------------------------------------------------------

void Attribute::Info(int, bool animBol) {
    const auto& data = AppData::Instance();
    const auto& gun = ConfigManager::instance->Gun(data.curTank);
    for (auto& bar : {rongliangFill, fanweiNumFill, lianfaNumFill}) bar->fillAmount(0);
    gunImg->sprite(GunPicture(data.curTank));
    gunName->text(Format("{} LV.{}", gun.name, data.curTank));
    diamNum2 = int(std::pow(float(data.curTank), 1.2f));
    diamNumText->text(std::to_string(diamNum2));
    time1 = 0;
    go = true;
    addBool = false;
    closeBtn->object->SetActive(false);
    closeBtn->interactable(true);
    doubleBtn->interactable(true);
    obj->localPosition(animBol ? v2 : v1);
    if (teachBG1) teachBG1->SetActive(!data.attributeTeach);
    bg->SetActive(true);
    infoObj->SetActive(true);
    rongliangNum->text(std::to_string(gun.rongliang));
    fanweiNum->text(std::to_string(std::max(gun.fanwei, 1)));
    lianfaNum->text(std::to_string(std::min(gun.danshu, 4)));
    UIManager::instance->When(anim, "AttributeIn", [self = Ref(this)] { self->addBool = true; });
}

void Attribute::Update() {
    constexpr int ClosesAfter = 120;  // frames
    if (go && ++time1 >= ClosesAfter) {
        closeBtn->object->SetActive(true);
        go = false;
        time1 = 0;
    }
    if (!addBool) return;
    const auto& gun = ConfigManager::instance->Gun(AppData::Instance().curTank);
    const float step = 2 * Time::frameTime();
    const std::pair<Ref<Image>, float> bars[] = {
        {rongliangFill, float(gun.rongliang) / 30}, {fanweiNumFill, float(gun.fanwei) / 10}, {lianfaNumFill, float(gun.danshu) / 30}};
    for (auto& [bar, goal] : bars) bar->fillAmount(Lerp(bar->fillAmount(), goal, step));
}

void Attribute::Hide() {
    bg->SetActive(false);
    infoObj->SetActive(false);
    addBool = false;
}

void Attribute::AddDiam(int num) {
    if (!MergeDlg::instance) return;
    closeBtn->interactable(false);
    doubleBtn->interactable(false);
    FlyTo(TopDlg::instance->diamondsImg, RewardKind::Diamond, 10, num, startPosition->position());
    StartRoutine(Leave(2));
}

void Attribute::DoubleBtnClick() {
    Ask("------", [self = Ref(this)](bool watched) {
        if (watched) self->AddDiam(2 * self->diamNum2);
        else self->StartRoutine(self->Leave(0));
    });
}

Routine Attribute::Leave(float after) {
    if (after > 0) co_await Seconds(after);
    anim->Play("AttributeOut");
    while (anim->IsPlaying("AttributeOut")) co_await NextFrame();
    ShowGunInHand();
    AppData::Instance().attributeTeach = true;
    MergeDlg::instance->Close();
}

// ---- offers ----------------------------------------------------------------------------------------------------------------------

// An empty board still pays what it earned last.
double OfflineDlg::OfflineCoin() {
    auto& data = AppData::Instance();
    if (std::ranges::any_of(data.airIds, [](int gun) { return gun > 0; })) data.averageProfit = BoardIncome();
    return tempCoin = AwayIncome();
}

void OfflineDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    const auto& data = AppData::Instance();
    tempCoin = obj.text() == "1" ? double(data.averageProfit) * double(data.switchTime) : OfflineCoin();
    offlineCoin->text(Short(tempCoin));
}

void OfflineDlg::OnBtnListener(Ref<SceneObject> btn) {
    auto& data = AppData::Instance();
    auto& ui = *UIManager::instance;
    const auto collect = [&](double coins) {
        MainLayer::instance->CoinCollect(coins);
        ui.HideDlg<OfflineDlg>();
    };
    if (btn->name() == "HideBtn") collect(tempCoin);
    else if (btn->name() == "OfflineBtn") {
        if (data.diamonds >= needDiamonds) {
            data.diamonds -= needDiamonds;
            collect(2 * tempCoin);
        } else {
            LogOrdinaryError("钻石不足...");
            ui.ShowDlg<GetDiamDlg>();
        }
    } else if (btn->name() == "AdOfflineBtn")
        Ask("----", [coins = tempCoin](bool watched) {
            if (watched) MainLayer::instance->CoinCollect(2 * coins);
            else LogOrdinaryError("失败....");
            UIManager::instance->HideDlg<OfflineDlg>();
        });
    else PlaySound(SoundId::UIBtn);
}

static double LevelCoins(int player) { return double(std::pow(3.3f, float(player - 10)) * 400000); }

void UpgradeDlg::OnShow(Value obj) {
    constexpr int LastSlot = 9;
    auto& data = AppData::Instance();
    const bool slot = data.playerLevel <= LastSlot;
    haveDia = std::ceil(float(data.playerLevel) * 0.25f + 3);
    BaseDlg::OnShow(obj);
    if (auto grid = AirportManager::Instance; slot && grid) {
        data.airIds.Add(shella::MergeSlot::Empty);
        auto box = grid->GetAirport(data.airIds.count() - 1);
        box->object->SetActive(true);
        box->SetId(shella::MergeSlot::Empty);
        grid->Lay();
    }
    if (App::instance->longScreen == 0) tip->transform->localPosition({0, 437, 0});
    parking->SetActive(slot);
    coinRow->SetActive(!slot);
    level->text(std::to_string(data.playerLevel));
    coin->text("金币+" + Short(LevelCoins(data.playerLevel)));
    diamonds->text("+" + Short(haveDia));
}

void UpgradeDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    auto& data = AppData::Instance();
    if (btn->name() == "GetBtn") {
        if (data.playerLevel > 9) MainLayer::instance->CoinCollect(LevelCoins(data.playerLevel));
        MainLayer::instance->DiamondsCollect(haveDia);
    } else if (btn->name() == "AdGetBtn") {
        LogInfo("视频获得...");
        data.diamonds += double(std::ceil(haveDia * 5));
        RefreshTop();
    } else if (btn->name() != "HideBtn") return;
    UIManager::instance->HideDlg<UpgradeDlg>();
}

void AirdropDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "AdBtn")
        Ask("-----", [](bool watched) {
            if (watched) AppData::Instance().airdropCount += 8;
        });
    else if (btn->name() != "HideBtn") return;
    UIManager::instance->HideDlg<AirdropDlg>();
}

static void AddMinute() {
    auto& left = AppData::Instance().curQuickTime;
    left = std::min(left + 60, 1800.f);
    MainLayer::instance->QuickRate();
}

void AdSpeedDlg::OnBtnListener(Ref<SceneObject> btn) {
    constexpr int Price = 200;
    PlaySound(SoundId::UIBtn);
    auto& data = AppData::Instance();
    if (btn->name() == "AdSpeedBtn")
        return Ask("-----", [](bool watched) {
            if (!watched) return LogInfo("失败...");
            AddMinute();
            UIManager::instance->HideDlg<AdSpeedDlg>();
        });
    if (btn->name() == "DiaSpeedBtn") {
        if (data.diamonds >= Price) {
            data.diamonds -= Price;
            AddMinute();
            RefreshTop();
        } else UIManager::instance->ShowDlg<GetDiamDlg>();
    } else if (btn->name() != "HideBtn") return;
    UIManager::instance->HideDlg<AdSpeedDlg>();
}

}
