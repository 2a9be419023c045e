#pragma once
#include "engine/animation/animator.h"
#include "engine/core/asset.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/aim_duel_arena/ophrinal/CameraFollow.h"
#include "minigames/kits/starter/StaticTable.h"

namespace Ophrinal {

// ---- the tables ------------------------------------------------------------------------------------------------------------------

// Rows of content, by place and by id.
template<class Item> class StaticTable : public DataAsset {
public:
    List<SharedRef<Item>> m_datas;
    int m_count = 0;

    void Parse() {  // once
        if (!m_mapItem.empty()) return;
        m_count = m_datas.count();
        for (int i = 0; i < m_count; ++i) {
            if (!m_datas[i]) continue;
            m_datas[i]->m_selfIndex = i;
            m_mapItem.emplace(m_datas[i]->m_id, m_datas[i]);
        }
    }
    int Count() const { return m_count; }
    SharedRef<Item> Get(int index) const { return index >= 0 && index < std::min(m_count, m_datas.count()) ? m_datas[index] : nullptr; }
    SharedRef<Item> GetByKey(int key) const { return m_mapItem.contains(key) ? m_mapItem.at(key) : nullptr; }

private:
    std::map<int, SharedRef<Item>> m_mapItem;
};

// What a level of the upgrades gives and costs; its id is the level.
struct RoleUpgradeStaticItem : starter::StaticItem {
    COLUMN(int, m_hp, Hp)
    COLUMN(int, m_hpCost, HpCost)
    COLUMN(float, m_speed, Speed)
    COLUMN(int, m_speedCost, SpeedCost)
};
// A setting; nothing reads these yet.
struct GlobalConfigStaticItem : starter::StaticItem {
    int Param1 = 0;
    std::string Param2, Desc;
};
class RoleUpgradeStatic : public StaticTable<RoleUpgradeStaticItem> {};
class GlobalConfigStatic : public StaticTable<GlobalConfigStaticItem> {};

// Holds both for a level.
class TableData : public Component {
public:
    Ref<GlobalConfigStatic> globalConfig;
    Ref<RoleUpgradeStatic> roleUpgrade;

    void Awake() override;
    static Ref<RoleUpgradeStatic> Upgrades();  // of the level that is open
};

// ---- the screen ------------------------------------------------------------------------------------------------------------------

class EnemyCtrl;
class PlayerCtrl;

// Sells hit points and speed before a level.
class Upgrade : public Component {
public:
    Ref<Button> btn_Hp, btn_Speed;
    Ref<Animator> ani_Hp, ani_Speed;
    Ref<Text> lv_Hp, lv_Speed, cost_Hp, cost_Speed;
    int CurCostHp = 0, CurCostSpeed = 0;

    void Awake() override;
    void FreshView();
    void UpHp();
    void UpSpeed();

private:
    bool Buy(int price, Ref<Animator> bought, Ref<Text> cost);
};

// The balance.
class UpdateCoin : public Component {
public:
    Ref<Text> coin;

    void Awake() override { Update(); }
    void Update() override;
};

// The number of guards who live. It starts when they stand.
class UpdateEnemy : public Component {
public:
    List<Ref<EnemyCtrl>> mEnemyArr;
    Ref<SceneObject> coin, img;  // the number; what is shown when none is left

    void Awake() override;
    void Update() override;
};

// The player's hit points, over its head.
class HpBar : public FaceToCamera {
public:
    Ref<SceneObject> Bg, bar;
    Ref<PlayerCtrl> mCtrl;

    void Start() override;
    void Update() override;
};

}
