/*
 * Loads assets by bundle and name, lends out instances of them and keeps returned ones for reuse.
 * GetAsync finds or makes the ObjectPool of the asset and queues the callback; Update answers the
 * queue once that pool has loaded or failed. Process takes an idle instance or makes a new one,
 * and Get notes it in ms_Object2Pools, which is how Release finds the way back. countActive covers
 * waiting requests as well as lent instances, and decides whether Clear may give up the loaded
 * asset. Initialize has to come first, since it makes the hidden root and sets up the cached and
 * battle pools; calls for those two are handed on.
 */
#include "framework/util/pools/GameObjectPool.h"
#include "engine/core/engine.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/util/pools/CachedGameObjectPool.h"

using namespace engine;

DESCRIBE(Dravo::Base::LoadState) { VALUES(NONE, LOADING, LOADED, LOADFAILED, STOP) }
DESCRIBE(Dravo::Base::AutoReleaseToPool, Component) {
    FIELDS(m_Delay)
    METHODS(AutoRelease)
}
DESCRIBE(Dravo::Base::GameObjectPool, Component) {
    using Pool = Dravo::Base::GameObjectPool;
    STATICS(PrintTraceBack, m_TimeDelayCheckClear, cachedPool)
    METHODS(Initialize, Destroy, GetAsync, Release, Clear, GetABNameViaObj, CorruptedObjectPools, ShowPoolLog, CheckRef, AddAssetPrefab, GetAssetPrefab,
        ClearAssetPrefab, GetAsyncWithCache, ReleaseWithCache, ClearAllCachePool, GetPrefabPool, GetPrefabPoolGameObject, ReleasePrefabPoolGameObject,
        PrintError, PrintWarning, PrintLog)
    METHOD(GetAsync, [](std::string bundle, std::string asset, Pool::PoolCallback callback) { Pool::GetAsync(bundle, asset, callback); })
}

