#pragma once
#include "engine/data/timers.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/PoolMgr.h"

// What the whole game uses.
namespace Quorlind2 {
using namespace engine;
using kits::WithInstance;

// Copies come from the battle's pool, by their template's name, and go back to it. Without a battle there are none.
using PoolMgr = starter::PoolMgr<struct Kit>;
inline Ref<SceneObject> Spawn(const std::string& res) { return PoolMgr::Instance ? PoolMgr::Instance->Spawn(res) : nullptr; }
inline void ToPool(const Ref<SceneObject>& copy) {
    if (copy && PoolMgr::Instance) PoolMgr::Instance->Despawn(copy->transform);
}

// The delays of a battle end with it, and with their owner. Its effects go by the real clock.
constexpr const char* BattleTimers = "TowerBattle";
inline Timers::Handle After(float seconds, Ref<Object> owner, Callback<void()> f) {
    return Timers::After(seconds, std::move(f), {.key = BattleTimers, .owner = std::move(owner)});
}
inline void AfterReally(float seconds, Callback<void()> f) {
    Timers::After(seconds, std::move(f), {.key = BattleTimers, .realTime = true});
}

inline int Whole(double v) { return std::isnan(v) ? 0 : int(std::clamp(v, -2e9, 2e9)); }  // without the fraction
// In the precision of the factor: 1.4 times 100 is 140, not a hair less.
inline int Share(float factor, int of) { return Whole(factor * float(of)); }
inline float FlatDistance(Vector3 a, Vector3 b) { return Vector2::Distance({a.x, a.z}, {b.x, b.z}); }

}
