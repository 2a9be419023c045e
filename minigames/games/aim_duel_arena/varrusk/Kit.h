#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit, and what its pieces know each other by.
namespace Varrusk {
using namespace engine;
using starter::Singleton;

struct Kit {};
using EventMgr = starter::EventMgr<Kit>;

// The names of these are the keys of the bus: EventMgr::ExecuteEvent("ClickFire")
enum class EventEnum { None, ClickFire, TriggerEnter, TriggerRagDoll, TriggerGun, Equip, AimOver };

// One of an event's values; what is missing or of another type counts as empty.
template<class T> T Given(const List<Value>& values, int i) {
    auto value = i < values.count() ? values[i].If<T>() : nullptr;
    return value ? *value : T();
}

// Tags
constexpr std::string_view GunCore = "tag27", Wall = "tag30", DeadLimb = "tag20";
constexpr std::string_view Head = "tag26", Body = "tag29";                               // barrels and ropes bear them too
constexpr std::string_view FallingClock = "tag24", CutRod = "tag22", Fragile = "tag28";  // the last goes with the bullet that hits it
inline bool Shootable(std::string_view tag) { return tag == Head || tag == Body; }

}
