#include "minigames/host/luagames/ombrikel/LookAtTargetSystem.h"
#include "engine/core/begins-anew.h"

DESCRIBE(tqombrikel::LookAtTargetSystem, engine::Component) {
    STATICS(Instance, maxSize)
    METHODS(RegisterSoldier, RegisterEnemy, UnregisterSoldier, UnregisterEnemey, GetSoldierTarget, GetEnemyTarget)
    METHODS(ClearAllEntity, UpdateSoldierPosition, UpdateEnemyPosition)
}

namespace tqombrikel {

Ref<LookAtTargetSystem> LookAtTargetSystem::Instance;
int LookAtTargetSystem::maxSize = 256, LookAtTargetSystem::workers = 0;
static const BeginsAnew theLooking(LookAtTargetSystem::Instance);

// ---- one side --------------------------------------------------------------------------------------------------------------------

void LookAtTargetSystem::Side::Clear(int size) {
    slots = Slots(size);
    units.assign(size_t(size), {});
    seen.assign(size_t(size), {});
    nearest.assign(size_t(size), -1);
}

void LookAtTargetSystem::Side::Register(const Ref<Transform>& unit, float lockDistance) {
    int slot = slots.Take(unit);
    if (slot < 0) return;
    if (!units[slot].number) units[slot] = {.transform = unit, .number = ++registrations};
    units[slot].lockDistance = lockDistance;
}

void LookAtTargetSystem::Side::Unregister(const Ref<Transform>& unit) {
    if (int slot = slots.Free(unit); slot >= 0) units[slot] = {};
}

Ref<Transform> LookAtTargetSystem::Side::TargetOf(const Ref<Transform>& unit) const {
    int slot = slots.Find(unit);
    return slot < 0 ? nullptr : units[slot].target;
}

void LookAtTargetSystem::Side::Refresh() {
    for (int i = 0; i < units.count(); ++i) {
        auto& unit = units[i];
        seen[i] = unit.transform ? Seen{unit.transform->position(), unit.lockDistance, unit.number} : Seen();
    }
}

// The nearest that is near enough; of equally near ones the last.
int LookAtTargetSystem::Side::NearestTo(const Seen& seeker) const {
    if (!seeker.number) return -1;
    int found = -1;
    float best = seeker.lockDistance;
    for (auto& other : seen) {
        float squared = (other.position - seeker.position).lengthSquared();
        if (squared > best * best * 1.00001f || !other.number) continue;  // spares most of them the root
        if (float distance = std::sqrt(squared); distance <= best) {
            best = distance;
            found = int(&other - seen.data());
        }
    }
    return found;
}

// A pair counts only if both still hold the places in which the job saw them.
void LookAtTargetSystem::Side::TakeTargets(const Side& others) {
    for (int i = 0; i < units.count(); ++i) {
        int j = nearest[i];
        bool holds = j >= 0 && units[i].number == seen[i].number && others.units[j].number == others.seen[j].number;
        units[i].target = holds ? others.units[j].transform : nullptr;
    }
}

// ---- both sides ------------------------------------------------------------------------------------------------------------------

JobHandle LookAtTargetSystem::FindNearest() {
    return Jobs::ParallelFor(
        soldiers_.seen.count(), 16,
        [this](int begin, int end) {
            for (int i = begin; i < end; ++i) {
                soldiers_.nearest[i] = enemies_.NearestTo(soldiers_.seen[i]);
                enemies_.nearest[i] = soldiers_.NearestTo(enemies_.seen[i]);
            }
        },
        workers);
}

void LookAtTargetSystem::TakeTargets() {
    soldiers_.TakeTargets(enemies_);
    enemies_.TakeTargets(soldiers_);
}

void LookAtTargetSystem::UpdateSoldierPosition() {
    if (!_lookAtTargetJobProxy.inFlight()) soldiers_.Refresh();
}

void LookAtTargetSystem::UpdateEnemyPosition() {
    if (!_lookAtTargetJobProxy.inFlight()) enemies_.Refresh();
}

void LookAtTargetSystem::ClearAllEntity() {
    _lookAtTargetJobProxy.OnCompleteJob();
    for (auto* side : {&soldiers_, &enemies_}) side->Clear(side->units.count());
}

void LookAtTargetSystem::Awake() {
    Instance = Ref(this);
    _lookAtTargetJobProxy.DisposeData();  // a script may run this hook again
    for (auto* side : {&soldiers_, &enemies_}) side->Clear(std::max(maxSize, 0));
}

void LookAtTargetSystem::Update() {
    UpdateEnemyPosition();
    UpdateSoldierPosition();
    _lookAtTargetJobProxy.CreateJob();
}

void LookAtTargetSystem::OnDestroy() {
    _lookAtTargetJobProxy.DisposeData();
    for (auto* side : {&soldiers_, &enemies_}) side->Clear(0);
}

}
