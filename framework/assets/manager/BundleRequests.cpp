// Who waits for which assets.
#include "framework/assets/AssetBundleManager.h"

#include "framework/assets/AssetLoader.h"
#include "framework/assets/pools/GameObjectPool.h"

namespace Dravo::Base {

// ---- asking ---------------------------------------------------------------------------------------------------------

// The one asset behind a cached value, or the first of several; none when it has been destroyed.
static Ref<Object> OneAsset(const Value& cached) {
    if (auto* asset = cached.If<Ref<Object>>()) return *asset;
    if (auto* assets = cached.If<List<Ref<Object>>>(); assets && !assets->empty()) return assets->front();
    return {};
}

void AssetBundleManager::LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                                        const AssetCallback& callback, bool isManifest) {
    REPLACEABLE_STATIC(LoadAssetAsync, assetBundleName, assetName, type, callback, isManifest);
    const std::string name = isManifest ? assetBundleName : RemapVariantName(assetBundleName);
    const bool loaded = LoadAssetBundle(name, isManifest);
    if (auto asset = OneAsset(GetAssets(name))) {
        m_ListToCallback.push_back({callback, asset});
        return;
    }
    m_abCallbackDic[name].Add({callback, LoadConfig::SINGLE});
    if (loaded) TriggerCheckLoaded(name);
}

void AssetBundleManager::LoadAssetBundleLoadAllAssetsAsync(const std::string& assetBundleName, const AssetCallback& callback) {
    REPLACEABLE_STATIC(LoadAssetBundleLoadAllAssetsAsync, assetBundleName, callback);
    const std::string name = RemapVariantName(assetBundleName);
    m_abCallbackDic[name].Add({callback, LoadConfig::ALL});
    if (LoadAssetBundle(name, false)) {
        inMemAssetDic.erase(name);  // so that the list is made anew
        TriggerCheckLoaded(name);
    } else if (Entry entry = GetLoadState(name)) StartLoading(entry);
    else LogError("LoadAssetBundleLoadAllAssetsAsync error no GetLoadState:" + name);
}

std::shared_ptr<AssetBundleLoadLevelOperation> AssetBundleManager::LoadLevelAsync(const std::string& assetBundleName,
                                                                                  const std::string& levelName, bool isAdditive) {
    REPLACEABLE_STATIC(LoadLevelAsync, assetBundleName, levelName, isAdditive);
    const std::string name = RemapVariantName(assetBundleName);
    m_abCallbackDic[name];
    LoadAssetBundle(name, false);
    auto operation = std::make_shared<AssetBundleLoadLevelOperation>(name, levelName, isAdditive);
    m_InProgressOperations.Add(operation);
    return operation;
}

Value AssetBundleManager::GetAssets(const std::string& assetBundleName, const Value& asset, const std::string& assetName) {
    REPLACEABLE_STATIC(GetAssets, assetBundleName, asset, assetName);
    const std::string key = assetName.empty() ? assetBundleName : assetBundleName + "|" + assetName;
    if (asset) inMemAssetDic[key] = asset;
    auto cached = inMemAssetDic.find(key);
    return cached == inMemAssetDic.end() ? Value() : cached->second;
}

// ---- answering ------------------------------------------------------------------------------------------------------

void AssetBundleManager::TriggerCheckLoaded(const std::string& name) {
    REPLACEABLE_STATIC(TriggerCheckLoaded, name);
    if (!m_BundleToCallback.Contains(name)) m_BundleToCallback.Add(name);
}

void AssetBundleManager::TriggerUnLoaded(const std::string& abname) {
    REPLACEABLE_STATIC(TriggerUnLoaded, abname);
    for (const std::string& owner : OwnersOf(abname)) m_abDependenciesStateDic[owner].Remove(abname);
}

