#include "minigames/games/races_and_runners/zelvorin/shop/Offers.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::StartBuffType) { VALUES(None, Fire, ShootSpeed) }
DESCRIBE(ZelvorinEnter::GunTrialDlg, ZelvorinEnter::Dlg) {
    FIELDS(titleText, fireGo, shootSpeedGo)
    STATE(startBuffType)
    METHODS(RandomRangeStartBuff, Btn_OnVedioTrailClick, Btn_OnExitClick, CallBack)
}
DESCRIBE(ZelvorinEnter::UnLockGunDlg, ZelvorinEnter::Dlg) {
    FIELDS(modeParent)
    STATE(mode, indexId)
    METHODS(Btn_OnExitClick, Btn_OnGoGunPanelClick)
}
DESCRIBE(ZelvorinEnter::SkinNewPlanDlg, ZelvorinEnter::Dlg) { METHODS(Btn_OnCloseClick) }
DESCRIBE(ZelvorinEnter::SkinButtonItem, engine::Component) {
    FIELDS(skinId, selectGo, curSelectGo, selectButtonGo, lockGo, unLockGo, nextDayGo)
    METHODS(OnRefresh, Btn_OnSelectSkinClick)
}
DESCRIBE(ZelvorinEnter::VedioUnLockPlayerModeGrounp, engine::Component) { FIELDS(playerModeItems) }
DESCRIBE(ZelvorinEnter::VictoryVedioDlg, ZelvorinEnter::Dlg) {
    FIELDS(modeParent, trailParent, avatarMode, modeSkinGo, trailSkinGo, freeBtnGo)
    STATE(mode, indexId, _skinType, _trail_L, _trail_R, awardType)
    METHODS(Btn_OnVedioTrailClick, Btn_OnExitClick, CallBack, SkinDlgGuideAction)
}
DESCRIBE(ZelvorinEnter::SkinDataId) { FIELDS(playBodyID, gunID, trailingID) }
DESCRIBE(ZelvorinEnter::BossAwardDlg, ZelvorinEnter::Dlg) {
    FIELDS(modeParent)
    STATE(mode, dataId, avatarCtr)
    METHODS(Btn_OnExitClick, Btn_OnVedioTrailClick, CallBack)
}
DESCRIBE(ZelvorinEnter::GiftDlg, ZelvorinEnter::Dlg) {
    FIELDS(powNumPanel, coinPanel)
    STATE(isPowNumPanel)
    METHODS(Btn_OnExitClick)
}
DESCRIBE(ZelvorinEnter::FoldStatue) { VALUES(FadeIn, FadeOut) }
DESCRIBE(ZelvorinEnter::FoldPanel, engine::Component) {
    FIELDS(statue, redFindGo)
    STATE(ani, isPlayAnimation)
    METHODS(Btn_OnFoldAnimationClick, ResetStatue, GetIsPlayAnimation)
}

namespace ZelvorinEnter {

static void Dress(SkinType type) {
    if (SkinSys::Instance) SkinSys::Instance->SetSinComponent(type);
}
static void StartNextRun() {
    if (MainWindow::Instance) MainWindow::Instance->OnStartGame();
}

// ---- guns ------------------------------------------------------------------------------------------------------------------------------

void GunTrialDlg::OnEnable() {
    RandomRangeStartBuff();
    Dlg::OnEnable();
}
void GunTrialDlg::RandomRangeStartBuff() {
    const bool speed = Random::Range(0, 100) > 49;
    startBuffType = speed ? StartBuffType::ShootSpeed : StartBuffType::Fire;
    titleText->text(speed ? "免费试用双倍射速" : "免费试用双倍火力");
    fireGo->SetActive(!speed);
    shootSpeedGo->SetActive(speed);
}
void GunTrialDlg::Btn_OnVedioTrailClick() { SDKControl::ShowAd(AdType::VIDEO, "15", {this, &GunTrialDlg::CallBack}); }
void GunTrialDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    auto& scene = *SceneControl::Instance;
    (startBuffType == StartBuffType::Fire ? scene.isStartFireUp : scene.isStartShootSpeedUp) = true;
    StartNextRun();
    Close();
}

