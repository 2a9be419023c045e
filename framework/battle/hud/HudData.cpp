#include "framework/battle/hud/HudData.h"

DESCRIBE(Dravo::Battle::BossHpData) {
    FIELDS(hpStart, hpEnd)
    METHOD(New, [](double start, double end) { return Self{start, end}; })
}
DESCRIBE(Dravo::Battle::BattleHudBossHpData) {
    FIELDS(isBoss, data)
    METHODS(AddData, IsBoss)
}
DESCRIBE(Dravo::Battle::BattleHudData) { FIELDS(id, hp, hp_max, mp, mp_max, sp, sp_max, layerCount, level, faction, isLargeHp, bossHpData) }
DESCRIBE(Dravo::Battle::BubbleStyle) {
    VALUES(TopLeft, TopRight, BottomLeft, BottomRight)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::BattleBubbleData) { FIELDS(valid, heroName, starLv, info1, info2, words, campID) }

namespace Dravo::Battle {

void BattleHudBossHpData::AddData(BossHpData hpData) {
    REPLACEABLE(AddData, hpData);
    data.Add(hpData);
}

bool BattleHudBossHpData::IsBoss() {
    REPLACEABLE(IsBoss);
    return isBoss && !data.empty();
}

}
