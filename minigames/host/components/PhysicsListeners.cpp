#include "minigames/host/components/PhysicsListeners.h"

DESCRIBE(tq::MiniGameBase::PhysicsEventName) {
#define VALUE(NAME, T) VALUES(NAME)
    CONTACTS(VALUE)
}
#define LISTENER(NAME, T) \
    DESCRIBE(tq::MiniGameBase::NAME##Listener, engine::Component) { METHODS(Get, Register, UnRegister) }
CONTACTS(LISTENER)
DESCRIBE(tq::MiniGameBase::CollisionTriggerListener, engine::Component) {
    METHODS(Get, RemoveAll)
    CONTACTS(DESCRIBE_LISTENED)
}
DESCRIBE(tq::MiniGameBase::PhysicsRaycast, engine::Component) { METHODS(Raycast) }

namespace tq::MiniGameBase {

bool PhysicsRaycast::Raycast(Vector3 origin, Vector3 direction, RaycastHit& hitInfo, float maxDistance, int layerMask, Triggers triggers) {
    hitInfo = Physics::Raycast(origin, direction, maxDistance, layerMask, triggers);
    return bool(hitInfo);
}

}
