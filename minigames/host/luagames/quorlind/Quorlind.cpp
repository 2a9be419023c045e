/*
 * Makes a pointer listener and two plain holders, of sprites and of colours, known by their
 * members' names.
 */
#include "minigames/host/luagames/quorlind/Quorlind.h"

DESCRIBE(tq::Quorlind::UguiEventTriggerListener, engine::Component) {
    METHODS(Get, RemoveAll)
    POINTER_EVENTS(DESCRIBE_LISTENED)
}
DESCRIBE(tq::Quorlind::GetTowerLevelImageHelper, engine::Component) { FIELDS(LvImageList) }
DESCRIBE(tq::Quorlind::GetColorHelper, engine::Component) { FIELDS(colorList) }