namespace Dravo::Base {

static const std::string tag = "ObjectPool";

// A request that waits for its pool. The pointer keeps the pool alive even if ms_Pools has dropped
// it.
struct LoadNode {
    GameObjectPool::PoolCallback callback;
    std::shared_ptr<ObjectPool> pool;                          // none: answered
};
static Ref<Transform> ms_PoolRootTrans;                        // idle instances wait below it
static std::map<std::string, std::map<std::string, std::shared_ptr<ObjectPool>>> ms_Pools;      // by bundle and asset
static std::map<Ref<Object>, std::shared_ptr<ObjectPool>> ms_Object2Pools;                      // instances in use
static std::vector<LoadNode> m_LoadNodes;                      // in the order of asking
static std::map<std::string, List<Ref<SceneObject>>> assetPrefabPool;
static const AtStage forget(Stage::Stopped, [] {
    // Initialize refuses to run while this is set, so it has to be empty before the next start.
    // The cached pool, below, is emptied in place, so pointers to it stay good.
    ms_PoolRootTrans = nullptr;
    m_LoadNodes.clear(), ms_Object2Pools.clear(), ms_Pools.clear(), assetPrefabPool.clear();
    *GameObjectPool::cachedPool = {};
});

Callback<std::string()> GameObjectPool::PrintTraceBack;
float GameObjectPool::m_TimeDelayCheckClear = 2;
std::shared_ptr<CachedGameObjectPool> GameObjectPool::cachedPool = std::make_shared<CachedGameObjectPool>();

// ---- one pool ------------------------------------------------------------------------------------------------------------------

ObjectPool::ObjectPool(std::string bundle, std::string asset, bool autoRelease) : AssetBundleName(std::move(bundle)), AssetName(std::move(asset)) {
    if (AssetBundleName.empty() || !autoRelease) return;
    // The text may stand anywhere in the name: "ui/art/icons" is marked too.
    markAutoClear = AssetBundleName.find("art/") != std::string::npos;
    LogError("markAutoClear-autoRelease:" + AssetBundleName);
}

void ObjectPool::Load() {
    // Set before the loader starts, because the callback accepts an asset only in this state and
    // may run at once.
    m_LoadState = LoadState::LOADING;
    assetLoader = std::make_shared<AssetLoader_Loader>(AssetBundleName, tag);
    // Holds the pool weakly, so a load under way does not keep alive a pool that nobody else
    // wants.
    assetLoader->Load([self = weak_from_this()](std::shared_ptr<AssetLoader_Loader> loader) {
        auto pool = self.lock();
        if (!loader->asset) return LogError("加载返回资源错误   " + loader->assetPath + " 请检查");
        if (!pool || pool->m_LoadState != LoadState::LOADING) return;          // cleared meanwhile
        auto* object = loader->asset.If<Ref<Object>>();
        pool->prefab = object ? *object : nullptr;
        // A failed pool still answers its requests: Update passes them to Process, and the
        // callback gets null.
        pool->m_LoadState = pool->prefab ? LoadState::LOADED : LoadState::LOADFAILED;
    });
}

void ObjectPool::Process(const GameObjectPool::PoolCallback& callback) {
    try {
        bool cached;
        auto instance = Get(cached);
        // GetAsync has counted this request already. Without an instance no Release will follow to
        // take it off again.
        if (!instance) --countActive;
        callback.Try(instance, cached);
    } catch (const std::exception& e) {
        LogError(Format("Process error:{} ,{}, {}", prefab ? Format("{} ({})", prefab->name(), prefab->type().name) : "", AssetBundleName, e.what()));
        callback(nullptr, false);
    }
}

Ref<Object> ObjectPool::Get(bool& bCached) {
    bCached = false;
    // The case after a failed load, or once the prefab itself has died.
    if (!prefab) {
        GameObjectPool::PrintError(Format("ObjectPool Get null prefab-{}, load state: {}", AssetBundleName, EnumName(m_LoadState)));
        return {};
    }
    Ref<Object> instance;
    while (!instance && !m_Stack.empty()) instance = m_Stack.Take(m_Stack.count() - 1), bCached = true;         // some may have died here
    if (!instance) {
        // The loop may have set this while taking out nothing but dead instances.
        bCached = false;
        // Copies can be made of scene objects only; a prefab of another kind ends in the error
        // below.
        if (auto original = As<SceneObject>(prefab)) instance = Instantiate(original);
        if (!instance) {
            LogError("Prefab " + prefab->name() + " can not cast to type:" + classOf<Object>.name);
            return {};
        }
    }
    // The entry also owns the pool, so a pool that was cleared lives on until its last instance is
    // back.
    ms_Object2Pools[instance] = shared_from_this();
    // Takes a reused instance out from under the hidden root. Deactivate also switched it off, and
    // switching it on again is left to whoever asked for it.
    if (auto object = As<SceneObject>(instance)) object->transform->SetParent({}, false);
    return instance;
}

// Puts an instance away, hidden below the root.
static void Deactivate(const Ref<Object>& instance) {
    // Erased first and in any case, so a second release of the same instance finds no pool.
    ms_Object2Pools.erase(instance);
    auto object = As<SceneObject>(instance);
    if (!object || !ms_PoolRootTrans) return;
    object->SetActive(false);
    object->transform->SetParent(ms_PoolRootTrans, false);
}

void ObjectPool::Release(const Ref<Object>& element) {
    --countActive;
    // Compares with the last returned instance only, not with the whole stack.
    if (!m_Stack.empty() && m_Stack.Last() == element) GameObjectPool::PrintError("Internal error. Trying to destroy object that is already released to pool.");
    Deactivate(element);
    if (m_LoadState == LoadState::STOP) engine::Destroy(element);              // nobody can ask this pool any more
    else m_Stack.Add(element);
}

void ObjectPool::GiveUpLoader() {
    // Emptied as it is disposed of, so the loader is disposed of once; a second call just reports.
    if (assetLoader) std::exchange(assetLoader, nullptr)->Dispose();
    else GameObjectPool::PrintError(Format("Clear_double-{} : {}", AssetBundleName, EnumName(m_LoadState)));
    prefab = nullptr;
    // This state makes GetAsync start a new pool, lets a late answer of the loader be ignored and
    // has returning instances destroyed.
    m_LoadState = LoadState::STOP;
}

// Returns whether the pool is finished and can leave the map. With three idle and one lent out,
// Clear(false) destroys the three and returns false, and the asset stays loaded for the fourth.
// Clear(true) gives up the asset as well; the fourth is then destroyed when it comes back.
bool ObjectPool::Clear(bool bDestroy) {
    for (auto& instance : std::exchange(m_Stack, {})) Deactivate(instance), engine::Destroy(instance);
    if (countActive && !bDestroy) return false;
    GiveUpLoader();
    return true;
}

void ObjectPool::LogDebug() const { LogWarning(Format("Leak:{}:{} {}", AssetBundleName, m_Stack.count(), countActive)); }

// Unlike Clear, it destroys idle instances immediately and gives up the asset whatever is still in
// use.
bool ObjectPool::ClearCorrupted() {
    if (!IsCorrupted()) {
        LogError("缓存池未损坏，用 Clear 方法替代 ClearCorrupted");
        return false;
    }
    for (auto& instance : std::exchange(m_Stack, {})) Deactivate(instance), DestroyNow(instance);
    GiveUpLoader();
    // The mark tells Update that other requests waiting for this pool need no second clearing.
    return damaged = true;
}

// ---- all of them ---------------------------------------------------------------------------------------------------------------

void GameObjectPool::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    // PrintError returns the line it has logged, which serves as the text of the exception.
    if (ms_PoolRootTrans) throw Error(PrintError("GameObjectPool Init multiply times!"));
    auto pools = CreateObject("GameObjectPool");
    pools->AddComponent<GameObjectPool>();
    KeepAcrossScenes(pools);
    // The hidden root is an object of its own, because it is made inactive and the one with the
    // component must stay active.
    auto root = CreateObject("Pool");
    KeepAcrossScenes(root);
    ms_PoolRootTrans = root->transform;
    root->SetActive(false);
    CachedGameObjectPool::Initialize();
    BattleObjectPool::Initialize();
}
void GameObjectPool::Destroy() {
    REPLACEABLE_STATIC(Destroy);
    // Just the battle pool ends here; the pools in ms_Pools are left to Clear.
    BattleObjectPool::DisposePool();
}

