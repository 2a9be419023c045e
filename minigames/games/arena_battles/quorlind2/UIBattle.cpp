#include "minigames/games/arena_battles/quorlind2/UIBattle.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseSkill.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Quorlind2::UIBattle, Component) {
    FIELDS(pl_battle, pl_pause, pl_boosters, pl_upgrades, pl_fail, CanvasGO, finger)
    FIELDS(lbl_gold, lbl_gem, lbl_lv, lbl_tower_cost, lbl_skill1_cost, lbl_skill2_cost, lbl_skill_buy_cost, slider_process)
    FIELDS(btn_try, btn_home, btn_restart, btn_buy, btn_skill1, btn_skill2, btn_pause_close, btn_upgrade, btn_boosters, btn_boosters_close)
    FIELDS(btn_upgrades_close, btn_skill_buy, img_skill1_cd, img_skill2_cd, img_auto_skill_cd, img_auto_skill_icon)
    FIELDS(pl_level_item, btn_skill, img_skill, SA, ShowLevelCount)
    STATE(Quorlind2Buy)
    STATICS(Instance)
    METHODS(ShowPauseView, UpdateGoldGem, SetSlider, getMonsterIcon, onHomeBtnClick, onRestartBtnClick, onBuyBtnClick, onSkill1BtnClick,
            onSkill2BtnClick)
    METHODS(onStartLevel, OnTryBtnClick, onUpgradeBtnClick, onUpgradesCloseBtnClick, onBoostersBtnClick, onBoostersCloseBtnClick,
            onButSkillBtnClick)
}

