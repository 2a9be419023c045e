/*
 * Runs a level from its window and reports how it ended. DoInit finds the interface parts and the
 * scene's battle, and stores the weapon. OnStartEvent then clears the old battle, hands over the
 * level's targets and starts clock and battle together. The end arrives through OnBattleEvent,
 * which stops the clock and passes a win or a loss to KulvaneEnter, once per run thanks to
 * reported_. The win and fail screens further down lead back to KulvaneEnter in the same way.
 */
#include "minigames/games/aim_and_shoot/kulvane/Windows.h"
#include "minigames/games/aim_and_shoot/kulvane/KulvaneEnter.h"

DESCRIBE(Kulvane::ZrGame::ComLevel) { METHODS(Init, OnUpdateLevel) }
DESCRIBE(Kulvane::ZrGame::WndBattleMain, Kulvane::ZrCore::WindowBase) {
    METHODS(OnStartEvent, Restart, OnStopBattle, OnBattleEvent, ShowFail, OnBattleSuccess, LoadEnviroment, UpdateWeaponEvent,
            InitBattleData, OnStartBattle, StartTimer, StopTimer, UpdateTimer, UpdateTimerView, OnTimeOutEvent)
}
DESCRIBE(Kulvane::ZrGame::WndBattleWin, Kulvane::ZrCore::WindowBase) { STATE(BattleMain) }
DESCRIBE(Kulvane::ZrGame::WndBattleFail, Kulvane::ZrCore::WindowBase) { STATE(BattleMain) }
DESCRIBE(Kulvane::ZrGame::BattleFailView, Kulvane::ZrCore::ViewBase) {
    FIELDS(mBtnMore, mBtnAd)
    STATE(BattleMain)
    METHODS(Create)
}