void GameObjectPool::GetAsync(const std::string& assetBundleName, const std::string& assetName, const PoolCallback& callback, bool autoRelease) {
    REPLACEABLE_STATIC(GetAsync, assetBundleName, assetName, callback, autoRelease);
    auto& pool = ms_Pools[assetBundleName][assetName];
    // A stopped pool is replaced, not revived. Instances of the old one still find it through
    // ms_Object2Pools.
    if (!pool || pool->GetLoadState() == LoadState::STOP) {
        pool = std::make_shared<ObjectPool>(assetBundleName, assetName, autoRelease);
        auto fresh = pool;                                     // loading may call back and change the map
        // The count and the queued request are in place before loading starts, so they hold even
        // if the loader answers at once.
        fresh->countActive = 1;
        m_LoadNodes.push_back({callback, fresh});
        return fresh->Load();
    }
    // Counted when asked for, not when delivered, so Clear(false) does not give up a pool that
    // somebody is waiting for.
    ++pool->countActive;
    m_LoadNodes.push_back({callback, pool});
}

void GameObjectPool::Update() {
    for (size_t i = 0, count = m_LoadNodes.size(); i < count; ++i) {           // what callbacks ask for waits for the next frame
        // A copy, because a callback may add requests and so move the vector's contents.
        auto pool = m_LoadNodes[i].pool;
        if (!pool) continue;
        if (pool->damaged || pool->IsCorrupted()) {
            LogError("缓存池损坏 AssetBundleName: " + pool->AssetBundleName + ", AssetName: " + pool->AssetName);
            // The request is taken out of the queue before anything else runs; an empty node
            // counts as done.
            auto node = std::exchange(m_LoadNodes[i], {});
            // Of three requests waiting for a damaged pool, the first clears it and takes it off
            // the map. The others see the mark and skip this, and all three are asked again below,
            // sharing one new pool.
            if (!pool->damaged) {
                pool->ClearCorrupted();
                auto& pools = ms_Pools[pool->AssetBundleName];
                // The comparison spares a newer pool that has taken the same place.
                if (auto found = pools.find(pool->AssetName); found != pools.end() && found->second == pool) pools.erase(found);
            }
            GetAsync(pool->AssetBundleName, pool->AssetName, node.callback, false);
        } else if (pool->GetLoadState() == LoadState::LOADED || pool->GetLoadState() == LoadState::LOADFAILED) {
            // Taken out first for the same reason as above: the callback may ask for more and make
            // the vector grow.
            auto node = std::exchange(m_LoadNodes[i], {});
            pool->Process(node.callback);
        } else if (pool->GetLoadState() == LoadState::STOP) m_LoadNodes[i] = {};
    }
    // Removed after the loop, so the indices hold during it. Requests whose pool was stopped
    // meanwhile go as well, without a callback.
    std::erase_if(m_LoadNodes, [](const LoadNode& node) { return !node.pool; });
}

