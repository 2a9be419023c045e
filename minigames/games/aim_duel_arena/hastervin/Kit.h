#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit.
namespace Hastervin {
using namespace engine;
using starter::Singleton;

struct Kit {};
using EventMgr = starter::EventMgr<Kit>;

// The names of these are the keys of the bus: EventMgr::ExecuteEvent(EnumName(EventEnum::ColliderEnemy))
enum class EventEnum { None, ColliderEnemy = 2, ColliderPlayer, Init, Blood, InitRole };

}
