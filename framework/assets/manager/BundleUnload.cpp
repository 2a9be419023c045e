// What goes when memory is short.
#include "framework/assets/AssetBundleManager.h"

#include "engine/device/app.h"

#include <unordered_set>

namespace Dravo::Base {

void AssetBundleManager::CheckRemoveBundle() {
    REPLACEABLE(CheckRemoveBundle);
    constexpr double Interval = 2;
    if (Time::realTime() - lastTime <= Interval) return;
    lastTime = Time::realTime();
    if (m_BundleToUnLoad.empty()) return;
    if (IsLowMem()) UnloadAllUnusedBundle(DEFAULT_UNLOAD_PERCENT);
    if (int(m_BundleToUnLoad.size()) > TRIM_UNLOAD_COUNT) TrimBundleToUnLoad();
}

bool AssetBundleManager::IsLowMem() {
    REPLACEABLE_STATIC(IsLowMem);
    constexpr int Plenty = 4499;  // MB; larger devices never run short
    return Device::memoryMegabytes() <= Plenty && GetAvailMemory() < MEM_UNLOAD_SIZE;
}

int64_t AssetBundleManager::GetAvailMemory() {
    REPLACEABLE_STATIC(GetAvailMemory);
    return meminfo::getMemInfo(false) ? meminfo::getAvailableMem() : 0;
}

void AssetBundleManager::UnloadOneBundle(const Entry& entry) {
    REPLACEABLE_STATIC(UnloadOneBundle, entry);
    if (!entry || entry->name().empty()) return;
    const std::string name = entry->name();
    inMemAssetDic.erase(name);
    m_abCallbackDic.erase(name);
    entry->Dispose();
    TriggerUnLoaded(name);
}

// An owner that has been unloaded itself needs its dependencies no longer.
bool AssetBundleManager::HasLoadedOwner(const std::string& name) {
    return std::ranges::any_of(OwnersOf(name), [](const std::string& owner) {
        const Entry above = GetLoadState(owner);
        return above && above->IsResValid();
    });
}

bool AssetBundleManager::IsUnused(const Entry& entry) {
    if (!entry || entry->m_ReferencedCount > 0 || entry->name().empty() || !entry->IsResValid()) return false;
    return std::ranges::none_of(OwnersOf(entry->name()), [](const std::string& owner) {
        const Entry above = GetLoadState(owner);
        return above && above->IsResValid() && above->m_ReferencedCount > 0;
    });
}

void AssetBundleManager::UnloadMainBundle(const Entry& entry) {
    REPLACEABLE_STATIC(UnloadMainBundle, entry);
    if (!IsUnused(entry) || HasLoadedOwner(entry->name())) return;
    UnloadOneBundle(entry);
    for (const std::string& name : List<std::string>(DependenciesOf(entry->name()))) {
        const Entry below = GetLoadState(name);
        if (!IsUnused(below)) continue;
        UnloadOneBundle(below);
        AddNextUnloadOp(name);
    }
}

void AssetBundleManager::AddNextUnloadOp(const std::string& abname) {
    REPLACEABLE_STATIC(AddNextUnloadOp, abname);
    for (const std::string& owner : OwnersOf(abname)) {
        if (!secondUnloadSet.Contains(owner)) secondUnloadSet.Add(owner);
    }
}

void AssetBundleManager::UnloadAllUnusedBundle(int percent) {
    REPLACEABLE_STATIC(UnloadAllUnusedBundle, percent);
    if (!MAJOR_UNLOAD_TYPE) {
        for (const Entry& entry : std::exchange(m_BundleToUnLoad, {})) {
            const std::string name = entry->name();
            if (entry->m_ReferencedCount > 0 || name.empty()) continue;
            m_LoadedAssetBundles.erase(name);
            inMemAssetDic.erase(name);
            entry->Dispose();
            TriggerUnLoaded(name);
        }
        return;
    }
    const int n = int(m_BundleToUnLoad.size());
    secondUnloadSet.clear();
    if (n < MEM_UNLOAD_COUNT) return;
    int removed = 0, position = 0;
    for (auto node = m_BundleToUnLoad.begin(); position < n && removed * 100 <= percent * n; ++position) {
        const Entry entry = *node;
        if (entry->m_ReferencedCount <= 0 && entry->IsResValid() && HasLoadedOwner(entry->name())) {
            ++node;
            continue;
        }
        node = m_BundleToUnLoad.erase(node);
        ++removed;
        if (entry->IsResValid()) UnloadMainBundle(entry);
        else
            for (const std::string& name : DependenciesOf(entry->name())) UnloadMainBundle(GetLoadState(name));  // they came, it never did
    }
    // No loaded bundle may lack a dependency, so those that stand on a freed one go too, which may free more.
    for (size_t i = 0; i < secondUnloadSet.size(); ++i) UnloadMainBundle(GetLoadState(secondUnloadSet[i]));
    LogInfo(Format("Major1,{},{} {}", removed, position, secondUnloadSet.size()));
    TrimBundleToUnLoad();
}

// Each bundle keeps its oldest place in the queue.
void AssetBundleManager::TrimBundleToUnLoad() {
    REPLACEABLE_STATIC(TrimBundleToUnLoad);
    const size_t total = m_BundleToUnLoad.size();
    if (total == 0) return;
    std::unordered_set<std::string> markContainDic;
    for (auto node = m_BundleToUnLoad.end(); node != m_BundleToUnLoad.begin();) {
        --node;
        if (!markContainDic.insert((*node)->name()).second) node = m_BundleToUnLoad.erase(node);
    }
    const int now = int(m_BundleToUnLoad.size());
    TRIM_UNLOAD_COUNT = int(std::max(now, TRIM_UNLOAD_COUNT_MIN) * TRIM_UNLOAD_COUNT_SCALE);
    LogInfo(Format("TrimBundleToUnLoad-total:{} deal:{} now:{} TRIM_UNLOAD_COUNT:{}", total, total - now, now, TRIM_UNLOAD_COUNT));
}

}
