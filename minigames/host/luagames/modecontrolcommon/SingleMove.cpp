#include "minigames/host/luagames/modecontrolcommon/SingleMove.h"

DESCRIBE(DezoroRevo::ModeControlCommon::SingleMove, engine::Component) { FIELDS(rigidbody, speed, dir) }
DESCRIBE(DezoroRevo::ModeControlCommon::LuaCallNativeUtil) { METHODS(SetVelocity) }
