#include "framework/world/crowd/LuaArraySystem.h"

DESCRIBE(LuaArraySystem, SystemBase) {}
DESCRIBE(LuaEntityUtil) {
    using Table = Ref<LuaArrAccess>;
    static constexpr auto Array = LuaArrAccessUtil::GetCArray;
    METHOD(GetHubParentLuaIndex, [](int i, Table parents, Table positions, Table indexer) {
        return Self::GetHubParentLuaIndex(i, Array(parents), Array(positions), Array(indexer));
    })
    METHOD(GetHubPosition, [](int i, Table parents, Table positions, Table indexer, int& parent) {
        return Self::GetHubPosition(i, Array(parents), Array(positions), Array(indexer), parent);
    })
}

Jobs::Handle LuaArraySystem::ScheduleUpdate(Jobs::Handle dependsOn) {
    dependsOn.Wait();
    try {
        Run();
    } catch (const Error& error) {
        LogInfo(Format("{}: {}", type().name, error.what()));
    }
    // Only now: scripts may listen to the log.
    if (outside_ && !std::exchange(told_, true)) LogWarning(Format("{}: what points outside a pinned table is left out", type().name));
    return dependsOn;
}

void LuaArraySystem::Sync() {
    if (auto barrier = LuaBarrierSystem::Instance) barrier->SyncPointCall();
}

int LuaArraySystem::WholeWordsBatch(int count) {
    const int words = (count + ItemBits::InWord - 1) / ItemBits::InWord, shares = std::clamp(World::workerCount, 1, 8);
    return ItemBits::InWord * ((words + shares - 1) / shares);
}

int LuaArraySystem::Cut(int count, std::initializer_list<int> capacities) {
    if (count > std::min(capacities)) NoteOutside();
    return std::clamp(count, 0, std::min(capacities));
}

void ItemBits::Gather(LuaArray result) const {
    if (!result.Holds(1)) return;
    int count = 0;
    Each([&](int item) {
        if (!result.Holds(count + 2)) return false;
        result.Set(++count + 1, item + 1);
        return true;
    });
    result.Set(1, count);
}

int LuaEntityUtil::GetHubParentLuaIndex(int i, LuaArray parentEntitiesArr, LuaArray positionsArr, LuaArray entitiesIndexerArr) {
    const int64_t entity = int64_t(i) + 1;
    const int parent = parentEntitiesArr.Holds(entity) ? Resolve(parentEntitiesArr.Long(entity), entitiesIndexerArr) : 0;
    return positionsArr.Holds(3 * parent) ? parent : 0;
}

Vector3 LuaEntityUtil::GetHubPosition(int i, LuaArray parentEntitiesArr, LuaArray positionsArr, LuaArray entitiesIndexerArr,
                                      int& pLuaArrayIndex) {
    pLuaArrayIndex = GetHubParentLuaIndex(i, parentEntitiesArr, positionsArr, entitiesIndexerArr);
    const int64_t index = pLuaArrayIndex ? pLuaArrayIndex : int64_t(i) + 1;
    return positionsArr.Holds(3 * index) ? Position(positionsArr, index) : Vector3::zero;
}
