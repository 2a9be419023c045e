/*
 * Starts a level straight from the host's level number, or runs a hub where the player buys
 * upgrades, browses collections and goes on to play. Showing the hub reloads the hero's stats,
 * redraws the collection entries and dresses the showcase model from the ids in AppData. Presses
 * reach one handler that sorts them by object name. Upgrades pass through Up or SkillAd into
 * NowUp, which raises the level and lets UpLvInit work out prices and stats again. AppData holds
 * the levels, ids and money that these steps share, so it has to be written before the screen is
 * redrawn.
 */
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/Collections.h"
#include "minigames/games/app_shell_a/torvenik/meta/SignIn.h"
#include "minigames/games/app_shell_a/torvenik/meta/SkinDlg.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(TorvenikEnter::MainNewLayer, shella::BaseLayer) {
    STATICS(instance)
    METHODS(OnBtnListener)
}
// The list leaves out cost and shownLv, which UpLvInit fills in itself.
DESCRIBE(TorvenikEnter::UpgradeInfo) { FIELDS(now, add, money, btnList) }
DESCRIBE(TorvenikEnter::HeroEffectInfo) {
    FIELDS(heroItemList, weaponItemList, effectItemList, heroEffectList, heroBtn, weaponBtn, tailBtn, btnBg1, btnBg2)
}
// The order matters: the value is the index into upInfo and into the local arrays of UpLvInit. The
// names matter too, because NowUp sends them to the statistics.
DESCRIBE(TorvenikEnter::MainLayer::UpType) { VALUES(atk, hp, offLine) }
DESCRIBE(TorvenikEnter::MainLayer::MainBtnType) { VALUES(up, buy, tryIng) }
DESCRIBE(TorvenikEnter::MainLayer::BuyBtnType) { VALUES(signIn, ad, buy) }
DESCRIBE(TorvenikEnter::MainLayer, shella::BaseLayer) {
    FIELDS(setAnim, upAnim, soundType, vibrationType, upInfo, heroEffectInfo, sceneItemList, scrollView, upAndBuyInfo, buyType, buyNum,
           signDay)
    FIELDS(atkInfo, hpInfo, heroIcon, weaponIcon)
    STATE(unLockSceneIng)
    STATICS(instance)
    METHODS(OnBtnListener, AtkHpNum, RefreshAtkHp, UpLvInit, Up, SkillAd, NowUp, NoMoney, ShowHeroEffectList, HeroItemInit, WeaponItemInit)
    METHODS(EffectItemInit, SceneItemInit, ShowUpAndBuy, SetType, OpenTab)
}
DESCRIBE(TorvenikEnter::UpLvDlg, shella::BaseDlg) {}