namespace Quorlind2 {

static auto& Setting() { return *Tower_Setting::Instance; }
static auto& Manager() { return *Tower_BattleManager::Instance; }

// Panels stay active: a hidden one has no size.
static void Show(const Ref<SceneObject>& panel, bool shown) { panel->transform->localScale(shown ? Vector3::one : Vector3()); }
void UIBattle::Swap(const Ref<SceneObject>& from, const Ref<SceneObject>& to) {
    Show(from, false);
    Show(to, true);
}

static void ShowPrice(const Ref<Text>& label, int price, int purse) {
    label->text(std::to_string(price));
    label->color(purse < price ? Color(1, 0, 0) : Color(1, 1, 1));
}
static int Cost(double price) { return Whole(price); }
static int CostOf(const Tower_SkillConfig& upgrade, int level) { return Cost(upgrade.GemCost + double(level) * upgrade.Number); }

// ---- making ----------------------------------------------------------------------------------------------------------------------

void UIBattle::Start() {
    MakeBoosters();
    MakeUpgrades();
    StartRoutine(RefreshWithTexts());
    m_skills[0] = {btn_skill1, img_skill1_cd, lbl_skill1_cost, {}};
    m_skills[1] = {btn_skill2, img_skill2_cd, lbl_skill2_cost, {}};
    refreshBuySkillBtn();
    initLevelUI();
    startLevel();
    auto bind = [this](const Ref<Button>& button, void (UIBattle::*click)()) { button->onClick.Add({this, click}); };
    bind(btn_home, &UIBattle::onHomeBtnClick);
    bind(btn_restart, &UIBattle::onRestartBtnClick);
    bind(btn_buy, &UIBattle::onBuyBtnClick);
    bind(btn_skill1, &UIBattle::onSkill1BtnClick);
    bind(btn_skill2, &UIBattle::onSkill2BtnClick);
    bind(btn_pause_close, &UIBattle::onStartLevel);
    bind(btn_try, &UIBattle::OnTryBtnClick);
    bind(btn_upgrade, &UIBattle::onUpgradeBtnClick);
    bind(btn_upgrades_close, &UIBattle::onUpgradesCloseBtnClick);
    bind(btn_boosters, &UIBattle::onBoostersBtnClick);
    bind(btn_boosters_close, &UIBattle::onBoostersCloseBtnClick);
    bind(btn_skill_buy, &UIBattle::onButSkillBtnClick);
    btn_boosters->object->SetActive(Setting().OpenBoosters);
    btn_upgrade->object->SetActive(Setting().OpenUpgrades);
    ShowPauseView(true, true);
}

void UIBattle::OnDestroy() {
    WithInstance::OnDestroy();
    for (auto& button : {btn_buy, btn_skill1, btn_skill2, btn_pause_close})
        if (button) button->onClick.RemoveAll();
}

static Ref<SceneObject> CopyBeside(const Ref<SceneObject>& original) {
    auto copy = Instantiate(original, original->transform->parent());
    copy->transform->localScale(Vector3::one);
    copy->SetActive(true);
    return copy;
}

// All skills but the two that are cast by hand and the three upgrades.
void UIBattle::MakeBoosters() {
    const auto& skills = Manager().SkillResList;
    for (int i = 2; i < skills.count() - 3; ++i) {
        const auto item = CopyBeside(btn_skill)->transform;
        UIBoosterData booster{.img_select = item->Find("img_select")->object,
                              .img_icon = item->Find("img_icon")->GetComponent<Image>(),
                              .img_lock = item->Find("img_lock")->object};
        const auto& config = *skills[i]->GetComponent<Tower_BaseSkill>()->SkillConfig;
        booster.SkillID = config.ID;
        booster.img_icon->sprite(SA->GetSprite(config.Icon));
        booster.img_select->SetActive(config.ID == Setting().AutoSkillID);
        booster.img_lock->SetActive(!Setting().HasAutoSkillList.Contains(config.ID));
        item->GetComponent<Button>()->onClick.Add([self = Ref(this), at = m_boosterList.count()] {
            if (self && !self->m_boosterList[at].locked()) self->SelectBooster(at);
        });
        m_boosterList.Add(booster);
    }
}

void UIBattle::MakeUpgrades() {
    for (auto& skill : Setting().OutSkillList) {
        auto config = Manager().GetSkillData(skill.SkillID);
        if (!config) continue;
        const auto item = CopyBeside(img_skill)->transform;
        auto button = item->Find("btn_upgrade");
        button->GetComponent<Button>()->onClick.Add([self = Ref(this), at = m_upgradeSkillList.count()] {
            if (self) self->Upgrade(at);
        });
        m_upgradeSkillList.Add({skill.SkillID, config, item->Find("lbl_info")->GetComponent<Text>(),
                                item->Find("lbl_tip")->GetComponent<Text>(), button->GetComponent<Button>(),
                                item->Find("img_skill_bg/img_skill_icon")->GetComponent<Image>(),
                                button->Find("lbl_skill_cost")->GetComponent<Text>()});
    }
}

Routine UIBattle::RefreshWithTexts() {
    co_await Until(TinyStaticData::TinyLang::LangCompleted);
    refreshOutSkill();
}

// ---- the level page --------------------------------------------------------------------------------------------------------------

// The strip shows a page of four levels.
void UIBattle::initLevelUI() {
    const int current = Setting().LevelIndex, page = std::max(1, ShowLevelCount);
    while (m_levelList.count() < ShowLevelCount) {
        const auto item = CopyBeside(pl_level_item)->transform;
        auto part = [&](int i) { return item->child(i)->object; };
        m_levelList.Add({item->object, part(0), part(1), part(2), part(3)->GetComponent<Text>(), part(4)});
    }
    for (int i = 0; i < m_levelList.count(); ++i) {
        const auto& item = m_levelList[i];
        const int index = current / page * page + i;
        const auto level = Setting().GetLevelData(index);
        item.root->SetActive(bool(level));
        if (!level) continue;
        const bool boss = !level->Boss.empty();
        item.img_level_0->SetActive(index < current);
        item.img_level_1->SetActive(index == current);
        item.img_level_2->SetActive(index > current);
        item.lbl_level->text(std::to_string(level->ID));
        item.img_boss->SetActive(boss);
        item.img_level_1->transform->localScale(Vector3::one * (boss ? 1.2f : 1));
    }
    m_levelData = Setting().GetLevelData(current);
}

void UIBattle::ShowPauseView(bool isWin, bool firstEnter) {
    const auto entry = Quorlind2Enter::Instance();
    if (!firstEnter) return isWin ? entry->Finish() : entry->Fail();
    Time::timeScale(0);
    pl_battle->SetActive(false);
    Show(pl_pause, true);
    pl_fail->SetActive(!isWin);
    CanvasGO->SetActive(false);
    initLevelUI();
    if (isWin) return;
    if (auto sounds = Tower_AudioManager::Instance) sounds->Play("Level_failed");
    entry->Fail();
}

void UIBattle::onStartLevel() {
    if (pl_fail->activeSelf()) {
        LogOrdinaryError("返回主页");
        const auto close = Setting().Close;
        Destroy(Manager().object);
        return close.Try();
    }
    if (Setting().LevelIndex == 0) Quorlind2Buy = 0;
    startLevel();
}
void UIBattle::OnTryBtnClick() {
    Quorlind2Enter::Instance()->TryAgain();
    startLevel();
}
void UIBattle::onHomeBtnClick() { Quorlind2Enter::Instance()->Back(); }
void UIBattle::onRestartBtnClick() { Callback(Setting().Reset).Try(); }

void UIBattle::startLevel() {
    CanvasGO->SetActive(true);
    Time::timeScale(1);
    pl_battle->SetActive(true);
    for (auto& panel : {pl_pause, pl_boosters, pl_upgrades}) Show(panel, false);
    SetSlider(0);
    initSkill();
    UpdateGoldGem();
    Manager().StartLevel();
}

// ---- the battle ------------------------------------------------------------------------------------------------------------------

void UIBattle::SetSlider(float value) { slider_process->value(value); }

int UIBattle::TowerCost() const { return Cost(Setting().BuyTowerGoldCost * (double(Setting().BuyCount) + 1)); }

void UIBattle::UpdateGoldGem() {
    constexpr int LessonLength = 4;
    const int gold = Setting().Gold, gem = Setting().Gem;
    lbl_gold->text(std::to_string(gold));
    lbl_gem->text(std::to_string(gem));
    ShowPrice(lbl_tower_cost, TowerCost(), gold);
    finger->SetActive(Setting().LevelIndex == 0 && Quorlind2Buy <= LessonLength && gold >= TowerCost());
    for (auto& skill : m_skills)
        if (skill.data) ShowPrice(skill.cost, skill.data->GemCost, gem);
    refreshOutSkill();
}

void UIBattle::onBuyBtnClick() {
    auto& setting = Setting();
    const int price = TowerCost();
    if (setting.Gold < price) return;
    ++Quorlind2Buy;
    if (!Manager().AddTower(setting.TowerLv - 1, setting.TowerLv, -1, true)) return;
    setting.Gold -= price;
    ++setting.BuyCount;
    UpdateGoldGem();
    if (auto sounds = Tower_AudioManager::Instance) sounds->Play("Buy_tower");
}

void UIBattle::initSkill() {
    const auto& level = *m_levelData;
    lbl_lv->text(Fill("{0} {1}", Dravo::Common::GameSchemeProxy::Lang::Get(3014).value_or(""), level.ID));
    for (int i : {0, 1}) {
        auto& skill = m_skills[i];
        const bool offered = (i == 0 ? level.Skill1ID : level.Skill2ID) != 0;
        skill.button->object->SetActive(offered);
        if (!offered) continue;
        skill.uses = i == 0 ? level.Skill1IDUseCount : level.Skill2IDUseCount;
        skill.data = Manager().GetSkillData(i + 1);
        skill.button->image()->sprite(SA->GetSprite(skill.data->Icon));
        skill.cooldown->object->SetActive(skill.data->CD > 0);
        skill.cooldown->fillAmount(0);
        skill.left = 0;
    }
    initAutoSkill();
}

void UIBattle::initAutoSkill() {
    m_autoSkillData = Setting().AutoSkillID != 0 ? Manager().GetSkillData(Setting().AutoSkillID) : nullptr;
    img_auto_skill_icon->object->SetActive(bool(m_autoSkillData));
    if (!m_autoSkillData) return;
    img_auto_skill_icon->sprite(SA->GetSprite(m_autoSkillData->Icon));
    m_time = m_autoSkillData->CD;
    img_auto_skill_cd->fillAmount(1);
}

void UIBattle::Cast(int i) {
    auto& skill = m_skills[i];
    if (!skill.data || Setting().Gem < skill.data->GemCost || !skill.cooldown->object->activeSelf() || skill.cooldown->fillAmount() > 0)
        return;
    Setting().Gem -= skill.data->GemCost;
    UpdateGoldGem();
    Instantiate(Manager().GetSkill(skill.data->ID), Manager().transform);
    skill.left = skill.data->CD;
    skill.cooldown->fillAmount(1);
    if (--skill.uses > 0) return;
    skill.uses = 0;
    skill.button->object->SetActive(false);
}

void UIBattle::Update() {
    if (!m_autoSkillEnable || Manager().State != Tower_BattleState::Battling) return;
    if (m_autoSkillData) {
        const auto& skill = *m_autoSkillData;
        const bool summons = skill.Type != Tower_SkillType::AutoSkill1 && skill.Type != Tower_SkillType::AutoSkill2;
        if (summons && Manager().SummonObjectList.count() == skill.Number) return;  // the other skills rest with it
        if ((m_time -= Time::frameTime()) < 0) {
            m_time = skill.CD;
            Instantiate(Manager().GetSkill(skill.ID), Manager().transform);
        }
        img_auto_skill_cd->fillAmount(m_time / skill.CD);
    }
    for (auto& skill : m_skills) {
        if (skill.left <= 0 || !skill.cooldown->object->activeSelf()) continue;
        skill.left = std::max(0.f, skill.left - Time::frameTime());
        skill.cooldown->fillAmount(skill.left / skill.data->CD);
    }
}

std::string UIBattle::getMonsterIcon(const std::string& res) const {
    for (auto& boss : Manager().BossResList)
        if (boss->name() == res) return boss->GetComponent<Tower_BaseMonster>()->TempData.Icon;
    return "";
}

// ---- the shops -------------------------------------------------------------------------------------------------------------------

int UIBattle::BoosterCost() const {
    const auto owned = std::ranges::count_if(m_boosterList, [](auto& booster) { return !booster.locked(); });
    return Cost(Setting().BuySkillGem + double(owned) * Setting().BuySkillAddGem);
}

void UIBattle::refreshBuySkillBtn() {
    btn_skill_buy->object->SetActive(std::ranges::any_of(m_boosterList, &UIBoosterData::locked));
    ShowPrice(lbl_skill_buy_cost, BoosterCost(), Setting().Gem);
}

void UIBattle::onBoostersBtnClick() {
    Swap(pl_pause, pl_boosters);
    refreshBuySkillBtn();
}

// Which one it is, is up to luck.
void UIBattle::onButSkillBtnClick() {
    const int price = BoosterCost();
    List<int> locked;
    for (int i = 0; i < m_boosterList.count(); ++i)
        if (m_boosterList[i].locked()) locked.Add(i);
    if (Setting().Gem < price || locked.empty()) return;
    Setting().Gem -= price;
    const int i = locked[Random::Range(0, locked.count())];
    Setting().HasAutoSkillList.Add(m_boosterList[i].SkillID);
    m_boosterList[i].img_lock->SetActive(false);
    SelectBooster(i);
    refreshBuySkillBtn();
    UpdateGoldGem();
}

void UIBattle::SelectBooster(int i) {
    for (auto& booster : m_boosterList) booster.img_select->SetActive(false);
    m_boosterList[i].img_select->SetActive(true);
    Setting().AutoSkillID = m_boosterList[i].SkillID;
}

void UIBattle::refreshOutSkill() {
    using TinyStaticData::TinyLang;
    for (auto& item : m_upgradeSkillList) {
        const int level = Setting().GetOutSkillLv(item.SkillID);
        item.lbl_info->text(Format("{}%", Share(item.SkillConfig->DamageScale, level) + 100));
        item.img_skill_icon->sprite(SA->GetSprite(item.SkillConfig->Icon));
        item.img_skill_icon->SetNativeSize();
        if (TinyLang::LangCompleted()) item.lbl_tip->text(TinyLang::Get(int(ToInteger(item.SkillConfig->Des).value_or(0))));
        ShowPrice(item.lbl_skill_cost, CostOf(*item.SkillConfig, level), Setting().Gem);
    }
    Manager().UpdateTowerAttr();
}

void UIBattle::Upgrade(int i) {
    const auto& item = m_upgradeSkillList[i];
    auto* skill = Setting().OutSkill(item.SkillID);
    const int price = CostOf(*item.SkillConfig, skill->Lv);
    if (Setting().Gem < price) return;
    Setting().Gem -= price;
    ++skill->Lv;
    UpdateGoldGem();
}

}
