#pragma once

#include "framework/assets/AssetBundleManager.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace Dravo::Base {
using namespace engine;

// One bundle's asset, and who uses it.
class IOCache {
public:
    enum class Load { UnderWay, Returned, Orphaned };  // a request to the asset loader, and what became of its reference

    Value assetObj;  // none until a load has completed
    std::string abName;
    std::map<std::string, int> cacheTagName;  // how often each tag uses it
    List<AssetCallback> callbackCache;
    std::map<std::shared_ptr<CallTarget>, std::string> tagOf;  // a callback is dropped when its tag, if it has one, is given back
    std::map<std::string, std::shared_ptr<Load>> loads;        // by tag
};

// Loads assets for users that name themselves by a tag and may ask for the same bundle many times. However often a tag asks, it
// holds one reference on the bundle, until it has given back as often.
class IOSystem_Loader : public std::enable_shared_from_this<IOSystem_Loader> {
public:
    using Cache = std::shared_ptr<IOCache>;
    static IOSystem_Loader& Instance();

    bool isShowLog = false;
    bool OLD_LOAD_TYPE = false;  // passes everything straight on, without tags
    std::map<std::string, Cache> IOSystemCache;

    // What is there already is delivered at the next physics step, never during the call.
    void LoadAssetAsync(const std::string& abName, const std::string& assetName, const AssetCallback& callback, const std::string& tag);
    void UnloadAssetBundle(const std::string& abName, const std::string& tag, bool unloadAll);
    void InitCheckLoader();  // once a physics step
    void PrintDebugLog();
    void ClearAllCache();  // forgets everything; unloads nothing

    void LoadObjectByAssetbundleName(const std::string& abName, const std::string& tag);  // delivers to all who wait, newest first
    // Delivers at once, or lets it wait for an asset. An error of the callback is reported with `allowCheck`, else it passes on.
    void LoadObjectWithCache(const AssetCallback& callback, const Cache& cache_ab, bool allowCheck);
    void LoadObjectComplete(const Value& prefab, const AssetCallback& callback);

private:
    void Completed(const Cache& cache, IOCache::Load load, const std::string& tag, const Value& asset);

    struct Answered {
        Cache cache;
        AssetCallback callback;
        std::string tag;
    };
    List<Answered> mLoadAssetCacheStack;  // newest last
};

// One bundle for one user: loaded, used, disposed, and perhaps loaded again.
class AssetLoader_Loader : public std::enable_shared_from_this<AssetLoader_Loader> {
public:
    using LoaderCallback = Callback<void(std::shared_ptr<AssetLoader_Loader>)>;

    bool hasDispose = true;
    LoaderCallback callback;
    std::string assetPath;  // the bundle; may be changed between loads
    std::string tag;
    Value asset;
    std::string _assetPath;  // the bundle that it holds or is loading

    AssetLoader_Loader(std::string abName, std::string tag) : assetPath(std::move(abName)), tag(std::move(tag)) {}
    void Load(const LoaderCallback& cb);
    void Dispose();
    bool HasReady() const;
    bool LoaderDisposeState() const;

private:
    int taken = 0;      // how often it has asked for that one
    int disposals = 0;  // what was asked for before the last one comes to nobody
};

}

namespace Dravo::Script {
using namespace engine;

// Loading for scripts, without tags.
class IOSystem {
public:
    static void LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Base::AssetCallback& callback);
    static void LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive,
                               const Callback<void()>& callback);
    static void LoadAssetBundleAllObjects(const std::string& assetBundleName, const Base::AssetCallback& callback);
    static void UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects);
};

}
