/*
 * Turns racers' snow into track pieces. A piece starts with all its snow missing; a new amount
 * goes through the CurrentRemainNum setter, which calls Refresh to show the built part as steps or
 * as a growing plane. The trigger methods decide who may build, and builders take on the piece's
 * own racer state. A piece needs its length from TriggerEventSnowBall before Start, and can find
 * an owner among the rivals only after the manager's list is filled.
 */
#include "minigames/games/races_and_runners/blivorn/GiveItem.h"
#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"

using namespace engine;

DESCRIBE(Blivorn::GiveItem, Component) {
    FIELDS(itemColor, enemyToPoint)
    STATE(needNum, currentRemainNum, thisItemLenth, player, enemy, isPlayerGive, lastInCharacterTime)
    VIEWS(CurrentRemainNum)
    METHODS(GetThisItemLenth, GetEnemy, IsPlayerEnter, IsPlayerExit, IsPlayerStopEnter, IsPlayerStopExit, IsEnemyStopEnter, IsEnemyStopExit,
            IsEnemyEnter, IsEnemyExit)
}
DESCRIBE(Blivorn::LouTi, Blivorn::GiveItem) { STATE(louTis, everyLouTiSizeZ) }
DESCRIBE(Blivorn::CoveredItem, Blivorn::GiveItem) { FIELDS(coverPlane) }
DESCRIBE(Blivorn::GangGanGiveItem, Blivorn::CoveredItem) {}
DESCRIBE(Blivorn::ShangPoGiveItem, Blivorn::CoveredItem) {}
DESCRIBE(Blivorn::WaterGiveItem, Blivorn::CoveredItem) {}
DESCRIBE(Blivorn::YanJiang, Blivorn::CoveredItem) {}
DESCRIBE(Blivorn::TriggerEventSnowBall, Component) { FIELDS(target) }

