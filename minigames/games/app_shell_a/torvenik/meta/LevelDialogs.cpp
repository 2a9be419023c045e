#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"
#include "minigames/games/app_shell_a/torvenik/AiBullet.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::LvItme::Kind) { VALUES(No, Natural, Boss) }
DESCRIBE(TorvenikEnter::LvItme, engine::Component) {
    FIELDS(icon, lvText, lvItmeType, bgSpriteList)
    STATE(lv)
    METHODS(Init)
}
DESCRIBE(TorvenikEnter::LvItem, TorvenikEnter::LvItme) {}
DESCRIBE(TorvenikEnter::TopLevelsDlg, shella::BaseDlg) {
    FIELDS(bgSprite_G, bgSprite_S, bgSprite_O, lvInfo, itemParent, nowLv, canvasGroup)
    STATE(lvItmeList)
    STATICS(instance)
    METHODS(Init, Alpha)
}
DESCRIBE(TorvenikEnter::StopDlg, shella::BaseDlg) {
    FIELDS(anim)
    METHODS(BtnClick)
}
DESCRIBE(TorvenikEnter::StopItem, engine::Component) {
    FIELDS(id, bg)
    STATE(bgId)
}
DESCRIBE(TorvenikEnter::RewardPlayer, engine::Component) {
    FIELDS(playerList, playerList2, typeList, trialList, weaponList, weaponList2, weaponList3, anim1, upEff, rotateObj, rotateSpeed)
    STATICS(instance)
    METHODS(Init, ShowType, ShowTrialList, ShowWeapon, PlayAnim)
}
DESCRIBE(TorvenikEnter::ResultDlg, shella::BaseDlg) {
    FIELDS(anim, title, lv, rewardName, rawFilledNum, titleColor, reward, noReward, di, clostBtn, now100Btn, nextBtn, getBtn, againBtn,
           rawImage)
    STATE(rewardType, rewardId)
    METHODS(OnClickList, ShowType, ShowReward)
}
DESCRIBE(TorvenikEnter::ReadyItem, engine::Component) { FIELDS(icon, des, num) }
DESCRIBE(TorvenikEnter::ReadyDlg, shella::BaseDlg) {
    FIELDS(anim, iconSprite, gameTypeSprite, lv, timeText, gameType, itemParent, item, uiCamera, showTime1)
    STATICS(instance)
}
DESCRIBE(TorvenikEnter::ReviveDlg, shella::BaseDlg) {
    FIELDS(countDownText, stepsText, allTime, reviveBtn, closeBtn, quickenBtn, reviveAnim, centerAnim, title, titleSprite, stepsObj)
    METHODS(OnClickBtnList)
}
DESCRIBE(TorvenikEnter::RewardDlg, shella::BaseDlg) {
    FIELDS(closeBtn, weapIcon, weapIconList)
    METHODS(BtnClickList)
}
DESCRIBE(TorvenikEnter::TopMoney, engine::Component) {
    FIELDS(moneyIcon, moneyNum)
    STATICS(instance)
    METHODS(RefreshMoney)
}