void AssetBundleManager::CheckBundleToCallBack() {
    REPLACEABLE_STATIC(CheckBundleToCallBack);
    for (int i = m_BundleToCallback.count(); i-- > 0;) {
        if (i >= m_BundleToCallback.count()) continue;  // a callback has cleared everything
        const std::string name = m_BundleToCallback[i];
        auto waiting = m_abCallbackDic.find(name);
        if (waiting == m_abCallbackDic.end() || waiting->second.empty() || waiting->second[0].loadType == LoadConfig::LEVEL) {
            m_BundleToCallback.RemoveAt(i);
            continue;
        }
        const Entry entry = GetLoadState(name);
        Value obj = GetAssets(name);
        if (!OneAsset(obj)) {
            auto state = m_abDependenciesStateDic.find(name);
            if (state != m_abDependenciesStateDic.end() && state->second.initCount < DependenciesOf(name).count()) {
                m_BundleToCallback.RemoveAt(i);  // the last of them to arrive comes back to it
                continue;
            }
            const LoadConfig first = waiting->second[0];
            if (!entry || !entry->LoadAsset(first)) continue;
            obj = GetAssets(name, first.GetAsset(entry->m_LoadAssetRequest));
            if (!obj) {
                LogInfo(Format("{}trigger loaded error:{}", Time::realTime(), name));
                m_BundleToCallback.RemoveAt(i);
                continue;
            }
        }
        m_BundleToCallback.RemoveAt(i);
        const auto callbacks = std::exchange(waiting->second, {});  // they may ask for the same bundle again
        if (!entry || entry->m_ReferencedCount < 1) continue;       // all have given it back before it came
        for (const LoadConfig& config : callbacks) {
            try {
                config.Call(Value(*obj.type(), obj.data()));  // scripts may change their list
            } catch (const std::exception& error) {
                const std::string text = GameObjectPool::PrintError(name + "|" + error.what());
                TrackEvent("asset_callback_error", {{"asset_name", name}, {"err", text}});
            }
        }
    }
}

void AssetBundleManager::CheckListToCallBack() {
    REPLACEABLE_STATIC(CheckListToCallBack);
    while (!m_ListToCallback.empty()) {
        const CallBackConfig next = std::move(m_ListToCallback.front());
        m_ListToCallback.pop_front();
        Guarded("CheckListToCallBack", [&] { next.callback.Try(next.obj); });
    }
}

// ---- for scripts ----------------------------------------------------------------------------------------------------

List<std::string> AssetBundleManager::CheckLoadDependencies(const std::string& name) {
    REPLACEABLE_STATIC(CheckLoadDependencies, name);
    List<std::string> missing;
    if (!m_AssetBundleManifest) {
        LogError("Please initialize AssetBundleManifest by calling AssetBundleManager.Initialize()");
        return missing;
    }
    const Entry entry = GetLoadState(name);
    if (!entry) return missing;
    if (!entry->IsMem()) missing.Add(name);
    for (const std::string& dependency : m_AssetBundleManifest->Dependencies(name)) {
        const Entry needed = GetLoadState(dependency);
        if (needed && !needed->IsMem()) missing.Add(dependency);
    }
    return missing;
}

void AssetBundleManager::instCheckCallback(std::string assetBundleName, Value go) {
    REPLACEABLE_STATIC(instCheckCallback, assetBundleName, go);
}

// Counts alone, where no bundles are read.
void AssetBundleManager::SimulateLoadBundle(const std::string& name) {
    REPLACEABLE_STATIC(SimulateLoadBundle, name);
    if (const Entry entry = GetLoadState(name)) ++entry->m_ReferencedCount;
    else m_LoadedAssetBundles[name] = std::make_shared<LoadedAssetBundle>(CachedAssetBundle{name, BundleCache::HashText("")}, false);
}

void AssetBundleManager::SimulateUnloadBundle(const std::string& name) {
    REPLACEABLE_STATIC(SimulateUnloadBundle, name);
    if (name.empty() || m_LoadedAssetBundles.empty()) return;
    const Entry entry = GetLoadState(name);
    if (!entry) GameObjectPool::PrintError("存在多次释放的隐患：" + name);
    else if (entry->m_ReferencedCount-- == 1) m_LoadedAssetBundles.erase(name);
}

}