namespace Blivorn {

void GiveItem::Start() {
    // A piece 10 long needs 15 of snow.
    needNum = thisItemLenth * 1.5f;
    isPlayerGive = GameManagerBlivorn::instance->playerColor == itemColor;
    if (!isPlayerGive) GetEnemy();
    CurrentRemainNum(needNum);
}
Routine GiveItem::FindOwner() {
    // The wait also ends when the manager is gone, which the next check catches.
    co_await While([] { return GameManagerBlivorn::instance && GameManagerBlivorn::instance->enemyCon.empty(); });  // the table comes later
    if (!GameManagerBlivorn::instance) co_return;
    for (auto& racer : GameManagerBlivorn::instance->enemyCon) {
        if (racer->color != itemColor) continue;
        enemy = racer;
        racer->SetToGivePoint(enemyToPoint->position());
    }
}

void GiveItem::CurrentRemainNum(float v) {
    currentRemainNum = v;
    // Refresh may itself set the missing snow to 0, so the clamp and the test for a finished piece
    // come after it.
    Refresh();
    currentRemainNum = std::max(currentRemainNum, 0.f);
    // Less than 0.1 missing counts as finished, and the player is pushed 0.2 along z.
    if (isPlayerGive && player && currentRemainNum < 0.1f) player->transform->Translate({0, 0, 0.2f}, true);
}

// ---- who comes and goes ---------------------------------------------------------------------------------------------------------

void GiveItem::OnTriggerEnter(Ref<Collider> other) {
    const auto& tag = other->object->tag;
    if (tag == AllTarget::player) {
        // Set before the calls below, which both work on this member.
        player = other->GetComponentInParent<PlayerControl>();
        isPlayerGive ? IsPlayerEnter() : IsPlayerStopEnter();
        player->item = Ref(this);
    }
    if (tag != AllTarget::enemy) return;
    auto racer = other->GetComponentInParent<EnemyControl>();
    if (!racer) return;  // the race is over
    if (isPlayerGive) racer->state = PlayerState::stop;
    else if (racer != enemy) IsEnemyStopEnter();
    else if (enemy->collectNum >= enemy->thisTimeCollectNum) {
        // An owner with too little snow isn't switched to building: wanting 6 and holding 5.9, it
        // stays in its state.
        IsEnemyEnter();
        enemy->item = Ref(this);
    }
}
void GiveItem::OnTriggerExit(Ref<Collider> other) {
    // Rivals need nothing here: one that was stopped goes back to run two seconds later by itself.
    if (other->object->tag == AllTarget::player && player) isPlayerGive ? IsPlayerExit() : IsPlayerStopExit();
}

void GiveItem::IsPlayerEnter() {
    player->IsExit(false);
    player->isOnGround = false;
    // On a finished piece the state is left alone, so the player crosses without building.
    if (currentRemainNum >= finished_) player->state = racerState_;
    lastInCharacterTime = Time::gameTime();
}
void GiveItem::IsPlayerExit() {
    if (!player->isInJiGuan && player->state != PlayerState::zhongDian) player->isOnGround = true;
    player->IsExit(true);
    // Where snow is still missing, the player is set back by 0.5 along z.
    if (currentRemainNum >= 0.1f) player->transform->Translate({0, 0, -0.5f}, true);
}
void GiveItem::IsPlayerStopEnter() {
    player->state = PlayerState::stop;
    player->isStop = true;
}
void GiveItem::IsPlayerStopExit() {
    player->state = PlayerState::run;
    player->isStop = false;
}
void GiveItem::IsEnemyStopEnter() {
    if (enemy) enemy->state = PlayerState::stop;
}
void GiveItem::IsEnemyStopExit() {
    if (enemy) enemy->state = PlayerState::run;
}
void GiveItem::IsEnemyEnter() { enemy->state = racerState_; }

void GangGanGiveItem::IsPlayerEnter() {
    // Has to be read before the base call stores the new time.
    if (Time::gameTime() - lastInCharacterTime < 0.2f) LogInfo("跳出");
    GiveItem::IsPlayerEnter();
}
void GangGanGiveItem::IsPlayerExit() {
    GiveItem::IsPlayerExit();
    if (currentRemainNum < 0.1f) LogInfo("执行");
}

// ---- what is built --------------------------------------------------------------------------------------------------------------

void LouTi::Start() {
    // The base call refreshes while louTis is still empty; the steps are collected and hidden
    // after it.
    GiveItem::Start();
    for (auto& step : transform->children()) {
        louTis.Add(step);
        step->object->SetActive(false);
    }
    // A piece without steps divides by 1 instead of 0.
    everyLouTiSizeZ = thisItemLenth / std::max(louTis.count(), 1);
}
void LouTi::Refresh() {
    // With 5 steps on a length of 10 each covers 2, so 4.1 built shows the steps at 0, 2 and 4.
    // The last one appears past 8, and the up to 3 of snow still missing is waived.
    for (int i = 0; i < louTis.count() && Built() > i * everyLouTiSizeZ; ++i) {
        if (i + 1 == louTis.count()) currentRemainNum = 0;  // the last step needs no more snow
        louTis[i]->object->SetActive(true);
    }
}

void CoveredItem::Start() {
    // The base call's Refresh turns the plane on, so hiding it has to come second.
    GiveItem::Start();
    coverPlane->GetComponent<MeshRenderer>()->enabled(false);
}
void CoveredItem::Refresh() {
    // Rounded before Built reads the amount, or the plane would end just short of the full length.
    if (rounds_ && currentRemainNum < 0.2f) currentRemainNum = 0;
    coverPlane->GetComponent<MeshRenderer>()->enabled(true);
    Vector3 size = coverPlane->localScale();
    auto holder = transform->parent();
    // Local scale is multiplied by that of the piece and its parent, so both are divided out: 6
    // built, with scales 2 and 1.5, gives 2.
    coverPlane->localScale({size.x, size.y, Built() / Scale() / (holder ? holder->localScale().z : 1)});
}

void TriggerEventSnowBall::Pass(void (Component::*hook)(Ref<Collider>), Ref<Collider> other) {
    // Loops over a copy, so a hook that adds or removes components can't disturb the loop.
    for (auto& c : List<Ref<Component>>(target->components())) (c.get()->*hook)(other);
}
void TriggerEventSnowBall::OnEnable() {
    // The length is the z size of this object's own mesh, not the target's.
    if (target && target->GetComponent<GiveItem>()) target->Send("GetThisItemLenth", GetComponent<MeshRenderer>()->bounds().size.z);
}

}