namespace TorvenikEnter {

static UIManager& Screens() { return *UIManager::instance; }

// ---- the quick start -------------------------------------------------------------------------------------------------------------

void MainNewLayer::OnShow(Value obj) {
    constexpr int LevelsOfAWorld = 60;
    BaseLayer::OnShow(obj);
    // The host counts levels from 1 through all worlds, while AppData wants the level within its
    // world. One is taken off before dividing and put back afterwards: 60 gives world 0, level 60,
    // and 61 gives world 1, level 1.
    const int n = ScenesInfo::instance->lv_Id - 1, world = n / LevelsOfAWorld;
    AppData::instance().lv_Id = n % LevelsOfAWorld + 1;
    LogInfo(Format("大场景--{}", world));
    SoundManager::instance->PlayWorld(world);
    PlaySound(SoundId::UIBtn);
    Screens().HideLayer<MainNewLayer>();
    StartLevel(world);
    BeginWhenSeen(AppData::instance().teachingBool);
}

// ---- the hub ---------------------------------------------------------------------------------------------------------------------

void MainLayer::Awake() {
    // Comes before the early return, so that the singleton's own setup runs on every screen and
    // not just on long ones.
    MonoSingleton::Awake();
    if (!App::instance->longScreen || !scrollView) return;
    scrollView->sizeDelta({720, 480});
    scrollView->localPosition({});
}

void MainLayer::Start() { DatasInfo::instance->TimeInfo(); }

// The order counts for attack and life. AtkHpNum writes the table values of the hero and his
// weapon, then UpLvInit writes the values of the upgrades over them, and those are what remains
// when the hub is up.
void MainLayer::OnShow(Value obj) {
    auto& data = AppData::instance();
    upAnim->object->SetActive(false);
    unLockSceneIng = false;
    AtkHpNum();
    ShowHeroEffectList(0);
    BaseLayer::OnShow(obj);
    // Resets the toggle behind SetBtn, so that the first press after each showing plays
    // SetAnimShow.
    setAnimName = "SetAnimHide";
    Screens().HideDlg<TopLevelsDlg>();
    HeroItemInit();
    SceneItemInit();
    EffectItemInit();
    WeaponItemInit();
    UpLvInit();
    SoundManager::instance->PlayMusic(SoundId::BGMMain);
    auto& showcase = *RewardPlayer::instance;
    showcase.Init(data.nowPlayerId);
    showcase.ShowType(0);
    showcase.ShowWeapon(data.weaponId);
    ShowUpAndBuy(MainBtnType::up);
    // The pool may not exist yet, for example before a level has needed it; then there is nothing
    // to restore.
    if (auto items = UIPool::instance) items->RestoreAll();
    if (data.useTryBool) data.tryType = TryType::No;
}

// Takes life from the hero's row and attack from the weapon's. Both rows are looked up before
// anything is written, so a missing one throws and leaves the old stats whole.
void MainLayer::AtkHpNum() {
    auto& data = AppData::instance();
    const auto& tables = *ConfigManager::instance;
    const auto* hero = tables.SkinConfig->GetInfo(data.nowPlayerId);
    const auto* weapon = tables.weaponConfig->GetInfo(data.weaponId);
    if (!hero || !weapon) throw Error("the tables lack the hero or his weapon");
    data.maxbloodVolume = float(hero->hp);
    data.atk = weapon->atk;
    RefreshAtkHp(data.nowPlayerId, data.weaponId);
    if (auto player = PlayerControl::instance) {
        player->bloodVolume = float(hero->hp);
        player->attackNum = float(weapon->atk);
    }
}

// Changes only what is displayed, not the stats, so it can be called with other ids than those in
// AppData. A missing table row leaves its number as it was, but the ids also index the icon lists
// directly and must lie within them.
void MainLayer::RefreshAtkHp(int heroId, int weaponId) {
    const auto& tables = *ConfigManager::instance;
    if (auto* hero = tables.SkinConfig->GetInfo(heroId)) hpInfo.Show(float(hero->hp));
    if (auto* weapon = tables.weaponConfig->GetInfo(weaponId)) atkInfo.Show(float(weapon->atk));
    heroIcon->sprite(Screens().heroList[heroId]);
    weaponIcon->sprite(Screens().weaponIcon[weaponId]);
}

// ---- upgrades --------------------------------------------------------------------------------------------------------------------

int& MainLayer::Level(UpType upType) {
    auto& data = AppData::instance();
    return upType == UpType::atk ? data.atkLv : upType == UpType::hp ? data.hpLv : data.offLineLv;
}

// Works out value, gain and price of the three upgrades from their levels, redraws them and passes
// attack and life on to the player. It must run after any change of a level or of the money, since
// the prices and the choice of buttons are settled here.
void MainLayer::UpLvInit() {
    const auto& tuning = *DatasInfo::instance;
    const struct {
        int base;
        float growth;
    } kinds[] = {{tuning.basicAtk, tuning.addAtkNum}, {tuning.basicHp, tuning.addHpNum}, {tuning.basicOffLine, tuning.addOffLineNum}};
    int values[3];
    for (auto type : {UpType::atk, UpType::hp, UpType::offLine}) {
        auto& info = upInfo[int(type)];
        const auto [base, growth] = kinds[int(type)];
        const int level = Level(type);
        // Growth is linear on the base, and both results are cut to whole numbers. With base 10,
        // growth 0.5 and level 2, now is (0.5 * 2 + 1) * 10 = 20, the next level would give 25,
        // and add is 5.
        const int now = int((growth * float(level) + 1) * float(base)),
                  add = int((growth * float(level + 1) + 1) * float(base) - float(now));
        values[int(type)] = now;
        const char* sign = type == UpType::offLine ? "+" : "";
        // Level 0 costs 100 whatever basicUp is; with basicUp 0.5, level 2 costs 200.
        info.cost = int((tuning.basicUp * float(level) + 1) * 100);
        info.money->text(std::to_string(info.cost));
        // The comparison serves as the index: 0 shows the button for paying, 1 the one for when
        // money is short. Having exactly the price is enough.
        ShowOnly(info.btnList, AppData::instance().moneyNum < info.cost);
        info.now->text(Format("{}{}", sign, now));
        if (info.add) info.add->text(Format("+{}", add));
        // Only a changed level gets the animation, so reopening the hub leaves the numbers still.
        // shownLv begins at 0, which means an upgrade still at level 0 does not move on the first
        // showing either.
        if (std::exchange(info.shownLv, level) == level) continue;
        const auto t = info.now->transform;
        Tweens::Sequence().Append(Tweens::ScaleTo(t, 1.f, 0.1f)).Append(Tweens::ScaleTo(t, 0.83f, 0.1f));
        // Counts up to the new value from now - add. Since growth is linear, that is the value of
        // the level before, give or take the rounding: from 15 to 20 in the example above.
        Tweens::Value([from = float(now - add)] { return from; },
                      [text = info.now, sign](float v) { text->text(Format("{}{}", sign, FloorToInt(v))); }, float(now), 0.15f, info.now);
    }
    auto& data = AppData::instance();
    auto& hero = *PlayerControl::instance;
    // AppData and the live player are set together so that they agree. The player must exist by
    // now, as he is used without a check.
    hero.attackNum = float(data.atk = values[int(UpType::atk)]);
    hero.bloodVolume = data.maxbloodVolume = float(values[int(UpType::hp)]);
}

void MainLayer::Up(UpType upType) {
    // Keeps the price of the level being bought, because UpLvInit replaces cost with the next one
    // before NowUp is done.
    needMoneyNum = upInfo[int(upType)].cost;
    if (AppData::instance().moneyNum < needMoneyNum) NoMoney();
    else NowUp(upType, true);
}

void MainLayer::SkillAd(UpType upType) {
    // The layer may be gone when the advert ends, so self is tested before use. The outcome is
    // reported either way, but only a watched advert raises the level.
    SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this), upType](bool watched) {
        if (watched && self) self->NowUp(upType, false);
        SDKControl::Instance()->TellWatched("additiveAD", watched);
    });
}