namespace TorvenikEnter {

static UIManager& Ui() { return *UIManager::instance; }
static const char* In(const char* english, const char* chinese) { return AppData::instance().English() ? english : chinese; }
static void AskInterstitial() {
    if (AppData::instance().haveInterBool) SDKControl::Instance()->ShowAd(AdType::INTERSTITIAL);
}

// ---- the world's banner ----------------------------------------------------------------------------------------------------------

void LvItme::Init(bool nowBool) {
    const auto& banner = *TopLevelsDlg::instance;
    const List<Ref<Sprite>>* of[] = {&banner.bgSprite_G, &banner.bgSprite_S, &banner.bgSprite_O};
    if (const int world = ScenesInfo::instance->scenesId; world < 3) bgSpriteList = *of[world];
    icon->sprite(bgSpriteList[(lvItmeType == Kind::Natural ? 0 : 2) + nowBool]);
}

void TopLevelsDlg::PlaceBanner() { lvInfo->localPosition({0, App::instance->longScreen ? -122.f : -140.f, 0}); }

// The last level may have faded it out.
void TopLevelsDlg::OnShow(Value obj) {
    canvasGroup->alpha = 1;
    BaseDlg::OnShow(obj);
}

void TopLevelsDlg::Init(bool changeBool) {
    static constexpr const char* Worlds[][2] = {{"1.DENSE FORESTS", "1.幽绿森林"},
                                                {"2.SNOWY CHRISTMAS", "2.冰雪圣诞"},
                                                {"2.MINI OFFICE", "2.迷你办公"},
                                                {"2.WILD DESERT", "2.荒野沙漠"}};
    if (const int world = ScenesInfo::instance->scenesId; world < 4) nowLv->text(In(Worlds[world][0], Worlds[world][1]));
    for (int k = 0; changeBool && k < lvItmeList.count(); ++k) {
        lvItmeList[k]->lv = k + 1;
        lvItmeList[k]->lvText->text(std::to_string(k + 1));
    }
    const int now = AppData::instance().lv_Id;
    Tweens::LocalMoveTo(itemParent, {92.f - 92.f * float(now), -20, 0}, 0.2f).OnComplete([self = Ref(this), now] {
        RunDlg::instance->RefreshNowLv();
        for (auto& level : self->lvItmeList) {
            level->Init(level->lv == now);
            level->transform->localScale(Vector3::one * (level->lv == now ? 1.3f : 1));
        }
    });
}

void TopLevelsDlg::Alpha(float alpha, float time, bool show) {
    if (AppData::instance().teaching < 4) {
        canvasGroup->alpha = 0;
        return;
    }
    Tweens::FadeTo(canvasGroup, alpha, time).SetUnscaled().OnComplete([show] {
        if (!show) Ui().HideDlg<TopLevelsDlg>();
    });
}

// ---- the pause -------------------------------------------------------------------------------------------------------------------

void StopDlg::OnShow(Value obj) {
    PlayerControl::instance->UiPlayerCameraDepth(0);
    BaseDlg::OnShow(obj);
    auto& data = AppData::instance();
    if (++data.stopClickNum < data.stopClickIn) return;
    data.stopClickNum = 0;
    AskInterstitial();
}

void StopDlg::BtnClick(Ref<SceneObject> button) {
    Ui().HideMoveTips();
    PlaySound(SoundId::UIBtn);
    if (button->name() == "CloseBtn") GoOn();
    else if (button->name() == "GiveUpBtn")
        Leave(anim, "CenterOut", [] {  // all of it, as a press on the other button may have come first
            Ui().HideDlg<RunDlg>();
            PlayerControl::instance->uiPlayerCamera->SetActive(false);
            Ui().ShowDlg<ResultDlg>();
            Ui().HideDlg<StopDlg>();
        });
}
void StopDlg::GoOn() {
    Leave(anim, "CenterOut", [] {
        PlayerControl::instance->UiPlayerCameraDepth(8);
        PlayerControl::instance->stopBool = false;
        Ui().HideDlg<StopDlg>();
    });
}

// All compare with the first item's tiers.
void StopItem::OnEnable() {
    const auto& hero = *PlayerControl::instance;
    const std::map<int, float> held = {{0, hero.ATK_UP * 100},  {1, hero.skill_1 * 100}, {2, hero.DAMAGE_REDUCE * 100},
                                       {3, hero.skill_3 * 100}, {5, hero.skill_5 * 100}, {6, hero.skill_6 * 10000},
                                       {7, hero.skill_7}};
    const auto found = held.find(id);
    if (found == held.end()) return;
    const float num = found->second;
    const auto& tiers = ConfigManager::instance->skillDetailedConfig->infos[0].skillList;
    const float C = tiers[0], B = tiers[1], A = tiers[2], S = tiers[3];
    if (num >= S) bgId = 3;
    else if (id <= 3) bgId = num <= C ? 0 : num <= B ? 1 : num <= A ? 2 : bgId;
    else if (num >= B) bgId = num < A ? 1 : 2;
    bg->sprite(RunDlg::instance->bgSpriteList[bgId]);
}

// ---- the showcase ----------------------------------------------------------------------------------------------------------------

void RewardPlayer::Init(int id, bool) {
    ShowOnly(playerList, id);
    ShowOnly(playerList2, id);
}

void RewardPlayer::ShowWeapon(int index) {
    for (auto* weapons : {&weaponList, &weaponList2, &weaponList3}) ShowOnly(*weapons, index);
    PlayAnim();
}

void RewardPlayer::PlayAnim() {
    for (int j = weaponList.count(); j-- > 0;)
        if (weaponList[j]->activeSelf()) return anim1->Play(j < 6 ? Format("Show0{}", j + 1) : std::to_string(j), 0, 0);
}

void RewardPlayer::Update() {
    if (rotateObj->object->active()) rotateObj->Rotate({0, rotateSpeed * Time::frameTime(), 0});
}

// ---- the result ------------------------------------------------------------------------------------------------------------------

void ResultDlg::OnShow(Value obj) {
    auto& data = AppData::instance();
    auto& hero = *PlayerControl::instance;
    AskInterstitial();
    di->SetActive(false);
    rewardType = ShowType();
    ++data.teaching;
    const char* names[] = {"", In("New Hero", "新角色"), In("New Weapon", "新武器"), In("New Effect", "新特效")};
    lv->text(In("Level:", "关卡:") + std::to_string(data.lv_Id));
    if (rewardType != TryType::No) rewardName->text(names[int(rewardType)]);
    data.tryType = TryType::No;
    RunDlg::instance->runCountDown->PlayAnim("Idle");
    Ui().HideDlg<TopLevelsDlg>();
    RunDlg::instance->HideCombo();
    if (hero.dieBool) hero.gameResult = false;
    const bool won = hero.gameResult;
    title->text(won ? In("Complete", "成功") : In("Failure", "失败"));
    title->color(titleColor[!won]);
    PlaySound(won ? SoundId::win : SoundId::lose);
    if (won && data.teaching > 3) data.rewardNum += DatasInfo::instance->rewardNum;
    if (!won) {
        SDKControl::Instance()->DoStatisticsLevel(LevelStatus::Fail);
        if (SDKControl::Instance()->showInieBool) AskInterstitial();
    }
    const bool again = !won || data.WorldComplete(ScenesInfo::instance->themeIndex);
    nextBtn->SetActive(!again);
    againBtn->SetActive(again);
    ShowReward();
    const bool offers = data.teaching > 3 && rewardType != TryType::No;
    reward->SetActive(offers);
    noReward->SetActive(!offers);
    BaseDlg::OnShow(obj);
}

// What the player doesn't own yet: a hero rather than a weapon, and that rather than an effect.
TryType ResultDlg::ShowType() {
    const auto& data = AppData::instance();
    auto missing = [this](const List<bool>& owned) {
        const int first = owned.IndexOf(false);
        if (first >= 0) rewardId = first;
        return first >= 0;
    };
    auto& showcase = *RewardPlayer::instance;
    if (missing(data.lockPlayerBool)) {
        showcase.ShowType(0);
        showcase.Init(rewardId, true);
        di->SetActive(true);
        return TryType::Hero;
    }
    if (missing(data.unLockWeaponBool)) {
        showcase.ShowType(2);
        showcase.ShowWeapon(rewardId);
        return TryType::Weapon;
    }
    if (missing(data.unLockTailBool)) {
        showcase.Init(data.nowPlayerId, true);
        showcase.ShowType(1);
        showcase.ShowTrialList(rewardId);
        return TryType::Effect;
    }
    return TryType::No;
}

void ResultDlg::ShowReward() {
    const float share = AppData::instance().rewardNum;
    const bool full = share >= 100;
    rawFilledNum->text(Format("{}%", int(share)));
    rawImage->fillAmount(1 - share / 100);
    for (auto& part : {rawImage->object, rawFilledNum->object, now100Btn}) part->SetActive(!full);
    getBtn->SetActive(full);
}

void ResultDlg::OnClickList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    const std::string& name = button->name();
    if (name == "ClostBtn") {
        AiBulletPool::instance->RestoreAll();
        AppData::instance().firstMain = false;
        Leave(anim, "CenterOut", {this, &ResultDlg::ToStart});
    } else if (name == "NextBtn" || name == "AgainBtn") Leave(anim, "CenterOut", {this, &ResultDlg::Again});
    else if (name == "Now100Btn")
        SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
            if (!watched || !self) return;
            AppData::instance().rewardNum = 100;
            self->ShowReward();
        });
    else if (name == "GetBtn")
        SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
            if (watched && self) self->Grant();
        });
}

