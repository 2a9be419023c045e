#include "minigames/host/luagames/ombrikel/LookAtTargetSystem.h"

DESCRIBE(tqombrikel::LookAtTargetSystem, engine::Component) {
    STATICS(Instance, maxSize)
    METHODS(RegisterSoldier, RegisterEnemy, UnregisterSoldier, UnregisterEnemey, GetSoldierTarget, GetEnemyTarget, ClearAllEntity, UpdateSoldierPosition,
            UpdateEnemyPosition)
}

namespace tqombrikel {

Ref<LookAtTargetSystem> LookAtTargetSystem::Instance;
int LookAtTargetSystem::maxSize = 256, LookAtTargetSystem::workers = 0;
static const AtStage stopped(Stage::Stopped, [] { LookAtTargetSystem::Instance = nullptr; });

// ---- one side ------------------------------------------------------------------------------------------------------------------

void LookAtTargetSystem::Side::Clear(size_t size) {
    slots.assign(size, {});
    seen.assign(size, {});
    emptyIndex = 0;
    free.clear(), index.clear();
}

void LookAtTargetSystem::Side::Register(const Ref<Transform>& unit, float lockDistance) {
    auto there = index.find(unit);
    if (there != index.end()) {
        slots[size_t(there->second)].lockDistance = lockDistance;
        return;
    }
    int slot = emptyIndex;
    if (free.empty()) ++emptyIndex;
    else slot = free.front(), free.pop_front();
    if (slot >= int(slots.size())) return;         // nobody sees those who find no place
    slots[size_t(slot)] = {unit, lockDistance, ++registered};
    index[unit] = slot;
}
void LookAtTargetSystem::Side::Unregister(const Ref<Transform>& unit) {
    auto i = index.find(unit);
    if (i == index.end()) return;
    slots[size_t(i->second)] = {};
    free.push_back(i->second);
    index.erase(i);
}

void LookAtTargetSystem::Side::Refresh() {
    for (size_t i = 0; i < slots.size(); ++i) {
        auto& s = slots[i];
        if (s.unit) seen[i] = {s.unit->position(), s.lockDistance, s.number, seen[i].nearest};
        else seen[i].number = 0;
    }
}

// The nearest that is near enough; of equally near ones the last.
void LookAtTargetSystem::Side::FindNearest(const Side& others, int begin, int end) {
    for (int i = begin; i < end; ++i) {
        auto& unit = seen[size_t(i)];
        int found = -1;
        float best = unit.lockDistance, reach = best * best * 1.00001f;        // spares most of them the root
        if (unit.number)
            for (size_t j = 0; j < others.seen.size(); ++j) {
                auto& other = others.seen[j];
                if ((other.position - unit.position).lengthSquared() > reach || !other.number) continue;
                float distance = Vector3::Distance(unit.position, other.position);
                if (distance <= best) best = distance, reach = best * best * 1.00001f, found = int(j);
            }
        unit.nearest = found;
    }
}

void LookAtTargetSystem::Side::TakeTargets(const Side& others) {
    for (size_t i = 0; i < slots.size(); ++i) {
        auto& s = slots[i];
        s.target = nullptr;
        int j = seen[i].nearest;
        if (j < 0 || !s.unit || s.number != seen[i].number) continue;
        auto& other = others.slots[size_t(j)];
        if (other.number == others.seen[size_t(j)].number) s.target = other.unit;
    }
}
Ref<Transform> LookAtTargetSystem::Side::Target(const Ref<Transform>& unit) const {
    auto i = index.find(unit);
    return i == index.end() ? Ref<Transform>() : slots[size_t(i->second)].target;
}

// ---- the component ---------------------------------------------------------------------------------------------------------------

JobHandle LookAtTargetSystem::Proxy::CreateJobHandle() {
    return Jobs::ParallelFor(int(owner.soldiers_.seen.size()), 64, [o = &owner](int begin, int end) {
        o->soldiers_.FindNearest(o->enemies_, begin, end);
        o->enemies_.FindNearest(o->soldiers_, begin, end);
    }, workers);
}
void LookAtTargetSystem::Proxy::OnJobCompleted() {
    if (!owner.listens_) return;
    owner.soldiers_.TakeTargets(owner.enemies_);
    owner.enemies_.TakeTargets(owner.soldiers_);
}

void LookAtTargetSystem::Awake() {
    Instance = Ref(this);
    soldiers_.Clear(size_t(maxSize)), enemies_.Clear(size_t(maxSize));
}
void LookAtTargetSystem::Update() {
    if (InFlight()) return;
    enemies_.Refresh(), soldiers_.Refresh();
    JobHandleManger::Instance().ExecuteJob(&proxy_);
}
void LookAtTargetSystem::ClearAllEntity() {
    JobHandleManger::Instance().CompleteJob(&proxy_);
    soldiers_.Clear(soldiers_.slots.size()), enemies_.Clear(enemies_.slots.size());
}
void LookAtTargetSystem::OnDestroy() {
    JobHandleManger::Instance().RemoveJob(&proxy_);
    soldiers_.Clear(0), enemies_.Clear(0);
}

}
