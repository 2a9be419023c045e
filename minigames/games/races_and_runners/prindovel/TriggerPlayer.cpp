#include "minigames/games/races_and_runners/prindovel/TriggerPlayer.h"
#include "engine/physics/physics.h"

using namespace Prindovel;

DESCRIBE(TriggerPlayer, Component) {}

void TriggerPlayer::OnTriggerEnter(Ref<Collider> other) {
    auto prop = other->GetComponent<BaseProp>();
    if (other->object->tag != "tag2" || !prop) return;
    ++GameData::missCount;
    GameData::comboCount = 0;
    prop->isMiss = true;
}