void GameObjectPool::Release(const Ref<Object>& obj) {
    REPLACEABLE_STATIC(Release, obj);
    // An instance destroyed elsewhere cannot be stored again, but it must stop counting as active.
    if (!obj) return PrintError("Release obj is null! "), Forget(obj);
    auto found = ms_Object2Pools.find(obj);
    if (found == ms_Object2Pools.end()) return void(PrintError(Format("object pool not found, object name: {}! ", obj->name())));
    // Otherwise a running timer could release the instance again after it has been lent to
    // somebody else.
    AutoReleaseToPool::Cancel(As<SceneObject>(obj));
    // The pool is held here because Release erases the map entry, which may be the last owner of a
    // stopped pool.
    auto pool = found->second;
    pool->Release(obj);
}
// Takes an instance off the books without putting it back. One that is unknown or already returned
// is ignored.
void GameObjectPool::Forget(const Ref<Object>& obj) {
    auto found = ms_Object2Pools.find(obj);
    if (found == ms_Object2Pools.end()) return;
    // Counted down before the entry goes, as the entry may be the pool's last owner.
    --found->second->countActive;
    ms_Object2Pools.erase(found);
}

void GameObjectPool::Clear(bool bDestroy) {
    REPLACEABLE_STATIC(Clear, bDestroy);
    if (bDestroy) ClearAllCachePool();                         // or their bundles would go below them
    // A list of its own, since entries are erased from the maps on the way and destroying
    // instances may run other code.
    List<std::shared_ptr<ObjectPool>> all;
    for (auto& [bundle, pools] : ms_Pools) for (auto& [asset, pool] : pools) all.Add(pool);
    for (auto& pool : all) {
        // Still in use: the pool stays on the map with its asset.
        if (!pool->Clear(bDestroy)) continue;
        auto bundle = ms_Pools.find(pool->AssetBundleName);
        if (bundle == ms_Pools.end()) continue;
        // Erased only if the place still belongs to this pool and not to a successor.
        if (auto asset = bundle->second.find(pool->AssetName); asset != bundle->second.end() && asset->second == pool) bundle->second.erase(asset);
        if (bundle->second.empty()) ms_Pools.erase(bundle);
    }
}

std::string GameObjectPool::GetABNameViaObj(const Ref<Object>& obj) {
    REPLACEABLE_STATIC(GetABNameViaObj, obj);
    if (!obj) return PrintError("Release obj is null! "), "";
    // Idle instances are not in this map, so the name is found for instances in use only;
    // otherwise the answer is an empty string.
    auto found = ms_Object2Pools.find(obj);
    if (found != ms_Object2Pools.end()) return found->second->AssetBundleName;
    return PrintError(Format("object pool not found, object name: {}! ", obj->name())), "";
}

List<std::string> GameObjectPool::CorruptedObjectPools() {
    REPLACEABLE_STATIC(CorruptedObjectPools);
    List<std::string> bundles;
    // An entry with a dead instance means that it was destroyed without being released. A bundle
    // is listed once for each such instance.
    for (auto& [instance, pool] : ms_Object2Pools) if (!instance) bundles.Add(pool->AssetBundleName);
    return bundles;
}

void GameObjectPool::ShowPoolLog() {
    REPLACEABLE_STATIC(ShowPoolLog);
    for (auto& [bundle, pools] : ms_Pools)
        for (auto& [asset, pool] : pools) LogError(Format("pool log {} {}  {}", bundle, pool->countActive, pool->Prefab() ? pool->Prefab()->name() : ""));
}

// ---- templates that are loaded already -----------------------------------------------------------------------------------------

