#include "minigames/kits/starter/Utilities.h"

DESCRIBE(starter::BaseEntity, engine::Component) {}
