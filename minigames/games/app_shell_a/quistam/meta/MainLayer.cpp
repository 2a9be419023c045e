/*
 * Runs the screen between two runs, with its tabs, top bar, settings and the map of the current
 * stage. MainLayer::OnShow sets the sound, the level and the top bar, refreshes balances and
 * marks, and restarts the two timed boosts; StartBtn then shuts off touches and hands over to
 * RunLayer. Balances, boost times and finished guides are kept in AppData, and the parts here read
 * them anew when they refresh. The top bar is a dialog of its own, and some steps need it to exist
 * already.
 */
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/BoardDialogs.h"
#include "minigames/games/app_shell_a/quistam/meta/Guides.h"
#include "minigames/games/app_shell_a/quistam/meta/History.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Shop.h"
#include "minigames/kits/shell_a/SavedData.h"

DESCRIBE(QuistamEnter::MainLayer, shella::BaseLayer) {
    FIELDS(anima, maskTip, DaliyBtn, nowLv, _DressPack, _dressModel, _GunPack, TablePack, _BuildPack, _buildModel, sceneTip, animators)
    FIELDS(guideBuyTankBtn)
    STATE(_lv, tempCoin, _time)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnBtnListener, CheckLv, CheckMask, StartBtn, FreshTake, CoinBeat, CoinCollect, DiamondsCollect, OfflineCoin, ShowDlgOffline,
            IShowDlgOrder)
    METHODS(ProfitRate, QuickRate, ShowAirportManager, OnRefresh, RefreshNum, OnSliderChange, OnToggleChange, DelAreaPlane, ShowCurExp)
    METHODS(GetTankCoin, HideAirportManager, HideQirdrop, StartGame, ShowHide)
    ALIAS(dressModel, _dressModel)
}
DESCRIBE(QuistamEnter::BottomType) { VALUES(taskBtn, roleBtn, gunBtn, luckDrawBtn, shopBtn) }
DESCRIBE(QuistamEnter::MainBotton, engine::Component) {
    FIELDS(BgList, textList, iconList)
    STATE(showId)
    STATICS(instance)
    METHODS(Show, OnBtnListener)
}
DESCRIBE(QuistamEnter::TopDlg, shella::BaseDlg) {
    FIELDS(anima, coinImg, diamondsImg, coinCount, diamondsCount)
    STATE(idType)
    STATIC_ALIAS(_instance, instance)
    METHODS(Hide, RefreshUI, OnBtnListener, AdDiaBack)
}
DESCRIBE(QuistamEnter::SettingUpDlg, shella::BaseDlg) {
    FIELDS(anim, music, power, shock)
    METHODS(OnBtnListener)
}
DESCRIBE(QuistamEnter::BottomBtnSound::Room) { VALUES(DressBtn, MainBtn, GunBtn, TableBtn) }
DESCRIBE(QuistamEnter::BottomBtnSound, engine::Component) { FIELDS(type) }
DESCRIBE(QuistamEnter::PointShow, engine::Component) { FIELDS(_index, show_normal, normal, show_boss, boss, notBoss, passBoss, current) }
DESCRIBE(QuistamEnter::SceneInfo, engine::Component) { FIELDS(currentScene, nextScene, points) }

