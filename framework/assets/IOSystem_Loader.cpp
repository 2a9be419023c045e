/*
 * Hands bundle assets to users who name themselves by a tag, and counts uses per tag so that each
 * tag takes a single reference from the asset loader underneath. A request waits in its bundle's
 * entry until a load completes or, when its tag already uses the bundle and the asset is alive,
 * goes on a stack that InitCheckLoader empties. Giving back counts down, and at zero drops the
 * tag's waiting callbacks and its reference. Each load shares a mark with its completion, through
 * which giving back or clearing tells it what to do. A loader object on top pairs one user's
 * requests with their returns.
 */
#include "framework/assets/IOSystem_Loader.h"

#include "engine/lua/lua.h"
#include "framework/assets/AssetLoader.h"

namespace Dravo::Base {

// There is an asset, and it hasn't been destroyed.
static bool Alive(const Value& asset) {
    // An object reference can be set although its object is destroyed, so the reference itself is
    // asked; other values count by their own truth.
    auto* object = asset.If<Ref<Object>>();
    return object ? bool(*object) : bool(asset);
}

// Assigns a fresh state into the same object, so pointers handed out earlier stay valid while
// entries, parked callbacks and flags are reset.
static const AtStage loaderEnded(Stage::Stopped, [] { IOSystem_Loader::Instance() = {}; });

IOSystem_Loader& IOSystem_Loader::Instance() {
    // Must be owned by a shared_ptr, since the script getter calls shared_from_this on it.
    static const auto instance = std::make_shared<IOSystem_Loader>();
    return *instance;
}

// ---- asking ---------------------------------------------------------------------------------------------------------

void IOSystem_Loader::LoadAssetAsync(const std::string& abName, const std::string& assetName, const AssetCallback& callback,
                                     const std::string& tag) {
    REPLACEABLE(LoadAssetAsync, abName, assetName, callback, tag);
    if (abName.empty()) return LogError("IOSystem_Loader.LoadAssetAsync中abName字段不能为空");
    if (OLD_LOAD_TYPE) return AssetLoader::LoadAssetAsync(abName, assetName, callback);
    if (tag.empty()) LogError("请补充IOSystem.LoadAssetAsync中tag字段");

    Cache& entry = IOSystemCache[abName];
    if (!entry) {
        entry = std::make_shared<IOCache>();
        entry->abName = abName;
    }
    const Cache cache = entry;
    const int count = ++cache->cacheTagName[tag];
    // A tag that is new to the bundle goes on to the loader even when the asset is alive, because
    // it has to take a reference of its own.
    if (count > 1 && Alive(cache->assetObj)) {
        mLoadAssetCacheStack.Add({cache, callback, tag});
        return;
    }
    cache->callbackCache.Add(callback);
    // Lets the last return of this tag find the callback and drop it before it is delivered.
    cache->tagOf[callback.target] = tag;
    if (count > 1) {
        // The load under way for this tag will serve this callback too, so a second one would take
        // a reference too many.
        if (cache->loads.contains(tag)) return;
        AssetLoader::UnloadAssetBundle(abName, true);  // its asset has been destroyed: once more from the start
    }
    if (isShowLog) LogError(Format("加载测试  开始加载资源   {}  {}", abName, count));
    // The completion holds the same mark, so a later change to it reaches this request alone, even
    // if the tag has meanwhile started another load.
    auto load = cache->loads[tag] = std::make_shared<IOCache::Load>(IOCache::Load::UnderWay);
    AssetLoader::LoadAssetAsync(abName, assetName, [this, cache, load, tag](Value asset) { Completed(cache, *load, tag, asset); });
}

// ---- delivering -----------------------------------------------------------------------------------------------------

static void Report(const IOCache& cache, const std::string& tag, int count, const std::string& error) {
    LogError("加载检查异常，abName =  " + cache.abName + "    tag = " + tag);
    AssetBundleManager::TrackEvent(
        "asset_callback_err", {{"abName", cache.abName}, {"tag", tag}, {"count", count}, {"error", error}, {"isnull", !cache.assetObj}});
}

void IOSystem_Loader::Completed(const Cache& cache, IOCache::Load load, const std::string& tag, const Value& asset) {
    // UnloadAssetBundle has already given this reference back; doing it again would take one from
    // somebody else.
    if (load == IOCache::Load::Returned) return;
    // ClearAllCache forgot the request while it ran, so its reference is given back here, where it
    // arrives.
    if (load == IOCache::Load::Orphaned) return AssetLoader::UnloadAssetBundle(cache->abName, true);
    cache->loads.erase(tag);
    // After a failed load the callbacks stay in the entry, and the next load of this bundle that
    // succeeds, for whichever tag, delivers them.
    if (!asset) return;
    cache->assetObj = asset;
    LoadObjectByAssetbundleName(cache->abName, tag);
}

// One that fails doesn't silence the others.
void IOSystem_Loader::LoadObjectByAssetbundleName(const std::string& abName, const std::string& tag) {
    REPLACEABLE(LoadObjectByAssetbundleName, abName, tag);
    auto entry = IOSystemCache.find(abName);
    if (entry == IOSystemCache.end()) return;
    const Cache cache = entry->second;
    // Both collections are emptied before the first call, because a callback may ask again or be
    // put back to wait, and must not change what this loop walks through.
    const auto tagOf = std::exchange(cache->tagOf, {});
    for (auto parked = std::exchange(cache->callbackCache, {}); !parked.empty(); parked.pop_back()) {
        try {
            // Looked up anew for each callback, since an earlier one may have given the tag back;
            // a callback without a recorded tag is delivered regardless.
            const auto asked = tagOf.find(parked.Last().target);
            if (asked == tagOf.end() || cache->cacheTagName.contains(asked->second)) LoadObjectWithCache(parked.Last(), cache, false);
        } catch (const std::exception& error) {
            // The check keeps the index operator from adding a tag that was given back during
            // delivery.
            Report(*cache, tag, cache->cacheTagName.contains(tag) ? cache->cacheTagName[tag] : 0, error.what());
        }
    }
}

void IOSystem_Loader::InitCheckLoader() {
    REPLACEABLE(InitCheckLoader);
    while (!mLoadAssetCacheStack.empty()) {
        // Taken off the stack before the call, so a callback may add entries; those are delivered
        // in this same pass.
        const auto [cache, callback, tag] = mLoadAssetCacheStack.Take(mLoadAssetCacheStack.count() - 1);
        // The tag may have been given back, or everything cleared, since the request was parked;
        // then the callback is dropped.
        if (cache->cacheTagName.contains(tag)) LoadObjectWithCache(callback, cache, true);
    }
}

void IOSystem_Loader::LoadObjectWithCache(const AssetCallback& callback, const Cache& cache_ab, bool allowCheck) {
    REPLACEABLE(LoadObjectWithCache, callback, cache_ab, allowCheck);
    if (!callback || !cache_ab) return;
    // The asset can be destroyed between asking and delivery; the callback then waits for the next
    // load that completes.
    if (!Alive(cache_ab->assetObj)) return cache_ab->callbackCache.Add(callback);
    try {
        LoadObjectComplete(cache_ab->assetObj, callback);
    } catch (const std::exception& error) {
        // LoadObjectByAssetbundleName reports errors itself, so they are passed on to it.
        if (!allowCheck) throw;
        std::string tags;
        int count = 0;
        // No single tag is known here, so all are reported together: uses of bag 2 and shop 1
        // become "bagshop" with count 3.
        for (const auto& [tag, uses] : cache_ab->cacheTagName) {
            tags += tag;
            count += uses;
        }
        Report(*cache_ab, tags, count, error.what());
    }
}

void IOSystem_Loader::LoadObjectComplete(const Value& prefab, const AssetCallback& callback) {
    REPLACEABLE(LoadObjectComplete, prefab, callback);
    if (prefab) callback.Try(prefab);
}

// ---- giving back ----------------------------------------------------------------------------------------------------

void IOSystem_Loader::UnloadAssetBundle(const std::string& abName, const std::string& tag, bool unloadAll) {
    REPLACEABLE(UnloadAssetBundle, abName, tag, unloadAll);
    if (abName.empty()) return LogError(" IOSystem_Loader.UnloadAssetBundles 中 abName 字段不能为空");
    if (OLD_LOAD_TYPE) return AssetLoader::UnloadAssetBundle(abName, unloadAll);
    if (tag.empty()) LogError("请补充 IOSystem.UnloadAssetBundles 中 tag 字段");
    auto entry = IOSystemCache.find(abName);
    if (entry == IOSystemCache.end() || !entry->second->cacheTagName.contains(tag)) return;

    const Cache cache = entry->second;
    int& count = cache->cacheTagName[tag];
    // Nothing is passed on when the count is already used up, so the loader's references stay as
    // they are.
    if (count < 1) {
        count = 0;
        return LogError("卸载资源引用计数错误， abname = " + abName + " , paramStr = " + tag + " ");
    }
    // After three requests by one tag, the first two returns only count down to 2 and 1; the third
    // reaches 0 and gives the reference back.
    if (--count > 0) {
        if (isShowLog) LogError(Format("只删除数据，不卸载资源  {}   tag.count  {}", abName, count));
        return;
    }
    if (isShowLog) LogError("加载测试  删除数据，卸载资源   " + abName);
    cache->cacheTagName.erase(tag);
    // Removes callbacks through the targets recorded for this tag, leaving those of other tags
    // waiting.
    std::erase_if(cache->tagOf, [&](const auto& asked) {
        if (asked.second != tag) return false;
        std::erase_if(cache->callbackCache, [&](const AssetCallback& callback) { return callback.target == asked.first; });
        return true;
    });
    // The reference is given back below even if the load is still running, so its completion must
    // neither deliver nor return it again.
    if (auto load = cache->loads.extract(tag)) *load.mapped() = IOCache::Load::Returned;
    // Other tags still need the asset and the entry, so both go only with the last tag.
    if (cache->cacheTagName.empty()) {
        cache->assetObj = {};
        IOSystemCache.erase(abName);
    }
    AssetLoader::UnloadAssetBundle(abName, unloadAll);
}

void IOSystem_Loader::ClearAllCache() {
    REPLACEABLE(ClearAllCache);
    for (const auto& [name, cache] : std::exchange(IOSystemCache, {})) {
        // The asset can't be given back before it arrives, so the completion is told to do it.
        for (auto& [tag, load] : std::exchange(cache->loads, {})) *load = IOCache::Load::Orphaned;
        cache->assetObj = {};
        // Parked requests still hold the entry; without its tags, InitCheckLoader drops them.
        cache->cacheTagName.clear();
        cache->callbackCache.clear();
        cache->tagOf.clear();
    }
}

void IOSystem_Loader::PrintDebugLog() {
    REPLACEABLE(PrintDebugLog);
    std::string text = "{\"PrintDebugLog\":[";
    for (const auto& [name, cache] : IOSystemCache)
        for (const auto& [tag, count] : cache->cacheTagName)
            if (count >= 1) text += Format(R"({"cacheTagName":"{}","count":{},"assetBundleName":"{}"},)", tag, count, name);
    LogError(text + "]}");
}

// ---- the loader object ----------------------------------------------------------------------------------------------

void AssetLoader_Loader::Load(const LoaderCallback& cb) {
    REPLACEABLE(Load, cb);
    // The old bundle has to be given back first, since `_assetPath` is the only record of which
    // one is held.
    if (!_assetPath.empty() && _assetPath != assetPath) {
        LogWarning("AssetLoader_Loader UnloadAssetBundle pre " + assetPath + "   " + _assetPath);
        Dispose();
    }
    hasDispose = false;
    callback = cb;
    // Answers during the call and takes no further use, so `taken` stays as it is.
    if (!_assetPath.empty() && cb && Alive(asset)) return cb(shared_from_this());
    if (_assetPath.empty()) taken = 0;  // a script may have given them back
    _assetPath = assetPath;
    asset = {};
    // Each request counts as a use of the tag: two calls before the asset arrives make 2, and
    // Dispose then gives back twice.
    ++taken;
    IOSystem_Loader::Instance().LoadAssetAsync(
        assetPath, "",
        [self = shared_from_this(), asked = disposals, path = assetPath](Value result) {
            // The path alone isn't enough: after Load, Dispose and Load of the same bundle, the
            // first request carries 0 while `disposals` is 1, so its answer is ignored.
            if (self->hasDispose || self->disposals != asked || self->_assetPath != path) return;
            self->asset = result;
            self->callback.Try(self);
        },
        tag);
}

void AssetLoader_Loader::Dispose() {
    REPLACEABLE(Dispose);
    // It starts out as true, so disposing before the first Load, or twice, does nothing.
    if (std::exchange(hasDispose, true)) return;
    ++disposals;
    asset = {};
    callback = nullptr;
    const std::string held = std::exchange(_assetPath, "");
    if (!held.empty()) taken = std::max(taken, 1);  // a script may have asked for it
    // `tag` must still be the one used in Load, because an unknown tag is ignored without a
    // message.
    for (int count = std::exchange(taken, 0); count > 0; --count) IOSystem_Loader::Instance().UnloadAssetBundle(held, tag, true);
}

bool AssetLoader_Loader::HasReady() const {
    REPLACEABLE(HasReady);
    return !hasDispose && Alive(asset);
}
bool AssetLoader_Loader::LoaderDisposeState() const {
    REPLACEABLE(LoaderDisposeState);
    return hasDispose;
}

}

