#pragma once
#include "engine/math/random.h"
#include "minigames/games/aim_duel_arena/varrusk/Kit.h"

namespace Varrusk {

struct Level {
    int LevelId = 0, GunId = 0;
    int TotalCount = 0;  // bullets, those in the magazine included
};
struct GunData {
    int GunId = 0, GunAtk = 0;
};
enum class AttackPlace { Head = 1, Body };

// What the levels give, and what a shot does.
class GameData {
public:
    static inline float EnemyAtkInterval = 2.5f;
    static List<Level> levelData;  // of level 1 first
    int64_t gold = 0, score = 0;

    // Each hit within one slow motion does more than the one before.
    static int GetGunAtk(int GunId, int atkPlace, bool rageFlag, int hitCount);
    static bool IsRage() { return Random::Range(0, 100) > 70; }
};

}