namespace QuistamEnter {

// ---- the main screen -------------------------------------------------------------------------------------------------------------

void MainLayer::OnShow(Value obj) {
    BaseLayer::OnShow(obj);
    // Arms the start button again; StartBtn ignores taps while this is set.
    leaves_ = false;
    DynamicData::Instance().isAirportManager = true;
    if (DaliyBtn) DaliyBtn->SetActive(false);
    GameInfo::instance->ShowDay(true);
    SoundManager::instance->PauseFoot();
    SoundManager::instance->Play(SoundId::SoundMain, true);
    nowLv->text(Format("关卡{}", AppData::Instance().CurrentPoint));
    CheckLv();
    // Must come before TakeTouches, which uses TopDlg::instance without a test.
    ShowTop();
    TakeTouches(true);
    OnRefresh();
    ShowAirportManager();
    QuickRate();
    StartRoutine(IShowDlgOrder());
}

void MainLayer::OnHide(Callback<void()> callback) {
    CloseAll();
    if (auto bar = TopDlg::instance) bar->OnHide();
    // Cleared here as well as by the tween, so the coin can beat when the screen comes back.
    isScaleCoin = false;
    BaseLayer::OnHide(callback);
}

void MainLayer::CloseAll() {
    // Guides go first, while the pages that their controls belong to are still up. Disable does
    // not mark them as done.
    for (auto& guide : GetComponentsInChildren<BaseGuide>()) guide->Disable();
    for (auto& page : {_DressPack, _GunPack, TablePack, _BuildPack, _dressModel, _buildModel})
        if (page) page->SetActive(false);
}

void MainLayer::OnBtnListener(Ref<SceneObject> btn) {
    auto& ui = *UIManager::instance;
    const std::string& name = btn->name();
    const auto show = [](const Ref<SceneObject>& page) {
        if (page) page->SetActive(true);
    };
    // Closes whatever is open before the name is looked at, so a button with a name not listed
    // below just leads back to the bare main screen.
    CloseAll();
    if (name == "HistoryBtn") ui.ShowDlg<HistoryDlg>();
    else if (name == "AirdropBtn") ui.ShowDlg<AirdropDlg>();
    else if (name == "SpeedBtn") ui.ShowDlg<AdSpeedDlg>();
    else if (name == "Btn1") ui.ShowDlg<MaskDlg>();
    else if (name == "Btn2") {
        show(_dressModel);
        show(_DressPack);
    } else if (name == "Btn4") show(TablePack);
    else if (name == "GunBtn") show(_GunPack);
    else if (name == "BuildBtn") {
        show(_buildModel);
        show(_BuildPack);
    }
}

void MainLayer::OnRefresh() {
    RefreshTop();
    FreshTake();
    CheckMask();
}

void MainLayer::CheckMask() {
    const auto& data = AppData::Instance();
    bool waits = false;
    // Reaching the goal exactly is enough. A reward already taken no longer counts, so the mark
    // goes out once nothing is left to fetch.
    for (int task = 0; task < AppData::Tasks; ++task) waits |= !data.maskGot[task] && data.TaskCount(task) >= TaskGoals[task];
    maskTip->SetActive(waits);
}

void MainLayer::TakeTouches(bool takes) {
    for (auto& screen : {object, TopDlg::instance->object}) screen->NeedComponent<CanvasGroup>()->blocksRaycasts = takes;
}

void MainLayer::StartBtn() {
    // The first tap sets the flag and goes on; further taps return here until OnShow clears it, so
    // a run is not started twice.
    if (std::exchange(leaves_, true)) return;
    TakeTouches(false);  // what opened now would stay over the run
    PlaySound(Player::instance->isBoss ? SoundId::BossStart : SoundId::StartBtn);
    StartRoutine(Begin());
}

Routine MainLayer::Begin() {
    co_await NextFrame();
    DynamicData::Instance().isAirportManager = false;
    // The run is opened from the callback given with the clip, not directly from this routine.
    UIManager::instance->When(anima, "MainBackAnima", [] { UIManager::instance->ShowLayer<RunLayer>(); });
}

void MainLayer::FreshTake() {
    const auto grid = AirportManager::Instance;
    if (!grid) return;
    // Several guns on the board can have the id in use, but one mark is enough. With curTank 3 and
    // guns 3, 3 and 5 the first is marked and the other two are cleared.
    bool marked = false;
    for (auto& box : grid->layoutBox->GetNotEmptyBox())
        if (auto gun = box->airPort->GetComponentInChildren<DragOnPic>(true); gun && gun->Take) {
            const bool taken = !marked && gun->id == AppData::Instance().curTank;
            gun->Take->SetActive(taken);
            marked |= taken;
        }
}

void MainLayer::CoinBeat() {
    RefreshTop();
    const auto bar = TopDlg::instance;
    // The balance above is refreshed on each call, but a beat that is under way is not started
    // over. The bar is tested first, so the flag is not left set when there is no icon to move.
    if (!bar || std::exchange(isScaleCoin, true)) return;
    const auto icon = bar->coinImg->transform;
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(icon, 1.2f, 0.1f))
        .Append(Tweens::ScaleTo(icon, 1, 0.1f))
        .OnKill([self = Ref(this)] {
            if (self) self->isScaleCoin = false;
        })
        .SetTarget(icon);
}

