#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit.
namespace Varrusk {
using namespace engine;
using starter::Singleton;

struct Kit {};
using EventMgr = starter::EventMgr<Kit>;

// The names of these are the keys of the bus: EventMgr::ExecuteEvent(EnumName(EventEnum::ClickFire))
enum class EventEnum { None, ClickFire, TriggerEnter, TriggerRagDoll, TriggerGun, Equip, AimOver };

}