void UnLockGunDlg::OnEnable() {
    auto& skins = SkinMgr::Instance();
    for (int id = 1; id <= skins.GetModeCount(SkinType::Gun); ++id)
        if (GameMgr::Instance().HeightestLevel() == skins.GetGunInfo(id).passLevel + 1) indexId = id;
    if (mode) Destroy(mode);
    mode = Tables()->_gunListConfig->GetGunMode(skins.GetGunInfo(indexId).gunName);
    if (mode) {
        mode->transform->SetParent(modeParent, false);
        mode->transform->localPosition(Vector3::zero);
        mode->transform->localEulerAngles(Vector3::zero);
        mode->transform->localScale(Vector3::one);
    }
    Dlg::OnEnable();
}
void UnLockGunDlg::Btn_OnExitClick() {
    Play(SoundType::Button);
    Close();
}

// ---- skins -----------------------------------------------------------------------------------------------------------------------------

void SkinButtonItem::OnEnable() {
    ActionMgr::Instance().OnNewSkinDlgRefreshAction.Add({this, &SkinButtonItem::OnRefresh});
    OnRefresh();
}
void SkinButtonItem::OnDisable() { ActionMgr::Instance().OnNewSkinDlgRefreshAction.Remove({this, &SkinButtonItem::OnRefresh}); }
void SkinButtonItem::OnRefresh() {
    const bool worn = SkinMgr::Instance().GetPlayerModeIndex() == skinId;
    selectGo->SetActive(worn);
    selectButtonGo->SetActive(!worn);
    curSelectGo->SetActive(true);
    if (skinId != 1 && skinId != 2) return;
    const bool open = skinId == 1 || IsBeforeToday(GameNodeMgr::Instance().LastSignInTime());
    unLockGo->SetActive(open);
    lockGo->SetActive(!open);
    nextDayGo->SetActive(!open);
}
void SkinButtonItem::Btn_OnSelectSkinClick() {
    auto& skins = SkinMgr::Instance();
    if (skins.GetPlayerModeIndex() == skinId) return;
    if (skins.JudgeSkinSwitch(skinId, SkinType::PlayBody)) skins.SwitchSkin(skinId, SkinType::PlayBody);
    else skins.AddSkin(skinId, SkinType::PlayBody);
    Dress(SkinType::PlayBody);
    ActionMgr::Instance().OnNewSkinDlgRefreshAction();
}

void VictoryVedioDlg::OnEnable() {
    modeParent->object->SetActive(false);
    trailParent->object->SetActive(false);
    Choose();
    ShowOffer();
    Dlg::OnEnable();
}

// What can't be had any more leaves the last kind, and offers nothing.
void VictoryVedioDlg::Choose() {
    const auto bodies = SkinMgr::Instance().GetNotUnlockPlayMode(GetSkinType::Vedio),
               trails = SkinMgr::Instance().GetNotUnlockTrailing(GetSkinType::Vedio);
    indexId = 1;
    if (bodies.empty() && trails.empty()) return;
    const bool body = trails.empty() || (!bodies.empty() && Random::Range(0, 100) > 50);
    const auto& ids = body ? bodies : trails;
    _skinType = body ? SkinType::PlayBody : SkinType::Trailing;
    awardType = body ? AwardType::PlayMode : AwardType::Trailing;
    indexId = ids[Random::Range(0, ids.count())];
}

void VictoryVedioDlg::ShowOffer() {
    const bool body = _skinType == SkinType::PlayBody, trail = _skinType == SkinType::Trailing;
    modeParent->object->SetActive(body);
    trailParent->object->SetActive(trail);
    modeSkinGo->SetActive(body);
    trailSkinGo->SetActive(trail);
    if (body) ShowBody(mode, modeParent, indexId);
    if (!trail) return;
    HoldTrails(_trail_L, _trail_R, avatarMode, indexId);
    avatarMode->PlayAnimation_ShowTrailing("dance");
}