void MainLayer::CoinCollect(double count) { FlyTo(TopDlg::instance->coinImg, RewardKind::Coin, 20, count); }
void MainLayer::DiamondsCollect(double count) { FlyTo(TopDlg::instance->diamondsImg, RewardKind::Diamond, 20, count); }

int64_t BoardIncome() {
    float sum = 0;
    // Places with an id of 0 or less hold no gun. Each income is cut to a whole number before it
    // is added: 1.9 and 1.9 make 2, not 3.
    for (int gun : AppData::Instance().airIds)
        if (gun > 0) sum += float(int64_t(Income(gun)));
    return int64_t(sum);
}
double AwayIncome() {
    const auto& data = AppData::Instance();
    // Time beyond the cap earns nothing: 5000 away with a cap of 3600 and a profit of 10 gives
    // 36000. Both factors become double first, so the product can't overflow an integer.
    return double(std::min(data.outSpanTime, data.maxOutSpanTime)) * double(data.averageProfit);
}
double MainLayer::OfflineCoin() {
    // Must be set before AwayIncome, which reads it. The whole absence is therefore paid at the
    // rate of the board as it stands now.
    AppData::Instance().averageProfit = BoardIncome();
    return tempCoin = AwayIncome();
}

void MainLayer::ShowDlgOffline() {
    constexpr uint64_t Long = 300;
    auto& data = AppData::Instance();
    _time = data.outSpanTime;
    // 299 returns here and 300 goes on. A shorter absence is left in outSpanTime, not cleared.
    if (_time < Long) return;
    UIManager::instance->ShowDlg<OfflineDlg>();
    // Comes after ShowDlg, so an amount worked out while the dialog opens still sees the time.
    // From here on AwayIncome gives 0, while _time keeps the length of the absence.
    data.outSpanTime = 0;  // paid once
}

Routine MainLayer::IShowDlgOrder() {
    co_await NextFrame();
    const auto& data = AppData::Instance();
    // Until both guides are done the dialog stays away, and outSpanTime is not cleared here, so
    // the income is not lost by waiting.
    if (data.Knows(GuideId::SynthesisTank) && data.Knows(GuideId::BuyTankBtn)) ShowDlgOffline();
}

void MainLayer::ShowAirportManager() {
    // Asked each time, because the guide depends on the coins the player has at the moment.
    if (guideBuyTankBtn) guideBuyTankBtn->Show();
    ProfitRate();
}

void MainLayer::Again(RoutineHandle& running, Routine anew) {
    // Without this an old loop would run on beside the new one, and both would take the frame time
    // off the same counter, so the boost would end in half the time.
    StopRoutine(running);
    running = StartRoutine(std::move(anew));
}

Routine MainLayer::Boost() {
    auto& data = AppData::Instance();
    // The time left is kept in AppData, so a restarted routine goes on from there. It is unscaled,
    // so slowing or pausing the game's clock does not stretch the boost. With 0.05 left and frames
    // of 0.02 the rate stays 5 for three frames and then drops. With no time left the loop is
    // skipped and the rate is set straight to 1.
    for (; data.ProfitRateTime > 0; data.ProfitRateTime -= Time::unscaledFrameTime()) {
        data.tankProfitRate = 5;
        co_await NextFrame();
    }
    data.tankProfitRate = 1;
}
Routine MainLayer::SpeedUp() {
    auto& data = AppData::Instance();
    // Works as Boost does, with its own counter and rate, so the two can overlap and end apart.
    for (; data.curQuickTime > 0; data.curQuickTime -= Time::unscaledFrameTime()) {
        data.quickRate = 2;
        co_await NextFrame();
    }
    data.quickRate = 1;
}

