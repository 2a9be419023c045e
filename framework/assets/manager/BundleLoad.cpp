// References, and the loads in flight.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/jobs.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/net/http/WWW.h"
#include "framework/util/pools/GameObjectPool.h"
#include "framework/util/log/LogHelpBase.h"

namespace Dravo::Base {

// What a content host answered, on its way through another thread.
struct FetchedBytes {
    std::string bytes;
    bool good = false;                         // it is what the remote list names
    std::atomic<bool> done = false;
};

// ---- taking references ----------------------------------------------------------------------------------------------

bool AssetBundleManager::LoadAssetBundle(const std::string& assetBundleName, bool isLoadingAssetBundleManifest) {
    if (isLoadingAssetBundleManifest) return LoadAssetBundleInternal(assetBundleName, true);
    const std::string name = RemapVariantName(assetBundleName);
    const bool loaded = LoadAssetBundleInternal(name, false);
    return LoadDependencies(name) && loaded;
}

bool AssetBundleManager::LoadAssetBundleInternal(const std::string& name, bool isLoadingAssetBundleManifest) {
    if (name.empty()) return false;
    Entry entry = GetLoadState(name);
    if (entry) {
        ++entry->m_ReferencedCount;
        if (entry->IsMem()) return true;
        if (entry->m_ReferencedCount != 1) return false;     // on its way for somebody else
    }
    const bool encrypted = IsEncryptType(name);
    auto remote = hashRemote();
    const CachedAssetBundle key{name, remote ? (*remote)[GetEncryAssetBundleName(name)] : ""};
    if (entry) entry->m_cachedAssetBundle = key;
    else entry = m_LoadedAssetBundles[name] = std::make_shared<LoadedAssetBundle>(key, isLoadingAssetBundleManifest);

    auto list = GetHashCheck(name);
    if (!list) {
        LogError(name + " can not load");
        return false;
    }
    if (encrypted) {
        const bool fromPackage = list == hashStreamingAssets();
        entry->m_WWW = std::make_shared<EncryptResourceLoader>(name, (fromPackage ? list : hashPersistent())->pathFunc(name), true,
                                                               fromPackage && IsSingleEncrypt(name));
        if (isLocal || list != remote) {
            StartLoading(entry);
            m_EncryptResourceWorker->RequestLoad(entry->m_WWW);
            return false;
        }
    }
    if (list->loadFunc) list->loadFunc(*list, name, entry, isLoadingAssetBundleManifest, encrypted);
    return false;
}

bool AssetBundleManager::LoadDependencies(const std::string& name) {
    if (!m_AssetBundleManifest) {
        LogError("Please initialize AssetBundleManifest by calling AssetBundleManager.Initialize()");
        return false;
    }
    auto [known, isNew] = m_Dependencies.try_emplace(name);
    if (isNew) {
        known->second = m_AssetBundleManifest->Dependencies(name);
        for (const std::string& dependency : known->second) {
            m_DependencyToOwnerDic[dependency].Add(name);
            auto& state = m_abDependenciesStateDic[name];
            Entry entry = GetLoadState(dependency);
            if (entry && entry->IsMem()) state.Add(dependency, true);
        }
    }
    bool loaded = true;
    for (const std::string& dependency : List<std::string>(known->second)) loaded &= LoadAssetBundleInternal(dependency, false);
    return loaded;
}

std::string AssetBundleManager::RemapVariantName(const std::string& name) {
    if (!m_AssetBundleManifest || !m_AssetBundleManifest->WithVariant().Contains(name)) return name;
    auto split = [](const std::string& text) {
        const size_t dot = text.find('.');
        return std::pair(text.substr(0, dot), dot == text.npos ? "" : text.substr(dot + 1, text.find('.', dot + 1) - dot - 1));
    };
    int best = m_Variants.count();
    std::string chosen = name;
    for (const std::string& candidate : m_AssetBundleManifest->WithVariant()) {
        const auto [base, variant] = split(candidate);
        const int place = m_Variants.IndexOf(variant);
        if (base == split(name).first && place >= 0 && place < best) best = place, chosen = candidate;
    }
    return chosen;
}

AssetBundleManager::Entry AssetBundleManager::GetLoadState(const std::string& name) {
    auto entry = m_LoadedAssetBundles.find(name);
    return entry == m_LoadedAssetBundles.end() ? nullptr : entry->second;
}

AssetBundleManager::Entry AssetBundleManager::GetLoadedAssetBundle(const std::string& name, std::string& error, bool checkAB) {
    error.clear();
    if (auto failed = m_DownloadingErrors.find(name); failed != m_DownloadingErrors.end()) {
        error = failed->second;
        return nullptr;
    }
    auto there = [&](const Entry& entry) { return entry && (!checkAB || entry->IsMem()); };
    Entry entry = GetLoadState(name);
    if (!there(entry)) return nullptr;
    if (auto known = m_Dependencies.find(name); known != m_Dependencies.end()) {
        for (const std::string& dependency : known->second) if (!dependency.empty() && !there(GetLoadState(dependency))) return nullptr;
    }
    return entry;
}

// ---- giving them back -----------------------------------------------------------------------------------------------

void AssetBundleManager::UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects) {
    if (assetBundleName.empty()) {
        GameObjectPool::PrintError("UnloadAssetBundle null assetBundleName");
        return;
    }
    const std::string name = RemapVariantName(assetBundleName);
    UnloadAssetBundleInternal(name, unloadAllLoadedObjects, true);
    if (auto known = m_Dependencies.find(name); known != m_Dependencies.end()) UnloadDependencies(known->second, unloadAllLoadedObjects);
}