void GameObjectPool::AddAssetPrefab(const std::string& assetbundle, const Ref<SceneObject>& prefab) {
    REPLACEABLE_STATIC(AddAssetPrefab, assetbundle, prefab);
    // Empty references are kept out and a list is made only with its first prefab, so
    // GetAssetPrefab can take the last one without checking for an empty list.
    if (prefab) assetPrefabPool[assetbundle].Add(prefab);
}
Ref<SceneObject> GameObjectPool::GetAssetPrefab(const std::string& assetbundle) {
    REPLACEABLE_STATIC(GetAssetPrefab, assetbundle);
    auto found = assetPrefabPool.find(assetbundle);
    // The prefab added last wins.
    return found == assetPrefabPool.end() ? nullptr : found->second.Last();
}
void GameObjectPool::ClearAssetPrefab() {
    REPLACEABLE_STATIC(ClearAssetPrefab);
    // Each bundle is unloaded once, however many prefabs were added for it.
    for (auto& [bundle, prefabs] : std::exchange(assetPrefabPool, {})) IOSystem_Loader::Instance().UnloadAssetBundle(bundle, tag, false);
}

// ---- the other pools -----------------------------------------------------------------------------------------------------------

void GameObjectPool::GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
    const PoolCallback& callback, bool autoRelease) {
    REPLACEABLE_STATIC(GetAsyncWithCache, cacheType, assetBundleName, assetName, callback, autoRelease);
    // The instance has to go back through ReleaseWithCache with the same cache type, because used
    // instances are noted by type.
    cachedPool->GetAsyncWithCache(cacheType, assetBundleName, assetName, callback, autoRelease);
}
void GameObjectPool::ReleaseWithCache(const std::string& cacheType, const Ref<Object>& obj) {
    REPLACEABLE_STATIC(ReleaseWithCache, cacheType, obj);
    cachedPool->Release(cacheType, obj);
}
void GameObjectPool::ClearAllCachePool() {
    REPLACEABLE_STATIC(ClearAllCachePool);
    cachedPool->Clear();
}
std::shared_ptr<GenericObjectPool::PrefabObjPool> GameObjectPool::GetPrefabPool() {
    REPLACEABLE_STATIC(GetPrefabPool);
    // Null before Initialize and after Destroy.
    return BattleObjectPool::GetPrefabPool();
}
std::shared_ptr<GenericObjectPool::GameObjectInfo> GameObjectPool::GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType,
    const Ref<Transform>& parent, bool instantiateInWorldSpace) {
    REPLACEABLE_STATIC(GetPrefabPoolGameObject, prefab, poolType, parent, instantiateInWorldSpace);
    return BattleObjectPool::GetPrefabPoolGameObject(prefab, poolType, parent, instantiateInWorldSpace);
}
void GameObjectPool::ReleasePrefabPoolGameObject(PoolType poolType, const std::shared_ptr<GenericObjectPool::GameObjectInfo>& obj) {
    REPLACEABLE_STATIC(ReleasePrefabPoolGameObject, poolType, obj);
    BattleObjectPool::ReleasePrefabPoolGameObject(poolType, obj);
}

// ---- lines for the log ---------------------------------------------------------------------------------------------------------

static std::string WithTraceBack(const std::string& str) {
    std::string trace;
    // The trace is asked for on the main thread only, and if one is set; otherwise the line ends
    // with "||".
    if (OnMainThread() && GameObjectPool::PrintTraceBack) Guarded("PrintTraceBack", [&] { trace = GameObjectPool::PrintTraceBack(); });
    return str + "||" + trace;
}
std::string GameObjectPool::PrintError(const std::string& str) {
    std::string line = WithTraceBack(str);
    LogError(line);
    return line;
}
void GameObjectPool::PrintWarning(const std::string& str) { LogWarning(WithTraceBack(str)); }
void GameObjectPool::PrintLog(const std::string& str) { LogInfo(WithTraceBack(str)); }

// ---- instances that go back by themselves --------------------------------------------------------------------------------------

void AutoReleaseToPool::OnEnable() {
    // Enabled again while the timer runs, it keeps the first timer, so there is one release,
    // counted from the first time.
    if (std::exchange(m_isInDelayRelease, true)) return;
    CallLater("AutoRelease", m_Delay);
}
void AutoReleaseToPool::AutoRelease() {
    // Cleared before the release, so the next time it is enabled a new timer starts.
    m_isInDelayRelease = false;
    GameObjectPool::Release(object);
}
void AutoReleaseToPool::Cancel(const Ref<SceneObject>& object) {
    auto self = object ? object->GetComponent<AutoReleaseToPool>() : nullptr;
    if (!self) return;
    self->CancelCalls();
    // Both have to be reset: with the flag left on, the next OnEnable would return without
    // starting a timer.
    self->m_isInDelayRelease = false;
}

}
