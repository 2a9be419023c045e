#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::Budget, engine::Component) {
    FIELDS(spriteList, countDownImg, bg, countDownText, anim, timeOverAnim, timeSpriteList, timeOverImg)
    METHODS(PlayAnim, CountDown)
}
DESCRIBE(TorvenikEnter::RunCountDown, TorvenikEnter::Budget) {
    STATE(goTimeBool, allTime2)
    METHODS(Init)
}
DESCRIBE(TorvenikEnter::StepsCountDown, TorvenikEnter::Budget) {
    STATE(allSteps, steps)
    METHODS(Init, ReduceSteps)
}
DESCRIBE(TorvenikEnter::Teach, engine::Component) {
    FIELDS(teachText, teachAnim, closeBtn)
    METHODS(ClickBtn)
}
DESCRIBE(TorvenikEnter::ResultAtkHPInfo) { FIELDS(atkHpobjList, atkHpFourList, atkHpMoreText) }
DESCRIBE(TorvenikEnter::UIAIInfo) { FIELDS(aiTopHp, aiHPImg, aiHPText) }
DESCRIBE(TorvenikEnter::RunDlg, shella::BaseDlg) {
    FIELDS(stopBtn, bg, btnStartObj, spriteList, bgSpriteList, bgMaskList, icon2SpriteList, topMoney, topMoneyText, uiAIInfoList, comboObj)
    FIELDS(comboText, comboAnim, killAnim, redWarning, vibrationAnim, killNum, killSpriteList, bossTipAnim, bossBlood, bossFillAm)
    FIELDS(bossBloodNolume, nowLv, teach, runCountDown, stepsCountDown, atkInfo, hpInfo, heroIcon, weaponIcon)
    STATE(firstBool, freeBool, freeBool2, preventBtnBool, randomItemList, lvMoneyNum)
    STATICS(instance)
    METHODS(Init, StartGame, StartGameNow, ShowTeach, ShowRunCountDown, ShowRedWarning, StartCombo, ShowKillAnim, AddTopMoneyNum)
    METHODS(LvAddMoneyNum, ShowBossBlood, ReduceBossBlood, RefreshNowLv, RefreshAtkHp, BtnClick, RandomItem, OnClickExit, OnClickReset)
    METHODS(GetUIPosByScreen)
}

