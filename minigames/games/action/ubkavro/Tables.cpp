#include "minigames/games/action/ubkavro/Tables.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::TBArmsConfig) {
    FIELDS(Id, Name, Attack, BulletNub, Level, EnnemyNub, Speed, BulletSpeed, BulletReflexNub, Frequency)
}
DESCRIBE(DezoroRevo::UbKavro::TBBossConfig) {
    FIELDS(Id, Level, Hp1, Hp2, Hp3, Attack, EnnemyPreNub, MoveType, Fequency, Speed, BulletPre, BulletSpeed, BulletFequency, BulletsNub)
}
DESCRIBE(DezoroRevo::UbKavro::TBEnemyConfig) {
    FIELDS(Id, Level, Attack, AttackType, EnnemyPreNub, MoveType, Fequency, Speed, BulletPre, BulletSpeed, BulletFequency, BulletsNub,
           BulletReflexNub)
}
DESCRIBE(DezoroRevo::UbKavro::TBLevelConfig) { FIELDS(Id, Difficulty, Hp, RoleHp, EnemyWave, EnemyNub1, EnemyNub2, EnemyNub3) }
DESCRIBE(DezoroRevo::UbKavro::TBMonsterConfig) { FIELDS(Id, Name, Hp, Exp, BaseHarm) }

#define TABLE(T)                               \
    DESCRIBE(DezoroRevo::UbKavro::T, Object) { \
        VIEWS(I, Datas, datas)                 \
        METHODS(GetDataById, HaveDate)         \
    }
TABLE(TBMArmsConfig)
TABLE(TBMBossConfig)
TABLE(TBMEnemyConfig)
TABLE(TBMLevelConfig)
TABLE(TBMMonsterConfig)
#undef TABLE

namespace DezoroRevo::UbKavro {

TBMArmsConfig::TBMArmsConfig() {
    struct Weapon {
        const char* name;
        int rounds, bulletSpeed, bounces;
        float pause;
        int attack[10];
    };
    const Weapon weapons[] = {{"手枪", 4, 15, 0, 0.04f, {40, 45, 50, 55, 60, 70, 80, 90, 100, 120}},
                              {"加特林", 60, 15, 0, 1, {25, 30, 35, 40, 45, 50, 55, 60, 65, 70}},
                              {"手里剑", 3, 18, 3, 0.04f, {25, 30, 35, 40, 60, 70, 75, 80, 90, 100}}};
    for (int kind = 0; kind < 3; ++kind)
        for (int level = 0; level < 10; ++level) {
            auto& w = weapons[kind];
            Add({kind * 10 + level + 1, w.name, w.attack[level], w.rounds, level + 1, kind + 1, 4, w.bulletSpeed, w.bounces, w.pause});
        }
}

TBMBossConfig::TBMBossConfig() {
    Add({1, "1", 1500, 4500, 7500, 10, 27, Wander, 3, 1, 0, 5, 1, 1});
    Add({2, "2", 1500, 4500, 7500, 12, 28, Wander, 3, 1, 1, 5, 1, 1});
    Add({3, "3", 1500, 4500, 7500, 15, 29, Wander, 3, 1, 2, 1, 1, 1});
}

// The kinds come one after another, and again from the first, through three tiers of 16.
TBMEnemyConfig::TBMEnemyConfig() {
    constexpr int Kinds = 26, Looks = 13, Bullets = 8, Tier = 16;
    constexpr int volleys[Kinds] = {5, 1, 0, 1, 1, 1, 3, 2, 2, 1, 1, 1, 3, 3, 8, 1, 3, 8, 1, 1, 3, 1, 1, 1, 1, 1};
    for (int i = 0; i < 3 * Tier; ++i) {
        const int id = i + 1, kind = i % Kinds + 1;
        TBEnemyConfig row{.Id = id, .Level = std::to_string(i / Tier + 1), .AttackType = kind, .EnnemyPreNub = i % Looks + 1};
        row.Attack = id <= 8 ? 2 : id <= 16 ? 5 : id <= 33 ? 9 : id <= 41 ? 12 : 15;
        row.MoveType = kind == 3 || kind == 26 || id == 46 ? Chase : kind == 24 ? Dash : Wander;
        row.Fequency = 2;
        row.Speed = kind == 24 ? 3 : 0.5f;
        row.BulletPre = (kind - 1) % Bullets;
        row.BulletSpeed = 4;
        row.BulletFequency = kind == 15 || kind == 18 ? 0.1f : 1;
        row.BulletsNub = volleys[kind - 1];
        row.BulletReflexNub = kind == 9;
        Add(row);
    }
}

TBMLevelConfig::TBMLevelConfig() {
    const TBLevelConfig upTo[] = {
        // the levels after the line before, up to this one
        {3, 1, 200, 100, 1, 4, 0, 0},   {4, 2, 200, 100, 1, 4, 0, 0},   {7, 1, 300, 100, 1, 4, 0, 0},   {8, 4, 300, 100, 1, 1, 0, 0},
        {11, 1, 300, 100, 1, 4, 0, 0},  {15, 2, 300, 100, 2, 4, 6, 0},  {16, 4, 300, 100, 1, 1, 0, 0},  {19, 2, 900, 300, 2, 4, 6, 0},
        {20, 3, 900, 300, 2, 4, 6, 0},  {23, 2, 900, 300, 2, 4, 6, 0},  {24, 4, 900, 300, 1, 1, 0, 0},  {27, 2, 900, 300, 2, 4, 6, 0},
        {28, 3, 900, 300, 3, 4, 6, 6},  {31, 2, 900, 300, 2, 4, 6, 0},  {32, 4, 900, 300, 1, 1, 0, 0},  {35, 2, 1500, 500, 2, 4, 6, 0},
        {36, 4, 1500, 500, 1, 1, 0, 0}, {39, 3, 1500, 500, 3, 4, 6, 6}, {40, 4, 1500, 500, 1, 1, 0, 0}, {43, 3, 1500, 500, 3, 4, 6, 6},
        {44, 4, 1500, 500, 1, 1, 0, 0}, {47, 3, 1500, 500, 3, 4, 6, 6}, {48, 4, 1500, 500, 1, 1, 0, 0}};
    int id = 1;
    for (auto row : upTo)
        for (const int last = row.Id; id <= last; ++id) {
            row.Id = id;
            Add(row);
        }
}

TBMMonsterConfig::TBMMonsterConfig() {
    for (int id = 1; id <= 26; ++id) {
        const int hp = id <= 15 ? 10 + 10 * id : 145 + id;
        Add({id, Format("enemy{}", id), hp, hp, id + 1});
    }
    Add({27, "enemyBoss1", 1500, 170, 17});
    Add({28, "enemyBoss2", 2000, 180, 18});
    Add({29, "enemyBoss3", 3000, 181, 19});
}

}
