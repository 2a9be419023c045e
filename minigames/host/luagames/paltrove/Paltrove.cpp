/*
 * Halts a unit's navigation agent or lets it go on, and does nothing while no agent is known.
 */
#include "minigames/host/luagames/paltrove/Paltrove.h"

DESCRIBE(tq::Paltrove::AnimatorEventListener, engine::Component) { DESCRIBE_ATTACK_LISTENER }
DESCRIBE(tq::Paltrove::ItemContain, engine::Component) {
    FIELDS(item_obj, soundclipArr)
    METHODS(StopAgent)
}

void tq::Paltrove::ItemContain::StopAgent(bool isStop) {
    if (agent) agent->isStopped(isStop);
}
