#include "minigames/games/aim_duel_arena/varrusk/GameData.h"

using namespace engine;

DESCRIBE(Varrusk::Level) { FIELDS(LevelId, GunId, TotalCount) }
DESCRIBE(Varrusk::GunData) { FIELDS(GunId, GunAtk) }
DESCRIBE(Varrusk::AttackPlace) { VALUES(Head, Body) }
DESCRIBE(Varrusk::GameData) {
    FIELDS(gold, score)
    STATICS(EnemyAtkInterval, levelData)
    METHODS(GetGunAtk)
    VIEWS(IsRage)
}

namespace Varrusk {

static List<Level> Levels() {
    List<Level> levels;
    for (int bullets :
         {80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  80,  90,  80,  90,  90,  90,  100, 100, 100, 150,
          100, 100, 100, 130, 140, 140, 100, 130, 100, 140, 120, 130, 110, 140, 110, 110, 150, 140, 140, 140, 140, 120, 170, 170})
        levels.Add({levels.count() + 1, levels.count() / 10 + 1, bullets});
    return levels;
}
List<Level> GameData::levelData = Levels();

int GameData::GetGunAtk(int GunId, int atkPlace, bool rageFlag, int hitCount) {
    static constexpr struct {
        int head, body, step;  // the least damage; what each earlier hit adds, and rage too
    } guns[] = {{50, 20, 20}, {70, 30, 30}, {90, 40, 40}, {120, 60, 60}, {130, 70, 70}};
    if (GunId < 1 || GunId > int(std::size(guns))) return 0;
    auto& gun = guns[GunId - 1];
    bool body = atkPlace == int(AttackPlace::Body);
    int least = body ? gun.body : gun.head;
    int64_t steps = std::max<int64_t>(hitCount, 1) - 1 + rageFlag;
    return int(std::min<int64_t>(Random::Range(least, least + (body ? 10 : 20)) + gun.step * steps, INT32_MAX));
}

}