// Both ways of upgrading end here; money says whether needMoneyNum is taken off. The statistics
// get the level from before the raise.
void MainLayer::NowUp(UpType upType, bool money) {
    const std::string name = EnumName(upType);
    SDKControl::Instance()->DoStatisticsEvent("5", name, name, std::to_string(Level(upType)));
    PlaySound(SoundId::LV_up);
    upAnim->object->SetActive(true);
    upAnim->Play("MainGuang");
    if (auto sparks = RewardPlayer::instance->upEff) sparks->Play();
    RewardPlayer::instance->PlayAnim();
    // The callback holds the flash itself and not the layer, and puts it away again once the
    // animation is reported done.
    StartRoutine(UIManager::AnimListener(upAnim, "MainGuang", [flash = upAnim] { flash->object->SetActive(false); }));
    // The level and the money change before UpLvInit, which reads both. Called earlier, it would
    // show the old price and might offer a button the player can no longer pay for.
    ++Level(upType);
    if (money) AppData::instance().moneyNum -= needMoneyNum;
    UpLvInit();
}

void MainLayer::NoMoney() {
    const std::string str = AppData::instance().English() ? "currency shortage!" : "金钱不足!";
    Screens().ShowDlg<shella::TableTipDlg>(std::map<std::string, std::string>{{"_text", str}});
}

// ---- collections -----------------------------------------------------------------------------------------------------------------

void MainLayer::ShowHeroEffectList(int tab) {
    const auto& info = heroEffectInfo;
    ShowOnly(info.heroEffectList, tab);
    const Ref<Image> tabs[] = {info.heroBtn, info.weaponBtn, info.tailBtn};
    // The comparison picks the picture: 0 for the chosen tab, 1 for the other two.
    for (int i = 0; i < 3; ++i) tabs[i]->sprite(info.btnBg1[i != tab]);
}

void MainLayer::HeroItemInit() {
    for (auto& item : heroEffectInfo.heroItemList) item->Init();
}
void MainLayer::WeaponItemInit() {
    for (auto& item : heroEffectInfo.weaponItemList) item->Init();
}
void MainLayer::EffectItemInit() {
    for (auto& item : heroEffectInfo.effectItemList) item->Init();
}
void MainLayer::SceneItemInit() {
    for (auto& item : sceneItemList) item->Init();
}

