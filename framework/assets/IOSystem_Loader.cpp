#include "framework/assets/IOSystem_Loader.h"

#include "framework/assets/AssetLoader.h"

namespace Dravo::Base {

bool IOCache::alive() const {
    auto* object = assetObj.If<Ref<Object>>();
    return object ? bool(*object) : bool(assetObj);
}

static const AtStage ended(Stage::Stopped, [] { IOSystem_Loader::Instance() = {}; });

IOSystem_Loader& IOSystem_Loader::Instance() {
    static IOSystem_Loader instance;
    return instance;
}

// ---- asking ---------------------------------------------------------------------------------------------------------

void IOSystem_Loader::LoadAssetAsync(const std::string& abName, const std::string& assetName, const AssetCallback& callback, const std::string& tag) {
    if (abName.empty()) return LogError("IOSystem_Loader.LoadAssetAsync中abName字段不能为空");
    if (OLD_LOAD_TYPE) return AssetLoader::LoadAssetAsync(abName, assetName, callback);
    if (tag.empty()) LogError("请补充IOSystem.LoadAssetAsync中tag字段");

    Cache& entry = IOSystemCache[abName];
    if (!entry) entry = std::make_shared<IOCache>(), entry->abName = abName;
    const Cache cache = entry;
    int& count = cache->cacheTagName[tag];
    if (count++ > 0 && cache->alive()) {
        ready.Add({cache, {callback, tag}});
        return;
    }
    cache->callbackCache.Add({callback, tag});
    if (count > 1) {
        if (!cache->loads.empty()) return;
        AssetLoader::UnloadAssetBundle(abName, true);        // its asset has been destroyed: once more from the start
    }
    if (isShowLog) LogError(Format("加载测试  开始加载资源   {}  {}", abName, count));
    Ask(cache, assetName, tag);
}

void IOSystem_Loader::Ask(const Cache& cache, const std::string& assetName, const std::string& tag) {
    auto load = cache->loads[tag] = std::make_shared<IOCache::Load>();
    AssetLoader::LoadAssetAsync(cache->abName, assetName, [this, cache, load, tag](Value asset) { Completed(cache, load, tag, asset); });
}

void IOSystem_Loader::Completed(const Cache& cache, const std::shared_ptr<IOCache::Load>& load, const std::string& tag, const Value& asset) {
    if (load->returned) return;                // released on its way
    if (load->orphaned) return AssetLoader::UnloadAssetBundle(cache->abName, true);
    cache->loads.erase(tag);
    if (!asset) return;
    cache->assetObj = asset;
    while (!cache->callbackCache.empty()) Deliver(cache, cache->callbackCache.Take(cache->callbackCache.count() - 1), false);
}

void IOSystem_Loader::InitCheckLoader() {
    while (!ready.empty()) {
        const auto [cache, waiting] = ready.Take(ready.count() - 1);
        if (!cache->cacheTagName.contains(waiting.tag)) continue;              // given back meanwhile
        if (cache->alive()) Deliver(cache, waiting, true);
        else cache->callbackCache.Add(waiting);
    }
}

// One that fails doesn't silence the others. What came from the cache is reported with all its users.
void IOSystem_Loader::Deliver(const Cache& cache, const IOCache::Waiting& waiting, bool fromCache) {
    try {
        waiting.callback.Try(cache->assetObj);
    } catch (const std::exception& error) {
        std::string tags = fromCache ? "" : waiting.tag;
        int count = 0;
        for (const auto& [tag, uses] : cache->cacheTagName) {
            if (fromCache) tags += tag;
            if (fromCache || tag == waiting.tag) count += uses;
        }
        LogError("加载检查异常，abName =  " + cache->abName + "    tag = " + tags);
        AssetBundleManager::TrackEvent("asset_callback_err", {{"abName", cache->abName}, {"tag", tags}, {"count", count},
            {"error", std::string(error.what())}, {"isnull", !cache->assetObj}});
    }
}

// ---- giving back ----------------------------------------------------------------------------------------------------

void IOSystem_Loader::UnloadAssetBundle(const std::string& abName, const std::string& tag, bool unloadAll) {
    if (abName.empty()) return LogError(" IOSystem_Loader.UnloadAssetBundles 中 abName 字段不能为空");
    if (OLD_LOAD_TYPE) return AssetLoader::UnloadAssetBundle(abName, unloadAll);
    if (tag.empty()) LogError("请补充 IOSystem.UnloadAssetBundles 中 tag 字段");
    auto entry = IOSystemCache.find(abName);
    if (entry == IOSystemCache.end() || !entry->second->cacheTagName.contains(tag)) return;

    const Cache cache = entry->second;
    int& count = cache->cacheTagName[tag];
    if (count < 1) {
        count = 0;
        return LogError("卸载资源引用计数错误， abname = " + abName + " , paramStr = " + tag + " ");
    }
    if (--count > 0) {
        if (isShowLog) LogError(Format("只删除数据，不卸载资源  {}   tag.count  {}", abName, count));
        return;
    }
    if (isShowLog) LogError("加载测试  删除数据，卸载资源   " + abName);
    cache->cacheTagName.erase(tag);
    std::erase_if(cache->callbackCache, [&](const IOCache::Waiting& waiting) { return waiting.tag == tag; });
    if (auto load = cache->loads.extract(tag)) load.mapped()->returned = true;
    if (cache->cacheTagName.empty()) {
        cache->assetObj = {};
        IOSystemCache.erase(abName);
    }
    AssetLoader::UnloadAssetBundle(abName, unloadAll);
}

void IOSystem_Loader::ClearAllCache() {
    for (const auto& [name, cache] : std::exchange(IOSystemCache, {})) {
        for (auto& [tag, load] : std::exchange(cache->loads, {})) load->orphaned = true;
        cache->assetObj = {};
        cache->cacheTagName.clear();
        cache->callbackCache.clear();
    }
}

void IOSystem_Loader::PrintDebugLog() {
    std::string text = "{\"PrintDebugLog\":[";
    for (const auto& [name, cache] : IOSystemCache)
        for (const auto& [tag, count] : cache->cacheTagName)
            if (count >= 1) text += Format(R"({"cacheTagName":"{}","count":{},"assetBundleName":"{}"},)", tag, count, name);
    LogError(text + "]}");
}

// ---- the loader object ----------------------------------------------------------------------------------------------

void AssetLoader_Loader::Load(const LoaderCallback& cb) {
    if (!_assetPath.empty() && _assetPath != assetPath) {
        LogWarning("AssetLoader_Loader UnloadAssetBundle pre " + assetPath + "   " + _assetPath);
        Dispose();
    }
    hasDispose = false;
    callback = cb;
    if (!_assetPath.empty() && cb && asset) return cb(shared_from_this());
    _assetPath = assetPath;
    asset = {};
    ++taken;
    IOSystem_Loader::Instance().LoadAssetAsync(assetPath, "", [self = shared_from_this(), wanted = assetPath](Value result) {
        if (self->hasDispose || self->_assetPath != wanted) return;
        self->asset = result;
        self->callback.Try(self);
    }, tag);
}

void AssetLoader_Loader::Dispose() {
    if (std::exchange(hasDispose, true)) return;
    asset = {};
    callback = nullptr;
    const std::string held = std::exchange(_assetPath, "");
    for (int count = std::exchange(taken, 0); count > 0; --count) IOSystem_Loader::Instance().UnloadAssetBundle(held, tag, true);
}

}