void AssetBundleManager::UnloadDependencies(const List<std::string>& dependencies, bool unloadAllLoadedObjects) {
    for (const std::string& name : dependencies) UnloadAssetBundleInternal(name, unloadAllLoadedObjects, false);
}

void AssetBundleManager::UnloadAssetBundleInternal(const std::string& name, bool, bool isMajor) {
    Entry entry = GetLoadState(name);
    if (!entry) return;
    if (--entry->m_ReferencedCount < 0) {
        GameObjectPool::PrintWarning("Error-m_ReferencedCount:" + name);
        entry->m_ReferencedCount = 0;
    }
    if (entry->m_ReferencedCount == 0 && (isMajor || !MAJOR_UNLOAD_TYPE)) m_BundleToUnLoad.push_front(entry);
}

// ---- starting a load, by source -------------------------------------------------------------------------------------

void AssetBundleManager::StartLoading(const Entry& entry) {
    if (std::find(m_BundleToLoading.begin(), m_BundleToLoading.end(), entry) == m_BundleToLoading.end()) m_BundleToLoading.push_front(entry);
}

static uint32_t EngineCrc(const std::string& name, const hashCheck& list) {
    const auto crc = uint32_t(list.GetEngineCrc(name));
    if (crc == 0) LogWarning("crc==0 " + name);
    return crc;
}

void AssetBundleManager::loadFuncRemote(hashCheck& list, const std::string& name, Entry entry, bool, bool encrypted) {
    StartLoading(entry);
    if (encrypted) entry->m_cWWW = makeWWWPure(list.pathFunc(name), CONST_MAX_TIME_OUT);
    else {
        EngineCrc(name, list);
        LoadBackground(entry, false);
    }
    if (!IsInCaching(name)) Guarded("OnTryLoad", [&] { OnTryLoad.Try(name); });
}

void AssetBundleManager::loadFuncLocal(hashCheck& list, const std::string& name, Entry entry, bool, bool) {
    std::string path;
    GetMixedRealABPath(list.pathFunc(name), path);
    entry->m_AssetBundleRequest = LoadFromFileAsync(entry, path, EngineCrc(name, list), 0);
    StartLoading(entry);
}

// The package may store its bundles scrambled, with a head and a tail of other bytes, or as they are.
void AssetBundleManager::loadFuncLocalSteaming(hashCheck& list, const std::string& name, Entry entry, bool isManifest, bool encrypted) {
    const bool single = IsSingleEncrypt(name), shifted = m_abBaseOffset >= 1 && m_abNameMod >= 1;
    if (single || (!shifted && m_workparam >= 1)) {
        entry->m_WWW = std::make_shared<EncryptResourceLoader>(name, list.pathFunc(name), single, single);
        StartLoading(entry);
        m_EncryptResourceWorker->RequestLoad(entry->m_WWW);
    } else if (shifted) {
        std::string path;
        GetMixedRealABPath(list.pathFunc(name), path);
        entry->m_AssetBundleRequest = LoadFromFileAsync(entry, path, EngineCrc(name, list), GetABOffset(m_abBaseOffset, m_abNameMod, name));
        StartLoading(entry);
    } else loadFuncLocal(list, name, entry, isManifest, encrypted);
}

std::shared_ptr<BundleRequest> AssetBundleManager::LoadFromFileAsync(const Entry& entry, const std::string& path, uint32_t crc, size_t offset) {
    auto& request = abBundleDic[entry->name()];
    if (request) LogWarning("AssetBundleCreateRequest exist-LoadFromFileAsync:" + entry->name());
    else request = Bundle::LoadFileAsync(path, crc, offset);
    return request;
}

std::shared_ptr<BundleRequest> AssetBundleManager::LoadFromMemoryAsync(const Entry& entry, std::string bytes) {
    auto remote = hashRemote();
    auto& request = abBundleDic[entry->name()];
    if (request) LogWarning("AssetBundleCreateRequest exist-LoadFromMemoryAsync:" + entry->name());
    else request = Bundle::LoadMemoryAsync(std::move(bytes), remote ? uint32_t(remote->GetEngineCrc(GetEncryAssetBundleName(entry->name()))) : 0);
    return request;
}