// Goes back to the hero and weapon held in AppData, so that nothing previewed before stays on the
// model or in the numbers. Tab 2 shows the trial of the current tail in place of the hero, and the
// lower part returns to the upgrades.
void MainLayer::OpenTab(int tab) {
    const auto& data = AppData::instance();
    auto& showcase = *RewardPlayer::instance;
    RefreshAtkHp(data.nowPlayerId, data.weaponId);
    tab == 0 ? HeroItemInit() : tab == 1 ? WeaponItemInit() : EffectItemInit();
    showcase.Init(data.nowPlayerId);
    showcase.ShowWeapon(data.weaponId);
    if (tab == 2) showcase.ShowTrialList(data.tailId);
    showcase.ShowType(tab == 2 ? 1 : 0);
    ShowHeroEffectList(tab);
    ShowUpAndBuy(MainBtnType::up);
}

// Keeps the action until BuyBtn is pressed, and a later call replaces it. The price is written
// only for buy and the day only for signIn, so the other kinds ignore those arguments.
void MainLayer::BuyAct(Callback<void()> action, BuyBtnType kind, int price, const std::string& dayText) {
    buyAct = action;
    ShowOnly(buyType, int(kind));
    if (kind == BuyBtnType::buy) buyNum->text(std::to_string(price));
    if (kind == BuyBtnType::signIn) signDay->text(dayText);
    ShowUpAndBuy(MainBtnType::buy);
}

// ---- buttons ---------------------------------------------------------------------------------------------------------------------

void MainLayer::SetType() {
    // Index 0 is the picture for on and 1 the one for off, hence the negation.
    ShowOnly(soundType, !SoundManager::instance->isEffectOn());
    ShowOnly(vibrationType, !SoundManager::instance->isVibrationOn());
}

// The names of the scene objects are the keys here, so renaming a button in the scene cuts it off
// without any error.
void MainLayer::OnBtnListener(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    auto& data = AppData::instance();
    const std::string& name = button->name();
    static const std::map<std::string, UpType> paid = {{"AddAtkBtn", UpType::atk},
                                                       {"AddHPBtn", UpType::hp},
                                                       {"AddOffLineBtn", UpType::offLine}},
                                               watched = {{"AtkNo", UpType::atk}, {"HpNo", UpType::hp}, {"OffLineNo", UpType::offLine}};
    static const std::map<std::string, int> tabs = {{"HeroBtn", 0}, {"WeaponBtn", 1}, {"EffectBtn", 2}};
    if (paid.contains(name)) Up(paid.at(name));
    else if (watched.contains(name)) SkillAd(watched.at(name));
    else if (tabs.contains(name)) OpenTab(tabs.at(name));
    else if (name == "SoundBtn") {
        // Music follows the effects and is not flipped by itself: with effects on and music off,
        // one press turns both off.
        data.isEffectOn = data.isMusicOn = !data.isEffectOn;
        data.isEffectOn ? SoundManager::instance->PlayMusic(SoundId::BGMMain) : SoundManager::instance->StopMusic();
        SetType();
    } else if (name == "VibrationBtn") {
        data.isVibration = !data.isVibration;
        SetType();
    } else if (name == "SetBtn") {
        SetType();
        setAnimName = setAnimName == "SetAnimHide" ? "SetAnimShow" : "SetAnimHide";
        setAnim->Play(setAnimName);
    } else if (name == "ExitGameBtn") Quit();
    else if (name == "BuyBtn") {
        // Runs a copy, because the action may itself call BuyAct and replace buyAct while it is
        // still running. With no action set, the press is only logged.
        if (const auto act = buyAct) act();
        else LogInfo("空...");
    } else if (name == "SkinBtn") Screens().ShowDlg<SkinDlg>(std::map<std::string, bool>{{"signIn", false}});
    else if (name == "SignInBtn") Screens().ShowDlg<SignInDlg>();
    else if (name == "StarBtn") {
        // The dialog is shown before it is reached through its instance. The hub hid this same bar
        // in OnShow, so it has to come back for the level.
        Screens().ShowDlg<TopLevelsDlg>();
        TopLevelsDlg::instance->Init(false);
        Screens().HideLayer<MainLayer>();
        Screens().ShowDlg<RunDlg>();
        PlayerControl::instance->Recovery();
        Screens().firstBool = false;
    }
}

void UpLvDlg::OnShow(Value obj) {
    RewardPlayer::instance->Init(AppData::instance().nowPlayerId);
    BaseDlg::OnShow(obj);
}

}