namespace TorvenikEnter {

// ---- the budgets -----------------------------------------------------------------------------------------------------------------

bool Budget::TargetsRemain() { return ScenesInfo::instance->killEnemyNum < ScenesInfo::instance->allKillEnemyNum; }

void Budget::Reset() {
    timeOverImg->sprite(timeSpriteList[AppData::instance().English()]);
    timeOverImg->object->SetActive(false);
    bgId = changeTime2 = 0;
    changeBool = false;
    bg->sprite(spriteList[0]);
    countDownImg->fillAmount(1);
}

void Budget::Update() {
    constexpr int BlinkFrames = 20;
    const auto& hero = *PlayerControl::instance;
    if (hero.dieBool || hero.stopBool || SDKControl::Instance()->videoAdPlayingBool || !TargetsRemain()) return;
    CountDown();
    if (!changeBool || ++changeTime2 < BlinkFrames) return;
    changeTime2 = 0;
    bgId = 1 - bgId;
    bg->sprite(spriteList[bgId]);
}

void Budget::Warn(bool now) {
    changeBool = true;
    if (now) PlayAnim("Big");
}

void Budget::TimeOver() {
    RunDlg::instance->ShowRedWarning(false);
    timeOverImg->object->SetActive(true);
    timeOverAnim->Play("TimeOver");
    PlayerControl::instance->Die(true);
    PlayAnim("Idle");
}

void RunCountDown::Init(bool running) {
    Reset();
    allTime1 = allTime2 = ScenesInfo::instance->allTime;
    goTime1 = goTime2 = 0;
    countDownText->text(Format("{}s", allTime2));
    goTimeBool = running;
}

void RunCountDown::CountDown() {
    constexpr int TicksASecond = 60, WarnsFrom = 10;
    if (goTimeBool) {
        ++goTime2;
        if (++goTime1 >= TicksASecond) {
            if (changeBool) {
                RunDlg::instance->ShowRedWarning(true);
                PlaySound(SoundId::CountDown);
            }
            goTime1 = 0;
            if (--allTime2 <= WarnsFrom) Warn(allTime2 == WarnsFrom);
        }
        if (allTime2 <= 0) {
            goTimeBool = false;
            allTime2 = 0;
            TimeOver();
        }
    }
    countDownText->text(Format("{}s", allTime2));
    countDownImg->fillAmount(1 - float(goTime2) / float(std::max(allTime1 * TicksASecond, 1)));
}

void StepsCountDown::Init(int, int) {
    Reset();
    allSteps = steps = float(ScenesInfo::instance->steps);
    countDownText->text(Format("{}", int(allSteps)));
}

void StepsCountDown::ReduceSteps() {
    if (--steps > 0) return;
    PlayAnim("Idle");
    steps = 0;
}

void StepsCountDown::CountDown() {
    constexpr float WarnsFrom = 5;
    if (allSteps <= 0) return;  // no level yet
    countDownText->text(Format("{}", int(steps)));
    countDownImg->fillAmount(steps / allSteps);
    if (steps <= 0) return TimeOver();
    if (steps <= WarnsFrom && !changeBool) {
        Warn(true);
        RunDlg::instance->ShowRedWarning(true);
        PlaySound(SoundId::CountDown);
    }
}

// ---- the tutorial ----------------------------------------------------------------------------------------------------------------

void Teach::OnEnable() {
    constexpr int Texts[] = {300105, 300106, 300107};
    const int step = AppData::instance().teaching;
    closeBtn->SetActive(step != 1);
    teachAnim->SetActive(step == 1);
    if (step >= 1 && step <= 3) teachText->text(Dravo::Common::GameSchemeProxy::Lang::Get(Texts[step - 1]).value_or(""));
    timer = 0;
}

// The first slide must go up.
void Teach::Update() {
    constexpr float OffsetTime = 0.05f, Sensitivity = 0.5f;
    if (AppData::instance().teaching != 1 || Input::touchCount() != 1) return;
    const Touch touch = Input::GetTouch(0);
    if (touch.phase != TouchPhase::Moved) return;
    UIManager::instance->HideMoveTips();
    timer += Time::frameTime();
    if (timer < OffsetTime) return;
    timer = 0;
    if (touch.delta.y <= Sensitivity || touch.delta.y <= std::abs(touch.delta.x)) return;
    auto& hero = *PlayerControl::instance;
    hero.moveDirection = 2;
    hero.gameStart = true;
    RunDlg::instance->ShowTeach(false);
    hero.RaycastHit();
}

void Teach::ClickBtn() {
    RunDlg::instance->ShowTeach(false);
    PlayerControl::instance->gameStart = true;
    if (AppData::instance().teaching == 3) RunDlg::instance->runCountDown->goTimeBool = EnemyPool::instance->aiMoveBool = true;
}

// ---- a level begins --------------------------------------------------------------------------------------------------------------

void RunDlg::OnShow(Value obj) {
    AppData::instance().useTryBool = true;
    bossBlood->SetActive(false);
    nowLv->object->SetActive(false);
    preventBtnBool = false;
    firstBool = true;
    BaseDlg::OnShow(obj);
}

void RunDlg::Init() {
    ShowRedWarning(false);
    ShowTeach(false);
    ShowRunCountDown(false);
    btnStartObj->SetActive(false);
    bg->SetActive(false);
    PlayerControl::instance->uiPlayerCamera->SetActive(false);
    freeBool = freeBool2 = true;
    if (DatasInfo::instance->skillChoose) RandomItem();
    topMoneyNum = 0;
    _topMoneyShowTime = 0;
    topMoneyShowBool = false;
    for (auto& guard : uiAIInfoList) guard.aiTopHp->SetActive(false);
    HideCombo();
    killAnim->object->SetActive(false);
    HideBossTip();
    stopBtn->SetActive(AppData::instance().teaching > 3);
}

void RunDlg::StartGame() {
    SDKControl::Instance()->DoStatisticsLevel(LevelStatus::Start);
    HideBossTip();
    PlayerControl::instance->mCameraMove({this, &RunDlg::StartGameNow}, CameraState::Start);
}

void RunDlg::StartGameNow() {
    LogInfo("开始游戏3...");
    if (auto banner = TopLevelsDlg::instance; banner && banner->object->active()) banner->Alpha(0, 1, false);
    auto& hero = *PlayerControl::instance;
    bg->SetActive(false);
    hero.uiPlayerCamera->SetActive(false);
    preventBtnBool = false;
    btnStartObj->SetActive(false);
    const int step = AppData::instance().teaching;
    if (step > 3) {
        ShowRunCountDown(true);
        ShowTeach(false);
        runCountDown->goTimeBool = true;
    } else {
        EnemyPool::instance->aiMoveBool = false;
        hero.gameStart = step == 2;
        if (step != 2) ShowTeach(true);
        if (step == 3) {
            ShowRunCountDown(true);
            runCountDown->PlayAnim("Big");
        }
    }
    nowLv->object->SetActive(true);
}

void RunDlg::ShowTeach(bool show) {
    teach->SetActive(show);
    PlayerControl::instance->teachCamera->SetActive(show);
}

void RunDlg::ShowRunCountDown(bool show) {
    const bool inSteps = ScenesInfo::instance->gameType == ScenesInfo::GameType::steps;
    stepsCountDown->object->SetActive(show && inSteps);
    runCountDown->object->SetActive(show && !inSteps);
    if (!show) return;
    if (inSteps) stepsCountDown->Init(0, 0);
    else runCountDown->Init(AppData::instance().teaching != 3);
}

void RunDlg::ShowRedWarning(bool show) {
    redWarning->object->SetActive(show);
    if (show) redWarning->Play("RedWarning", 0, 0);
}

// ---- kills and money -------------------------------------------------------------------------------------------------------------

void RunDlg::StartCombo() {
    constexpr SoundId Sounds[] = {SoundId::combo1, SoundId::combo2, SoundId::combo3, SoundId::combo4};
    comboObj->SetActive(true);
    comboBool = true;
    comboTime = 0;
    if (++comboNum <= 4) PlaySound(Sounds[comboNum - 1]);
    comboText->text(std::to_string(comboNum));
    comboAnim->Play("ComoIn", 0, 0);
    comboAnim->Advance(0);  // this frame's animators may have had their turn, and it would stand there at full size
}

void RunDlg::HideCombo() {
    comboBool = false;
    comboNum = comboTime = 0;
    comboText->text("0");
    comboObj->SetActive(false);
}

void RunDlg::ShowKillAnim(int index) {
    killAnim->object->SetActive(true);
    killNum->sprite(killSpriteList[index]);
    killAnim->Play("Kill", 0, 0);
}

void RunDlg::AddTopMoneyNum(double num) {
    if (PlayerControl::instance->REWARD_UP) num *= 2;
    topMoneyNum += num;
    AppData::instance().moneyNum += num;
    topMoneyShowBool = true;
    _topMoneyShowTime = 0;
}

void RunDlg::Update() {
    constexpr int ComboFrames = 180, MoneyFrames = 60;
    if (comboBool && ++comboTime >= ComboFrames) {
        comboAnim->Play("ComoOut", 0, 0);
        comboBool = false;
        comboNum = 0;
    }
    topMoney->SetActive(topMoneyShowBool);
    if (!topMoneyShowBool) return;
    if (topMoneyNum > 0) topMoneyText->text(Format("+{}", int64_t(std::ceil(topMoneyNum))));
    if (++_topMoneyShowTime >= MoneyFrames) {
        topMoneyShowBool = false;
        topMoneyNum = 0;
    }
}

// ---- the displays ----------------------------------------------------------------------------------------------------------------

void RunDlg::ShowBossBlood(float value) {
    bloodNolume = bloodNolume1 = value;
    bossBlood->SetActive(true);
    bossBloodNolume->text(Format("{}", int(value)));
    bossFillAm->fillAmount(1);
}

void RunDlg::ReduceBossBlood(float value) {
    if (bloodNolume <= 0) return;  // no boss was announced
    Tweens::FillTo(bossFillAm, std::max(value, 0.f) / bloodNolume, 0.5f);
    mReduceBloodSequence.Kill();
    mReduceBloodSequence = Tweens::Value([from = bloodNolume1] { return from; },
                                         [text = bossBloodNolume](float now) { text->text(Format("{}", std::max(int(now), 0))); }, value,
                                         0.5f, bossBloodNolume)
                               .OnComplete([bar = bossBlood, value] {
                                   if (value <= 0) bar->SetActive(false);
                               });
    bloodNolume1 = std::max(value, 0.f);
}

void RunDlg::RefreshNowLv() { nowLv->text(Format("Lv:{}", ScenesInfo::instance->lv_Id)); }

void ResultAtkHPInfo::Show(float value) const {
    constexpr int MostIcons = 4;
    atkHpMoreText->text(Format("x{}", int(value)));
    ShowAsIcons(value, MostIcons, atkHpobjList, atkHpFourList);
}

void RunDlg::RefreshAtkHp() {
    const auto& data = AppData::instance();
    const auto& ui = *UIManager::instance;
    hpInfo.Show(PlayerControl::instance->bloodVolume);
    atkInfo.Show(PlayerControl::instance->attackNum);
    heroIcon->sprite(ui.heroList[data.tryType == TryType::Hero ? data.tryId : data.nowPlayerId]);
    weaponIcon->sprite(ui.weaponIcon[data.tryType == TryType::Weapon ? data.tryId : data.weaponId]);
}

void RunDlg::BtnClick(Ref<SceneObject> button) {
    UIManager::instance->HideMoveTips();
    PlaySound(SoundId::UIBtn);
    auto& hero = *PlayerControl::instance;
    if (button->name() == "StopBtn" && !hero.gameOver) {
        hero.stopBool = true;
        UIManager::instance->ShowDlg<StopDlg>();
    } else if (button->name() == "BtnStart") {
        bg->SetActive(false);
        hero.uiPlayerCamera->SetActive(false);
        btnStartObj->SetActive(false);
        preventBtnBool = false;
        StartGame();
    }
}

void RunDlg::OnClickExit() {
    LogInfo("OnClickExit");
    App::instance->OnClose();
}

Vector2 RunDlg::GetUIPosByScreen(Vector2 point) { return {point.x * 1280 / float(Screen::width), point.y * 720 / float(Screen::height)}; }

// ---- the offer of items ----------------------------------------------------------------------------------------------------------

int RunDlg::DrawItem() const {
    List<int> weights;
    for (auto& skill : ConfigManager::instance->skillConfig->infos) weights.Add(skill.percent);
    const int item = DrawByWeight(weights, 7);
    if (!firstBool || (item != 3 && item != 4)) return item;
    return Random::Range(0, 2) ? Random::Range(0, 3) : Random::Range(5, 8);
}

void RunDlg::RandomItem() {
    randomItemList.clear();
    for (int tries = 0; randomItemList.count() < 3; ++tries) {
        const int item = tries < 1000 ? DrawItem() : randomItemList.count();  // a table may leave fewer than three
        if (!randomItemList.Contains(item)) randomItemList.Add(item);
    }
    if (!firstBool) SDKControl::Instance()->DoStatisticsEvent("6", "event_2", "event_2", "1");
    auto& hero = *PlayerControl::instance;
    const bool heals = randomItemList.Contains(1) || randomItemList.Contains(3);
    if (hero.bloodVolume < hero.maxbloodVolume / 2 && !heals) randomItemList[Random::Range(0, 3)] = Random::Range(0, 2) ? 1 : 3;
    bg->SetActive(true);
    nowLv->object->SetActive(false);
    PlaySound(SoundId::choose_pop_appear);
    hero.UiPlayerCameraDepth(7);
    hero.uiPlayerCamera->SetActive(true);
}

}