void ResultDlg::ToStart() {
    Ui().HideDlg<ResultDlg>();
    PlayerControl::instance->Init(false);
    PlayerControl::instance->Recovery();
    Ui().HideDlg<RunDlg>();
    Ui().ShowLayer<MainNewLayer>();
}

void ResultDlg::Again() {
    Ui().HideLayer<MainLayer>();
    Ui().HideLayer<MainNewLayer>();
    StartLevel(ScenesInfo::instance->scenesId);
    if (auto banner = TopLevelsDlg::instance) banner->Init(true);
    BeginWhenSeen(true);
    Ui().HideDlg<ResultDlg>();
}

void ResultDlg::Grant() {
    auto& data = AppData::instance();
    if (rewardType == TryType::Hero) {
        RewardPlayer::instance->PlayAnim();
        RewardPlayer::instance->Init(rewardId, true);
        data.nowPlayerId = rewardId;
        data.lockPlayerBool[rewardId] = true;
        if (auto main = MainLayer::instance) main->HeroItemInit();
    } else if (rewardType == TryType::Weapon) {
        data.weaponId = rewardId;
        data.unLockWeaponBool[rewardId] = true;
    } else if (rewardType == TryType::Effect) {
        data.tailId = rewardId;
        data.unLockTailBool[rewardId] = true;
    }
    data.rewardNum = 0;
    getBtn->SetActive(false);
    now100Btn->SetActive(false);
}

