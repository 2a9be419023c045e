#include "framework/assets/pools/GameObjectPool.h"
#include "engine/core/begins-anew.h"
#include "engine/data/deep-copy.h"
#include "engine/device/sound.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/assets/mesh.h"
#include "engine/draw/sprite.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/assets/pools/CachedGameObjectPool.h"
#include "framework/assets/pools/Instances.h"
#include "framework/util/ClassPool.h"

using namespace engine;

DESCRIBE(Dravo::Base::LoadState) { VALUES(NONE, LOADING, LOADED, LOADFAILED, STOP) }
DESCRIBE(Dravo::Base::AutoReleaseToPool, Component) {
    FIELDS(m_Delay)
    STATE(m_isInDelayRelease)
    METHODS(AutoRelease)
}
DESCRIBE(Dravo::Base::GameObjectPool, Component) {
    STATICS(PrintTraceBack, m_TimeDelayCheckClear, cachedPool)
    METHODS(Initialize, Destroy, GetAsync, Release, Clear, GetABNameViaObj, CorruptedObjectPools, ShowPoolLog, CheckRef)
    METHODS(AddAssetPrefab, GetAssetPrefab, ClearAssetPrefab, GetAsyncWithCache, ReleaseWithCache, ClearAllCachePool)
    METHODS(GetPrefabPool, GetPrefabPoolGameObject, ReleasePrefabPoolGameObject, PrintError, PrintWarning, PrintLog)
}