// ---- for scripts ----------------------------------------------------------------------------------------------------

namespace Dravo::Script {

// Loads made through this class enter no tag count, so ClearAllCache and PrintDebugLog know
// nothing of them.
void IOSystem::LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Base::AssetCallback& callback) {
    REPLACEABLE_STATIC(LoadAssetAsync, assetBundleName, assetName, callback);
    Base::AssetLoader::LoadAssetAsync(assetBundleName, assetName, callback);
}
void IOSystem::LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive,
                              const Callback<void()>& callback) {
    REPLACEABLE_STATIC(LoadLevelAsync, assetBundleName, levelName, isAdditive, callback);
    Base::AssetLoader::LoadLevelAsync(assetBundleName, levelName, isAdditive, callback);
}
void IOSystem::LoadAssetBundleAllObjects(const std::string& assetBundleName, const Base::AssetCallback& callback) {
    REPLACEABLE_STATIC(LoadAssetBundleAllObjects, assetBundleName, callback);
    Base::AssetLoader::LoadAssetBundleLoadAllAssetsAsync(assetBundleName, callback);
}
void IOSystem::UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects) {
    REPLACEABLE_STATIC(UnloadAssetBundle, assetBundleName, unloadAllLoadedObjects);
    Base::AssetLoader::UnloadAssetBundle(assetBundleName, unloadAllLoadedObjects);
}

}

