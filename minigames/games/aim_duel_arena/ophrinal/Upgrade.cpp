#include "minigames/games/aim_duel_arena/ophrinal/Upgrade.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/BattleData.h"
#include "minigames/games/aim_duel_arena/ophrinal/EnemyCtrl.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"

using namespace engine;

DESCRIBE(Ophrinal::RoleUpgradeStaticItem, starter::StaticItem) {
    FIELDS(m_hp, m_hpCost, m_speed, m_speedCost)
    VIEWS(Hp, HpCost, Speed, SpeedCost)
}
DESCRIBE(Ophrinal::GlobalConfigStaticItem, starter::StaticItem) { FIELDS(Param1, Param2, Desc) }
DESCRIBE(Ophrinal::RoleUpgradeStatic, engine::DataAsset) {
    FIELDS(m_datas)
    STATE(m_count)
    VIEWS(Count)
    METHODS(Parse, Get, GetByKey)
}
DESCRIBE(Ophrinal::GlobalConfigStatic, engine::DataAsset) {
    FIELDS(m_datas)
    STATE(m_count)
    VIEWS(Count)
    METHODS(Parse, Get, GetByKey)
}
DESCRIBE(Ophrinal::TableData, Component) { FIELDS(globalConfig, roleUpgrade) }
DESCRIBE(Ophrinal::Upgrade, Component) {
    FIELDS(btn_Hp, btn_Speed, ani_Hp, ani_Speed, lv_Hp, lv_Speed, cost_Hp, cost_Speed)
    STATE(CurCostHp, CurCostSpeed)
    METHODS(FreshView, UpHp, UpSpeed)
}
DESCRIBE(Ophrinal::UpdateCoin, Component) { FIELDS(coin) }
DESCRIBE(Ophrinal::UpdateEnemy, Component) {
    FIELDS(coin, img)
    STATE(mEnemyArr)
}
DESCRIBE(Ophrinal::HpBar, Ophrinal::FaceToCamera) {
    FIELDS(Bg, bar)
    STATE(mCtrl)
}

namespace Ophrinal {

void TableData::Awake() {
    roleUpgrade->Parse();
    globalConfig->Parse();
}

Ref<RoleUpgradeStatic> TableData::Upgrades() { return LevelPart("TableData")->GetComponent<TableData>()->roleUpgrade; }

// ---- the shop --------------------------------------------------------------------------------------------------------------------

void Upgrade::Awake() {
    btn_Hp->onClick.Add({this, &Upgrade::UpHp});
    btn_Speed->onClick.Add({this, &Upgrade::UpSpeed});
    FreshView();
}

static int Next(int level) { return std::min(level, INT_MAX - 1) + 1; }

// Shows the level on sale with its price, or that there is none.
static void Offer(int level, int RoleUpgradeStaticItem::*cost, int& price, Ref<Button> button, Ref<Text> name, Ref<Text> tag) {
    auto table = TableData::Upgrades();
    const int next = Next(level);
    auto row = next <= table->Count() ? table->GetByKey(next) : nullptr;
    name->text(row ? Format("Level {}", next) : "Max");
    if (!row) return button->object->SetActive(false);
    price = row.get()->*cost;
    tag->text(Format("{}", price));
}

void Upgrade::FreshView() {
    auto battleData = DataPool::Get<BattleData>();
    Offer(battleData->HpLV(), &RoleUpgradeStaticItem::m_hpCost, CurCostHp, btn_Hp, lv_Hp, cost_Hp);
    Offer(battleData->SpeedLV(), &RoleUpgradeStaticItem::m_speedCost, CurCostSpeed, btn_Speed, lv_Speed, cost_Speed);
}

bool Upgrade::Buy(int price, Ref<Animator> bought, Ref<Text> cost) {
    if (!DataPool::Get<BattleData>()->SubDiamond(price)) {
        cost->color({1, 0, 0});
        return false;
    }
    bought->Play("up", -1, 0);
    AudioManager::audioPlay()->AS_UpGrade->Play();
    return true;
}

void Upgrade::UpHp() {
    if (!Buy(CurCostHp, ani_Hp, cost_Hp)) return;
    auto data = DataPool::Get<BattleData>();
    data->HpLV(Next(data->HpLV()));
    FreshView();
}

void Upgrade::UpSpeed() {
    if (!Buy(CurCostSpeed, ani_Speed, cost_Speed)) return;
    auto data = DataPool::Get<BattleData>();
    data->SpeedLV(Next(data->SpeedLV()));
    FreshView();
}

// ---- counters ------------------------------------------------------------------------------------------------------------------

void UpdateCoin::Update() { coin->text(Format("{}", DataPool::Get<BattleData>()->diamond())); }

void UpdateEnemy::Awake() {
    for (auto& enemy : FindAllByTag("Enemy")) mEnemyArr.Add(enemy->GetComponent<EnemyCtrl>());
    Update();
}

void UpdateEnemy::Update() {
    const auto living = std::ranges::count_if(mEnemyArr, [](auto& enemy) { return !enemy->isDead; });
    coin->SetActive(living > 0);
    img->SetActive(living == 0);
    coin->GetComponentInChildren<Text>(true)->text(Format("{}", living));
}

void HpBar::Start() { mCtrl = GetComponentInParent<PlayerCtrl>(); }

void HpBar::Update() {
    Bg->SetActive(!mCtrl->isDead);
    if (!Camera::main()) return;
    Face();
    Vector3 scale = bar->transform->localScale();
    scale.x = std::max(0.f, mCtrl->mHp / mCtrl->MaxHp * 3.1f);
    bar->transform->localScale(scale);
}

}
