#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "engine/draw/screen.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/RunDlg.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/games/app_shell_a/gastrel/meta/MergeGrid.h"
#include "minigames/games/app_shell_a/gastrel/meta/SkinDlg.h"
#include "minigames/games/app_shell_a/gastrel/meta/Timers.h"
#include "minigames/games/app_shell_a/gastrel/meta/TixianDlg.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(GastrelEnter::MainLayer, shella::BaseLayer) {
    FIELDS(lLev, strGuide, soundType, vibrationType, createBtn, lCreateCount, lCreateTime, createTimePro)
    STATICS(instance)
    METHODS(OnBtnListener, SetType, ShowMerge, AddMergeCount)
}
DESCRIBE(GastrelEnter::TopMoney, engine::Component) {
    FIELDS(moneyIcon, RedPacketIcon, moneyNum, RedPacketNum, lCDPacket, ImgRedPointPacket, ImgCDPacketBg, btnCDPacket)
    STATE(redPacketPosOnButtom)
    STATICS(instance)
    METHODS(RefreshMoney, RefreshRedPacket, OnBtnListener, GetPosOfRedPacketOnButtom)
}

namespace GastrelEnter {

bool RunIsBusy() {
    return UIManager::instance->GetDlg<RunDlg>(int(DlgId::RunDlg), true) && RunDlg::instance->object->active() &&
           PlayerControl::instance->Busy();
}

// ---- the main screen -------------------------------------------------------------------------------------------------------------

void MainLayer::OnShow(Value obj) {
    constexpr int Guide = 300068;
    AppData::instance().lv_Id_Id = 1;
    lLev->text(LevelText());
    strGuide->text(Dravo::Common::GameSchemeProxy::Lang::Get(Guide).value_or(""));
    BaseLayer::OnShow(obj);
    UIManager::instance->ShowTopMoney(true);
    TimeMergeManager::Ins->Init(createBtn, lCreateCount, lCreateTime, createTimePro);
    SetType();
    ShowMerge();
}

void MainLayer::OnHide(Callback<void()> callback) {
    BaseLayer::OnHide(callback);
    TimeMergeManager::Ins->Off();
}

void MainLayer::SetType() {
    auto show = [](const List<Ref<SceneObject>>& both, bool on) {
        both[0]->SetActive(on);
        both[1]->SetActive(!on);
    };
    show(soundType, SoundManager::instance->isEffectOn());
    show(vibrationType, SoundManager::instance->isVibrationOn());
    AppData::instance().SaveData();
}

void MainLayer::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    auto& data = AppData::instance();
    auto& ui = *UIManager::instance;
    const std::string& name = btn->name();
    if (name == "StartBtn" || name == "Start1Btn") StartRun();
    else if (name == "BuyTankBtn") BuyBoard();
    else if (name == "SoundBtn") {
        data.isEffectOn = !data.isEffectOn;
        SetType();
    } else if (name == "VibrationBtn") {
        data.isVibration = !data.isVibration;
        SetType();
    } else if (name == "BtnSkin") ui.ShowDlg<SkinDlg>();
    else if (name == "SetBtn") ui.ShowDlg<SetDlg>();
    else if (name == "ExitGameBtn") Quit();
    else if (name == "BtnDailyBonus" && !RunIsBusy() && !std::exchange(data.isTutialDailyBonus, true)) data.SaveData();
}

void MainLayer::StartRun() {
    const int tiles = AppData::instance().curTankCount;
    auto& ui = *UIManager::instance;
    ui.ShowMoveTips();
    ui.HideLayer<MainLayer>();
    ui.ShowDlg<RunDlg>();
    ui.firstBool = false;
    PlayerControl::instance->StartGame();
    PlayerControl::instance->InitDimian(tiles);
    GroundInfo::instance->FreshEndEntrance(tiles);
}

// The grid's panel slides up; without a grid there is a start button alone.
void MainLayer::ShowMerge() {
    constexpr float Below = -788;
    const auto panel = As<RectTransform>(transform->Find("Center/Bottom"));
    if (App::instance->isShowMerge) {
        AirportManager::Instance->LoadAirportInfo();
        panel->anchoredPosition({0, Below});
        Tweens::AnchoredMoveTo(panel, {0, 0}, 0.5f, true);
    } else {
        panel->object->SetActive(false);
        transform->Find("Start1Btn")->object->SetActive(true);
    }
}

void MainLayer::AddMergeCount() {
    auto& data = AppData::instance();
    if (!App::instance->isShowMerge || data.curTankCount >= data.curMaxTankLevel) return;
    ++data.curTankCount;
    data.SaveData();
}

// ---- the top bar -----------------------------------------------------------------------------------------------------------------

void TopMoney::Awake() {
    MonoSingleton::Awake();
    constexpr float NotchHeight = 75;
    const Vector2 icon = RedPacketIcon->anchoredPosition(), group = As<RectTransform>(RedPacketIcon->parent())->anchoredPosition();
    redPacketPosOnButtom = icon + group + Vector2(0, float(Screen::height) / GetComponentInParent<Canvas>()->scaleFactor());
    if (App::instance->longLongScreen) redPacketPosOnButtom.y -= NotchHeight;
    LogInfo(Format("posParent====({:.2f}, {:.2f})", redPacketPosOnButtom.x, redPacketPosOnButtom.y));
    copyOfGastrel.events->AddEvent(EventKey::EventFreshRedPacket, Callback<void()>(this, &TopMoney::RefreshRedPacket));
}

void TopMoney::OnDestroy() {
    MonoSingleton::OnDestroy();
    if (auto events = copyOfGastrel.events)
        events->DelEvent(EventKey::EventFreshRedPacket, Callback<void()>(this, &TopMoney::RefreshRedPacket));
}

void TopMoney::OnEnable() {
    money_.Show(AppData::instance().moneyNum, moneyNum);
    redPackets_.Show(AppData::instance().redPacketNum, RedPacketNum);
    if (auto timer = TimeRedPacketManager::Ins) timer->Init(btnCDPacket, lCDPacket);
    if (App::IsShowRedPacket()) return;
    RedPacketIcon->parent()->object->SetActive(false);
    ImgCDPacketBg->transform->parent()->object->SetActive(false);
    As<RectTransform>(moneyIcon->parent())->anchoredPosition({271, -95.5f});
}

void TopMoney::RefreshMoney() { money_.CountTo(AppData::instance().moneyNum, moneyNum); }
void TopMoney::RefreshRedPacket() { redPackets_.CountTo(AppData::instance().redPacketNum, RedPacketNum); }

void TopMoney::OnBtnListener(Ref<SceneObject> btn) {
    if (RunIsBusy()) return;
    PlaySound(SoundId::UIBtn);
    auto& ui = *UIManager::instance;
    if (btn->name() == "SetBtn") ui.ShowDlg<SetDlg>();
    else if (btn->name() == "BtnCDPacket") {
        if (TimeRedPacketManager::Ins->curTimeCount) ui.ShowDlg<shella::TipDlg>("倒计时结束可领取");
    } else if (btn->name() == "BtnTixian") {
        ImgRedPointPacket->SetActive(false);
        ui.ShowDlg<TixianDlg>();
    }
}

}