// ---- the loads in flight --------------------------------------------------------------------------------------------

void AssetBundleManager::CheckBundleToLoad() {
    for (auto node = m_BundleToLoading.begin(); node != m_BundleToLoading.end();) {
        const Entry entry = *node;             // what happens here may reach scripts, which may start further loads
        if (Step(entry)) ++node;
        else node = m_BundleToLoading.erase(node);
    }
    for (const Entry& entry : std::exchange(m_BundleToRemove, {})) Finished(entry);
    for (size_t i = 0; i < m_InProgressOperations.size();) {
        auto operation = m_InProgressOperations[i];
        if (operation->Update()) ++i;
        else m_InProgressOperations.Remove(operation);
    }
}

// What became of one load since the last frame. Its bytes may come from a content host, go through the resource worker,
// or both, before a bundle is made of them.
bool AssetBundleManager::Step(const Entry& entry) {
    const std::string name = entry->name();
    if (auto request = entry->m_AssetBundleRequest; !entry->IsMem() && request && request->done()) {
        entry->m_AssetBundle = request->bundle();
        if (!entry->IsMem()) {
            LogError("m_AssetBundle create null:" + name);
            abBundleDic.erase(name);
            entry->ClearLoadState();
            RetrySoon(entry, "ab_init_failed");
            return true;
        }
    }
    if (entry->IsMem()) {
        m_BundleToRemove.Add(entry);
        return false;
    }
    if (entry->IsIdle()) {
        entry->ClearLoadState();
        return false;
    }
    auto worker = entry->m_WWW;
    if (worker && !worker->error().empty()) {
        const std::string error = worker->error();
        m_DownloadingErrors[worker->assetBundlePath] = error;
        LogError("Downloading " + name + error);
        m_BundleToRemove.Add(entry);           // the search for stalled loads starts it again
        TrackEvent("asset_load_error", {{"asset_name", name}, {"error_msg", error}});
        return false;
    }
    if (entry->m_cWWW) TakeFetched(entry);
    else if (worker && worker->isDone() && !worker->bytes.empty())
        entry->m_AssetBundleRequest = LoadFromMemoryAsync(entry, std::exchange(worker->bytes, {}));
    return true;
}

// Checking and storing what a content host has sent takes too long for a frame.
void AssetBundleManager::TakeFetched(const Entry& entry) {
    WWW& request = *entry->m_cWWW;
    if (!request.isDone()) return;
    auto& fetched = entry->m_Fetched;
    if (!fetched) {
        if (!request.error().empty() || request.progress() < 1) return RetryLater(entry, request.error());
        fetched = std::make_shared<FetchedBytes>();
        fetched->bytes = request.TakeBytes();
        auto stored = hashPersistent();
        const bool keep = stored && (entry->m_WWW || !Is_RWing);
        Jobs::Run([fetched = fetched, path = keep ? stored->pathFunc(entry->name()) : "", name = entry->name()] {
            fetched->good = CheckSaveFile(path, fetched->bytes, name);
            fetched->done.store(true, std::memory_order_release);
        });
    }
    if (!fetched->done.load(std::memory_order_acquire)) return;
    if (!fetched->good) {                      // a log-in page, half a file, another version
        if (!ExpireTimeDic.contains(entry->name()))
            LogHelpBase::LogError("CheckSaveFile fail url:" + request.url() + ",assetBundleName:" + entry->name() + " error:not the listed file");
        return RetryLater(entry, "not the listed file");
    }
    if (entry->m_WWW) {
        entry->m_WWW->bytes = std::move(fetched->bytes);
        m_EncryptResourceWorker->RequestLoad(entry->m_WWW);
    } else entry->m_AssetBundleRequest = LoadFromMemoryAsync(entry, std::move(fetched->bytes));
    ExpireTimeDic.erase(entry->name());
    entry->m_cWWW = nullptr;
    fetched = nullptr;
}

// The bundle is there, or has failed for now.
void AssetBundleManager::Finished(const Entry& entry) {
    if (entry->IsMem()) {
        for (const std::string& owner : m_DependencyToOwnerDic[entry->name()]) {
            if (auto state = m_abDependenciesStateDic.find(owner); state != m_abDependenciesStateDic.end()) state->second.Add(entry->name(), true);
            TriggerCheckLoaded(owner);
        }
        TriggerCheckLoaded(entry->name());
        if (entry->m_ReferencedCount == 0) m_BundleToUnLoad.push_front(entry);           // released on its way
    }
    entry->ClearLoadState();
}

}
