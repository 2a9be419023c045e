#include "minigames/games/app_shell_a/torvenik/meta/Collections.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"

DESCRIBE(TorvenikEnter::CollectionItem, engine::Component) {
    FIELDS(objType, index, select, lockObj, lockSelect, unLockEff, buyNum, signDay, lockAnim, bg)
    STATE(lockBool)
    METHODS(Init, BtnClick, ActBuy, ActAd, Unlock)
}
DESCRIBE(TorvenikEnter::HeroItem, TorvenikEnter::CollectionItem) {}
DESCRIBE(TorvenikEnter::WeaponItem, TorvenikEnter::CollectionItem) {}
DESCRIBE(TorvenikEnter::EffectItem, TorvenikEnter::CollectionItem) {}
DESCRIBE(TorvenikEnter::SceneItem, engine::Component) {
    FIELDS(index, playBtn, lockAnim, leveNum, unLockEff)
    METHODS(Init, UnLock, BtnClick)
}

namespace TorvenikEnter {

static MainLayer& Main() { return *MainLayer::instance; }

// ---- an entry --------------------------------------------------------------------------------------------------------------------

void CollectionItem::OnEnable() {
    lockBool2 = false;
    unLockEff->object->SetActive(false);
}

void CollectionItem::Init() {
    terms_ = Row();
    if (terms_.type != UnlockWay::None) ShowOnly(objType, int(terms_.type) - 1);
    if (terms_.type == UnlockWay::Money) buyNum->text(std::to_string(terms_.price));
    lockBool = Owned()[index];
    const bool current = index == Current();
    lockObj->SetActive(!lockBool);
    select->SetActive(lockBool && current);
    bg->sprite(Main().heroEffectInfo.btnBg2[!current]);
    lockSelect->SetActive(false);
}

void CollectionItem::Wear() {
    Current() = index;
    Redraw();
    Preview();
    Main().ShowUpAndBuy(MainLayer::MainBtnType::up);
    if (Trial() != TryType::Effect) Main().AtkHpNum();
}

void CollectionItem::BtnClick() {
    using BuyBtnType = MainLayer::BuyBtnType;
    PlaySound(SoundId::UIBtn);
    Strength();
    if (lockBool) return Wear();
    Redraw();
    lockSelect->SetActive(true);
    Preview();
    const auto& data = AppData::instance();
    if (terms_.type == UnlockWay::SignIn) Main().BuyAct({}, BuyBtnType::signIn, 0, signDay->text());
    if (terms_.type == UnlockWay::Money) Main().BuyAct({this, &CollectionItem::ActBuy}, BuyBtnType::buy, terms_.price);
    if (terms_.type == UnlockWay::Advert) Main().BuyAct({this, &CollectionItem::ActAd}, BuyBtnType::ad, 0);
    if (terms_.type == UnlockWay::Advert && data.tryType == Trial() && data.tryId == index)
        Main().ShowUpAndBuy(MainLayer::MainBtnType::tryIng);
}

void CollectionItem::ActBuy() {
    auto& money = AppData::instance().moneyNum;
    if (money < terms_.price) {
        Preview();
        return Main().NoMoney();
    }
    if (std::exchange(lockBool2, true)) return;
    Main().buyAct = nullptr;
    Main().ShowUpAndBuy(MainLayer::MainBtnType::up);
    lockBool = true;
    money -= terms_.price;
    Unlock();
}

// It is owned from the start, as whoever leaves the screen ends the clip.
void CollectionItem::Unlock() {
    Own();
    Preview();
    lockAnim->Play("LockAnim");
    StartRoutine(UIManager::AnimListener(lockAnim, "LockAnim", [self = Ref(this)] {
        self->Tell();
        self->unLockEff->object->SetActive(true);
        self->unLockEff->Play();
        self->Wear();
    }));
}

void CollectionItem::ActAd() {
    SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
        if (!watched || !self) return;
        AppData::instance().tryType = self->Trial();
        AppData::instance().tryId = self->index;
        AppData::instance().useTryBool = false;  // until a level uses it
        Main().ShowUpAndBuy(MainLayer::MainBtnType::tryIng);
    });
}

// ---- the three kinds -------------------------------------------------------------------------------------------------------------