namespace Dravo::Base {

static const std::string tag = "ObjectPool";

struct LoadNode {
    GameObjectPool::PoolCallback callback;
    std::shared_ptr<ObjectPool> pool;  // none: answered
};
static Ref<Transform> ms_PoolRootTrans;                                                     // idle instances wait below it
static std::map<std::string, std::map<std::string, std::shared_ptr<ObjectPool>>> ms_Pools;  // by bundle and asset
static std::map<Ref<Object>, std::shared_ptr<ObjectPool>> ms_Object2Pools;                  // instances in use
static std::vector<LoadNode> m_LoadNodes;                                                   // in the order of asking
static std::map<std::string, List<Ref<SceneObject>>> assetPrefabPool;
static const AtStage forget(Stage::Stopped, [] {
    ms_PoolRootTrans = nullptr;
    m_LoadNodes.clear();
    ms_Object2Pools.clear();
    ms_Pools.clear();
    assetPrefabPool.clear();
    GameObjectPool::cachedPool = std::make_shared<CachedGameObjectPool>();
});

Callback<std::string()> GameObjectPool::PrintTraceBack;
static const BeginsAnew traceBack(GameObjectPool::PrintTraceBack);
float GameObjectPool::m_TimeDelayCheckClear = 2;
SharedRef<CachedGameObjectPool> GameObjectPool::cachedPool = std::make_shared<CachedGameObjectPool>();

// ---- one pool ------------------------------------------------------------------------------------------------------------------

ObjectPool::ObjectPool(std::string bundle, std::string asset, bool autoRelease)
    : AssetBundleName(std::move(bundle)), AssetName(std::move(asset)) {
    if (AssetBundleName.empty() || !autoRelease) return;
    markAutoClear = AssetBundleName.find("art/") != std::string::npos;
    LogError("markAutoClear-autoRelease:" + AssetBundleName);
}

void ObjectPool::Load() {
    m_LoadState = LoadState::LOADING;
    assetLoader = std::make_shared<AssetLoader_Loader>(AssetBundleName, tag);
    assetLoader->Load([self = weak_from_this()](std::shared_ptr<AssetLoader_Loader> loader) {
        if (!loader->asset) return LogError("加载返回资源错误   " + loader->assetPath + " 请检查");
        if (auto pool = self.lock()) pool->OnResLoaded(loader->asset);
    });
}

void ObjectPool::OnResLoaded(const Value& asset) {
    if (m_LoadState != LoadState::LOADING) return;  // cleared meanwhile
    auto* object = asset.If<Ref<Object>>();
    prefab = object ? *object : nullptr;
    m_LoadState = prefab ? LoadState::LOADED : LoadState::LOADFAILED;
}

void ObjectPool::Process(const GameObjectPool::PoolCallback& callback) {
    Ref<Object> instance;
    try {
        bool cached;
        instance = Get(cached);
        if (!instance) --countActive;  // nothing will come back
        callback.Try(instance, cached);
    } catch (const std::exception& e) {
        auto name = prefab ? Format("{} ({})", prefab->name(), prefab->type().name) : "";
        LogError(Format("Process error:{} ,{}, {}", name, AssetBundleName, e.what()));
        if (instance && ms_Object2Pools.contains(instance)) GameObjectPool::Release(instance);
        callback.Try(nullptr, false);
    }
}

// None of an asset that the layer can't copy, such as a font.
static Ref<Object> CopyOf(const Ref<Object>& original) {
    const Guest::Aside ofApp;  // it will serve others than who asks for it now
    if (auto object = As<SceneObject>(original)) return Instantiate(object);
    if (auto material = As<Material>(original)) return material->Copy();
    if (auto mesh = As<Mesh>(original)) return mesh->Copy();
    const auto picture = As<Texture>(original);
    const auto sound = As<AudioClip>(original);
    if (!picture && !sound && !As<Sprite>(original) && !As<TextAsset>(original) && !As<DataAsset>(original)) return {};
    const Ref<Object> copy(Make(const_cast<Class&>(original->type())));
    CopyLikeMembers(copy.get(), copy->type(), original.get(), original->type());
    if (auto to = As<AudioClip>(copy)) to->recording = sound->recording;
    if (auto to = As<Texture>(copy)) {
        to->Resize(picture->width(), picture->height());
        to->pixels = picture->pixels;
        to->alphas = picture->alphas;
    }
    return copy;
}

Ref<Object> ObjectPool::Get(bool& bCached) {
    bCached = false;
    if (!prefab) {
        GameObjectPool::PrintError(Format("ObjectPool Get null prefab-{}, load state: {}", AssetBundleName, EnumName(m_LoadState)));
        return {};
    }
    Ref<Object> instance;
    while (!instance && !m_Stack.empty()) instance = m_Stack.Take(m_Stack.count() - 1);  // some may have died here
    bCached = bool(instance);
    if (!instance) instance = CopyOf(prefab);
    if (!instance) {
        LogError("Prefab " + prefab->name() + " can not cast to type:" + classOf<Object>.name);
        return {};
    }
    ms_Object2Pools[instance] = shared_from_this();
    ActiveObject(instance);
    return instance;
}

static void DeactiveObject(const Ref<Object>& obj) {
    auto object = As<SceneObject>(obj);
    if (!object || !ms_PoolRootTrans) return;
    object->SetActive(false);
    object->transform->SetParent(ms_PoolRootTrans, false);
}

void ObjectPool::Release(const Ref<Object>& element) {
    --countActive;
    if (!m_Stack.empty() && m_Stack.Last() == element) GameObjectPool::PrintError(Dravo::Common::ReleasedTwice);
    ms_Object2Pools.erase(element);
    DeactiveObject(element);
    if (m_LoadState == LoadState::STOP) engine::Destroy(element);  // nobody can ask this pool any more
    else m_Stack.Add(element);
}

void ObjectPool::GiveUpLoader() {
    if (assetLoader) std::exchange(assetLoader, nullptr)->Dispose();
    else GameObjectPool::PrintError(Format("Clear_double-{} : {}", AssetBundleName, EnumName(m_LoadState)));
    prefab = nullptr;
    m_LoadState = LoadState::STOP;
}

bool ObjectPool::Clear(bool bDestroy) {
    for (auto& instance : std::exchange(m_Stack, {})) engine::Destroy(instance);
    if (countActive && !bDestroy) return false;
    GiveUpLoader();
    return true;
}

bool ObjectPool::ClearCorrupted(bool bDestory) {
    if (!IsCorrupted()) {
        LogError("缓存池未损坏，用 Clear 方法替代 ClearCorrupted");
        return false;
    }
    for (auto& instance : std::exchange(m_Stack, {})) DestroyNow(instance);
    if (!bDestory) return false;
    GiveUpLoader();
    damaged = true;
    return true;
}

void ObjectPool::AutoClear() {
    if (markAutoClear && !countActive) Clear(false);
}

void ObjectPool::LogDebug() const { LogWarning(Format("Leak:{}:{} {}", AssetBundleName, m_Stack.count(), countActive)); }

// ---- all of them ---------------------------------------------------------------------------------------------------------------

void GameObjectPool::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    if (ms_PoolRootTrans) {
        const char* text = "GameObjectPool Init multiply times!";
        PrintError(text);
        throw Error(text);
    }
    auto pools = CreateObject("GameObjectPool");
    pools->AddComponent<GameObjectPool>();
    KeepAcrossScenes(pools);
    ms_PoolRootTrans = CreatePoolRoot("Pool");
    CachedGameObjectPool::Initialize();
    BattleObjectPool::Initialize();
}

