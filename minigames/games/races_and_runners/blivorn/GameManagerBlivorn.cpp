/*
 * Runs a race from the table's values to its result. The two setters find the racers below this
 * object and give them their times and speeds. From then on enemyCon is the shared list of rivals
 * still racing: track pieces wait for it to fill, and a rival that wins takes itself off it. The
 * finish line hands the race to the first racer that touches it. GameOverSuccess and GameOverFail
 * stop the others and start End, which reports two seconds later.
 */
#include "minigames/games/races_and_runners/blivorn/GameManagerBlivorn.h"
#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"
#include "minigames/games/races_and_runners/blivorn/UIManager.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

// The order matters: EnemyControl::Update uses the value as an index into a table of four, so red,
// which is 2, picks its third entry.
DESCRIBE(Blivorn::PlayerColor) { VALUES(blue, purple, red, green) }
DESCRIBE(Blivorn::AllTarget) { CONSTANTS(player, enemy, Ground, JiGuan, ZhongDian) }
DESCRIBE(Blivorn::GameManagerBlivorn, Component) {
    STATICS(instance)
    FIELDS(levelID)
    STATE(playerColor, enemyCon, LightIntensity, thisMainLight, player, GameTime)
    METHODS(SetPlayerAndEnemyCollectTime, SetPlayerAndEnemyMoveSpeedAndSnowRotate, ReLoadScene, GameOverSuccess, GameOverFail)
}
DESCRIBE(Blivorn::EndTriggerGameOver, Component) {
    STATICS(Instance)
    STATE(isOver)
}

namespace Blivorn {

static const auto& raceRoot = kits::CarryClass(classOf<race::GameManager>, "Blivorn.GameManager");
static const auto& itemColor = kits::CarryClass(classOf<PlayerColor>, "Blivorn.ItemColor");

void GameManagerBlivorn::OnEnable() {
    // SetPlayerAndEnemyCollectTime appends to this list, so it has to start empty.
    enemyCon.clear();
    thisMainLight = GetComponentInChildren<Light>();
    if (thisMainLight) thisMainLight->intensity = LightIntensity = 1;
}
void GameManagerBlivorn::Start() {
    KeepAcrossScenes(object);
    // The level tells the entry its own number, which Reset then opens.
    BlivornEnter::Instance()->currLevelID = levelID;
    if (auto events = transform->Find("EventSystem")) Destroy(events->object);
}

// A racer of the player's colour keeps what its template gave it.
static void ByColor(PlayerColor color, float& value, float red, float green, float purple) {
    // There is no value for blue: with red 3, green 4 and purple 5, a red racer gets 3 and a blue
    // one stays as it was.
    if (color == PlayerColor::red) value = red;
    if (color == PlayerColor::green) value = green;
    if (color == PlayerColor::purple) value = purple;
}
void GameManagerBlivorn::SetPlayerAndEnemyCollectTime(float playerTime, float redEnemyTime, float greenTime, float purpleTime) {
    player = GetComponentInChildren<PlayerControl>();
    playerColor = player->color;
    player->collectMaxNeedTime = playerTime;
    // Filling the list also ends the wait in GiveItem::FindOwner, which then links pieces to
    // racers of their colour.
    enemyCon.AddRange(GetComponentsInChildren<EnemyControl>());
    for (auto& e : enemyCon) ByColor(e->color, e->collectMaxNeedTime, redEnemyTime, greenTime, purpleTime);
}
void GameManagerBlivorn::SetPlayerAndEnemyMoveSpeedAndSnowRotate(float playerSpeed, float redEnemySpeed, float greenSpeed,
                                                                 float purpleSpeed, float snowRoate) {
    player = GetComponentInChildren<PlayerControl>();
    player->Speed = playerSpeed;
    player->snowRotateSpeed = snowRoate;
    for (auto& e : enemyCon) {
        e->snowRotateSpeed = snowRoate;
        ByColor(e->color, e->Speed, redEnemySpeed, greenSpeed, purpleSpeed);
    }
}

void GameManagerBlivorn::ReLoadScene() {
    auto entry = BlivornEnter::Instance();
    entry->currLevelID = levelID;
    entry->Again();
}

// ---- the end --------------------------------------------------------------------------------------------------------------------

void GameManagerBlivorn::StopRivals() {
    // The list is emptied before the loop, so a second call finds nobody to stop. A listed racer
    // may already be gone, hence the check.
    for (auto& e : std::exchange(enemyCon, {}))
        if (e) e->GameOver();
}
void GameManagerBlivorn::StopRacers() {
    // A player that has reached the finish is not stopped again.
    if (player && player->state != PlayerState::zhongDian) player->GameOver();
    StopRivals();
}
void GameManagerBlivorn::GameOverSuccess() {
    BlivornEnter::Instance()->WinIsSure();
    StopRivals();
    StartRoutine(End(true));
}
void GameManagerBlivorn::GameOverFail() {
    // A rival that has won is off the list by now, so it is spared here.
    StopRacers();
    StartRoutine(End(false));
}
Routine GameManagerBlivorn::End(bool won) {
    co_await Seconds(2);
    if (!won) {
        BlivornEnter::Instance()->Fail();
        co_return;
    }
    AudioManager::Play(&AudioManager::audio_victory);
    BlivornEnter::Instance()->Succeed();
}

void EndTriggerGameOver::OnTriggerEnter(Ref<Collider> other) {
    const auto& tag = other->object->tag;
    LogInfo(tag + ":tag");
    if (isOver || (tag != AllTarget::player && tag != AllTarget::enemy)) return;
    // Set before the winner is handled, so that a second racer close behind can't decide the race
    // again.
    isOver = true;
    // The racer handles its own win; a rival's comes back to the manager as GameOverFail.
    if (tag == AllTarget::player) other->GetComponentInParent<PlayerControl>()->GameOverSuccess();
    else other->GetComponentInParent<EnemyControl>()->GameOver_thisWin();
    enabled(false);
}

}
