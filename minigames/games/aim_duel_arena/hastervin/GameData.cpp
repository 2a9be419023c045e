#include "minigames/games/aim_duel_arena/hastervin/GameData.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_duel_arena/hastervin/Fighters.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"

DESCRIBE(Hastervin::WeaponType) { VALUES(Javelin, Bow, Bomb) }
DESCRIBE(Hastervin::RoleType) { VALUES(Player, Enemy) }
DESCRIBE(Hastervin::RoadType) { VALUES(Orange, Cyan, Purple) }
DESCRIBE(Hastervin::Level) { FIELDS(levelId, playerHp, playerAtk, enemyHp, enemyAtk, exactPro) }
DESCRIBE(Hastervin::AnimationType) {
    FIELDS(Idle, BowPrepare, BombPrepare, Laugh, ArrowAim, BombAim, ArrowAttack, BombAttack, FallHead, FallBody, Rage, Bounce, Miss)
    FIELDS(LastAttack, FallLeg, FallLegBomb, FailCry)
}
DESCRIBE(Hastervin::GameData) {
    STATICS(headMul, otherMul, javelinMul, bowMul, bombMul, levelData, animtionType)
    FIELDS(gold, score)
}
DESCRIBE(Hastervin::SceneType, engine::Component) { FIELDS(type) }
DESCRIBE(Hastervin::InitRole, engine::Component) {
    FIELDS(RoleIndex, RoleType, weaponType)
    METHODS(Init)
}

namespace Hastervin {

// Runs of levels that differ only in how well the enemy aims. Both sides have the same health.
static List<Level> LevelTable() {
    const struct {
        float hp, playerAtk, enemyAtk;
        List<int> exactPro;
    } runs[] = {
        {30, 30, 6, {30, 40, 30}},
        {40, 40, 10, {40, 50}},
        {50, 50, 12, {30, 10, 40}},
        {50, 40, 15, {60}},
        {60, 45, 15, {30, 30, 50}},
        {60, 40, 15, {20}},
        {70, 40, 20, {50, 50, 70}},
        {70, 35, 30, {20}},
        {80, 40, 23, {90}},
        {80, 35, 23, {45, 50, 50, 60}},
        {90, 30, 25, {30, 50, 50, 50, 70}},
        {100, 30, 27, {40, 30, 50, 40, 80}},
        {110, 35, 30, {90, 40, 50, 35, 50}},
        {120, 35, 32, {50, 50}},
        {120, 37, 37, {50, 50, 50}},
        {130, 40, 40, {50, 50}},
        {140, 40, 40, {50, 50}},
        {150, 45, 45, {30, 70}},
    };
    List<Level> levels;
    for (auto& run : runs)
        for (int exact : run.exactPro) levels.Add({levels.count() + 1, run.hp, run.playerAtk, run.hp, run.enemyAtk, exact});
    return levels;
}
List<Level> GameData::levelData = LevelTable();

void InitRole::Awake() { EventMgr::RegisterEvent(EnumName(EventEnum::InitRole), {this, &InitRole::Init}); }

// Every role can fight on either side: it comes with both behaviours and keeps one.
Value InitRole::Init(List<Value>) {
    auto role = Instantiate(Root()->rolePrefabList[RoleIndex], transform->parent());
    role->transform->localPosition(transform->localPosition());
    const bool enemy = RoleType == Hastervin::RoleType::Enemy;
    auto box = role->GetComponent<BoxCollider2D>();
    box->offset({enemy ? 0.03f : -0.03f, box->offset().y});
    if (enemy) {
        DestroyNow(role->GetComponent<Player>());
        role->transform->child(0)->localScale({-1, 1, 1});
        role->GetComponent<Enemy>()->weaponType = weaponType;
    } else {
        DestroyNow(role->GetComponent<Enemy>());
        role->GetComponent<Player>()->weaponType = weaponType;
    }
    return {};
}

}