// ---- before a level --------------------------------------------------------------------------------------------------------------

void ReadyItem::Init(AiEnemyId kind, int count, const List<Ref<Sprite>>& icons) {
    icon->sprite(icons[int(kind)]);
    const bool fixed = kind == AiEnemyId::banzi || kind == AiEnemyId::XiangZi;
    des->text(fixed ? In("Immobile", "固定的") : In("Mobile", "移动的"));
    num->text(Format("x{}", count));
}

void ReadyDlg::OnShow(Value obj) {
    constexpr int Rows = 6;
    const auto& scenes = *ScenesInfo::instance;
    uiCamera->depth = 10;
    const bool inSteps = scenes.gameType == ScenesInfo::GameType::steps;
    lv->text(In("Level:", "关卡:") + std::to_string(AppData::instance().lv_Id));
    timeText->text(std::to_string(inSteps ? scenes.steps : scenes.allTime));
    gameType->sprite(gameTypeSprite[inSteps]);
    gameType->SetNativeSize();
    LetAllMove(false);
    BaseDlg::OnShow(obj);
    showTime2 = 0;
    showBool = true;
    while (itemParent->childCount() < Rows) Instantiate(item, itemParent);
    List<AiEnemyId> kinds;
    for (auto kind : scenes.aIEnemyIdList)
        if (!kinds.Contains(kind)) kinds.Add(kind);
    for (int i = 0; i < itemParent->childCount(); ++i) {
        const auto row = itemParent->child(i);
        row->object->SetActive(i < kinds.count());
        if (i < kinds.count())
            row->GetComponent<ReadyItem>()->Init(kinds[i], int(std::ranges::count(scenes.aIEnemyIdList, kinds[i])), iconSprite);
    }
}

void ReadyDlg::Update() {
    if (!showBool || ++showTime2 < showTime1) return;
    showBool = false;
    Leave(anim, "CenterOut", [camera = uiCamera] {
        camera->depth = 2;
        LetAllMove(true);
        Ui().HideDlg<ReadyDlg>();
    });
}

