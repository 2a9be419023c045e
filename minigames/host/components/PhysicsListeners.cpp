#include "minigames/host/components/PhysicsListeners.h"


DESCRIBE(tq::MiniGameBase::PhysicsEventName) {
    VALUES(CollisionEnter, CollisionExit, CollisionStay, CollisionEnter2D, CollisionExit2D, CollisionStay2D, TriggerEnter, TriggerExit, TriggerStay,
           TriggerEnter2D, TriggerExit2D, TriggerStay2D)
}
#define DESCRIBE_LISTENER(NAME, T) DESCRIBE(tq::MiniGameBase::NAME##Listener, engine::Component) { METHODS(Get, Register, UnRegister) }
CONTACTS(DESCRIBE_LISTENER)
DESCRIBE(tq::MiniGameBase::CollisionTriggerListener, engine::Component) {
    METHODS(Get, RemoveAll)
#define DESCRIBE_METHODS(NAME, T) METHODS(Register##NAME, UnRegister##NAME)
    CONTACTS(DESCRIBE_METHODS)
}
DESCRIBE(tq::MiniGameBase::PhysicsRaycast, engine::Component) { METHODS(Raycast) }
