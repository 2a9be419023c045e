#include "framework/assets/pools/CachedGameObjectPool.h"
#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "framework/assets/pools/Instances.h"

DESCRIBE(Dravo::Base::CachedTypeInfo) { FIELDS(cacheType, maxCachedCount) }
DESCRIBE(Dravo::Base::CachedInfo) {
    FIELDS(maxCachedCount, prefab)
    METHODS(GetAsyncWithCache, Release, ClearCache)
}
DESCRIBE(Dravo::Base::CachedGameObjectPool) {
    FIELDS(cachedPool)
    STATICS(Cached_Type_Character, AllMaxCachedCount, cachedTypeInfo, cachedTypeMap)
    METHODS(Initialize, ResetAllMaxCachedCount, GetAsyncWithCache, Release, Clear)
}

namespace Dravo::Base {

// ---- one cache type ------------------------------------------------------------------------------------------------------------

void CachedInfo::GetAsyncWithCache(const std::string& assetBundleName, const std::string& assetName,
                                   const GameObjectPool::PoolCallback& callback, bool autoRelease) {
    REPLACEABLE(GetAsyncWithCache, assetBundleName, assetName, callback, autoRelease);
    for (int i = unusedObj.count(); i--;) {  // the one that was returned first
        if (unusedObj[i].assetbundleName != assetBundleName || unusedObj[i].assetName != assetName) continue;
        auto info = unusedObj.Take(i);
        auto instance = info.gameObject;
        if (!instance) {
            GameObjectPool::Forget(instance);
            continue;
        }
        if (GameObjectPool::IsStale(instance)) {
            GameObjectPool::Release(instance);
            continue;
        }
        usedObj[instance.id()] = std::move(info);
        return callback.Try(instance, true);
    }
    auto arrived = [self = shared_from_this(), assetBundleName, assetName, callback](Ref<Object> instance, bool cached) {
        if (instance) self->usedObj[instance.id()] = {0, float(Time::realTime()), assetBundleName, assetName, instance, instance->name()};
        callback.Try(instance, cached);
    };
    GameObjectPool::GetAsync(assetBundleName, assetName, arrived, autoRelease);
}

bool CachedInfo::Release(const Ref<Object>& obj) {
    REPLACEABLE(Release, obj);
    auto used = usedObj.extract(obj.id());
    if (!used) {
        auto text = "CachedGameObjectPool释放异常," + (obj ? obj->name() : "") + "未能找到在正在使用的对象，可能被多次释放";
        GameObjectPool::PrintError(obj ? text + ",对象存在，直接调用GameObjectPool.Release(obj)" : text);
    }
    const bool keeps = obj && used && !GameObjectPool::IsStale(obj);
    if (!obj) GameObjectPool::Forget(obj);
    else if (!keeps) GameObjectPool::Release(obj);
    if (!keeps) return false;

    AutoReleaseToPool::Cancel(obj);
    unusedObj.Insert(0, std::move(used.mapped()));
    while (unusedObj.count() > std::max(maxCachedCount, 0)) GameObjectPool::Release(unusedObj.Take(unusedObj.count() - 1).gameObject);
    return true;
}

void CachedInfo::ClearCache() {
    REPLACEABLE(ClearCache);
    for (auto& info : std::exchange(unusedObj, {})) GameObjectPool::Release(info.gameObject);
}

void CachedInfo::Forget(const Ref<Object>& obj) {
    usedObj.erase(obj.id());
    std::erase_if(unusedObj, [&](const BaseGameObjectInfo& info) { return info.gameObject.id() == obj.id(); });
}

// ---- all of them ---------------------------------------------------------------------------------------------------------------

List<std::shared_ptr<CachedTypeInfo>> CachedGameObjectPool::cachedTypeInfo = {std::make_shared<CachedTypeInfo>("character", 40)};
static Ref<Transform> rootTransform;
static const BeginsAnew theCaches(CachedGameObjectPool::AllMaxCachedCount, CachedGameObjectPool::cachedTypeInfo,
                                  CachedGameObjectPool::cachedTypeInfo[0]->maxCachedCount, CachedGameObjectPool::cachedTypeMap);

void CachedGameObjectPool::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    cachedTypeMap.clear();
    for (auto& info : cachedTypeInfo)
        if (info) cachedTypeMap[info->cacheType] = info;
    rootTransform = CreatePoolRoot("CachedGameObjectPool");
}

void CachedGameObjectPool::ResetAllMaxCachedCount(int count) {
    REPLACEABLE_STATIC(ResetAllMaxCachedCount, count);
    AllMaxCachedCount = count;
    for (auto& info : cachedTypeInfo)
        if (info) info->maxCachedCount = std::min(count, info->maxCachedCount);
}

void CachedGameObjectPool::GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
                                             const GameObjectPool::PoolCallback& callback, bool autoRelease) {
    REPLACEABLE(GetAsyncWithCache, cacheType, assetBundleName, assetName, callback, autoRelease);
    auto cache = cachedPool[cacheType];
    if (!cache) {
        auto set = cachedTypeMap.find(cacheType);
        int length = set != cachedTypeMap.end() && set->second ? set->second->maxCachedCount : defaultCachedCount;
        cache = cachedPool[cacheType] = std::make_shared<CachedInfo>(std::min(length, AllMaxCachedCount));
    }
    cache->GetAsyncWithCache(assetBundleName, assetName, callback, autoRelease);
}

void CachedGameObjectPool::Release(const std::string& cacheType, const Ref<Object>& obj) {
    REPLACEABLE(Release, cacheType, obj);
    auto found = cachedPool.find(cacheType);
    auto cache = found == cachedPool.end() ? nullptr : found->second;
    if (!cache || !cache->Release(obj)) return;
    if (auto object = As<SceneObject>(obj)) object->transform->SetParent(rootTransform);
}

void CachedGameObjectPool::Clear() {
    REPLACEABLE(Clear);
    for (auto& [type, cache] : std::map(cachedPool))
        if (cache) cache->ClearCache();
}

void CachedGameObjectPool::Forget(const Ref<Object>& obj) {
    for (auto& [type, cache] : cachedPool)
        if (cache) cache->Forget(obj);
}

}
