#pragma once

#include "framework/assets/AssetBundleManager.h"

#include <map>
#include <memory>
#include <string>

namespace Dravo::Base {
using namespace engine;

// One bundle's asset, and who uses it.
class IOCache {
public:
    struct Waiting { AssetCallback callback; std::string tag; };
    struct Load { bool returned = false, orphaned = false; };          // a request to the asset loader that is under way

    Value assetObj;                            // none until a load has completed
    std::string abName;
    std::map<std::string, int> cacheTagName;   // how often each tag uses it
    List<Waiting> callbackCache;
    std::map<std::string, std::shared_ptr<Load>> loads;      // by tag

    bool alive() const;                        // there is an asset, and it hasn't been destroyed
};

// Loads assets for users that name themselves by a tag and may ask for the same bundle many times. However often a tag asks, it
// holds one reference on the bundle, until it has given back as often.
class IOSystem_Loader {
public:
    static IOSystem_Loader& Instance();

    bool isShowLog = false;
    bool OLD_LOAD_TYPE = false;                // passes everything straight on, without tags
    std::map<std::string, std::shared_ptr<IOCache>> IOSystemCache;

    // What is there already is delivered at the next physics step, never during the call.
    void LoadAssetAsync(const std::string& abName, const std::string& assetName, const AssetCallback& callback, const std::string& tag);
    void UnloadAssetBundle(const std::string& abName, const std::string& tag, bool unloadAll);
    void InitCheckLoader();                    // once a physics step
    void PrintDebugLog();
    void ClearAllCache();                      // forgets everything; unloads nothing

private:
    using Cache = std::shared_ptr<IOCache>;
    void Ask(const Cache& cache, const std::string& assetName, const std::string& tag);
    void Completed(const Cache& cache, const std::shared_ptr<IOCache::Load>& load, const std::string& tag, const Value& asset);
    void Deliver(const Cache& cache, const IOCache::Waiting& waiting, bool fromCache);

    List<std::pair<Cache, IOCache::Waiting>> ready;          // answered from the cache, newest last
};

// One bundle for one user: loaded, used, disposed, and perhaps loaded again.
class AssetLoader_Loader : public std::enable_shared_from_this<AssetLoader_Loader> {
public:
    using LoaderCallback = Callback<void(std::shared_ptr<AssetLoader_Loader>)>;

    bool hasDispose = true;
    LoaderCallback callback;
    std::string assetPath;                     // the bundle; may be changed between loads
    std::string tag;
    Value asset;

    AssetLoader_Loader(std::string abName, std::string tag) : assetPath(std::move(abName)), tag(std::move(tag)) {}
    void Load(const LoaderCallback& cb);
    void Dispose();
    bool HasReady() const { return !hasDispose && asset; }
    bool LoaderDisposeState() const { return hasDispose; }

private:
    std::string _assetPath;                    // the bundle that it holds or is loading
    int taken = 0;                             // how often it has asked for that one
};

}

namespace Dravo::Script {
using namespace engine;

// Loading for scripts, without tags.
class IOSystem {
public:
    static void LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Base::AssetCallback& callback);
    static void LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive, const Callback<void()>& callback);
    static void LoadAssetBundleAllObjects(const std::string& assetBundleName, const Base::AssetCallback& callback);
    static void UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects);
};

}