// ---- the tabs --------------------------------------------------------------------------------------------------------------------

void MainBotton::Show(bool shop) {
    constexpr float Raised = 27, Time = 0.1f;
    // The three lists run in step: textList and iconList need at least as many entries as BgList.
    // Every tab is set, not just the changed one, so the old one falls back without being
    // remembered.
    for (int i = 0; i < BgList.count(); ++i) {
        BgList[i]->SetActive(i == showId);
        textList[i]->SetActive(i == showId);
        Tweens::LocalMoveY(iconList[i], i == showId ? Raised : 0, Time);
    }
    auto& ui = *UIManager::instance;
    // The shop opens only when shop is true as well, so a caller can redraw the tabs without
    // opening it.
    if (showId == int(BottomType::shopBtn) && shop) {
        ui.ShowDlg<TankShopDlg>();
        ShowTop();
    }
    // Going to the guns' tab also closes the shop, if it is open. The other tabs leave it as it
    // is.
    if (auto dlg = ui.GetDlg<TankShopDlg>(); showId == int(BottomType::gunBtn) && dlg && dlg->object->active()) dlg->Exit();
}

void MainBotton::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    const std::string& name = btn->name();
    // The length is tested first, so that name[3] exists. Btn1 to Btn5 become 0 to 4, in the order
    // of BottomType: Btn3 gives 2, the guns' tab.
    if (name.size() != 4 || !name.starts_with("Btn") || name[3] < '1' || name[3] > '5') return;
    showId = name[3] - '1';
    Show(showId == int(BottomType::shopBtn));
}

void MainBotton::Home() {
    // Static, so that a closing page can call it without knowing whether the tabs exist.
    if (!instance) return;
    instance->showId = int(BottomType::gunBtn);
    instance->Show(false);
}

// ---- the top bar -----------------------------------------------------------------------------------------------------------------

void ShowTop() {
    UIManager::instance->ShowDlg<TopDlg>();
    RefreshTop();
}
void RefreshTop() {
    // Does nothing until the bar exists, so balances may change before it was first shown.
    if (auto bar = TopDlg::instance) bar->RefreshUI();
}

void TopDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    // Despite its name this clip goes with showing the bar; Hide uses TopOutAnima.
    anima->Play("TopQuitAnima");
}
void TopDlg::Hide() {
    // A bar that is already hidden is left alone. OnHide waits for the callback, so the bar stays
    // up for its clip.
    if (object->active()) Leave(anima, "TopOutAnima", [self = Ref(this)] { self->OnHide(); });
}
void TopDlg::RefreshUI() {
    coinCount->text(Short(AppData::Instance().coinCount));
    diamondsCount->text(Short(AppData::Instance().diamonds));
}

void TopDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "AdDiaBtn") {
        // Set before the advert is asked for, because AdDiaBack learns from it alone what the
        // advert was for.
        idType = 0;
        Ask("------", {this, &TopDlg::AdDiaBack});
    } else if (btn->name() == "AdReliveBtn") idType = 2;
    else if (btn->name() == "SetBtn") {
        Report("5", "设置界面展示");
        UIManager::instance->ShowDlg<SettingUpDlg>();
    }
}

void TopDlg::AdDiaBack(bool success) {
    // Pays only for a finished advert that was asked for with idType 0. The 20 in the text is
    // written separately from the number after it, so change both together.
    if (success && !idType) Announce(5, "恭喜获得20钻石", 20, 0, false);
}

