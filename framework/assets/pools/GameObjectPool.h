#pragma once
#include "engine/core/scene.h"
#include "framework/assets/pools/BattleObjectPool.h"
#include <memory>
#include <optional>
#include <string>

namespace Dravo::Base {
using namespace engine;

class AssetLoader_Loader;
class CachedGameObjectPool;
class ObjectPool;

// Of a pool, and of settings that are loaded.
enum class LoadState { NONE, LOADING, LOADED, LOADFAILED, STOP };

// Instances of templates out of bundles, for reuse: one pool for each bundle and asset name. A request is always answered later,
// from the component's Update. Whoever releases an instance forgets it; whoever gets one places and activates it.
class GameObjectPool : public Component {
public:
    using PoolCallback = Callback<void(Ref<Object> instance, bool cached)>;  // none when there is no template

    static void Initialize();  // once; again is an Error
    static void Destroy();
    static void GetAsync(const std::string& assetBundleName, const std::string& assetName, const PoolCallback& callback,
                         bool autoRelease = false);
    static void Release(const Ref<Object>& obj);
    static void Forget(const Ref<Object>& obj);   // an instance that somebody destroyed
    static bool IsStale(const Ref<Object>& obj);  // its pool has stopped: what it shows may be gone with the bundle
    static void Clear(bool bDestroy);             // with it, pools go that still have instances in use

    static std::optional<std::string> GetABNameViaObj(const Ref<Object>& obj);
    static List<std::string> CorruptedObjectPools();  // bundles of instances in use that somebody destroyed
    static void ShowPoolLog();
    static void CheckRef(const Ref<Object>&) {}  // looks for mistakes in the editor only
    static float m_TimeDelayCheckClear;          // the scripts' own

    // Templates that are loaded already, by their bundle; the last one added is found.
    static void AddAssetPrefab(const std::string& assetbundle, const Ref<SceneObject>& prefab);
    static Ref<SceneObject> GetAssetPrefab(const std::string& assetbundle);
    static void ClearAssetPrefab();

    // CachedGameObjectPool.h and BattleObjectPool.h
    static SharedRef<CachedGameObjectPool> cachedPool;
    static void GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
                                  const PoolCallback& callback, bool autoRelease = false);
    static void ReleaseWithCache(const std::string& cacheType, const Ref<Object>& obj);
    static void ClearAllCachePool();
    static std::shared_ptr<GenericObjectPool::PrefabObjPool> GetPrefabPool();
    static GenericObjectPool::Element GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType,
                                                              const Ref<Transform>& parent, bool instantiateInWorldSpace);
    static void ReleasePrefabPoolGameObject(PoolType poolType, const GenericObjectPool::Element& obj);

    // Lines for the log that end in the scripts' present traceback; off the main thread in none.
    static Callback<std::string()> PrintTraceBack;          // set by the script host
    static std::string PrintError(const std::string& str);  // gives the whole line
    static void PrintWarning(const std::string& str);
    static void PrintLog(const std::string& str);

    void Update() override;
};

// The pool of one template.
class ObjectPool : public std::enable_shared_from_this<ObjectPool> {
public:
    const std::string AssetBundleName, AssetName;
    int countActive = 0;   // requests and instances that are out
    bool damaged = false;  // its template died while it was in use

    ObjectPool(std::string bundle, std::string asset, bool autoRelease);
    void Load();
    void Touch() { ++countActive; }
    void Process(const GameObjectPool::PoolCallback& callback);
    Ref<Object> Get(bool& bCached);
    void Release(const Ref<Object>& element);
    bool Clear(bool bDestroy);
    bool ClearCorrupted(bool bDestory);
    void AutoClear();
    void LogDebug() const;
    bool IsCorrupted() const { return m_LoadState == LoadState::LOADED && !prefab; }
    const std::string& GetBundleName() const { return AssetBundleName; }
    LoadState GetLoadState() const { return m_LoadState; }
    const Ref<Object>& Prefab() const { return prefab; }

private:
    void OnResLoaded(const Value& asset);
    void GiveUpLoader();

    List<Ref<Object>> m_Stack;                        // idle, the latest last
    std::shared_ptr<AssetLoader_Loader> assetLoader;  // none: it holds its bundle no longer
    Ref<Object> prefab;
    bool markAutoClear = false;
    LoadState m_LoadState = LoadState::NONE;
};

// On a template: its instances go back to the pool by themselves after a while.
class AutoReleaseToPool : public Component {
public:
    float m_Delay = 0;
    bool m_isInDelayRelease = false;

    void OnEnable() override;
    void AutoRelease();
    static void Cancel(const Ref<Object>& instance);  // it has gone back already
};

}