DESCRIBE(Dravo::Base::IOCache) { FIELDS(assetObj, abName, cacheTagName, callbackCache) }
// IndAddObj appends a callback to a Lua table, whose indices start at 1: with three entries it
// writes the fourth.
DESCRIBE(Dravo::Base::IOSystem_Loader) {
    GETTER(Instance, [] { return Self::Instance().shared_from_this(); })
    FIELDS(isShowLog, OLD_LOAD_TYPE, IOSystemCache)
    METHODS(LoadAssetAsync, UnloadAssetBundle, InitCheckLoader, PrintDebugLog, ClearAllCache, LoadObjectByAssetbundleName,
            LoadObjectWithCache, LoadObjectComplete)
    METHOD(IndAddObj,
           [](const std::shared_ptr<Self>&, const engine::LuaTable& t, const engine::Value& callback) { t.Set(t.length() + 1, callback); })
}
DESCRIBE(Dravo::Base::AssetLoader_Loader) {
    // `taken` and `disposals` aren't listed, so a script can set `_assetPath` without them; Load
    // and Dispose allow for that.
    FIELDS(hasDispose, callback, assetPath, tag, asset, _assetPath)
    METHODS(Load, Dispose, HasReady, LoaderDisposeState)
    METHOD(New,
           [](const std::string& abName, const std::string& tag) { return std::make_shared<Dravo::Base::AssetLoader_Loader>(abName, tag); })
}
DESCRIBE(Dravo::Script::IOSystem) { METHODS(LoadAssetAsync, LoadLevelAsync, LoadAssetBundleAllObjects, UnloadAssetBundle) }