template<class Config> static auto& RowOf(const Ref<Config>& table, int index) {
    const auto* row = table->GetInfo(index);
    if (!row) throw Error(Format("{} has no entry {}", table->type().name, index));
    return *row;
}

HeroItem::Terms HeroItem::Row() const {
    const auto& row = RowOf(ConfigManager::instance->SkinConfig, index);
    return {row.type, row.price};
}
void HeroItem::Preview() const {
    RewardPlayer::instance->Init(index);
    RewardPlayer::instance->PlayAnim();
}
void HeroItem::Strength() const { Main().RefreshAtkHp(index, AppData::instance().weaponId); }
void HeroItem::Tell() const { SDKControl::Instance()->DoStatisticsEvent("5", "skinUnlock", "skin", std::to_string(index)); }

WeaponItem::Terms WeaponItem::Row() const {
    const auto& row = RowOf(ConfigManager::instance->weaponConfig, index);
    return {row.type, row.price};
}
void WeaponItem::Strength() const { Main().RefreshAtkHp(AppData::instance().nowPlayerId, index); }
void WeaponItem::Tell() const { SDKControl::Instance()->DoStatisticsEvent("5", "buyWeapon", "buyWeapon", std::to_string(index)); }

EffectItem::Terms EffectItem::Row() const {
    const auto& row = RowOf(ConfigManager::instance->tailConfig, index);
    return {row.type, row.price};
}
void EffectItem::Tell() const { SDKControl::Instance()->DoStatisticsEvent("5", "buyEffeft", "buyEffeft", std::to_string(index)); }

// ---- worlds ----------------------------------------------------------------------------------------------------------------------

void SceneItem::Init() {
    const auto& data = AppData::instance();
    const bool open = data.unLockScenesBool[index];
    const int all = data.scenesLevelAll[index];
    unLockEff->object->SetActive(false);
    lockAnim->object->SetActive(!open);
    playBtn->SetActive(open);
    leveNum->text(Format("{}/{}", std::min(data.scenesLevelOK[index], all), all));
    UnLock();
}

void SceneItem::UnLock() {
    const auto& data = AppData::instance();
    if (index == 0 || data.unLockScenesBool[index] || !data.WorldComplete(index - 1) || lockAnim->IsPlaying("LockAnim2")) return;
    Main().unLockSceneIng = true;
    lockAnim->Play("LockAnim2");
    StartRoutine(UIManager::AnimListener(lockAnim, "LockAnim2", [self = Ref(this)] {
        ++AppData::instance().lv_Id;
        AppData::instance().unLockScenesBool[self->index] = true;
        Main().unLockSceneIng = false;
        self->unLockEff->object->SetActive(true);
        self->unLockEff->Play();
        self->lockAnim->object->SetActive(false);
        self->playBtn->SetActive(true);
    }));
}

void SceneItem::BuildLevelBar(int levels, const List<int>& bossLv) {
    enum { EndCap, Level, Boss };
    auto& banner = *TopLevelsDlg::instance;
    auto& items = *UIPool::instance;
    items.RestoreAll();
    banner.lvItmeList.clear();
    items.CreateItem(EndCap, banner.itemParent);
    for (int k = 1; k <= levels; ++k)
        banner.lvItmeList.Add(items.CreateItem(bossLv.Contains(k) ? Boss : Level, banner.itemParent)->GetComponent<LvItme>());
    items.CreateItem(EndCap, banner.itemParent);
}

void SceneItem::BtnClick() {
    auto& data = AppData::instance();
    SDKControl::Instance()->videoAdPlayingBool = false;
    if (Main().unLockSceneIng) return LogInfo("正在播放解锁动画..");
    ScenesInfo::instance->unLockScenes = false;
    data.firstGame = true;
    SoundManager::instance->PlayWorld(index);
    PlaySound(SoundId::UIBtn);
    auto& ui = *UIManager::instance;
    ui.ShowDlg<TopLevelsDlg>();
    ui.HideLayer<MainLayer>();
    StartLevel(index);
    const List<int>* bosses[] = {&data.grasslandBoss, &data.snowBoss, &data.OfficeBoss, &data.grasslandBoss};
    BuildLevelBar(data.scenesLevelAll[index], *bosses[index]);
    TopLevelsDlg::instance->Init(true);
    BeginWhenSeen(data.teachingBool);
}

}