void GameObjectPool::Destroy() {
    REPLACEABLE_STATIC(Destroy);
    BattleObjectPool::DisposePool();
}

void GameObjectPool::GetAsync(const std::string& assetBundleName, const std::string& assetName, const PoolCallback& callback,
                              bool autoRelease) {
    REPLACEABLE_STATIC(GetAsync, assetBundleName, assetName, callback, autoRelease);
    auto& known = ms_Pools[assetBundleName][assetName];
    const bool fresh = !known || known->GetLoadState() == LoadState::STOP;
    if (fresh) known = std::make_shared<ObjectPool>(assetBundleName, assetName, autoRelease);
    auto pool = known;  // loading may call back and change the map
    pool->Touch();
    m_LoadNodes.push_back({callback, pool});
    if (fresh) pool->Load();
}

// Unless a successor has taken its place.
static void TakeOut(const std::shared_ptr<ObjectPool>& pool) {
    auto& pools = ms_Pools[pool->AssetBundleName];
    if (auto found = pools.find(pool->AssetName); found != pools.end() && found->second == pool) pools.erase(found);
    if (pools.empty()) ms_Pools.erase(pool->AssetBundleName);
}

void GameObjectPool::Update() {
    REPLACEABLE(Update);
    for (size_t i = 0, count = m_LoadNodes.size(); i < count && i < m_LoadNodes.size(); ++i) {  // what callbacks ask for waits a frame
        if (!m_LoadNodes[i].pool || m_LoadNodes[i].pool->GetLoadState() == LoadState::LOADING) continue;
        auto [callback, pool] = std::exchange(m_LoadNodes[i], {});
        if (pool->damaged || pool->IsCorrupted()) {
            LogError("缓存池损坏 AssetBundleName: " + pool->AssetBundleName + ", AssetName: " + pool->AssetName);
            if (!pool->damaged) pool->ClearCorrupted(true);
            TakeOut(pool);
            GetAsync(pool->AssetBundleName, pool->AssetName, callback, false);
        } else if (pool->GetLoadState() != LoadState::STOP) {
            pool->Process(callback);
        }
    }
    std::erase_if(m_LoadNodes, [](const LoadNode& node) { return !node.pool; });
}

// Of an instance in use; else none, and the log says why.
static std::shared_ptr<ObjectPool> PoolOf(const Ref<Object>& obj) {
    auto found = ms_Object2Pools.find(obj);
    if (obj && found != ms_Object2Pools.end()) return found->second;
    GameObjectPool::PrintError(obj ? Format("object pool not found, object name: {}! ", obj->name()) : "Release obj is null! ");
    return nullptr;
}

void GameObjectPool::Release(const Ref<Object>& obj) {
    REPLACEABLE_STATIC(Release, obj);
    auto pool = PoolOf(obj);
    if (!pool) return Forget(obj);
    cachedPool->Forget(obj);  // or a cache type would hand it out as well
    AutoReleaseToPool::Cancel(obj);
    pool->Release(obj);
}

bool GameObjectPool::IsStale(const Ref<Object>& obj) {
    auto found = ms_Object2Pools.find(obj);
    return found != ms_Object2Pools.end() && (found->second->GetLoadState() == LoadState::STOP || found->second->IsCorrupted());
}

void GameObjectPool::Forget(const Ref<Object>& obj) {
    cachedPool->Forget(obj);
    if (auto used = ms_Object2Pools.extract(obj)) --used.mapped()->countActive;
}

void GameObjectPool::Clear(bool bDestroy) {
    REPLACEABLE_STATIC(Clear, bDestroy);
    if (bDestroy) ClearAllCachePool();  // or their bundles would go below them
    for (auto& [bundle, pools] : std::map(ms_Pools))
        for (auto& [asset, pool] : pools)
            if (pool->Clear(bDestroy)) TakeOut(pool);
}

std::optional<std::string> GameObjectPool::GetABNameViaObj(const Ref<Object>& obj) {
    REPLACEABLE_STATIC(GetABNameViaObj, obj);
    auto pool = PoolOf(obj);
    return pool ? std::optional(pool->GetBundleName()) : std::nullopt;
}