namespace Kulvane::ZrGame {
using ZrCore::TimerUtils;

// ---- the caption -------------------------------------------------------------------------------------------------------------------

void ComLevel::Init(const Ref<package::Panel>& panel) {
    // May be null when the window has no such panel; OnUpdateLevel then does nothing.
    panel_ = panel;
    if (!panel) return;
    waveCount_ = panel->GetController("Ctrl_WaveCount");
    caption_ = As<package::RichTextField>(panel->GetChild("m_Txt_Level"));
}
void ComLevel::OnUpdateLevel(int level, int waveIndex, int totalWave) {
    if (!panel_) return;
    // Counts above 10 share the controller's page 10, and the dots below follow the same limit.
    const int page = std::min(totalWave, 10);
    if (waveCount_) waveCount_->selectedIndex(page);
    // There is one dot fewer than the page number: with 3 waves, dots 1 and 2 are set, each
    // visible once waveIndex has reached its number. The first missing dot ends the loop.
    for (int i = 1; i < page; ++i) {
        auto dot = As<package::Picture>(panel_->GetChild(Format("m_Img_dot{}", i)));
        if (!dot) break;
        dot->visible(waveIndex >= i);
    }
    if (caption_) caption_->text(Format("关卡{}", level));
}

// ---- the battle's window -----------------------------------------------------------------------------------------------------------

void WndBattleMain::DoInit() {
    nextWave_ = FindController("Ctrl_NextWave");
    page_ = FindController("Ctrl_Battle");
    // Page 0 is the state outside a battle, to which OnStopBattle returns; OnStartEvent switches
    // to page 1.
    if (page_) page_->selectedIndex(0);
    timeBar_ = As<package::ProgressBar>(FindObject("m_Pro_Timer"));
    if (timeBar_) warning_ = timeBar_->GetController("Ctrl_Warning");
    timeText_ = As<package::TextField>(FindObject("m_Txt_Time"));
    caption_.Init(As<package::Panel>(FindObject("m_Com_Level")));
    headShot_ = FindObject("m_Com_HeadShot");
    headShotFlight_ = FindTransition("Ani_HeadShot");

    LoadEnviroment();
    UpdateWeaponEvent();
    KulvaneEnter::Instance()->restartcallback = {this, &WndBattleMain::Restart};
}
void WndBattleMain::LoadEnviroment() {
    // The scene must already hold an object named "Battle" with this component, since the result
    // is used unchecked here and in later calls.
    battle_ = engine::Find("Battle")->GetComponent<BattleManagerBehaviour>();
    battle_->InitInfo(As<package::Panel>(FindObject("m_Img_Aim")), {this, &WndBattleMain::OnBattleEvent});
}
void WndBattleMain::UpdateWeaponEvent() { BattleDataManager::GetInstance()->SetWeaponData(ReadWeapon()); }

// The order matters: the old battle is cleared before new targets are set, and OnStartBattle
// relies on the targets and on waves_ from InitBattleData.
void WndBattleMain::OnStartEvent(int levelId) {
    level_ = levelId;
    battle_->ClearBattle();
    if (page_) page_->selectedIndex(1);
    InitBattleData();
    OnStartBattle();
}
void WndBattleMain::Restart() {
    // Without this the result of the new run would be dropped, as OnStartEvent leaves the flag
    // alone.
    reported_ = false;
    OnStartEvent(level_);
}

void WndBattleMain::InitBattleData() {
    battle_->ClearWaveTargetData();
    // Stands in when the level has no row; the targets then stay cleared.
    waves_ = 1;
    auto row = LevelStatic::I()->GetById(level_);
    if (!row) return;
    waves_ = row->index;
    battle_->SetWaveTargetData(row->id, TargetsOf(*row));
}

void WndBattleMain::OnStartBattle() {
    auto row = LevelStatic::I()->GetById(level_);
    // A level without a row starts neither clock nor battle.
    if (!row) return LogInfo(Format("nil == levelSI , level = {}", level_));
    if (nextWave_) nextWave_->selectedIndex(0);
    caption_.OnUpdateLevel(row->group, row->index, waves_);
    total_ = float(row->limitTime);
    if (timeBar_) timeBar_->max(total_);
    // Shows the full time at once instead of waiting for the first tick.
    UpdateTimerView(total_);
    elapsed_ = 0;
    StartTimer();
    // Set anew at each start, as the count lives in the singleton and would otherwise carry over
    // from the last run.
    BattleDataManager::GetInstance()->BulletCount(9999);
    battle_->StartBattle(level_);
}

// ---- its time ----------------------------------------------------------------------------------------------------------------------

void WndBattleMain::StartTimer() {
    // Removes a timer still running from an earlier start, so that a restart does not leave two of
    // them counting.
    StopTimer();
    ticked_ = Time::gameTime();
    TimerUtils::Add(0.1f, 0, {this, &WndBattleMain::UpdateTimer});
}
void WndBattleMain::StopTimer() { TimerUtils::Remove({this, &WndBattleMain::UpdateTimer}); }

// Adds up the game time that really passed between ticks, so late or uneven ticks do not make the
// clock drift.
void WndBattleMain::UpdateTimer() {
    const float now = Time::gameTime(), before = std::exchange(ticked_, now);
    if (before == 0) return;
    elapsed_ += now - before;
    const float left = std::max(total_ - elapsed_, 0.f);
    // The warning covers the last third: with a limit of 60 it comes on when 20 seconds are left.
    // The comparison gives page 0 or 1.
    if (warning_) warning_->selectedIndex(left <= total_ / 3);
    UpdateTimerView(left);
    if (left > 0) return;
    // The timer goes first, so the time-out is handled only once.
    StopTimer();
    OnTimeOutEvent();
}
void WndBattleMain::UpdateTimerView(float left) {
    if (timeBar_) timeBar_->value(left);
    // Rounded up, so 0.4 seconds still read "1s" and "0s" appears only when the time is over.
    if (timeText_) timeText_->text(Format("{}s", CeilToInt(left)));
}
void WndBattleMain::OnTimeOutEvent() {
    // A battle that has already ended is not lost a second time by the clock.
    if (!battle_->IsInBattle()) return;
    battle_->StopBattle();
    battle_->Lose();
}

// ---- its end -----------------------------------------------------------------------------------------------------------------------

void WndBattleMain::OnBattleEvent(std::string event, Value value) {
    // For a result, any number other than 0 means a win; for a head shot, 0 means there is nothing
    // to show.
    const bool yes = value.number() != 0;
    if (event == BattleManagerBehaviour::BattleResultEventName) {
        StopTimer();
        if (yes) OnBattleSuccess();
        else ShowFail();
    } else if (event == BattleManagerBehaviour::BattleHeadShotEventName && yes && headShot_) {
        headShot_->visible(true);
        if (headShotFlight_) headShotFlight_->Play();
    }
}

void WndBattleMain::OnStopBattle() {
    if (page_) page_->selectedIndex(0);
    battle_->ClearBattle();
}
void WndBattleMain::OnBattleSuccess() {
    // Win and loss share this flag, so only the first result of a run gets through until Restart
    // clears it.
    if (std::exchange(reported_, true)) return;
    // The battle is cleared before KulvaneEnter hears of the result, so whatever it does next
    // finds the window idle.
    OnStopBattle();
    KulvaneEnter::Instance()->Finish();
}
void WndBattleMain::ShowFail() {
    if (std::exchange(reported_, true)) return;
    OnStopBattle();
    KulvaneEnter::Instance()->Fail();
}

// ---- screens that no level opens ---------------------------------------------------------------------------------------------------

static void OnClick(const Ref<package::Element>& button, const Callback<void()>& f) {
    // A screen without this button simply gets no handler.
    if (button) button->object->NeedComponent<Button>()->onClick.Add(f);
}

void WndBattleWin::DoInit() { OnClick(FindObject("m_Btn_Back"), {this, &WndBattleWin::Back}); }
void WndBattleWin::Back() {
    Hide();
    // BattleMain is set from outside and may be empty; the screen then only hides and closes.
    if (BattleMain) BattleMain->OnStopBattle();
    KulvaneEnter::Instance()->Close();
}

void WndBattleFail::DoInit() {
    OnClick(FindObject("m_Btn_More"), {this, &WndBattleFail::More});
    OnClick(FindObject("m_Btn_Ad"), {this, &WndBattleFail::Ad});
}
// Leaves the battle alone, since a start clears it anyway in OnStartEvent.
void WndBattleFail::More() {
    Hide();
    KulvaneEnter::Instance()->Reset();  // starts the level again
}
// Gives the level up: the battle is cleared and the failure reported.
void WndBattleFail::Ad() {
    Hide();
    if (BattleMain) BattleMain->OnStopBattle();
    KulvaneEnter::Instance()->Fail();
}

// Gives an empty reference if the loaded view is not a BattleFailView.
Ref<BattleFailView> BattleFailView::Create() {
    return As<BattleFailView>(ZrCore::ViewStack::Instance().LoadView(BundleLoader::FullPath("assetbundle/ugui/battlefailview.prefab")));
}
// Offers the same two choices as WndBattleFail, but as a prefab whose buttons are fields, either
// of which may be unset.
void BattleFailView::Awake() {
    ViewBase::Awake();
    if (mBtnMore) mBtnMore->onClick.Add({this, &BattleFailView::More});
    if (mBtnAd) mBtnAd->onClick.Add({this, &BattleFailView::Ad});
}
void BattleFailView::More() {
    Remove();
    KulvaneEnter::Instance()->Reset();  // starts the level again
}
void BattleFailView::Ad() {
    if (BattleMain) BattleMain->OnStopBattle();
    Remove();
    KulvaneEnter::Instance()->Fail();
}

}
