#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/action/fanuw/GameManager.h"

// What enemies leave behind.
namespace tqFaNuwEnter {

// An enemy's chance to drop one of its things.
class SpawnItemHelper : public Component {
public:
    bool spawnWhenHit = false, spawnWhenDie = true;
    float chanceSpawn = 0.5f;
    List<Ref<Template>> Items;
    Ref<Transform> spawnPoint;  // the enemy's own unless set

    void Awake() override;
    void Spawn();
};

class GiveCoinWhenDie : public Component {
public:
    float chanceSpawnCoin = 0.35f;
    int coinGiveMin = 5, coinGiveMax = 10;  // the second is never reached
    Ref<Template> coinPre;

    void GiveCoin();
};

// Lies for a second, then goes to the player's coins.
class CoinController : public Component {
public:
    Ref<Animator> anim;
    int add = 0;

    void Init(int amount) { add = amount; }
    void OnEnable() override;

private:
    Routine Collect();
};

}