// ---- for scripts ----------------------------------------------------------------------------------------------------

namespace Dravo::Script {

void IOSystem::LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Base::AssetCallback& callback) {
    Base::AssetLoader::LoadAssetAsync(assetBundleName, assetName, callback);
}
void IOSystem::LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive, const Callback<void()>& callback) {
    Base::AssetLoader::LoadLevelAsync(assetBundleName, levelName, isAdditive, callback);
}
void IOSystem::LoadAssetBundleAllObjects(const std::string& assetBundleName, const Base::AssetCallback& callback) {
    Base::AssetLoader::LoadAssetBundleLoadAllAssetsAsync(assetBundleName, callback);
}
void IOSystem::UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects) {
    Base::AssetLoader::UnloadAssetBundle(assetBundleName, unloadAllLoadedObjects);
}

}

DESCRIBE(Dravo::Base::IOCache) {
    FIELDS(assetObj, abName, cacheTagName)
}
DESCRIBE(Dravo::Base::IOSystem_Loader) {
    FIELDS(isShowLog, OLD_LOAD_TYPE, IOSystemCache)
    METHODS(LoadAssetAsync, UnloadAssetBundle, PrintDebugLog, ClearAllCache)
    auto instance = +[] { return std::shared_ptr<Self>(&Self::Instance(), [](auto*) {}); };
    engine::MakeProperty<Self>(c, "Instance", 0, instance, instance, 0);
}
DESCRIBE(Dravo::Base::AssetLoader_Loader) {
    FIELDS(callback, assetPath, tag, asset)
    METHODS(Load, Dispose, HasReady, LoaderDisposeState)
    METHOD(New, [](const std::string& abName, const std::string& tag) { return std::make_shared<Dravo::Base::AssetLoader_Loader>(abName, tag); })
}
DESCRIBE(Dravo::Script::IOSystem) { METHODS(LoadAssetAsync, LoadLevelAsync, LoadAssetBundleAllObjects, UnloadAssetBundle) }