void VictoryVedioDlg::Update() { freeBtnGo->SetActive(GuideMgr::Instance().guideStep == GuideStep::SkinDlgGuide); }

void VictoryVedioDlg::Btn_OnVedioTrailClick() {
    auto& guide = GuideMgr::Instance();
    if (guide.guideStep != GuideStep::SkinDlgGuide) return SDKControl::ShowAd(AdType::VIDEO, "7", {this, &VictoryVedioDlg::CallBack});
    ActionMgr::Instance().OnSkinDlgGuideFinishAction = {this, &VictoryVedioDlg::SkinDlgGuideAction};
    guide.OnCloseGuideDlgAction();
    Close();
    UIMgr::Instance->ShowDlg(UIDlgId::SkinDlag);
    guide.guideStep = GuideStep::Normal;
}

void VictoryVedioDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    TaskMgr::Instance().UpdateTask(TaskMgr::WatchVideos, 1);
    Close();
    GiveAward(awardType, indexId);
}

void VictoryVedioDlg::SkinDlgGuideAction() {
    SkinMgr::Instance().AddSkin(indexId, _skinType);
    Dress(_skinType);
    if (UIShowModeSys::Instance) UIShowModeSys::Instance->SetSinComponent(_skinType);
    ActionMgr::Instance().OnChangeSkinRefreshAction();
}

void BossAwardDlg::OnEnable() {
    const auto& suit = Tables()->stageConfig->Row(SceneControl::Instance->_curPassBossLevel).bossAwardData;
    dataId = suit.count() > 2 ? SkinDataId{suit[0], suit[1], suit[2]} : SkinDataId{};
    if (mode) Destroy(mode);
    mode = UIShowModeSys::Instance->CreateBossSuitTrail(dataId, avatarCtr);
    if (mode) {
        mode->transform->SetParent(modeParent, false);
        avatarCtr->PlayAnimation_ChangingRole("ChangingRole");
    }
    Dlg::OnEnable();
}
void BossAwardDlg::Btn_OnVedioTrailClick() { SDKControl::ShowAd(AdType::VIDEO, "11", {this, &BossAwardDlg::CallBack}); }
void BossAwardDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    SkinMgr::Instance().OnTrailBossSuit(dataId);
    Dress(SkinType::PlayBody);
    StartNextRun();
    Close();
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------------

void GiftDlg::OnEnable() {
    isPowNumPanel = Random::Range(0, 100) > 50;
    taken_ = false;
    powNumPanel->SetActive(isPowNumPanel);
    coinPanel->SetActive(!isPowNumPanel);
    Dlg::OnEnable();
}
void GiftDlg::Btn_OnExitClick() {
    if (std::exchange(taken_, true)) return;  // it takes a moment to close
    if (isPowNumPanel) {
        PowMgr::Instance().AddPow(5, true);
        if (UIAnimPool::Instance) UIAnimPool::Instance->CreatePowNumEffect();
    } else {
        if (UIAnimaPool_2::Instance) UIAnimaPool_2::Instance->CreateGoldEffect();
        CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, 50);
    }
    Close();
}

void FoldPanel::Btn_OnFoldAnimationClick() {
    if (isPlayAnimation) return;
    isPlayAnimation = true;
    ani->Play(statue == FoldStatue::FadeIn ? "FoldPanel_FadeIn" : "FoldPanel_FadeOut");
}
void FoldPanel::ResetStatue() {
    isPlayAnimation = false;
    statue = statue == FoldStatue::FadeIn ? FoldStatue::FadeOut : FoldStatue::FadeIn;
}
void FoldPanel::Update() {
    const auto& tasks = TaskMgr::Instance();
    if (redFindGo)
        redFindGo->SetActive(tasks.GetCurTaskStatue() || tasks.JudgeSignInCondition() || GameNodeMgr::Instance().EnterMapTimes() < 1);
}

}
