#pragma once
#include "engine/core/scene.h"

// What the report says of an actor, for its bars and its introduction.
namespace Dravo::Battle {
using namespace engine;

// One layer of a boss's bar, as a range of damage.
struct BossHpData {
    double hpStart = 0, hpEnd = 0;
};

struct BattleHudBossHpData : std::enable_shared_from_this<BattleHudBossHpData> {
    bool isBoss = false;
    List<BossHpData> data;

    void AddData(BossHpData hpData);
    bool IsBoss();  // its bar counts the damage taken, not the HP left
};

struct BattleHudData : std::enable_shared_from_this<BattleHudData> {
    uint32_t id = 0;
    double hp = 0, hp_max = 1;
    float mp = 0, mp_max = 1, sp = 0, sp_max = 0;  // SP is the shield
    int layerCount = 0, level = 0;
    std::string faction;
    bool isLargeHp = false;  // HP are counted in thousands here; changes come in ones
    SharedRef<BattleHudBossHpData> bossHpData = std::make_shared<BattleHudBossHpData>();

    double InBarUnits(double change) const { return isLargeHp ? change * 0.001 : change; }
};

// Where a bubble's tail points; bits.
enum class BubbleStyle { TopLeft = 1, TopRight = 2, BottomLeft = 4, BottomRight = 8 };

struct BattleBubbleData : std::enable_shared_from_this<BattleBubbleData> {
    bool valid = false;
    std::string heroName;
    int starLv = 0;
    std::string info1, info2, words;
    int campID = 0;  // from 1
};

}
