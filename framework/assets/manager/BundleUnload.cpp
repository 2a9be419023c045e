// What goes when memory is short.
#include "framework/assets/AssetBundleManager.h"

#include "engine/device/app.h"

#include <unordered_set>

namespace Dravo::Base {

void AssetBundleManager::CheckRemoveBundle() {
    constexpr double Interval = 2;
    if (Time::realTime() - lastTime <= Interval) return;
    lastTime = Time::realTime();
    if (m_BundleToUnLoad.empty()) return;
    if (IsLowMem()) UnloadAllUnusedBundle(DEFAULT_UNLOAD_PERCENT);
    if (int(m_BundleToUnLoad.size()) > TRIM_UNLOAD_COUNT) TrimBundleToUnLoad();
}

bool AssetBundleManager::IsLowMem() {
    constexpr int Plenty = 4499;               // MB; larger devices never run short
    return Device::memoryMegabytes() <= Plenty && GetAvailMemory() < MEM_UNLOAD_SIZE;
}

int64_t AssetBundleManager::GetAvailMemory() { return meminfo::getMemInfo(false) ? meminfo::getAvailableMem() : 0; }

void AssetBundleManager::UnloadOneBundle(const Entry& entry) {
    const std::string name = entry->name();
    if (name.empty()) return;
    inMemAssetDic.erase(name);
    m_abCallbackDic.erase(name);
    entry->Dispose();
    TriggerUnLoaded(name);
}

// An owner that has been unloaded itself needs its dependencies no longer.
bool AssetBundleManager::HasLoadedOwner(const std::string& name) {
    auto owners = m_DependencyToOwnerDic.find(name);
    return owners != m_DependencyToOwnerDic.end() && std::any_of(owners->second.begin(), owners->second.end(), [](const std::string& owner) {
        const Entry entry = GetLoadState(owner);
        return entry && entry->IsResValid();
    });
}

// With it go its unused dependencies, and with each of these all that stands on it: no loaded bundle may lack one.
void AssetBundleManager::UnloadWithOwners(const Entry& entry, std::set<std::string>& secondUnloadSet) {
    for (List<Entry> next = {entry}; !next.empty();) {
        const Entry one = next.Take(next.count() - 1);
        auto owners = m_DependencyToOwnerDic.find(one->name());
        List<Entry> standing;
        if (owners != m_DependencyToOwnerDic.end()) {
            for (const std::string& owner : owners->second)
                if (const Entry above = GetLoadState(owner); above && above->IsResValid()) standing.Add(above);
        }
        if (!one->IsResValid() || one->m_ReferencedCount > 0) continue;
        if (std::any_of(standing.begin(), standing.end(), [](const Entry& above) { return above->m_ReferencedCount > 0; })) continue;
        UnloadOneBundle(one);
        for (const Entry& above : standing) secondUnloadSet.insert(above->name()), next.Add(above);
        if (auto needed = m_Dependencies.find(one->name()); needed != m_Dependencies.end())
            for (const std::string& name : needed->second) if (const Entry below = GetLoadState(name)) next.Add(below);
    }
}

void AssetBundleManager::UnloadAllUnusedBundle(int percent) {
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
    if (n < MEM_UNLOAD_COUNT) return;
    std::set<std::string> secondUnloadSet;
    int removed = 0, position = 0;
    for (auto node = m_BundleToUnLoad.begin(); position < n && removed * 100 <= percent * n; ++position) {
        const Entry entry = *node;
        const bool waiting = entry->m_ReferencedCount <= 0 && !entry->name().empty() && entry->IsResValid();
        if (waiting && HasLoadedOwner(entry->name())) {
            ++node;
            continue;
        }
        if (waiting) UnloadWithOwners(entry, secondUnloadSet);
        node = m_BundleToUnLoad.erase(node);
        ++removed;
    }
    LogInfo(Format("Major1,{},{} {}", removed, position, secondUnloadSet.size()));
    TrimBundleToUnLoad();
}

// Each bundle keeps its oldest place in the queue.
void AssetBundleManager::TrimBundleToUnLoad() {
    const size_t total = m_BundleToUnLoad.size();
    if (total == 0) return;
    std::unordered_set<std::string> seen;
    for (auto node = m_BundleToUnLoad.end(); node != m_BundleToUnLoad.begin();) {
        --node;
        if (!seen.insert((*node)->name()).second) node = m_BundleToUnLoad.erase(node);
    }
    const int now = int(m_BundleToUnLoad.size());
    TRIM_UNLOAD_COUNT = int(std::max(now, TRIM_UNLOAD_COUNT_MIN) * TRIM_UNLOAD_COUNT_SCALE);
    LogInfo(Format("TrimBundleToUnLoad-total:{} deal:{} now:{} TRIM_UNLOAD_COUNT:{}", total, total - now, now, TRIM_UNLOAD_COUNT));
}

}
