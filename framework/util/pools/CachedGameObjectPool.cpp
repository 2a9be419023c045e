/*
 * Puts short lists of recently returned instances in front of GameObjectPool, one list for each
 * cache type. GetAsyncWithCache answers at once from the list if the same asset is idle there, and
 * otherwise asks GameObjectPool and notes the instance as used when it arrives. Release moves it
 * from the used map to the front of the list. For GameObjectPool an instance in such a list is
 * still in use, so it must leave through Release or Forget there, or the count of its pool would
 * stay too high.
 */
#include "framework/util/pools/CachedGameObjectPool.h"

DESCRIBE(Dravo::Base::CachedTypeInfo) { FIELDS(cacheType, maxCachedCount) }
DESCRIBE(Dravo::Base::CachedGameObjectPool::CachedInfo) { FIELDS(maxCachedCount, prefab) }
DESCRIBE(Dravo::Base::CachedGameObjectPool) {
    FIELDS(cachedPool)
    STATICS(Cached_Type_Character, AllMaxCachedCount, cachedTypeInfo)
    METHODS(ResetAllMaxCachedCount)
}

namespace Dravo::Base {

std::string CachedGameObjectPool::Cached_Type_Character = "character";
int CachedGameObjectPool::AllMaxCachedCount = 60;
List<CachedTypeInfo> CachedGameObjectPool::cachedTypeInfo = {{"character", 40}};
static Ref<Transform> rootTransform;

void CachedGameObjectPool::Initialize() {
    auto root = CreateObject("CachedGameObjectPool");
    root->SetActive(false);
    rootTransform = root->transform;
    KeepAcrossScenes(root);
}

void CachedGameObjectPool::ResetAllMaxCachedCount(int count) {
    REPLACEABLE_STATIC(ResetAllMaxCachedCount, count);
    AllMaxCachedCount = count;
    // Limits are only lowered: 30 turns 40 into 30, and a later 60 leaves it at 30. Lists that
    // exist already keep their length.
    for (auto& info : cachedTypeInfo) info.maxCachedCount = std::min(count, info.maxCachedCount);
}

void CachedGameObjectPool::GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
    const GameObjectPool::PoolCallback& callback, bool autoRelease) {
    auto& cache = cachedPool[cacheType];
    if (!cache) {
        cache = std::make_shared<CachedInfo>();
        int length = defaultCachedCount;
        for (auto& info : cachedTypeInfo) if (info.cacheType == cacheType) length = info.maxCachedCount;
        // "character" gets 40, the smaller of 40 and 60; a type without an entry gets 20.
        cache->maxCachedCount = std::min(length, AllMaxCachedCount);
    }
    auto& idle = cache->unusedObj;
    std::erase_if(idle, [](const BaseGameObjectInfo& info) {
        // A dead instance still counts as active in its pool until it is forgotten there.
        if (!info.gameObject) GameObjectPool::Forget(info.gameObject);
        return !info.gameObject;
    });
    for (int i = idle.count(); i--;) {                                         // the one that was returned first
        if (idle[i].assetbundleName != assetBundleName || idle[i].assetName != assetName) continue;
        auto info = idle.Take(i);
        // Noted as used before the callback runs, since that may release the instance right away.
        cache->usedObj[info.gameObject] = info;
        return callback.Try(info.gameObject, true);
    }
    // The callback holds the CachedInfo itself, not the map's entry, because it is answered in a
    // later frame, when the map may have changed.
    GameObjectPool::GetAsync(assetBundleName, assetName, [=, cache = cache](Ref<Object> instance, bool cached) {
        if (instance) cache->usedObj[instance] = {assetBundleName, assetName, instance};
        callback.Try(instance, cached);
    }, autoRelease);
}

void CachedGameObjectPool::Release(const std::string& cacheType, const Ref<Object>& obj) {
    auto found = cachedPool.find(cacheType);
    if (found == cachedPool.end()) return;
    auto cache = found->second;
    auto used = cache->usedObj.find(obj);
    if (used == cache->usedObj.end()) {
        std::string text = "CachedGameObjectPool释放异常," + (obj ? obj->name() : "") + "未能找到在正在使用的对象，可能被多次释放";
        GameObjectPool::PrintError(obj ? text + ",对象存在，直接调用GameObjectPool.Release(obj)" : text);
        // After a second release the object may be idle here. It has to leave the list before
        // GameObjectPool takes it, or both could lend it out.
        std::erase_if(cache->unusedObj, [&](const BaseGameObjectInfo& info) { return info.gameObject.id() == obj.id(); });
        return obj ? GameObjectPool::Release(obj) : GameObjectPool::Forget(obj);
    }
    auto info = std::move(used->second);
    cache->usedObj.erase(used);
    if (!obj) return GameObjectPool::Forget(obj);
    auto object = As<SceneObject>(obj);
    // A timer still running would release the instance while it is idle, or in the hands of its
    // next user.
    AutoReleaseToPool::Cancel(object);
    if (object) object->transform->SetParent(rootTransform);                   // inactive, and so hides it
    // With a limit of 20, the 21st entry pushes out the one at the end, which has been idle
    // longest.
    cache->unusedObj.Insert(0, std::move(info));
    while (cache->unusedObj.count() > cache->maxCachedCount) GameObjectPool::Release(cache->unusedObj.Take(cache->unusedObj.count() - 1).gameObject);
}

void CachedGameObjectPool::Clear() {
    // Works on a copy of the map and on lists already emptied, so a release that changes either
    // does not disturb the loops. Instances in use are not touched.
    for (auto& [type, cache] : std::map(cachedPool))
        for (auto& info : std::exchange(cache->unusedObj, {})) GameObjectPool::Release(info.gameObject);
}

}