// ---- a new life ------------------------------------------------------------------------------------------------------------------

void ReviveDlg::OnEnable() {
    const bool inSteps = ScenesInfo::instance->gameType == ScenesInfo::GameType::steps;
    title->sprite(titleSprite[AppData::instance().English()]);
    reviveBtn->interactable(true);
    closeBtn->interactable(true);
    SDKControl::Instance()->DoStatisticsEvent("5", "Revive", "Revive", "showRevive");
    allTime2 = allTime;
    timeGo = 0;
    goTimeBool = !inSteps;
    closeBtn->object->SetActive(inSteps);
    quickenBtn->object->SetActive(!inSteps);
    stepsObj->SetActive(inSteps);
    stepsText->text(Format("+{}", DatasInfo::instance->reviveSteps));
    reviveAnim->object->SetActive(!inSteps);
}

void ReviveDlg::Update() {
    constexpr int FramesASecond = 60;
    if (goTimeBool && !SDKControl::Instance()->videoAdPlayingBool && ++timeGo >= FramesASecond) {
        timeGo = 0;
        reviveAnim->Play("ReviveAnim");
        if (--allTime2 <= 0) GiveUp();
    }
    countDownText->text(std::to_string(allTime2));
}

void ReviveDlg::Hide(Callback<void()> act) {
    goTimeBool = false;
    allTime2 = std::max(allTime2, 0);
    reviveBtn->interactable(false);
    closeBtn->interactable(false);
    Leave(centerAnim, "CenterOut", [act] {
        act.Try();
        Ui().HideDlg<ReviveDlg>();
    });
}

void ReviveDlg::GiveUp() {
    Hide([] { Ui().ShowDlg<ResultDlg>(); });
}

// The level goes on from where it stood.
void ReviveDlg::Revive() {
    auto& screen = *RunDlg::instance;
    if (AppData::instance().teachingBool) {
        if (ScenesInfo::instance->gameType == ScenesInfo::GameType::steps) screen.stepsCountDown->Init(0, 0);
        else screen.runCountDown->Init(true);
    }
    Ui().HideDlg<ResultDlg>();
    PlayerControl::instance->BeReborn();
    if (auto banner = TopLevelsDlg::instance) {
        banner->PlaceBanner();
        banner->Alpha(0, 1.2f, false);
    }
    PlayerControl::instance->uiPlayerCamera->SetActive(false);
    LetAllMove(true);
    screen.preventBtnBool = false;
    PlayerControl::instance->TestGameOver();
    SDKControl::Instance()->DoStatisticsEvent("5", "Revive", "Revive", "adBackRevive");
}

void ReviveDlg::OnClickBtnList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    const std::string& name = button->name();
    if (name == "ReviveBtn") {
        SDKControl::Instance()->DoStatisticsEvent("5", "Revive", "Revive", "clickRevive");
        SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
            SDKControl::Instance()->TellWatched("reviveAD", watched);
            if (watched && self) self->Hide({self.operator->(), &ReviveDlg::Revive});
        });
    } else if (name == "CloseBtn") GiveUp();
    else if (name == "QuickenBtn") allTime2 = std::max(allTime2 - 1, 0);
}

// ---- rewards and money -----------------------------------------------------------------------------------------------------------

void RewardDlg::OnShow(Value obj) {
    weapIcon->sprite(weapIconList[AppData::instance().nowPlayerId]);
    weapIcon->SetNativeSize();
    closeBtn->SetActive(false);
    time = 0;
    BaseDlg::OnShow(obj);
}

void RewardDlg::Update() {
    constexpr int ButtonFrames = 120;
    if (++time == ButtonFrames) closeBtn->SetActive(true);
}

void RewardDlg::BtnClickList(Ref<SceneObject> button) {
    if (button->name() != "CloseBtn") return;
    Ui().HideDlg<RewardDlg>();
    Ui().ShowRewardPlayer(false);
}

void TopMoney::RefreshMoney() {
    money_.Show(AppData::instance().moneyNum, moneyNum);
    if (auto main = MainLayer::instance; main && main->object->active()) main->HeroItemInit();
}

}