List<std::string> GameObjectPool::CorruptedObjectPools() {
    REPLACEABLE_STATIC(CorruptedObjectPools);
    List<std::string> bundles;
    for (auto& [instance, pool] : ms_Object2Pools)
        if (!instance) bundles.Add(pool->AssetBundleName);
    return bundles;
}

void GameObjectPool::ShowPoolLog() {
    REPLACEABLE_STATIC(ShowPoolLog);
    for (auto& [bundle, pools] : ms_Pools)
        for (auto& [asset, pool] : pools)
            LogError(Format("pool log {} {}  {}", bundle, pool->countActive, pool->Prefab() ? pool->Prefab()->name() : ""));
}

// ---- templates that are loaded already -----------------------------------------------------------------------------------------

void GameObjectPool::AddAssetPrefab(const std::string& assetbundle, const Ref<SceneObject>& prefab) {
    REPLACEABLE_STATIC(AddAssetPrefab, assetbundle, prefab);
    if (prefab) assetPrefabPool[assetbundle].Add(prefab);
}

Ref<SceneObject> GameObjectPool::GetAssetPrefab(const std::string& assetbundle) {
    REPLACEABLE_STATIC(GetAssetPrefab, assetbundle);
    auto found = assetPrefabPool.find(assetbundle);
    return found == assetPrefabPool.end() ? nullptr : found->second.Last();
}

void GameObjectPool::ClearAssetPrefab() {
    REPLACEABLE_STATIC(ClearAssetPrefab);
    for (auto& [bundle, prefabs] : std::exchange(assetPrefabPool, {})) IOSystem_Loader::Instance().UnloadAssetBundle(bundle, tag, false);
}

// ---- the other pools -----------------------------------------------------------------------------------------------------------

void GameObjectPool::GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
                                       const PoolCallback& callback, bool autoRelease) {
    REPLACEABLE_STATIC(GetAsyncWithCache, cacheType, assetBundleName, assetName, callback, autoRelease);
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
    return BattleObjectPool::GetPrefabPool();
}

GenericObjectPool::Element GameObjectPool::GetPrefabPoolGameObject(const Ref<SceneObject>& prefab, PoolType poolType,
                                                                   const Ref<Transform>& parent, bool instantiateInWorldSpace) {
    REPLACEABLE_STATIC(GetPrefabPoolGameObject, prefab, poolType, parent, instantiateInWorldSpace);
    return BattleObjectPool::GetPrefabPoolGameObject(prefab, poolType, parent, instantiateInWorldSpace);
}

void GameObjectPool::ReleasePrefabPoolGameObject(PoolType poolType, const GenericObjectPool::Element& obj) {
    REPLACEABLE_STATIC(ReleasePrefabPoolGameObject, poolType, obj);
    BattleObjectPool::ReleasePrefabPoolGameObject(poolType, obj);
}

// ---- lines for the log ---------------------------------------------------------------------------------------------------------

static std::string WithTraceBack(const std::string& str) {
    std::string trace;
    if (OnMainThread() && GameObjectPool::PrintTraceBack) Guarded("PrintTraceBack", [&] { trace = GameObjectPool::PrintTraceBack(); });
    return str + "||" + trace;
}

std::string GameObjectPool::PrintError(const std::string& str) {
    REPLACEABLE_STATIC(PrintError, str);
    std::string line = WithTraceBack(str);
    LogError(line);
    return line;
}

void GameObjectPool::PrintWarning(const std::string& str) {
    REPLACEABLE_STATIC(PrintWarning, str);
    LogWarning(WithTraceBack(str));
}

void GameObjectPool::PrintLog(const std::string& str) {
    REPLACEABLE_STATIC(PrintLog, str);
    LogInfo(WithTraceBack(str));
}

// ---- instances that go back by themselves --------------------------------------------------------------------------------------

void AutoReleaseToPool::OnEnable() {
    REPLACEABLE(OnEnable);
    if (std::exchange(m_isInDelayRelease, true)) return;
    CallLater("AutoRelease", m_Delay);
}

void AutoReleaseToPool::AutoRelease() {
    REPLACEABLE(AutoRelease);
    m_isInDelayRelease = false;
    GameObjectPool::Release(object);
}

void AutoReleaseToPool::Cancel(const Ref<Object>& instance) {
    auto object = As<SceneObject>(instance);
    auto self = object ? object->GetComponent<AutoReleaseToPool>() : nullptr;
    if (!self) return;
    self->CancelCalls("AutoRelease");
    self->m_isInDelayRelease = false;
}

}
