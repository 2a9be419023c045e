/*
 * Drops things and coins by chance at an enemy's place, and lets a coin collect itself. GiveCoin
 * places the coin and hands it its amount at once; Collect pays that out later, so the player need
 * not touch anything.
 */
#include "minigames/games/action/fanuw/Drops.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::SpawnItemHelper, Component) {
    FIELDS(spawnWhenHit, spawnWhenDie, chanceSpawn, Items, spawnPoint)
    METHODS(Spawn)
}
DESCRIBE(tqFaNuwEnter::GiveCoinWhenDie, Component) {
    FIELDS(chanceSpawnCoin, coinGiveMin, coinGiveMax, coinPre)
    METHODS(GiveCoin)
}
DESCRIBE(tqFaNuwEnter::CoinController, Component) {
    FIELDS(add)
    STATE(anim)
    METHODS(Init)
}

namespace tqFaNuwEnter {

void SpawnItemHelper::Awake() {
    if (!spawnPoint) spawnPoint = transform;
}
void SpawnItemHelper::Spawn() {
    if (Items.empty() || Random::Value() >= chanceSpawn) return;
    PlaceInLevel(Items[size_t(Random::Range(0, Items.count()))], spawnPoint->position());
}

void GiveCoinWhenDie::GiveCoin() {
    if (Random::Value() >= chanceSpawnCoin) return;
    const int amount = Random::Range(coinGiveMin, coinGiveMax);
    PlaceInLevel(coinPre, transform->position())->GetComponent<CoinController>()->Init(amount);
}

void CoinController::OnEnable() { StartRoutine(Collect()); }
// Started on enabling, which may be before Init has run. It reads add only after the first wait,
// so the amount is there in time.
Routine CoinController::Collect() {
    anim = GetComponent<Animator>();
    co_await Seconds(1);
    anim->SetBool("collected", true);
    GlobalValue::SavedCoins(GlobalValue::SavedCoins() + add);
    FloatingTextManager::Instance->ShowText(std::to_string(add), {0, 1}, Color::yellow, transform->position());
    SoundManager::PlaySfx(SoundManager::Instance->coinCollect);
    co_await Seconds(1);
    // Only switched off: enabling it again starts a new round.
    object->SetActive(false);
}

}
