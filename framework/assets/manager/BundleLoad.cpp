// References, and the loads in flight.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/text.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/net/http/WWW.h"
#include "framework/util/log/LogHelpBase.h"

namespace Dravo::Base {

// What a content host answered, on its way through another thread.
struct FetchedBytes {
    std::string url, bytes;
    bool good = false;  // it is what the remote list names
    Jobs::Handle check;
};

// ---- taking references ----------------------------------------------------------------------------------------------

bool AssetBundleManager::LoadAssetBundle(const std::string& assetBundleName, bool isLoadingAssetBundleManifest) {
    REPLACEABLE_STATIC(LoadAssetBundle, assetBundleName, isLoadingAssetBundleManifest);
    if (isLoadingAssetBundleManifest) return LoadAssetBundleInternal(assetBundleName, true);
    const std::string name = RemapVariantName(assetBundleName);
    const bool loaded = LoadAssetBundleInternal(name, false);
    return LoadDependencies(name) && loaded;
}

bool AssetBundleManager::LoadAssetBundleInternal(const std::string& name, bool isLoadingAssetBundleManifest) {
    REPLACEABLE_STATIC(LoadAssetBundleInternal, name, isLoadingAssetBundleManifest);
    if (name.empty()) return false;
    Entry entry = GetLoadState(name);
    if (entry) {
        ++entry->m_ReferencedCount;
        if (entry->IsMem()) return true;
        if (entry->m_ReferencedCount != 1) return false;  // on its way for somebody else
    }
    const bool encrypted = IsEncryptType(name);
    auto remote = hashRemote();
    const CachedAssetBundle key{name, BundleCache::HashText(remote ? (*remote)[GetEncryAssetBundleName(name)] : "")};
    if (entry) entry->m_cachedAssetBundle = key;
    else entry = m_LoadedAssetBundles[name] = std::make_shared<LoadedAssetBundle>(key, isLoadingAssetBundleManifest);

    auto list = GetHashCheck(name);
    if (!list || !m_EncryptResourceWorker) {
        LogError(name + " can not load");
        if (remote && !list) DoubtRemoteList();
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
    if (list->loadFunc) list->loadFunc(list, name, entry, isLoadingAssetBundleManifest, encrypted);
    return false;
}

bool AssetBundleManager::LoadDependencies(const std::string& name) {
    REPLACEABLE_STATIC(LoadDependencies, name);
    if (!m_AssetBundleManifest) {
        LogError("Please initialize AssetBundleManifest by calling AssetBundleManager.Initialize()");
        return false;
    }
    LearnDependencies(name);
    bool loaded = true;
    for (const std::string& dependency : List<std::string>(DependenciesOf(name))) {
        LearnDependencies(dependency);  // it must go with what it needs, also when nobody has asked for it by name
        loaded &= LoadAssetBundleInternal(dependency, false);
    }
    return loaded;
}

void AssetBundleManager::LearnDependencies(const std::string& name) {
    if (m_Dependencies.contains(name)) return;
    for (const std::string& dependency : m_Dependencies[name] = m_AssetBundleManifest->Dependencies(name)) {
        m_DependencyToOwnerDic[dependency].Add(name);
        auto& state = m_abDependenciesStateDic[name];
        if (const Entry entry = GetLoadState(dependency); entry && entry->m_AssetBundle) state.Add(dependency, true);
    }
}

static const List<std::string>& ListOf(const std::map<std::string, List<std::string>>& table, const std::string& name) {
    static const List<std::string> none;
    auto list = table.find(name);
    return list == table.end() ? none : list->second;
}
const List<std::string>& AssetBundleManager::DependenciesOf(const std::string& name) { return ListOf(m_Dependencies, name); }
const List<std::string>& AssetBundleManager::OwnersOf(const std::string& name) { return ListOf(m_DependencyToOwnerDic, name); }

std::string AssetBundleManager::RemapVariantName(const std::string& name) {
    REPLACEABLE_STATIC(RemapVariantName, name);
    if (!m_AssetBundleManifest || !m_AssetBundleManifest->WithVariant().Contains(name)) return name;
    const std::string base = Split(name, ".")[0];
    int best = m_Variants.count();
    std::string chosen = name;
    for (const std::string& candidate : m_AssetBundleManifest->WithVariant()) {
        const auto parts = Split(candidate, ".");
        const int place = parts.size() > 1 && parts[0] == base ? m_Variants.IndexOf(parts[1]) : -1;
        if (place < 0 || place >= best) continue;
        best = place;
        chosen = candidate;
    }
    return chosen;
}

AssetBundleManager::Entry AssetBundleManager::GetLoadState(const std::string& name) {
    REPLACEABLE_STATIC(GetLoadState, name);
    auto entry = m_LoadedAssetBundles.find(name);
    return entry == m_LoadedAssetBundles.end() ? nullptr : entry->second;
}

AssetBundleManager::Entry AssetBundleManager::GetLoadedAssetBundle(const std::string& name, std::string& error, bool checkAB) {
    REPLACEABLE_STATIC(GetLoadedAssetBundle, name, error, checkAB);
    error.clear();
    if (auto failed = m_DownloadingErrors.find(name); failed != m_DownloadingErrors.end()) {
        error = failed->second;
        return nullptr;
    }
    auto there = [&](const Entry& entry) { return entry && (!checkAB || entry->IsMem()); };
    Entry entry = GetLoadState(name);
    if (!there(entry)) return nullptr;
    for (const std::string& dependency : DependenciesOf(name)) {
        if (!dependency.empty() && !there(GetLoadState(dependency))) return nullptr;
    }
    return entry;
}

bool AssetBundleManager::IsIdle() {
    REPLACEABLE_STATIC(IsIdle);
    return m_BundleToLoading.empty();
}
int AssetBundleManager::Count() {
    REPLACEABLE_STATIC(Count);
    return int(m_LoadedAssetBundles.size());
}

// ---- giving them back -----------------------------------------------------------------------------------------------

void AssetBundleManager::UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects) {
    REPLACEABLE_STATIC(UnloadAssetBundle, assetBundleName, unloadAllLoadedObjects);
    if (assetBundleName.empty()) {
        GameObjectPool::PrintError("UnloadAssetBundle null assetBundleName");
        return;
    }
    const std::string name = RemapVariantName(assetBundleName);
    UnloadAssetBundleInternal(name, unloadAllLoadedObjects, true);
    UnloadDependencies(DependenciesOf(name), unloadAllLoadedObjects);
}

void AssetBundleManager::UnloadDependencies(const List<std::string>& dependencies, bool unloadAllLoadedObjects) {
    REPLACEABLE_STATIC(UnloadDependencies, dependencies, unloadAllLoadedObjects);
    for (const std::string& name : dependencies) UnloadAssetBundleInternal(name, unloadAllLoadedObjects, false);
}

void AssetBundleManager::UnloadAssetBundleInternal(const std::string& name, bool unloadAllLoadedObjects, bool isMajor) {
    REPLACEABLE_STATIC(UnloadAssetBundleInternal, name, unloadAllLoadedObjects, isMajor);
    Entry entry = GetLoadState(name);
    if (!entry) return;
    if (--entry->m_ReferencedCount < 0) {
        GameObjectPool::PrintWarning("Error-m_ReferencedCount:" + name);
        entry->m_ReferencedCount = 0;
    }
    if (entry->m_ReferencedCount > 0) return;
    // Whoever asks for it from now on is answered alone.
    if (auto waiting = m_abCallbackDic.find(name); waiting != m_abCallbackDic.end()) waiting->second.clear();
    if (isMajor || !MAJOR_UNLOAD_TYPE) m_BundleToUnLoad.push_front(entry);
}

// ---- starting a load, by source -------------------------------------------------------------------------------------

void AssetBundleManager::StartLoading(const Entry& entry) {
    if (!std::exchange(entry->loading, true)) m_BundleToLoading.push_front(entry);
}

static uint32_t EngineCrc(const std::string& name, const hashCheck& list) {
    const auto crc = uint32_t(list.GetEngineCrc(name));
    if (crc == 0) LogWarning("crc==0 " + name);
    return crc;
}

static void LoadFile(hashCheck& list, const std::string& name, const AssetBundleManager::Entry& entry, int offset) {
    std::string path;
    AssetBundleManager::GetMixedRealABPath(list.pathFunc(name), path);
    entry->m_AssetBundleRequest = AssetBundleManager::LoadFromFileAsync(entry, path, EngineCrc(name, list), offset);
}

static void LoadBytes(const AssetBundleManager::Entry& entry, std::string bytes) {
    auto remote = AssetBundleManager::hashRemote();
    const auto crc = remote ? uint32_t(remote->GetEngineCrc(AssetBundleManager::GetEncryAssetBundleName(entry->name()))) : 0;
    entry->m_AssetBundleRequest = AssetBundleManager::LoadFromMemoryAsync(entry, std::move(bytes), crc);
}

void AssetBundleManager::loadFuncRemote(Source list, const std::string& name, const Entry& entry, bool, bool encrypted) {
    StartLoading(entry);
    if (encrypted) {
        entry->m_cWWW = makeWWWPure(list->pathFunc(name), CONST_MAX_TIME_OUT);
        entry->m_Fetched = nullptr;
    } else LoadBackground(entry, list->pathFunc(name), entry->m_cachedAssetBundle, EngineCrc(name, *list), false);
    if (!IsInCaching(name)) Guarded("OnTryLoad", [&] { OnTryLoad.Try(name); });
}

void AssetBundleManager::loadFuncLocal(Source list, const std::string& name, const Entry& entry, bool, bool) {
    LoadFile(*list, name, entry, 0);
    StartLoading(entry);
}

// The package may store its bundles scrambled, with a head and a tail of other bytes, or as they are.
void AssetBundleManager::loadFuncLocalSteaming(Source list, const std::string& name, const Entry& entry, bool, bool) {
    const bool single = IsSingleEncrypt(name);
    const int offset = PackageOffset(name);
    if (single || (offset == 0 && m_workparam >= 1)) {
        entry->m_WWW = std::make_shared<EncryptResourceLoader>(name, list->pathFunc(name), single, single);
        m_EncryptResourceWorker->RequestLoad(entry->m_WWW);
    } else LoadFile(*list, name, entry, offset);
    StartLoading(entry);
}

std::shared_ptr<BundleRequest> AssetBundleManager::LoadFromFileAsync(const Entry& entry, const std::string& path, uint32_t crc,
                                                                     size_t offset) {
    REPLACEABLE_STATIC(LoadFromFileAsync, entry, path, crc, offset);
    if (!entry) return nullptr;
    auto& request = abBundleDic[entry->name()];
    if (request) LogWarning("AssetBundleCreateRequest exist-LoadFromFileAsync:" + entry->name());
    else request = Bundle::LoadFileAsync(path, crc, offset);
    return request;
}

std::shared_ptr<BundleRequest> AssetBundleManager::LoadFromMemoryAsync(const Entry& entry, std::string bytes, uint32_t crc) {
    REPLACEABLE_STATIC(LoadFromMemoryAsync, entry, bytes, crc);
    if (!entry) return nullptr;
    auto& request = abBundleDic[entry->name()];
    if (request) LogWarning("AssetBundleCreateRequest exist-LoadFromMemoryAsync:" + entry->name());
    else request = Bundle::LoadMemoryAsync(std::move(bytes), crc);
    return request;
}

// ---- the loads in flight --------------------------------------------------------------------------------------------

void AssetBundleManager::CheckBundleToLoad() {
    REPLACEABLE_STATIC(CheckBundleToLoad);
    // Over a copy: what happens here may reach scripts, which may start further loads.
    for (const Entry& entry : List<Entry>(m_BundleToLoading.begin(), m_BundleToLoading.end())) {
        if (Step(entry)) continue;
        entry->loading = false;
        m_BundleToLoading.remove(entry);
    }
    for (const Entry& entry : std::exchange(m_BundleToRemove, {})) Finished(entry);
    for (size_t i = 0; i < m_InProgressOperations.size();) {
        auto operation = m_InProgressOperations[i];
        if (operation->Update()) ++i;
        else {
            m_InProgressOperations.Remove(operation);
            for (size_t j = 0; j < i && j < m_InProgressOperations.size(); ++j) m_InProgressOperations[j]->GiveWay(*operation);
        }
    }
}

// What became of one load since the last frame. Its bytes may come from a content host, go through the resource worker,
// or both, before a bundle is made of them.
bool AssetBundleManager::Step(const Entry& entry) {
    const std::string name = entry->name();
    if (auto request = entry->m_AssetBundleRequest; !entry->IsMem() && request && request->done()) {
        entry->m_AssetBundle = request->bundle();
        if (!entry->IsMem()) {
            if (entry->m_Fetched && !entry->m_WWW) LogError("cWWW is done,but assetBundle is null :" + entry->m_Fetched->url);
            LogError("m_AssetBundle create null:" + name);
            abBundleDic.erase(name);
            entry->ClearLoadState();
            if (entry->m_ReferencedCount > 0) RetrySoon(entry, "ab_init_failed");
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
    if (const auto error = worker ? worker->error() : std::nullopt) {
        m_DownloadingErrors[worker->assetBundlePath] = *error;
        LogError("Downloading " + name + *error);
        m_BundleToRemove.Add(entry);  // the search for stalled loads starts it again
        TrackEvent("asset_load_error", {{"asset_name", name}, {"error_msg", *error}});
        return false;
    }
    if (entry->m_cWWW) TakeFetched(entry);
    else if (worker && worker->isDone() && !worker->bytes().empty()) LoadBytes(entry, worker->TakeBytes());
    return true;
}

// What a content host has sent is checked and stored before anything is made of it.
void AssetBundleManager::TakeFetched(const Entry& entry) {
    const auto request = entry->m_cWWW;
    const std::string name = entry->name();
    const auto remote = hashRemote();
    const bool tooLong = remote && request->bytesDownloaded() > remote->GetSize(GetEncryAssetBundleName(name));
    if (tooLong) request->Abort();
    if (!request->isDone()) return;
    if (!request->error().empty() || request->progress() < 1) {
        const auto why = tooLong                    ? FetchFailure::WrongBytes
                         : request->status() == 404 ? FetchFailure::NotFound
                                                    : FetchFailure::NoConnection;
        return RetryLater(entry, why, request->error());
    }

    auto fetched = entry->m_Fetched;
    if (!fetched) {
        fetched = entry->m_Fetched = std::make_shared<FetchedBytes>(request->url(), request->TakeBytes());
        auto stored = hashPersistent();
        const std::string path = stored && (entry->m_WWW || !Is_RWing) ? stored->pathFunc(name) : "";
        fetched->check = Store([fetched, path, name] { fetched->good = CheckSaveFile(path, fetched->bytes, name); });
    }
    if (!fetched->check.finished()) return;
    // A log-in page, half a file, another version.
    if (!fetched->good) return RetryLater(entry, FetchFailure::WrongBytes, "not the listed file");
    if (entry->m_WWW) {
        entry->m_WWW->bytes(std::move(fetched->bytes));
        m_EncryptResourceWorker->RequestLoad(entry->m_WWW);
    } else LoadBytes(entry, std::move(fetched->bytes));
    ExpireTimeDic.erase(name);
    entry->m_cWWW = nullptr;
}

// The bundle is there, or has failed for now.
void AssetBundleManager::Finished(const Entry& entry) {
    if (entry->IsMem()) {
        for (const std::string& owner : List<std::string>(OwnersOf(entry->name()))) {
            m_abDependenciesStateDic[owner].Add(entry->name(), true);
            TriggerCheckLoaded(owner);
        }
        TriggerCheckLoaded(entry->name());
        if (entry->m_ReferencedCount == 0) m_BundleToUnLoad.push_front(entry);  // released on its way
    }
    entry->ClearLoadState();
}

}