void SettingUpDlg::OnShow(Value obj) {
    if (!anim) anim = GetComponent<Animation>();
    auto& sounds = *SoundManager::instance;
    BaseDlg::OnShow(obj);
    const std::pair<Ref<Toggle>, bool> switches[] = {
        {power, sounds.isEffectOn()}, {music, sounds.isMusicOn()}, {shock, sounds.isVibrationOn()}};
    for (auto& [toggle, on] : switches) {
        // Set without notice, so that showing the stored state does not run the toggle's own
        // listeners as a tap would. The animator is therefore told by hand.
        toggle->SetWithoutNotify(on);
        toggle->GetComponentInChildren<Animator>()->Play(on ? "To_On" : "To_Off");
    }
}

void SettingUpDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    auto& sounds = *SoundManager::instance;
    const std::string& name = btn->name();
    if (name == "Back")
        return Leave(anim, "TankShopDlg_Exit", [] {
            UIManager::instance->HideDlg<SettingUpDlg>();
            MainLayer::instance->OnRefresh();
        });
    const auto toggle = btn->GetComponent<Toggle>();
    // A button that is neither Back nor a toggle ends here with just the click sound.
    if (!toggle) return;
    // The toggle's state is taken as the new setting, so this must be called after it has flipped.
    const bool on = toggle->isOn();
    if (name == "MusicToggle") sounds.isMusicOn(on);
    if (name == "EffectToggle") sounds.isEffectOn(on);
    if (name == "ShockToggle") sounds.isVibrationOn(on);
    toggle->GetComponentInChildren<Animator>()->Play(on ? "To_On" : "To_Off");
}

void BottomBtnSound::OnEnable() {
    // In the order of Room, whose value is the index: TableBtn is 3 and gives TurnRoom. A new room
    // needs its sound at the same place.
    constexpr SoundId rooms[] = {SoundId::SkinRoom, SoundId::MainRoom, SoundId::GunRoom, SoundId::TurnRoom};
    if (SoundManager::instance) PlaySound(rooms[int(type)]);
}

// ---- the way through the levels --------------------------------------------------------------------------------------------------

void PointShow::Show(int place, int now, bool isBoss) {
    // Both count rows from 0. With now at 5, piece 5 is the current one, piece 4 is passed and
    // piece 6 is still ahead. The caller must have set _index before.
    const bool here = _index == now, passed = _index < now;
    const auto show = [](const Ref<SceneObject>& part, bool on) {
        if (part) part->SetActive(on);
    };
    show(current, here);
    show(show_normal, !here && !isBoss);
    show(show_boss, !here && isBoss);
    show(passBoss, !here && isBoss && passed);
    show(notBoss, here ? place && place % 9 == 0 : isBoss && !passed);
    // The current piece has its normal and boss looks switched off above, so their passed marks
    // are not touched.
    if (here) return;
    show(isBoss ? boss : normal, passed);
}

void SceneInfo::OnEnable() {
    constexpr int Stage = 20, LastStage = 4;
    const auto& pictures = GameInfo::instance->sceneSprites;
    const auto& table = ConfigManager::instance->pointBulletConfig->infos;
    // Level 45 gives row 44 and stage 2, which covers rows 40 to 59. From level 101 on the stage
    // stays at 4, so the map keeps showing its last rows, all of them passed.
    const int now = std::max(AppData::Instance().CurrentPoint - 1, 0), stage = Clamp(now / Stage, 0, LastStage);
    currentScene->sprite(pictures[stage]);
    // The last stage has no successor and shows its own picture twice. sceneSprites must hold at
    // least five.
    nextScene->sprite(pictures[std::min(stage + 1, LastStage)]);
    for (int i = 0; i < points.count(); ++i) {
        // Written before Show, which compares it with the player's row. The piece's place in the
        // list decides its level, so points must be in order.
        const int level = points[i]->_index = Stage * stage + i;
        // A row past the end of the table counts as an ordinary level, and the test comes first so
        // that it is not read.
        points[i]->Show(i, now, level < table.count() && table[level].isBoss == 1);
    }
}

}
